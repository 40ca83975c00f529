/** A hidden input backs the canvas search boxes, so that phones open their keyboard. */
const ACTIVE_CLASS = "canvas-text-entry-active";

export interface TextEntryOptions {
  value: string;
  /** Present when running in the Android shell. */
  nativeBridge?: { requestSoftKeyboard?(): void } | undefined;
}

/** Focuses the input, and cancels the tap's default action so that the focus stays there. */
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
    console.warn("Failed to open the soft keyboard:", error);
  }
}

export function endCanvasTextEntry(input: HTMLInputElement): void {
  input.classList.remove(ACTIVE_CLASS);
  input.blur();
  input.ariaHidden = "true";
}

/** The canvas shows no caret, so typing always continues at the end. Does nothing during IME composition. */
export function moveCaretToEnd(input: HTMLInputElement, event: { isComposing?: boolean }): void {
  if (!event.isComposing) setTimeout(() => placeCaretAtEnd(input));
}

function placeCaretAtEnd(input: HTMLInputElement): void {
  input.setSelectionRange(input.value.length, input.value.length);
}
