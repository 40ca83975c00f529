import type { InstallationBridge } from "../../android-release-bootstrap/client/cohort-seed";

/** Globals injected by the Android shell. They are absent in a browser. */
export interface AndroidShell {
  AndroidWidget?: InstallationBridge & {
    /** Never called: its presence shows that the shell has a widget to update. */
    publishState?: unknown;
    requestSoftKeyboard?(): void;
    hasWidget?(): boolean;
    requestAddWidget?(): void;
  };
  /** Set by the page. The shell calls it after the player has placed or removed a widget. */
  __zelvoRefreshNativeWidgetStatus?(): Promise<void>;
}

export const androidShell: AndroidShell & typeof globalThis = globalThis;
