/*
 * Turns a press on a memory-card popup into changes of the pet and requests to the cloud. A press
 * enters through the returned function, which drops it while a request is marked as running, and
 * is then looked up in a table of handlers. Erasing, rewriting and resetting first store a
 * question on the pet, and a later press of accept reads it back and carries it out. Inventories
 * from the server go to the pet in `state`, which may have been replaced since the press.
 */
import {
  canArchive,
  detailsMemory,
  memoryInventory,
  memoryToReplace,
  normalizeMemoryInventory,
} from "../../battle/memory-records";
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { MemoryResponse } from "../../cloud/client/responses";
import { FAILURE_FEEDBACK_MS } from "../../core/presentation/screens";
import type { VPet } from "../../core/vpet";
import { SKU } from "../../data/economy";
import type { PetSound } from "../../data/screens";
import type { MenuHitId } from "../../render/hits";
import { startRebirthArchiveTimeline } from "../../render/scene/rebirth-timeline";
import { errorCode, errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";

export interface MemoryControllerDeps {
  cloudClient: Pick<
    CloudClient,
    "isAuthenticated" | "archiveOmbriMemory" | "eraseOmbriMemory" | "buyOmbriMemoryCardWithBits"
  >;
  state: { readonly pet: VPet | null };
  getCurrentPetId(): number | null;
  isOfflinePlayActive(): boolean;
  /** Rejects if the pet could not be saved. */
  ensureSaved(): Promise<unknown>;
  applyEconomy(response: MemoryResponse): unknown;
  buyEconomySku(sku: string): Promise<boolean>;
  loadPaymentAvailability(): unknown;
  playSound(sound: PetSound): void;
  monotonicNow(): number;
  logger: Logger;
}

/** Carries out a control of the memory-card popups. Never rejects. */
export type MemoryController = (hit: MenuHitId, pet: VPet) => Promise<void>;

export function createOmbriMemoryController(deps: MemoryControllerDeps): MemoryController {
  const { cloudClient, state, getCurrentPetId, playSound, logger } = deps;
  // Worked out at each call, because the login and offline play can change while a popup is open.
  const isConnected = () => cloudClient.isAuthenticated() && !deps.isOfflinePlayActive();

  type Asked = { id: string | null; name: string };

  // The question keeps the memory's id and not its slot, so that the answer can tell whether that
  // memory is still there.
  function ask(pet: VPet, action: "rewrite" | "erase" | "reset", { id, name }: Asked): void {
    pet.ombriMemoryConfirmPopup = { open: true, action, memoryId: id, memoryName: name };
    playSound("Decision");
  }

  function openShop(pet: VPet): void {
    pet.ombriMemoryConfirmPopup = null;
    pet.ombriMemoryShopPopup = { open: true, loading: false };
    deps.loadPaymentAvailability();
  }

  /** These requests change only the inventory, so the rest of the live pet stays as it is. */
  function applyMemoryPetResult({ pet, ombriMemoryInventory }: MemoryResponse): void {
    // An inventory beside the pet wins over the one inside its state. Without a state record the
    // value is false, and the throw below comes before the live pet is touched.
    const inventory = isRecord(pet?.state) && (ombriMemoryInventory ?? pet.state.ombriMemoryInventory);
    if (!inventory) throw new Error("The response has no pet state");
    if (state.pet) state.pet.ombriMemoryInventory = normalizeMemoryInventory(inventory);
  }

  // Runs once or twice for a save. With room it goes straight to the request. With a full
  // inventory the first run has no `confirmedId` and only asks; accepting runs it again with the
  // id from the question.
  async function archiveCurrent(pet: VPet, confirmedId: string | null = null): Promise<void> {
    if (!canArchive(pet)) return;
    const petId = getCurrentPetId();
    if (!isConnected() || !petId) return pet.showMenuFeedback("ONLINE_REQUIRED");
    const replaced = memoryToReplace(pet);
    if (replaced && !confirmedId) return ask(pet, "rewrite", replaced);

    // Has to be set before the first await, or a second press could start another request.
    pet.ombriMemoryLoading = true;
    playSound("Decision");
    try {
      // Must come before the archive request: if the save fails, control goes to the catch and
      // nothing is archived.
      await deps.ensureSaved();
      // A card that has become free since the question spares the old memory.
      applyMemoryPetResult(
        await cloudClient.archiveOmbriMemory(petId, { replaceMemoryId: replaced && confirmedId }),
      );
      // The player may have changed pets during the wait. The other pet then keeps its popup and
      // gets no timeline.
      if (!state.pet || getCurrentPetId() !== petId) return;
      state.pet.ombriMemoryDeathPopup = null;
      state.pet.ombriMemoryArchivePresentation = startRebirthArchiveTimeline(deps.monotonicNow());
      playSound("Evolution");
    } catch (error) {
      // A lack of cards is answered with an offer instead of an error message. The finally block
      // still runs after this return.
      if (errorCode(error) === "OMBRI_MEMORY_CARD_REQUIRED") return openShop(pet);
      logger.warn("OmbriMemory archive failed:", error);
      state.pet?.showMenuFeedback("MEMORY_ERROR", FAILURE_FEEDBACK_MS);
    } finally {
      // Cleared on the pet that was passed in, which is where it was set, even if `state.pet` is
      // another one by now.
      pet.ombriMemoryLoading = false;
    }
  }

  async function erase(pet: VPet, memoryId: string): Promise<void> {
    const petId = getCurrentPetId();
    if (!petId) return;
    pet.ombriMemoryLoading = true;
    try {
      // The second argument of `then` sees only a failed request. An error thrown by
      // `applyMemoryPetResult` skips it and ends in the catch below.
      await cloudClient.eraseOmbriMemory(petId, memoryId).then(applyMemoryPetResult, (error) => {
        if (errorCode(error) !== "OMBRI_MEMORY_NOT_FOUND") throw error;
        // It is already gone, for example after a request whose response was lost.
        const { memories, ...inventory } = memoryInventory(pet);
        pet.ombriMemoryInventory = { ...inventory, memories: memories.filter(({ id }) => id !== memoryId) };
      });
      // Reached both after a real erase and when the memory was already gone, so the details close
      // either way.
      pet.ombriMemoryStatusDetailsId = null;
      playSound("Decision");
    } catch (error) {
      logger.warn("OmbriMemory erase failed:", error);
      state.pet?.showMenuFeedback("MEMORY_ERROR", FAILURE_FEEDBACK_MS);
    } finally {
      pet.ombriMemoryLoading = false;
    }
  }

  function startNextLife(pet: VPet): void {
    pet.ombriMemoryDeathPopup = null;
    pet.startRebirth();
  }

  /** Acts on the memory that the question named, and on no other if that one is gone. */
  async function acceptConfirmation(pet: VPet): Promise<void> {
    const { action, memoryId } = pet.ombriMemoryConfirmPopup ?? {};
    // Cleared before any work starts, so the question is answered once. A reset needs no memory
    // and leaves before the lookup.
    pet.ombriMemoryConfirmPopup = null;
    if (action === "reset") return startNextLife(pet);
    const memory = memoryInventory(pet).memories.find(({ id }) => id === memoryId);
    if (memory) await (action === "erase" ? erase : archiveCurrent)(pet, memory.id);
  }

  // Handles its own failures and reports them as false, which `buy` turns into a shop that stays
  // open.
  async function buyCardWithBits(pet: VPet): Promise<boolean> {
    if (!isConnected()) {
      state.pet?.showMenuFeedback("ONLINE_REQUIRED");
      return false;
    }
    try {
      // Sends the capacity that the purchase should lead to: with 1 now, it sends 2.
      const response = await cloudClient.buyOmbriMemoryCardWithBits(memoryInventory(pet).capacity + 1);
      deps.applyEconomy(response);
      if (state.pet && response.ombriMemoryInventory) {
        state.pet.ombriMemoryInventory = normalizeMemoryInventory(response.ombriMemoryInventory);
      }
      playSound("Decision");
      return true;
    } catch (error) {
      logger.warn("OmbriMemory card purchase failed:", error);
      // Too few Bits is recognised by the wording of the message, in either case of letters.
      // Another wording shows the general shop error.
      const feedback = /not enough bits/i.test(errorMessage(error)) ? "NO_BITS" : "SHOP_ERROR";
      state.pet?.showMenuFeedback(feedback, FAILURE_FEEDBACK_MS);
      return false;
    }
  }

  /** The shop stays open after a failure. */
  async function buy(pet: VPet, pay: () => Promise<boolean>): Promise<void> {
    // While `loading` is set, the controller drops other presses, closing included. `pay`
    // therefore has to resolve even when the purchase fails, or the second assignment would not
    // clear it.
    pet.ombriMemoryShopPopup = { open: true, loading: true };
    pet.ombriMemoryShopPopup = { open: !(await pay()), loading: false };
  }

  function close(pet: VPet, closed: Partial<VPet>): void {
    Object.assign(pet, closed);
    playSound(pet.screen === "STATUS" ? "Option_click" : "Decision");
  }

  // Handlers are called with the pet alone, so a direct press of save leaves `confirmedId` at
  // null. A hit that has no entry does nothing.
  const controls: Partial<Record<MenuHitId, (pet: VPet) => unknown>> = {
    OMBRIMEMORY_SAVE: archiveCurrent,
    OMBRIMEMORY_REBIRTH: (pet) => ask(pet, "reset", { id: null, name: pet.name }),
    OMBRIMEMORY_ERASE(pet) {
      const memory = detailsMemory(pet);
      if (memory) ask(pet, "erase", memory);
    },
    OMBRIMEMORY_CONFIRM_ACCEPT: acceptConfirmation,
    // The sound is played here because `openShop` is silent: a refused save opens the shop too.
    OMBRIMEMORY_SHOP_OPEN(pet) {
      openShop(pet);
      playSound("Decision");
    },
    OMBRIMEMORY_BUY_BITS: (pet) => buy(pet, () => buyCardWithBits(pet)),
    OMBRIMEMORY_BUY_USD: (pet) => buy(pet, () => deps.buyEconomySku(SKU.OMBRI_MEMORY_CARD)),
    OMBRIMEMORY_DEATH_CLOSE: (pet) => close(pet, { ombriMemoryDeathPopup: null }),
    OMBRIMEMORY_CONFIRM_CANCEL: (pet) => close(pet, { ombriMemoryConfirmPopup: null }),
    OMBRIMEMORY_DETAILS_CLOSE: (pet) => close(pet, { ombriMemoryStatusDetailsId: null }),
    OMBRIMEMORY_SHOP_CLOSE: (pet) => close(pet, { ombriMemoryShopPopup: { open: false, loading: false } }),
  };

  return async (hit, pet) => {
    // Both flags are read at the moment of the press, and they cover the cancel and close controls
    // as well.
    if (!pet.ombriMemoryLoading && !pet.ombriMemoryShopPopup?.loading) await controls[hit]?.(pet);
  };
}
