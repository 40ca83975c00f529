/** Globals injected by the Android shell. They are absent in a browser. */
export interface AndroidShell {
  AndroidWidget?: { requestSoftKeyboard?(): void };
}

export const androidShell: AndroidShell & typeof globalThis = globalThis;
