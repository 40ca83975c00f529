import { type DayPhase, dayPhase } from "../core/lights";
import type { VPet } from "../core/vpet";
import type { DayPhaseFiles, RosterBackgrounds } from "../data/rosters";
import type { CanvasRenderer } from "./canvas-renderer";

const DEFAULT_BACKGROUNDS: RosterBackgrounds = {
  day: "background.png",
  night: "background-night.png",
  training: "TrainningBG.png",
};

/** Which picture stands in for one that a set lacks. */
const PERIODS: Record<DayPhase, readonly DayPhase[]> = {
  day: ["day", "dusk", "night"],
  dusk: ["dusk", "day", "night"],
  night: ["night", "dusk", "day"],
};

/** The first period of the set that fits the hour. */
export function pickPeriod(set: DayPhaseFiles, phase: DayPhase): string | null {
  for (const period of PERIODS[phase]) {
    const path = set[period]?.trim();
    if (path) return path;
  }
  return null;
}

/** The scene behind a creature, by its path from the assets folder or the roster's own. */
export function chooseSceneBackground(pet: VPet): string | null {
  const set = pet.rosterSettings.settings?.backgrounds ?? DEFAULT_BACKGROUNDS;
  return pickPeriod(set, dayPhase(pet));
}

/** Draws the scene over the whole screen; answers its address, or null while it is still loading. */
export function drawSceneBackground(renderer: CanvasRenderer, pet: VPet): string | null {
  const { ctx, assets } = renderer;
  const path = chooseSceneBackground(pet);
  const url = path === null ? "" : assets.getAssetPath(`assets/${path}`);
  const picture = url ? assets.pictureAt(url) : null;
  if (picture) ctx.drawImage(picture, 0, 0, ctx.canvas.width, ctx.canvas.height);
  return assets.isOnItsWay(url) ? null : url;
}
