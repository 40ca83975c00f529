/*
 * Takes a rewarded advert from loading to credit and keeps the card painted to match. A refresh
 * fetches the server's status and prepares a slot, whose events then move the state on. The card's
 * button, enabled once the slot is ready, opens a server session and shows the advert. A grant
 * event starts the credit; the close event waits for that credit or cancels the session, then
 * frees the slot and prepares the next advert. The functions share the status, state, slot and
 * session in the closure, so the order of their changes matters.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { EconomyResponse } from "../../cloud/client/responses";
import type { PetSound } from "../../data/screens";
import type { Logger } from "../../shared/logger";
import { pause } from "../../shared/pause";
import { type AdvertState, createRewardedCard, type RewardedAdStatus } from "./rewarded-card";
import { loadTagLibrary, requestRewardedSlot, type SlotEvent } from "./tag-library";

const READY_TIMEOUT_MS = 15_000;
const REWARDED_NOTICE_MS = 900;

export interface RewardedAdDeps {
  cloudClient: Pick<
    CloudClient,
    "getRewardedAd" | "startRewardedAd" | "completeRewardedAd" | "cancelRewardedAd"
  >;
  card: HTMLElement;
  onEconomy(response: EconomyResponse): unknown;
  /** Awaited after a spin was credited. */
  onComplete(): unknown;
  /** Called when the advert starts and stops covering the page. */
  onCovering(isCovering: boolean): void;
  playSound(sound: PetSound): void;
  monotonicNow(): number;
  logger: Logger;
}

interface AdvertSession {
  id: string;
  /** When the server's response arrived. The server's own timestamp is useless if this device's clock is off. */
  startedAt: number;
  /** Set once the library has granted the reward. */
  credit?: Promise<void>;
}

/** Offers a prize-wheel spin for watching an advert. Only the server credits it. */
export function createRewardedAdController(deps: RewardedAdDeps) {
  const { cloudClient, playSound, monotonicNow, logger } = deps;
  const paint = createRewardedCard(deps.card, watch);
  let status: RewardedAdStatus | undefined;
  let state: AdvertState = "idle";
  // Also marks that a slot is held: prepare requests no other advert until this is null again.
  let destroySlot: (() => void) | null = null;
  let readyEvent: SlotEvent | null = null;
  let readyTimer: ReturnType<typeof setTimeout> | undefined;
  let session: AdvertSession | null = null;

  function setState(next: AdvertState): void {
    state = next;
    paint(status, state);
  }

  function tearDown(): void {
    clearTimeout(readyTimer);
    destroySlot?.();
    destroySlot = null;
    readyEvent = null;
  }

  function giveUp(): void {
    tearDown();
    setState("unavailable");
  }

  const slotListeners = {
    rewardedSlotReady(event: SlotEvent) {
      clearTimeout(readyTimer);
      readyEvent = event;
      setState("ready");
    },
    rewardedSlotGranted() {
      // The credit is kept on the session, so a repeated grant event does not ask the server for a
      // second one.
      if (session) session.credit ??= credit(session);
    },
    rewardedSlotVideoCompleted() {
      // Once a credit has begun, this event must not overwrite its state.
      if (!session?.credit) setState("finishing");
    },
    slotRenderEnded: ({ isEmpty }: SlotEvent) => isEmpty && giveUp(),
    rewardedSlotClosed: finish,
  };

  async function prepare(): Promise<void> {
    // The check for "loading" covers the time before destroySlot is set, when a second call could
    // otherwise request another slot.
    if (!status?.enabled || !status.canStart || destroySlot || state === "loading") return;
    const { scriptUrl = "", adUnitPath = "" } = status;
    setState("loading");
    try {
      const library = await loadTagLibrary(scriptUrl);
      // Started after the library has loaded, so a slow download does not use up the 15 seconds
      // the slot has to become ready.
      readyTimer = setTimeout(giveUp, READY_TIMEOUT_MS);
      destroySlot = await requestRewardedSlot(library, adUnitPath, slotListeners);
    } catch (error) {
      logger.warn("Google rewarded ad failed to prepare:", error);
      giveUp();
    }
  }

  async function watch(): Promise<void> {
    // Leaving "ready" disables the button at once, so a second click cannot open another session
    // while the server answers.
    setState("showing");
    playSound("Decision");
    try {
      const response = await cloudClient.startRewardedAd();
      status = response.status ?? status;
      if (!response.started || !response.session?.id)
        throw new Error("Rewarded ad session could not be started");
      // Stored before the advert is checked, so that the catch block can cancel the session if the
      // advert is gone.
      session = { id: response.session.id, startedAt: monotonicNow() };
      if (!readyEvent?.makeRewardedVisible) throw new Error("The advert is no longer ready");
      deps.onCovering(true);
      readyEvent.makeRewardedVisible();
    } catch (error) {
      logger.warn("Rewarded ad failed to open:", error);
      // This can arrive without an earlier true, because starting the session may fail first.
      deps.onCovering(false);
      await cancelSession();
      giveUp();
    }
  }

  async function credit({ id, startedAt }: AdvertSession): Promise<void> {
    setState("rewarding");
    try {
      // Waits for what is left of the duration: a start at 10,000, a duration of 15,000 and a
      // current time of 22,000 leave 3,000 ms.
      await pause(startedAt + (status?.durationMs ?? 0) - monotonicNow());
      const response = await cloudClient.completeRewardedAd(id);
      status = response.status ?? status;
      if (response.economy) deps.onEconomy(response);
      if (response.completed) await deps.onComplete();
      setState(response.completed ? "rewarded" : "unavailable");
      playSound(response.completed ? "Happy" : "Decision");
    } catch (error) {
      logger.warn("Rewarded ad credit failed:", error);
      setState("unavailable");
    }
  }

  async function cancelSession(): Promise<void> {
    const id = session?.id;
    // Cleared before the request, so a grant event that arrives meanwhile finds no session to
    // credit.
    session = null;
    try {
      if (id) status = (await cloudClient.cancelRewardedAd(id)).status ?? status;
    } catch (error) {
      logger.warn("Rewarded ad session cancellation failed:", error);
    }
  }

  async function finish(): Promise<void> {
    deps.onCovering(false);
    await (session?.credit ?? cancelSession());
    session = null;
    // Leaves the received notice on the card for a moment before "idle" replaces it.
    if (state === "rewarded") await pause(REWARDED_NOTICE_MS);
    // The slot has to go first, because prepare returns early while destroySlot is set.
    tearDown();
    setState("idle");
    await prepare();
  }

  return {
    /** Reloads the status, and requests an advert if one may be watched. */
    async refresh(): Promise<void> {
      try {
        status = (await cloudClient.getRewardedAd()).status;
        // Painted here because prepare may return without painting, for example when no advert can
        // be started.
        paint(status, state);
        await prepare();
      } catch (error) {
        logger.warn("Rewarded ad sync failed:", error);
      }
    },
  };
}
