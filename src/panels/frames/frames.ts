import type { FrameAccountAnswer } from "../../cloud/client/answers";
import type { CloudClient } from "../../cloud/client/cloud-client";
import {
  BACKDROP_CATALOG,
  COMMON_STYLE_ID,
  clampBackdropDarkness,
  FIRST_FRAME_ACCOUNT,
  FRAME_CATALOG,
  type FrameAccount,
  findBackdrop,
  updateFrameAccount,
} from "../../data/built-in/frames";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { type FrameConfig, rosterFrameConfig } from "../../render/device-frame";
import { latestOnly } from "../../shared/flight";
import type { Logger } from "../../shared/logger";

export interface FramesDeps {
  client: Pick<CloudClient, "isAuthenticated" | "reconcileFrames" | "selectFrame" | "selectBackdrop">;
  renderer: Pick<CanvasRenderer, "assets" | "setSelectedFrame">;
  /** The server has granted frames that this page did not know of. */
  onUnlocked(): unknown;
  render(): unknown;
  logger: Logger;
}

/** Something to choose: an id and a name in capitals. */
export interface StyleOption {
  id: string;
  label: string;
}

export interface BackdropChoice {
  backdropId: string;
  /** In percent. */
  darkness: number;
}

export type Frames = ReturnType<typeof createFrames>;

const DEFAULT: StyleOption = { id: COMMON_STYLE_ID, label: "DEFAULT" };

/** The player's device and the picture behind it, as the account has them. */
export function createFrames({ client, renderer, onUnlocked, render, logger }: FramesDeps) {
  const beginChoice = latestOnly();
  const beginShowing = latestOnly();
  let account: FrameAccount = FIRST_FRAME_ACCOUNT;
  let preview: BackdropChoice | null = null;

  const chosenBackdrop = (): BackdropChoice =>
    preview ?? { backdropId: account.selectedBackdropId, darkness: account.backdropDarkness };

  /** Puts device and backdrop on the page as soon as both pictures are there. */
  async function show(): Promise<void> {
    const isNewest = beginShowing();
    const frame = frameConfig(account.selectedFrameId, chosenBackdrop().backdropId);
    const { assets } = renderer;
    const load = (path: string) => assets.loadAsset(assets.getPublicAssetPath(path));
    await Promise.all([load(frame.asset), load(frame.background)]);
    if (!isNewest()) return;
    renderer.setSelectedFrame(frame);
    await render();
  }

  /** What was chosen counts here at once; false when the server has not taken it. */
  async function choose(
    choice: Partial<FrameAccount>,
    send: () => Promise<FrameAccountAnswer>,
  ): Promise<boolean> {
    const isNewest = beginChoice();
    account = { ...account, ...choice };
    const shown = show();
    try {
      const answer = await send();
      if (isNewest()) account = updateFrameAccount(account, { ...answer, ...choice });
      return true;
    } catch (error) {
      logger.error("The choice of device or backdrop could not be saved:", error);
      return false;
    } finally {
      await shown;
    }
  }

  return {
    get account(): FrameAccount {
      return account;
    },
    /** In percent. */
    get darkness(): number {
      return chosenBackdrop().darkness;
    },

    frameOptions: (): StyleOption[] => [
      DEFAULT,
      ...FRAME_CATALOG.filter(({ id }) => account.unlockedFrameIds.includes(id)),
    ],
    backdropOptions: (): StyleOption[] => [
      DEFAULT,
      ...BACKDROP_CATALOG.filter(({ id }) => account.unlockedBackdropIds.includes(id)),
    ],

    /** Asks the server what the account owns now; without an answer it stays as it was. */
    async refresh(): Promise<void> {
      if (!client.isAuthenticated()) return;
      const isNewest = beginChoice();
      try {
        const answer = await client.reconcileFrames();
        if (!isNewest()) return;
        account = updateFrameAccount(account, answer);
        await show();
        if (answer.newlyUnlockedFrameIds?.length) await onUnlocked();
      } catch (error) {
        logger.warn("Devices and backdrops of the account could not be read:", error);
      }
    },

    selectFrame: (frameId: string): Promise<boolean> =>
      choose({ selectedFrameId: frameId }, () => client.selectFrame(frameId)),

    selectBackdrop(choice: BackdropChoice): Promise<boolean> {
      preview = null;
      const { backdropId } = choice;
      const backdropDarkness = clampBackdropDarkness(choice.darkness);
      return choose({ selectedBackdropId: backdropId, backdropDarkness }, () =>
        client.selectBackdrop(backdropId, backdropDarkness),
      );
    },

    /** Shows a backdrop that is not chosen yet; null goes back to the chosen one. */
    async preview(choice: BackdropChoice | null): Promise<void> {
      const before = chosenBackdrop().backdropId;
      preview = choice;
      if (chosenBackdrop().backdropId !== before) await show();
    },
  };
}

/** A device before the backdrop that the player likes; what the catalogues lack is the common one. */
function frameConfig(frameId: string, backdropId: string): FrameConfig {
  const common = rosterFrameConfig();
  const frame = FRAME_CATALOG.find(({ id }) => id === frameId) ?? common;
  const backdrop = findBackdrop(backdropId);
  return {
    ...common,
    id: frame.id,
    asset: frame.asset,
    ...(backdrop && {
      background: backdrop.background,
      backgroundFit: "cover",
      backgroundMotion: "drift",
    }),
  };
}
