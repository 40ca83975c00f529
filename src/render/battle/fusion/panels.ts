import type { ScreenSide } from "../../../data/battle";
import type { FusionIntroDescriptor } from "../../../data/battle-scene";
import type { PetFields } from "../../../data/pet-fields";
import type { LayoutRect } from "../../../shared/rects";
import type { CanvasRenderer } from "../../canvas-renderer";
import { type SpriteSubject, speciesSheet } from "../../images/species-sheets";
import type { CanvasSize } from "../../view-modes";
import type { BattleSprite } from "../combatants";
import { resolveBattleIntroFrame } from "../frames";
import { introHalf } from "../intro-layout";
import { drawMarqueeText } from "../text";

/** The part of the screen in which one side fuses. */
export interface FusionPanel {
  side: ScreenSide;
  fusion: FusionIntroDescriptor;
  panel: LayoutRect;
}

/** In seconds since the intro began, and since the transformation began. */
export interface FusionClock {
  elapsed: number;
  localElapsed: number;
}

export function fusionOf({ battleIntroFusions }: PetFields, side: ScreenSide): FusionIntroDescriptor | null {
  return (side === "PLAYER" ? battleIntroFusions?.player : battleIntroFusions?.opponent) ?? null;
}

/** Each fused side gets its half. A single one gets the whole screen. */
export function listFusionPanels(pet: PetFields, screen: CanvasSize): FusionPanel[] {
  const panels = (["OPPONENT", "PLAYER"] as const).flatMap((side) => {
    const fusion = fusionOf(pet, side);
    return fusion ? { side, fusion, panel: introHalf(screen, side) } : [];
  });
  const whole = { x: 0, y: 0, w: screen.width, h: screen.height };
  return panels.length > 1 ? panels : panels.map((only) => ({ ...only, panel: whole }));
}

/** Returns the current intro frame of a component or a result; null until its sheet has loaded. */
export function fusionSprite(
  renderer: CanvasRenderer,
  figure: SpriteSubject,
  seconds: number,
  facesRight: boolean,
): BattleSprite | null {
  const source = speciesSheet(renderer, figure);
  return (
    source && { sheet: source.sheet, pose: resolveBattleIntroFrame(source, "ANGRY", seconds, facesRight) }
  );
}

export function drawBattleFusionLabel(
  renderer: CanvasRenderer,
  text: string,
  { side, panel: { x, y, w, h } }: FusionPanel,
  seconds: number,
): void {
  const place = side === "PLAYER" ? { y: y + h - 10 } : { y: y + 2, align: "right" as const };
  drawMarqueeText(renderer, text, { ...place, x: x + 2, width: w - 4, elapsedMs: 1000 * seconds });
}
