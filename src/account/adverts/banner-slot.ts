import {
  type BannerFormat,
  type BannerPlacement,
  type BannerUnit,
  SLOT_MESSAGE_SOURCE,
  SLOT_PAGE,
} from "../../data/adverts";
import { isRecord } from "../../shared/records";

const EMPTY_TIMEOUT_MS = 22_000;
/** A page of our own origin must not get "allow-same-origin": it could then read the player's token. */
const SANDBOX = "allow-scripts allow-popups allow-popups-to-escape-sandbox";

export interface BannerSlotDeps {
  placement: BannerPlacement;
  /** Holds the frame. */
  rail: HTMLElement;
  /** Empty for the page's own origin. */
  slotOrigin: string;
  /** The banner became ready or empty. */
  onSettled(): void;
  onImpression(impression: { eventId: string; placement: string; format: string }): void;
  now(): number;
}

export type BannerSlot = ReturnType<typeof createBannerSlot>;

/** One placement's sandboxed frame and the messages from it. */
export function createBannerSlot({
  placement,
  rail,
  slotOrigin,
  onSettled,
  onImpression,
  now,
}: BannerSlotDeps) {
  let frame: HTMLIFrameElement | null = null;
  let emptyTimer: ReturnType<typeof setTimeout> | undefined;
  let unitRevision = 0;

  function setState(state: typeof slot.state): void {
    clearTimeout(emptyTimer);
    slot.state = state;
    rail.classList.toggle("is-ready", state === "ready");
    if (state === "ready") return;
    frame?.remove();
    frame = null;
  }

  function settle(state: "ready" | "empty"): void {
    setState(state);
    onSettled();
  }

  const slot = {
    rail,
    state: "idle" as "idle" | "loading" | "ready" | "empty",
    format: null as BannerFormat | null,
    lastUnitStartedAt: 0,

    /** Each unit gets a new frame: navigating the old one would add to the browser's history. */
    load(format: BannerFormat, { width, height }: BannerUnit): void {
      setState("loading");
      Object.assign(slot, { format, lastUnitStartedAt: now() });
      unitRevision += 1;
      Object.assign(rail.dataset, { adPlacement: placement, adFormat: format });
      rail.style.setProperty("--game-ad-width", `${width}px`);
      rail.style.setProperty("--game-ad-height", `${height}px`);
      frame = document.createElement("iframe");
      const attributes = {
        id: `${rail.id}-frame`,
        title: "Advertisement",
        width,
        height,
        sandbox: slotOrigin ? `${SANDBOX} allow-same-origin` : SANDBOX,
        // The page's address may hold a password reset token.
        referrerpolicy: "strict-origin",
        src: `${slotOrigin}${SLOT_PAGE}?${new URLSearchParams({ format, placement, navigation: String(unitRevision) })}`,
      };
      for (const [name, value] of Object.entries(attributes)) frame.setAttribute(name, String(value));
      rail.append(frame);
      emptyTimer = setTimeout(() => settle("empty"), EMPTY_TIMEOUT_MS);
    },

    reset(): void {
      setState("idle");
      slot.format = null;
    },

    receive({ source, origin, data }: Pick<MessageEvent, "source" | "origin" | "data">): void {
      // A frame that is sandboxed without "allow-same-origin" has an opaque origin.
      if (!source || source !== frame?.contentWindow || origin !== (slotOrigin || "null") || !isRecord(data))
        return;
      const { state, eventId, format } = data;
      if (data["source"] !== SLOT_MESSAGE_SOURCE || data["placement"] !== placement || format !== slot.format)
        return;
      if (state === "ready" || state === "empty") settle(state);
      else if (state === "impression" && eventId)
        onImpression({ eventId: String(eventId), placement, format: String(format) });
    },
  };
  return slot;
}
