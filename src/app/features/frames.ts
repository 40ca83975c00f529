/*
 * Watches for new frames and backdrops, queues their notices and redraws the backdrop after each
 * drawing. A confirmed notice leads to the style picker, opened at the reward. The watch and the
 * backdrop use the same account frames, and the unlock dialog loads its code on first use.
 */
import type { UnlockReward } from "../../panels/frames/unlock-reward";
import { lazy } from "../../shared/lazy";
import { createBackdrop } from "../backdrop/backdrop";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createFrameWatch } from "../unlocks/frame-watch";

/** The frame around the screen, the backdrop behind the device, and the notices for new ones. */
export function frames(game: Game): Feature {
  const { cloudClient, renderer, account, commands, playSound, isOnline, monotonicNow, logger } = game;

  // Stays undefined until beforeFirstScreen has run, so drawings before that leave the backdrop
  // alone.
  let updateBackdrop: (() => void) | undefined;
  const loadModal = lazy(async () => {
    const { createFrameUnlockModal } = await import("../../panels/frames/unlock-modal");
    return createFrameUnlockModal({ host: document.body, playSound, onConfirm: openFramePickerForReward });
  });

  async function openFramePickerForReward({ frame, backdrop }: UnlockReward): Promise<void> {
    try {
      // A reward with both a frame and a backdrop opens the picker at the frame.
      await commands.openStylePicker(frame ? "frame" : "backdrop", (frame ?? backdrop)?.id);
    } catch (error) {
      // Ends here with a log entry, so the dialog that called this gets no rejected promise.
      logger.warn("The frame picker could not be opened:", error);
    }
  }

  return {
    steps: {
      frameUnlocks: createFrameWatch({
        cloudClient,
        frames: account.frames,
        notices: game.unlockNotices,
        loadModal,
        location,
        isOnline,
        monotonicNow,
        logger,
      }),
      unlockNotices: game.unlockNotices.advance,
    },
    // Any earlier, the images' versions are unknown, and the backdrop would be fetched under two URLs.
    beforeFirstScreen() {
      updateBackdrop = createBackdrop({ root: document.documentElement, renderer, frames: account.frames });
      updateBackdrop();
    },
    afterDraw: () => updateBackdrop?.(),
  };
}
