/*
 * Two things run on each frame. A new `unpresented` list is turned into notices at once, while the
 * pet's progress is compared at most once per interval and, if it has changed, starts a check with
 * the server. A failed check leaves a retry for a later frame, and new progress starts over with a
 * fresh count. Only one check runs at a time.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { VPet } from "../../core/vpet";
import type { Frames } from "../../panels/frames/frames";
import {
  localPreviewReward,
  presentationKeys,
  type UnlockReward,
  unlockRewards,
} from "../../panels/frames/unlock-reward";
import type { Logger } from "../../shared/logger";
import type { FrameStep } from "../loop/frame-loop";
import { type NoticeQueue, RETRY_DELAYS_MS } from "./notice-queue";

export interface FrameWatchDeps {
  cloudClient: Pick<CloudClient, "claimPresentationBundle">;
  frames: Pick<Frames, "unpresented" | "reconcileFrameAccount">;
  notices: Pick<NoticeQueue, "add">;
  loadModal(): Promise<{ open(reward: UnlockReward): void }>;
  location: Pick<Location, "hostname" | "search">;
  isOnline(): boolean;
  monotonicNow(): number;
  logger: Logger;
}

/** Comparing the quest progress is too slow for every frame. */
const WATCH_INTERVAL_MS = 1000;

/** Asks the server for new frames and backdrops when the pet makes progress, and queues their notices. */
export function createFrameWatch(deps: FrameWatchDeps): FrameStep {
  const { cloudClient, frames, notices, loadModal, isOnline, monotonicNow, logger } = deps;
  let lastUnpresented: Frames["unpresented"] | null = null;
  let lastProgressKey = "";
  let nextWatchAt = 0;
  let isChecking = false;
  let retry: { at: number; count: number } | null = null;

  function queue(reward: UnlockReward, { isPreview = false } = {}): void {
    const keys = presentationKeys(reward);
    notices.add({
      key: isPreview ? "preview" : keys.join(),
      kind: "Frame",
      async claim() {
        // Loaded first, so that a failed download does not use up the claim.
        const modal = await loadModal();
        const isClaimed = isPreview || (await cloudClient.claimPresentationBundle(keys)).claimed;
        return isClaimed ? () => modal.open(reward) : null;
      },
    });
  }

  async function check(retryCount: number): Promise<void> {
    isChecking = true;
    retry = null;
    try {
      await frames.reconcileFrameAccount();
    } catch (error) {
      logger.warn("Frame unlock check failed:", error);
      // Counts 0, 1 and 2 give 5, 15 and 45 seconds. Count 3 is past the end of the list, so the
      // fourth failure in a row sets no retry.
      const delay = RETRY_DELAYS_MS[retryCount];
      if (delay && isOnline()) retry = { at: monotonicNow() + delay, count: retryCount + 1 };
    }
    isChecking = false;
  }

  const preview = localPreviewReward(deps.location);
  if (preview) queue(preview, { isPreview: true });

  return (pet) => {
    // Compared by identity: the list is queued again when it is replaced, and the queue ignores
    // the keys it has seen.
    if (frames.unpresented !== lastUnpresented) {
      lastUnpresented = frames.unpresented;
      for (const reward of unlockRewards(frames.unpresented)) queue(reward);
    }
    const time = monotonicNow();
    // Returns before the progress key is stored, so progress made during a check is still noticed
    // after it.
    if (isChecking || time < nextWatchAt) return;
    nextWatchAt = time + WATCH_INTERVAL_MS;
    const progressKey = progressKeyOf(pet);
    if (progressKey !== lastProgressKey) void check(0);
    else if (retry && time >= retry.at) void check(retry.count);
    // Stored even if the check fails, which is why a failure needs its own retry.
    lastProgressKey = progressKey;
  };
}

function progressKeyOf({ eggRosterId, rosterId, questAdventureProgress, questAreaUnlocks }: VPet): string {
  return JSON.stringify([eggRosterId || rosterId, questAdventureProgress, questAreaUnlocks]);
}
