/** What the Android shell puts on the page; a browser has none of it. */
export interface AndroidShell {
  AndroidWidget?: { requestSoftKeyboard?(): void };
}

export const androidShell: AndroidShell & typeof globalThis = globalThis;
