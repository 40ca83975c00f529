import type { CloudClient } from "../../cloud/client/cloud-client";
import type { FrameAccountResponse } from "../../cloud/client/responses";
import {
  BACKDROP_CATALOG,
  COMMON_STYLE_ID,
  clampBackdropDarkness,
  DEFAULT_FRAME_ACCOUNT,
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
  /** Called when the server reports newly unlocked frames. */
  onUnlocked(): unknown;
  render(): unknown;
  logger: Logger;
}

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

/** Manages the account's device frame and the backdrop behind it. */
export function createFrames({ client, renderer, onUnlocked, render, logger }: FramesDeps) {
  const beginChoice = latestOnly();
  const beginShowing = latestOnly();
  let account: FrameAccount = DEFAULT_FRAME_ACCOUNT;
  let preview: BackdropChoice | null = null;

  const chosenBackdrop = (): BackdropChoice =>
    preview ?? { backdropId: account.selectedBackdropId, darkness: account.backdropDarkness };

  /** Applies the frame and backdrop once both images have loaded. */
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

  /** Applies a selection optimistically. Returns false if the server did not save it. */
  async function choose(
    choice: Partial<FrameAccount>,
    send: () => Promise<FrameAccountResponse>,
  ): Promise<boolean> {
    const isNewest = beginChoice();
    account = { ...account, ...choice };
    const shown = show();
    try {
      const response = await send();
      if (isNewest()) account = updateFrameAccount(account, { ...response, ...choice });
      return true;
    } catch (error) {
      logger.error("Failed to save the frame or backdrop selection:", error);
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

    /** Fetches what the account owns. On failure the current state is kept. */
    async refresh(): Promise<void> {
      if (!client.isAuthenticated()) return;
      const isNewest = beginChoice();
      try {
        const response = await client.reconcileFrames();
        if (!isNewest()) return;
        account = updateFrameAccount(account, response);
        await show();
        if (response.newlyUnlockedFrameIds?.length) await onUnlocked();
      } catch (error) {
        logger.warn("Failed to load the account's frames and backdrops:", error);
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

    /** Shows a backdrop without selecting it; null restores the selected one. */
    async preview(choice: BackdropChoice | null): Promise<void> {
      const before = chosenBackdrop().backdropId;
      preview = choice;
      if (chosenBackdrop().backdropId !== before) await show();
    },
  };
}

/** Unknown ids fall back to the common frame and backdrop. */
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
