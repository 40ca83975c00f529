/*
 * Presents a pending event battle and lets the player accept, decline or close it. One menu serves
 * several event screens by looking for an encounter in each source in turn, then turning the
 * result into the name, power and button state that the page draws. Closing differs by screen:
 * some encounters are declined on the way out, while a fusion event stays pending.
 */
import { isWaitingForBattle } from "../../battle/pending-starts";
import { hasActivityEnergy } from "../../core/care/activity-energy";
import { pendingCrossoverEncounter } from "../../core/device-lines/crossover-device";
import { findSpeciesInRoster } from "../../core/device-lines/device-encounters";
import { pendingRandomEncounter } from "../../core/device-lines/roll-encounters";
import type { VPet } from "../../core/vpet";
import { drawPannedBackground } from "../images/panned-images";
import { drawOpponent } from "../images/species-sheets";
import { closeMenu, pressed } from "../menu-actions";
import { toPixelFontText } from "../text/text-fitting";
import { belowHeader, drawLabelBox, drawLabelLine } from "../widgets/image-labels";
import { imageMenu } from "../widgets/image-menus";

/** Focused on the bottom, so that the opponent stands on the ground. */
const ARENA = { path: "common/BattleBG.png", focus: { x: 0.5, y: 1 }, seed: "arena" };

/** Offers an event battle against a challenger. */
export const deviceEncounter = imageMenu({
  back: { hit: "WENDAL_BACK", label: "DECLINE" },
  hasPages: false,
  question: ({ screen }) => screen,

  describe(pet) {
    // The first source with an encounter wins. If none has one, the page still draws, with the
    // name CHALLENGER and power 0.
    const encounter = pendingCrossoverEncounter(pet) ?? pendingRandomEncounter(pet) ?? fusionEvent(pet);
    return {
      name: encounter?.opponent ?? "CHALLENGER",
      power: encounter?.power ?? 0,
      title: "EVENT BATTLE",
      action: "ACCEPT",
      block: hasActivityEnergy(pet) ? null : "NO_ENERGY",
      isWaiting: isWaitingForBattle(pet),
    };
  },

  drawPage(renderer, pet, { name, power }, { x, y, w }) {
    drawPannedBackground(renderer, belowHeader(renderer), ARENA);
    const species = findSpeciesInRoster(pet, name);
    // A name that is not in the roster leaves out only the sprite; the label box is still drawn.
    if (species) {
      drawOpponent(renderer, species, { x: x + Math.floor((w - 32) / 2), y: y + 12, w: 32, h: 32 }, pet);
    }
    // The box starts 2 pixels below the sprite, which spans y + 12 to y + 44. Its two text lines
    // are 9 high but only 8 apart, so both fit within 19 pixels.
    const box = { x, y: y + 46, w, h: 19 };
    drawLabelBox(renderer, box);
    drawLabelLine(renderer, toPixelFontText(name), { ...box, y: box.y + 1, h: 9 });
    drawLabelLine(renderer, `POWER ${power}`, { ...box, y: box.y + 9, h: 9 });
  },

  act(hit, pet) {
    if (hit === "WENDAL_BACK") return pressed(pet, () => pet.handleButtonC());
    // A fusion event waits for the next visit to the quests. The others would reopen at once, so decline them.
    if (hit !== "CLOSE" || pet.screen === "WENDAL_EVENT") return null;
    // The decline has to come before the menu closes, and shouldSave is set last so that it
    // overrides whatever closeMenu reports.
    pet.handleButtonC();
    return { ...closeMenu(pet), shouldSave: true };
  },
});

function fusionEvent({ rosterSettings, wendalPendingEventId }: VPet) {
  // The check on id stops an event without one from matching when no event is pending, since two
  // undefined values are equal.
  return rosterSettings.events?.find(({ id }) => id && id === wendalPendingEventId);
}
