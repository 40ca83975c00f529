import type { InstallationBridge } from "../../android-release-bootstrap/client/cohort-seed";

/** Globals injected by the Android shell. They are absent in a browser. */
export interface AndroidShell {
  AndroidWidget?: InstallationBridge & {
    requestSoftKeyboard?(): void;
    hasWidget?(): boolean;
    requestAddWidget?(): void;
  };
}

export const androidShell: AndroidShell & typeof globalThis = globalThis;
