export type PushStatus =
  "loading" | "enabled" | "disabled" | "denied" | "unsupported" | "unconfigured" | "error";

/** The window property that holds the current status, and the window event that announces each change. */
const pushStatusGlobalName = "__zelvoPushStatus";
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

const BUTTON_TITLES: Readonly<Partial<Record<PushStatus, string>>> = {
  denied: "Notifications are blocked by the browser",
  unconfigured: "Push notifications are not configured on the server",
};

/** Shows the published status on the settings dialog's button, if that dialog has been loaded. */
export function updatePushButton(window: Window): void {
  const status: PushStatus = Reflect.get(window, pushStatusGlobalName) ?? "disabled";
  const label = window.document.getElementById("push-notification-status");
  const button = window.document.getElementById("btn-push-notifications");
  if (!label || !button) return;
  label.textContent = pushStatusLabel(status);
  button.dataset["pushStatus"] = status;
  button.setAttribute("aria-pressed", String(status === "enabled"));
  button.title = BUTTON_TITLES[status] ?? "Toggle Ombrix notifications";
}
