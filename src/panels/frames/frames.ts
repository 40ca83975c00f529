import type { CloudClient } from "../../cloud/client/cloud-client";
import type { FrameAccountResponse } from "../../cloud/client/responses";
import {
  clampBackdropDarkness,
  DEFAULT_FRAME_ACCOUNT,
  type FrameAccount,
  type FrameAccountUpdate,
  findBackdrop,
  findFrame,
  type StyleKind,
  updateFrameAccount,
} from "../../data/built-in/frames";
import type { RosterRecord } from "../../data/rosters";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { type FrameConfig, rosterFrameConfig, rosterRequiresFrame } from "../../render/device-frame";
import type { DialogOptions } from "../../render/page/dialog";
import { chainByKey, latestOnly } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { KeyValueStore } from "../../shared/storage";
import { buildFrameOptions, DEFAULT_FRAME, type FrameOption } from "./frame-options";
import type { StyleIds } from "./unlock-reward";

export interface FramesDeps {
  cloudClient: Pick<
    CloudClient,
    | "isAuthenticated"
    | "getFrames"
    | "reconcileFrames"
    | "selectFrame"
    | "selectBackdrop"
    | "purchaseFrame"
    | "purchaseBackdrop"
  >;
  renderer: Pick<CanvasRenderer, "assets" | "setSelectedFrame" | "activeRosterSettings">;
  storage: KeyValueStore;
  listRosters(): readonly RosterRecord[];
  applyEconomy(response: FrameAccountResponse): unknown;
  /** Called when the account has gained frames or backdrops. */
  onUnlocked(): unknown;
  /** Runs a change while the page is faded to black. */
  fade(apply: () => Promise<void>): Promise<unknown>;
  render(): unknown;
  logger: Logger;
}

/** Shown in place of the account's choice while the player browses. */
export interface StylePreview {
  frameId?: string;
  backdropId?: string;
  /** In percent. */
  darkness?: number;
}

export type Frames = ReturnType<typeof createFrames>;

export const FRAME_NOT_SAVED: DialogOptions = {
  title: "Not Saved",
  message: "The frame could not be saved to your account, so your other devices will not show it.",
  tone: "warning",
};

const FRAME_SELECTION_STORAGE_KEY = "zelvo_frame_selection";

