import { recordOrEmpty } from "../../shared/records";
import { resolveUrl } from "../format/files";
import type { PushPayload } from "../format/messages";

/** The part of a window client that a notification tap uses. */
export interface TappableWindow {
  readonly url: string;
  readonly frameType: string;
  focus(): Promise<unknown>;
  navigate(url: string): Promise<unknown>;
}

/** Text that is not JSON becomes the notification's body. */
export function readPushPayload(text: string | undefined): PushPayload {
  try {
    return recordOrEmpty(JSON.parse(text ?? "null"));
  } catch {
    return { body: text ?? "" };
  }
}

export function describeNotification(payload: PushPayload, scope: string) {
  // The browser would resolve these against the worker script, which in the Android shell is not at the root.
  const imageUrl = (url: string) => resolveUrl(url, scope)?.href;
  return {
    title: payload.title || "Zelvo",
    options: {
      body: payload.body || "Your Ombrix needs attention.",
      icon: imageUrl(payload.icon || "./assets/common/app/favicon.png"),
      badge: imageUrl(payload.badge || "./assets/common/app/topbar_energy.png"),
      ...(payload.image && { image: imageUrl(payload.image) }),
      tag: payload.tag || "zelvo",
      renotify: Boolean(payload.renotify),
      actions: Array.isArray(payload.actions) ? payload.actions : [],
      data: payload.data || { url: "./" },
    },
  };
}

/** Brings the game to the front at the notification's address. Another site's address opens the game instead. */
export async function openNotificationTarget(
  data: unknown,
  origin: string,
  windows: readonly TappableWindow[],
  openWindow: (url: string) => Promise<unknown>,
): Promise<unknown> {
  const root = `${origin}/`;
  const named = resolveUrl(recordOrEmpty(data)["url"], root)?.href;
  const target = named?.startsWith(root) ? named : root;
  const open = windows.find(({ url, frameType }) => frameType === "top-level" && url.startsWith(root));
  if (!open) return openWindow(target);
  await open.focus();
  const isPlaying = ["/", "/index.html"].includes(new URL(open.url).pathname);
  return target === root && isPlaying ? undefined : open.navigate(target);
}
