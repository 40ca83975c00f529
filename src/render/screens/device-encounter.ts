import { hasActivityEnergy } from "../../core/care/activity-energy";
import { pendingCrossoverEncounter } from "../../core/device-lines/crossover-device";
import { findSpeciesInRoster } from "../../core/device-lines/device-encounters";
import { pendingRandomEncounter } from "../../core/device-lines/roll-encounters";
import type { VPet } from "../../core/vpet";
import { pressed } from "../menu-actions";
import { drawOpponent } from "../pictures/species-sheets";
import { drawCenteredFittedText } from "../text/text-fitting";
import { drawLabelBox, drawLabelLine } from "../widgets/picture-labels";
import { pictureMenu } from "../widgets/picture-menus";

/** Somebody has come to the creature's device for a fight. */
export const deviceEncounter = pictureMenu({
  back: { hit: "WENDAL_BACK", label: "DECLINE" },
  leafs: false,

  describe(pet) {
    const encounter = pendingCrossoverEncounter(pet) ?? pendingRandomEncounter(pet) ?? fusionEvent(pet);
    return {
      name: encounter?.opponent ?? "CHALLENGER",
      power: encounter?.power ?? 0,
      title: "EVENT BATTLE",
      action: "ACCEPT",
      block: hasActivityEnergy(pet) ? null : "NO_ENERGY",
    };
  },

  drawPicture(renderer, pet, { name, power }, { x, y, w }) {
    const { ctx, bufferCanvas } = renderer;
    ctx.fillStyle = "#201018";
    ctx.fillRect(0, 0, bufferCanvas.width, bufferCanvas.height);
    const species = findSpeciesInRoster(pet, name);
    if (species)
      drawOpponent(renderer, species, { x: x + Math.floor((w - 32) / 2), y: y + 6, w: 32, h: 32 }, pet);
    drawCenteredFittedText(renderer, name.toUpperCase(), x, y + 41, w, "#ffffff");
    const strip = { x, y: y + 52, w, h: 10 };
    drawLabelBox(renderer, strip);
    drawLabelLine(renderer, `POWER ${power}`, strip);
  },

  act: (hit, pet) => (hit === "WENDAL_BACK" ? pressed(pet, () => pet.handleButtonC()) : null),
});

function fusionEvent({ rosterSettings, wendalPendingEventId }: VPet) {
  return rosterSettings.events?.find(({ id }) => id && id === wendalPendingEventId);
}
