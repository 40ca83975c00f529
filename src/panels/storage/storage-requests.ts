import type { PetStorage } from "../../cloud/pets/pet-storage";
import type { VPet } from "../../core/vpet";
import type { EconomyRecord } from "../../data/economy";
import { latestOnly } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { panelFailureText } from "../overlays/failure-text";
import { type StorageState, storageSlotCount } from "./storage-state";

const REFRESH_MS = 5000;
const FEEDBACK_MS = 1600;

export interface StorageRequestDeps {
  petStorage: Pick<PetStorage, "list">;
  getPet(): VPet | null;
  economy(): Pick<EconomyRecord, "bits" | "storageSlots">;
  loadEconomy(): Promise<unknown>;
  purchaseStorageSlots(sku: string): Promise<{ ok: boolean; reason?: string }>;
  monotonicNow(): number;
  logger: Logger;
}

const listKey = (pets: StorageState["pets"]) => pets.map(({ id, isActive }) => `${id}:${isActive}`).join();

/** Runs the storage panel's server requests, one at a time, and shows their outcome in its state. */
export function createStorageRequests(state: StorageState, deps: StorageRequestDeps) {
  const { getPet, monotonicNow, logger } = deps;
  const beginRequest = latestOnly();
  let refreshAt = Number.POSITIVE_INFINITY;
  let isActing = false;

  /** Tells a player without a pet why the storage cannot be closed. */
  function showWakeHint(): void {
    state.error = state.pets.length > 0 ? "WAKE UP TO LEAVE" : "CHOOSE A PARTNER";
  }

  /** A quiet refresh shows neither that it is running nor that it failed. */
  async function refresh({ quiet = false } = {}): Promise<void> {
    const isLatest = beginRequest();
    refreshAt = Number.POSITIVE_INFINITY;
    if (!quiet) Object.assign(state, { loading: true, error: "" });
    try {
      const [pets] = await Promise.all([deps.petStorage.list(), deps.loadEconomy()]);
      if (!isLatest()) return;
      const pet = getPet();
      const before = state.isListed ? listKey(state.pets) : null;
      state.isListed = true;
      // An active pet that this page is not playing can be woken like a stored one.
      state.pets = pet ? pets : pets.map((listed) => ({ ...listed, isActive: false }));
      state.activePet = pet;
      state.storageSlots = deps.economy().storageSlots;
      state.selectedIndex = Math.min(state.selectedIndex, storageSlotCount(state));
      if (!quiet || listKey(state.pets) !== before) {
        // A changed list outdates the status line: a request whose response was lost may have succeeded.
        if (pet) state.error = "";
        else showWakeHint();
      }
    } catch (error) {
      logger.warn("Canvas storage failed:", error);
      if (!isLatest()) return;
      if (!quiet) state.error = panelFailureText(error);
    }
    state.loading = false;
    refreshAt = monotonicNow() + REFRESH_MS;
  }

  return {
    refresh,
    showWakeHint,
    isActing: () => isActing,

    /** Closes the sheet and blocks input until `action` has ended. Resolves to whether it succeeded. */
    async run(warning: string, action: () => Promise<unknown>): Promise<boolean> {
      // A list request that is already in flight would return stale data.
      beginRequest();
      isActing = true;
      Object.assign(state, { confirm: null, loading: true, error: "" });
      try {
        await action();
        return true;
      } catch (error) {
        logger.warn(warning, error);
        state.error = panelFailureText(error);
        return false;
      } finally {
        isActing = false;
        state.loading = false;
        refreshAt = monotonicNow() + REFRESH_MS;
      }
    },

    async buy(sku: string): Promise<void> {
      const { shop } = state;
      if (!shop || shop.loading) return;
      Object.assign(shop, { loading: true, feedback: "", error: false });
      const { ok, reason } = await deps.purchaseStorageSlots(sku);
      const failure = reason === "NO_BITS" ? "NEED BITS" : "ERROR";
      const feedbackUntil = monotonicNow() + FEEDBACK_MS;
      Object.assign(shop, { loading: false, feedback: ok ? "UNLOCKED" : failure, feedbackUntil, error: !ok });
      state.storageSlots = deps.economy().storageSlots;
    },

    /** Call in every frame while the panel is open. */
    update(): void {
      const { shop, confirm, loading } = state;
      const now = monotonicNow();
      if (shop?.feedback && now >= shop.feedbackUntil) Object.assign(shop, { feedback: "", error: false });
      if (now >= refreshAt && !loading && !confirm && !shop) void refresh({ quiet: true });
    },
  };
}
