import {
  beginCanvasTextEntry,
  endCanvasTextEntry,
  moveCaretToEnd,
} from "../../render/touch/canvas-text-entry";

/** A search box drawn on the canvas. Typing goes through a hidden input element. */
export interface SearchTarget {
  label: string;
  text(): string;
  /** May truncate the text; the input is then updated from `text()`. */
  setText(text: string): void;
  setFocused(isFocused: boolean): void;
  /** The arrow keys and Enter control the list below the box. */
  step(direction: 1 | -1): void;
  choose(): void;
}

/** The query after a key press outside the search box, or null if the key does not edit it. */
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
    // During IME composition, Enter and the arrow keys belong to the IME.
    if (target && !event.isComposing) press(event, target);
  });
  field.addEventListener("blur", () => {
    end();
    void render();
  });

  return {
    /** Must be called from the tap's event handler, or a phone will not open its keyboard. */
    begin(next: SearchTarget, event: Event): void {
      target = next;
      next.setFocused(true);
      field.setAttribute("aria-label", next.label);
      beginCanvasTextEntry(field, event, { value: next.text(), nativeBridge });
    },
    end,
  };
}
