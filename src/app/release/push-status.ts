export type PushStatus =
  "loading" | "enabled" | "disabled" | "denied" | "unsupported" | "unconfigured" | "error";

/** The window property that holds the current status, and the window event that announces each change. */
export const pushStatusGlobalName = "__zelvoPushStatus";
export const pushStatusEventName = "zelvo:push-status";

const LABELS: Readonly<Record<PushStatus, string>> = {
  loading: "WAIT",
  enabled: "ON",
  disabled: "OFF",
  denied: "BLOCKED",
  unsupported: "N/A",
  unconfigured: "N/A",
  error: "ERROR",
};

export function pushStatusLabel(status: PushStatus): string {
  return LABELS[status];
}

export function publishPushStatus(window: EventTarget, status: PushStatus): void {
  Object.assign(window, { [pushStatusGlobalName]: status });
  window.dispatchEvent(new CustomEvent(pushStatusEventName, { detail: { status } }));
}
