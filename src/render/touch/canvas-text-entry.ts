/** The page's one hidden text field types into the search boxes of the canvas, so that phones open their keyboard. */
const ACTIVE_CLASS = "canvas-text-entry-active";

export interface TextEntryOptions {
  value: string;
  /** The Android shell, where the game runs in it. */
  nativeBridge?: { requestSoftKeyboard?(): void } | undefined;
}

/** Begins to type; the tap must not move the focus away again. */
export function beginCanvasTextEntry(
  input: HTMLInputElement,
  event: Event,
  { value, nativeBridge }: TextEntryOptions,
): void {
  input.value = value;
  input.classList.add(ACTIVE_CLASS);
  input.ariaHidden = "false";
  input.focus({ preventScroll: true });
  placeCaretAtEnd(input);
  event.preventDefault();
  try {
    nativeBridge?.requestSoftKeyboard?.();
  } catch (error) {
    console.warn("The shell opened no keyboard:", error);
  }
}

export function endCanvasTextEntry(input: HTMLInputElement): void {
  input.classList.remove(ACTIVE_CLASS);
  input.blur();
  input.ariaHidden = "true";
}

/** The canvas shows no caret: whatever moved it, typing goes on at the end. A word being composed is left alone. */
export function moveCaretToEnd(input: HTMLInputElement, event: { isComposing?: boolean }): void {
  if (!event.isComposing) setTimeout(() => placeCaretAtEnd(input));
}

function placeCaretAtEnd(input: HTMLInputElement): void {
  input.setSelectionRange(input.value.length, input.value.length);
}
