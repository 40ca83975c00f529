/*
 * Describes the death popup, the question and the card shop as views built from the canvas size
 * and the pet. Each one returns its way back, its speech, its buttons and a function that draws
 * the rest. The views change nothing: the buttons only name a hit, which the controller carries
 * out, and they are painted by the screen that asked for the view. Labels and disabled states are
 * worked out anew on each call, so they follow the pet.
 */
import {
  canArchive,
  MEMORY_CARD_BITS,
  MIN_MEMORY_STAGE,
  memoryInventory,
  memoryOfCurrentDeath,
  memoryRecordsCurrentDeath,
  memoryToReplace,
} from "../../battle/memory-records";
import type { VPet } from "../../core/vpet";
import { PRICE_CENTS, SKU } from "../../data/economy";
import { drawDimBackdrop, drawPopupPanel, drawShopFrame } from "../../panels/shops/shop-widgets";
import { drawMemoryCardIcon, drawMemorySprite } from "../../panels/status/memory-section";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawListButton, drawPopupTitle } from "../../render/widgets/popup-widgets";
import { formatCount } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import { confirmPopupLayout, deathPopupLayout, memoryShopLayout } from "./layouts";
import type { MemoryButton, MemoryView } from "./view";

export const deathPopup: MemoryView = (size, pet) => {
  const layout = deathPopupLayout(size);
  return {
    back: { hit: "OMBRIMEMORY_DEATH_CLOSE", rect: layout.close },
    speech: `${pet.name} has died`,
    buttons: [
      {
        hit: "OMBRIMEMORY_SAVE",
        rect: layout.save,
        label: saveLabel(pet),
        disabled: !canArchive(pet),
        // It ends the life that a backup could have continued.
        risk: "loss",
      },
      { hit: "OMBRIMEMORY_REBIRTH", rect: layout.rebirth, label: "RESET EGG" },
    ],
    // The frame comes first because the card is drawn on top of it.
    draw(renderer) {
      drawShopFrame(renderer, layout, "OMBRIMEMORY", renderer.hoverMenuHint === "OMBRIMEMORY_DEATH_CLOSE");
      drawTargetCard(renderer, pet, layout.record);
    },
  };
};

/**
 * The order of the tests decides the label. A save in progress hides the other states, and a death
 * that is already recorded must not offer another save, even if a card could be replaced.
 */
function saveLabel(pet: VPet): string {
  if (pet.ombriMemoryLoading) return "SAVING...";
  if (memoryRecordsCurrentDeath(pet)) return "DATA SAVED";
  if (pet.stage < MIN_MEMORY_STAGE) return "TOO YOUNG";
  return memoryToReplace(pet) ? "REWRITE" : "SAVE";
}

/** The card that holds the pet, or that it would be saved on. */
function drawTargetCard(renderer: CanvasRenderer, pet: VPet, rect: LayoutRect): void {
  const { x, y, w } = rect;
  const { memories } = memoryInventory(pet);
  // Once the death is recorded, its own memory is shown in place of the one that a save would
  // replace. If neither exists, the next free slot is shown.
  const memory = memoryOfCurrentDeath(pet) ?? memoryToReplace(pet);
  drawListButton(renderer, rect);
  drawMemoryCardIcon(renderer, x + 2, y + 2);
  if (memory) {
    drawMemorySprite(renderer, memory, x + 19, y + 2);
    drawFittedText(renderer, memory.name.toUpperCase(), x + 38, y + 3, w - 40);
    drawFittedText(renderer, `SLOT ${memories.indexOf(memory) + 1}`, x + 38, y + 11, w - 40, THEME.textDim);
  } else {
    // The free slot follows the stored memories: with two of them it reads "S3 EMPTY".
    drawFittedText(renderer, `S${memories.length + 1} EMPTY`, x + 22, y + 7, w - 24, THEME.textDim);
  }
}

/** Before a rewrite it also offers a new card. */
export const confirmPopup: MemoryView = (size, pet) => {
  // The defaults only let the view be built without a question on the pet. A reset carries the
  // pet's own name here, not that of a memory.
  const { action = "erase", memoryName = "" } = pet.ombriMemoryConfirmPopup ?? {};
  const offersCard = action === "rewrite";
  const layout = confirmPopupLayout(size, offersCard);
  // NO shares its hit with the way back, so leaving with a key and pressing NO do the same. YES is
  // a loss for all three actions.
  const buttons: MemoryButton[] = [
    { hit: "OMBRIMEMORY_CONFIRM_CANCEL", rect: layout.cancel, label: "NO" },
    { hit: "OMBRIMEMORY_CONFIRM_ACCEPT", rect: layout.accept, label: "YES", risk: "loss" },
  ];
  // Buying a card is the way to keep the old memory, so it is offered only where one would be
  // overwritten.
  if (offersCard) buttons.push({ hit: "OMBRIMEMORY_SHOP_OPEN", rect: layout.shop, label: "BUY A CARD" });
  const isReset = action === "reset";
  return {
    back: { hit: "OMBRIMEMORY_CONFIRM_CANCEL", rect: layout.cancel },
    speech: `Are you sure that you want to ${isReset ? "reset the egg" : `${action} the memory`} of ${memoryName}?`,
    buttons,
    draw(renderer) {
      // Dims the popup beneath, which has to be drawn before this one.
      drawDimBackdrop(renderer, 0.62);
      drawPopupPanel(renderer, layout.panel, THEME.danger);
      drawPopupTitle(renderer, "ARE YOU SURE?", layout.title);
      drawPopupTitle(renderer, isReset ? "RESET EGG?" : `${action} DATA?`, layout.message, THEME.textDim);
    },
  };
};

const BITS_PRICE = `${formatCount(MEMORY_CARD_BITS)} BITS`;
/**
 * The price is held in cents: 250 would read "US$2.50".
 */
const MONEY_PRICE = `US$${(PRICE_CENTS[SKU.OMBRI_MEMORY_CARD] / 100).toFixed(2)}`;

export const cardShop: MemoryView = (size, pet) => {
  const layout = memoryShopLayout(size);
  // Either the waiting text or a falsy value, so that `||` in the labels falls back to the price.
  // Both buttons wait together, whichever was pressed.
  const waiting = pet.ombriMemoryShopPopup?.loading && "WAIT...";
  return {
    back: { hit: "OMBRIMEMORY_SHOP_CLOSE", rect: layout.close },
    speech: "Buy a memory card",
    buttons: [
      { hit: "OMBRIMEMORY_BUY_BITS", rect: layout.bits, label: waiting || BITS_PRICE },
      { hit: "OMBRIMEMORY_BUY_USD", rect: layout.usd, label: waiting || MONEY_PRICE },
    ],
    // Draws only the frame and its close box, as the two prices are button labels.
    draw: (renderer) =>
      drawShopFrame(renderer, layout, "MEMORY CARD", renderer.hoverMenuHint === "OMBRIMEMORY_SHOP_CLOSE"),
  };
};