/** Manages the account's device frame and the backdrop behind it. */
export function createFrames(deps: FramesDeps) {
  const { cloudClient, renderer, storage, logger } = deps;
  const beginShowing = latestOnly();
  const inTurn = chainByKey();
  // The stored choice stands in until the server has answered.
  let account: FrameAccount = updateFrameAccount(DEFAULT_FRAME_ACCOUNT, {
    selectedFrameId: storage.get(FRAME_SELECTION_STORAGE_KEY),
  });
  let unpresented: StyleIds = { frameIds: [], backdropIds: [] };
  /** A frame chosen on this page that the server has not stored. */
  let unsavedFrameId: string | null = null;
  let preview: StylePreview = {};
  let hasServerReplied = false;

  const ownedFrames = () => buildFrameOptions(deps.listRosters(), account);

  function selectedFrame(): FrameOption {
    const selectedId = unsavedFrameId ?? account.selectedFrameId;
    return ownedFrames().find(({ id }) => id === selectedId) ?? DEFAULT_FRAME;
  }

  /** The frame that the active roster must be shown in, if any. */
  function requiredFrame(): FrameOption | null {
    if (!rosterRequiresFrame(renderer.activeRosterSettings)) return null;
    const { id, asset } = rosterFrameConfig(renderer.activeRosterSettings);
    return { id, asset, label: id.replace(/[-_]+/g, " ").toUpperCase() };
  }

  /** Applies the frame and backdrop once both images have loaded. */
  async function applyFrameSelection({ animate = false } = {}): Promise<void> {
    const isNewest = beginShowing();
    const { frameId, backdropId = account.selectedBackdropId } = preview;
    const frame = frameId ? (findFrame(frameId) ?? DEFAULT_FRAME) : selectedFrame();
    const config = frameConfig(frame, backdropId);
    const { assets } = renderer;
    const load = (path: string) => assets.loadAsset(assets.getPublicAssetPath(path));
    await Promise.all([load(config.asset), load(config.background)]);
    const apply = async () => {
      if (!isNewest()) return;
      renderer.setSelectedFrame(config);
      await deps.render();
    };
    await (animate ? deps.fade(apply) : apply());
  }

  /** Requests go one at a time, so that an older response never replaces a newer one. */
  function send(request: () => Promise<FrameAccountResponse>): Promise<FrameAccountResponse> {
    return inTurn("account", async () => {
      const response = await request();
      account = updateFrameAccount(account, response);
      hasServerReplied = true;
      return response;
    });
  }

  /** Has the server grant what the player has earned. Rejects if the request fails. */
  async function reconcileFrameAccount(): Promise<void> {
    if (!cloudClient.isAuthenticated()) return;
    const response = await send(() => cloudClient.reconcileFrames());
    const { unpresentedFrameIds: frameIds = [], unpresentedBackdropIds: backdropIds = [] } = response;
    unpresented = { frameIds, backdropIds };
    await applyFrameSelection();
    if (response.newlyUnlockedFrameIds?.length) await deps.onUnlocked();
  }

  async function readFrameAccount(): Promise<void> {
    if (!cloudClient.isAuthenticated()) return;
    await send(() => cloudClient.getFrames());
    await applyFrameSelection();
  }

  async function syncFrameSelection(frameId: string): Promise<boolean> {
    try {
      await send(() => cloudClient.selectFrame(frameId));
      if (unsavedFrameId === frameId) unsavedFrameId = null;
      return true;
    } catch (error) {
      logger.warn("Frame selection sync failed:", error);
      return false;
    }
  }

  return {
    get account(): FrameAccount {
      return account;
    },
    /** What the account owns but no device has announced. Replaced by each reconciliation. */
    get unpresented(): StyleIds {
      return unpresented;
    },
    /** In percent. */
    get darkness(): number {
      return preview.darkness ?? account.backdropDarkness;
    },

    ownedFrames,
    selectedFrame,
    requiredFrame,
    effectiveFrame: (): FrameOption => requiredFrame() ?? selectedFrame(),
    selectedBackdropLabel: (): string =>
      findBackdrop(account.selectedBackdropId)?.label ?? DEFAULT_FRAME.label,

    reconcileFrameAccount,
    /** Reconciles or only reads the account. A failure is logged and the current choice is shown. */
    async refresh({ reconcile = true } = {}): Promise<void> {
      try {
        await (reconcile ? reconcileFrameAccount() : readFrameAccount());
      } catch (error) {
        logger.warn("Frame account bootstrap failed:", error);
        await applyFrameSelection();
      }
    },

    /** Shows an earlier copy of the account, unless the server has sent the current one. */
    async restore(copy: FrameAccountUpdate): Promise<void> {
      if (hasServerReplied) return;
      account = updateFrameAccount(account, copy);
      await applyFrameSelection();
    },

    /** Shows a style without selecting it. An empty preview restores the selection. */
    preview(next: StylePreview): Promise<void> {
      const isSameImage = next.frameId === preview.frameId && next.backdropId === preview.backdropId;
      preview = next;
      return isSameImage ? Promise.resolve() : applyFrameSelection();
    },

    /** Shows the frame at once. Returns false if the account did not save it; the choice stays on this page. */
    async selectFrame(frameId: string, options?: { animate: boolean }): Promise<boolean> {
      unsavedFrameId = frameId;
      storage.set(FRAME_SELECTION_STORAGE_KEY, frameId);
      const [isSaved] = await Promise.all([syncFrameSelection(frameId), applyFrameSelection(options)]);
      return isSaved;
    },

    /** Returns false, and changes nothing, if the account did not save the backdrop. */
    async selectBackdrop(backdropId: string, darkness: number): Promise<boolean> {
      try {
        await send(() => cloudClient.selectBackdrop(backdropId, clampBackdropDarkness(darkness)));
      } catch (error) {
        logger.warn("Backdrop selection sync failed:", error);
        return false;
      }
      await applyFrameSelection();
      return true;
    },

    /** Buys with Bits. Returns false if the account already owned it; rejects only if the request fails. */
    async purchase(kind: StyleKind, id: string): Promise<boolean> {
      const response = await send(() =>
        kind === "frame" ? cloudClient.purchaseFrame(id) : cloudClient.purchaseBackdrop(id),
      );
      try {
        deps.applyEconomy(response);
        await deps.onUnlocked();
      } catch (error) {
        logger.warn("Failed to refresh the account after a purchase:", error);
      }
      return response.purchased !== false;
    },
  };
}

/** An unknown backdrop falls back to the default one. */
function frameConfig({ id, asset }: FrameOption, backdropId: string): FrameConfig {
  const frame = { ...rosterFrameConfig(), id, asset };
  const background = findBackdrop(backdropId)?.background;
  return background ? { ...frame, background, backgroundFit: "cover", backgroundMotion: "drift" } : frame;
}
