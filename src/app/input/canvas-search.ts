import {
  beginCanvasTextEntry,
  endCanvasTextEntry,
  moveCaretToEnd,
} from "../../render/touch/canvas-text-entry";

/** A search box that a screen draws and the page's hidden field types into. */
export interface SearchTarget {
  label: string;
  text(): string;
  /** May cut the text; what is kept stands in the field afterwards. */
  setText(text: string): void;
  setFocused(isFocused: boolean): void;
  /** Arrows and Enter belong to the list below the box. */
  step(direction: 1 | -1): void;
  choose(): void;
}

/** What a key outside the box makes of its text; null for a key that types and deletes nothing. */
export function searchTextAfter(text: string, key: string): string | null {
  if (text && (key === "Delete" || key === "Escape")) return "";
  if (text && key === "Backspace") return text.slice(0, -1);
  return [...key].length === 1 ? text + key : null;
}

export interface CanvasSearchDeps {
  field: HTMLInputElement;
  canvas: HTMLElement;
  nativeBridge?: { requestSoftKeyboard?(): void } | undefined;
  render(): unknown;
}

export type CanvasSearch = ReturnType<typeof createCanvasSearch>;

export function createCanvasSearch({ field, canvas, nativeBridge, render }: CanvasSearchDeps) {
  let target: SearchTarget | null = null;

  function end({ restoresFocus = false } = {}): void {
    if (!target) return;
    const ended = target;
    target = null;
    ended.setFocused(false);
    endCanvasTextEntry(field);
    if (restoresFocus) canvas.focus({ preventScroll: true });
  }

  function type(isComposing = false): void {
    if (!target) return;
    target.setText(field.value);
    if (field.value !== target.text()) field.value = target.text();
    moveCaretToEnd(field, { isComposing });
    void render();
  }

  function press(event: KeyboardEvent, { text, setText, step, choose }: SearchTarget): void {
    const { key } = event;
    if (key === "ArrowDown" || key === "ArrowUp") step(key === "ArrowDown" ? 1 : -1);
    else if (key === "Enter") {
      end({ restoresFocus: true });
      choose();
    } else if (key === "Escape" && text()) {
      setText("");
      field.value = "";
    } else if (key === "Escape") end({ restoresFocus: true });
    else return;
    event.preventDefault();
    void render();
  }

  field.addEventListener("input", (event) => type("isComposing" in event && event.isComposing === true));
  field.addEventListener("compositionend", () => type());
  field.addEventListener("keydown", (event) => {
    // Enter and the arrows belong to the word that is being put together.
    if (target && !event.isComposing) press(event, target);
  });
  field.addEventListener("blur", () => {
    end();
    void render();
  });

  return {
    /** Opens the keyboard of a phone, so it must run while the player's tap is handled. */
    begin(next: SearchTarget, event: Event): void {
      target = next;
      next.setFocused(true);
      field.setAttribute("aria-label", next.label);
      beginCanvasTextEntry(field, event, { value: next.text(), nativeBridge });
    },
    end,
  };
}
