/*
 * Puts the memory screen, whose code loads on first use, behind a popup of the device, and opens
 * it when the grave is pressed. Archiving leaves a timed presentation on the pet, and a step waits
 * for its end before the next life begins. Two hooks carry the card inventory from the old pet to
 * the one that replaces it.
 */
import { detailsMemory } from "../../battle/memory-records";
import type { VPet } from "../../core/vpet";
import { lazyDrawing } from "../../render/lazy-drawing";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** The grave's popup, which archives a dead pet or starts its next life, and the details of a memory. */
export function memoryCards(game: Game): Feature {
  const { cloudClient, state, renderer, services, purchases, playSound, monotonicNow, logger } = game;
  const screen = lazyDrawing(async () => {
    const { createMemoryScreen } = await import("../../album/memory-cards/memory-screen");
    return createMemoryScreen({
      cloudClient,
      state,
      getCurrentPetId: services.session.getCurrentPetId,
      isOfflinePlayActive: game.isOfflinePlayActive,
      ensureSaved: services.ensureSaved,
      applyEconomy: game.account.economy.applyEconomy,
      buyEconomySku: purchases.buyEconomySku,
      loadPaymentAvailability: purchases.loadPaymentAvailability,
      playSound,
      monotonicNow,
      logger,
    });
  });

  // A card is paid for in another window, and the response to a save brings it.
  window.addEventListener("focus", () => {
    // Returning to the window saves only if a checkout was opened here and the pet is dead, so
    // ordinary changes of focus cause no request.
    if (purchases.hasOpenedCheckout() && state.pet?.isDead) void services.saveGame(true);
  });

  // Held between the two hooks below: filled when a pet is created, used when it is loaded.
  let inventory: VPet["ombriMemoryInventory"];

  return {
    // The page's own records do not hold the account's cards, so a pet rebuilt from one takes them over.
    onPetCreated() {
      inventory = state.pet?.ombriMemoryInventory;
    },
    onPetLoaded(pet, record) {
      // A record that has the key wins, even if its value is empty. Only a record without it takes
      // over the remembered cards.
      if (inventory && !("ombriMemoryInventory" in record)) pet.ombriMemoryInventory = inventory;
    },
    popups: [
      {
        // The pet is tested first, so screen is not called from here without a popup to show.
        // Until the drawing is there it gives null, and the popup counts as closed.
        isOpen: (pet) => isMemoryPopupOpen(pet) && screen() !== null,
        draw: (...args) => screen()?.draw(...args),
        question: (...args) => screen()?.question?.(...args),
        risk: (...args) => screen()?.risk?.(...args) ?? null,
        speak: (...args) => screen()?.speak?.(...args) ?? "",
        // Without a loaded screen a touch hits nothing; the neighbouring handlers likewise fall
        // back to null, empty text or false.
        hit: (...args) => screen()?.hit?.(...args) ?? null,
        act: (...args) => screen()?.act?.(...args) ?? null,
        scroll: (...args) => screen()?.scroll?.(...args) ?? false,
        key: (...args) => screen()?.key?.(...args),
      },
    ],
    steps: {
      memoryArchive(pet) {
        const presentation = pet.ombriMemoryArchivePresentation;
        if (!presentation || monotonicNow() < presentation.endsAt) return;
        // Cleared before the rebirth starts, so the next frame does not start it again.
        pet.ombriMemoryArchivePresentation = null;
        pet.startRebirth({ presentationComplete: true });
      },
    },
    commands: {
      pressGrave(pet) {
        // A second press during the rebirth or the presentation would open the popup over them.
        if (pet.isRebirthing || pet.ombriMemoryArchivePresentation) return;
        pet.ombriMemoryDeathPopup = { open: true };
        renderer.hoverMenuHint = null;
        playSound("Decision");
      },
    },
  };
}

/**
 * On the status screen only an opened memory counts, whether the pet lives or not. Elsewhere the
 * pet must be dead, not yet in rebirth, and its grave pressed.
 */
function isMemoryPopupOpen(pet: VPet): boolean {
  if (pet.screen === "STATUS") return detailsMemory(pet) !== null;
  return pet.isDead && !pet.isRebirthing && Boolean(pet.ombriMemoryDeathPopup);
}
