import { fusionIntroDuration } from "../../../battle/fusion-intro";
import { SCREEN_SIDES } from "../../../core/battles/combatants";
import type { ScreenSide } from "../../../data/battle";
import type { FusionIntroDescriptor } from "../../../data/battle-scene";
import type { PetFields } from "../../../data/pet-fields";
import { easeOutCubic } from "../../../shared/easing";
import { clamp } from "../../../shared/numbers";
import type { LayoutRect } from "../../../shared/rects";
import type { CanvasRenderer } from "../../canvas-renderer";
import { drawBattleBanner } from "../banner";
import { combatantName, drawBattleSpriteFrame } from "../combatants";
import { fillScreen } from "../effect-images";
import { drawIntroDivider, drawIntroTamer, INTRO_SPRITE_SIZE, introHalf } from "../intro-layout";
import type { Square } from "../layout";
import type { AvatarPainter } from "../tamers";
import { BATTLE_COLOURS } from "../text";
import { drawBattleOmbriMemoryEntry } from "./memory-entry";
import { type FusionClock, type FusionPanel, fusionOf, fusionSprite, listFusionPanels } from "./panels";

const TAMER_PHASE_SECONDS = 1.05;
const BANNER_LEAD_SECONDS = 0.5;
const DIVIDER_COLOUR = "#d9fbff";
const SPACING = { min: 8, max: 19 };
const STAGGER = 4;

type PanelDrawer = (renderer: CanvasRenderer, panel: FusionPanel, clock: FusionClock) => void;

/** Placeholder for the pair and multi-part kinds: they share the memory card's morph until they have their own. */
const PANEL_DRAWERS: Record<FusionIntroDescriptor["kind"], PanelDrawer> = {
  ombrimemory: drawBattleOmbriMemoryEntry,
  kinvex: drawBattleOmbriMemoryEntry,
  ombriquorl: drawBattleOmbriMemoryEntry,
};

/** Between two players, the components first slide in beside their tamers. Then each fused side transforms. */
export function drawFusionIntro(renderer: CanvasRenderer, pet: PetFields, paintAvatar: AvatarPainter): void {
  const elapsed = pet.battleIntroTimer;
  const transformationStart = pet.battleIntroPvp ? TAMER_PHASE_SECONDS : 0;
  if (elapsed < transformationStart) {
    for (const side of SCREEN_SIDES) {
      drawFusionComponents(renderer, pet, side, elapsed / transformationStart);
      drawIntroTamer(renderer, pet, { side, label: fusionIntroLabel(pet, side), paintAvatar });
    }
    return;
  }
  drawFusionTransformation(renderer, pet, { elapsed, localElapsed: elapsed - transformationStart });
  const bannerStart = fusionIntroDuration(pet.battleIntroFusions) - BANNER_LEAD_SECONDS;
  if (pet.battleIntroShowBanner !== false && elapsed >= bannerStart) drawBattleBanner(renderer, elapsed);
}

function drawFusionTransformation(renderer: CanvasRenderer, pet: PetFields, clock: FusionClock): void {
  const panels = listFusionPanels(pet, renderer.bufferCanvas);
  fillScreen(renderer, BATTLE_COLOURS.night);
  for (const panel of panels) PANEL_DRAWERS[panel.fusion.kind](renderer, panel, clock);
  if (panels.length > 1) drawIntroDivider(renderer, DIVIDER_COLOUR);
}

function fusionIntroLabel(pet: PetFields, side: ScreenSide): string {
  const fusion = fusionOf(pet, side);
  if (!fusion) return combatantName(pet, side);
  return `${fusion.kind}  ${fusion.components.map(({ name }) => name).join(" + ")}`;
}

/** A side that does not fuse shows its own creature. */
function drawFusionComponents(
  renderer: CanvasRenderer,
  pet: PetFields,
  side: ScreenSide,
  progress: number,
): void {
  const isPlayer = side === "PLAYER";
  const components = fusionOf(pet, side)?.components ?? [];
  const own = isPlayer ? pet.battlePlayerSnapshot : pet.battleOpponentSnapshot;
  const figures = components.length > 0 ? components : [own];
  const half = introHalf(renderer.bufferCanvas, side);
  const panel = { ...half, x: isPlayer ? INTRO_SPRITE_SIZE : 0, w: half.w - INTRO_SPRITE_SIZE };
  layoutFusionComponents(figures.length, side, panel, progress).forEach((square, index) => {
    const figure = figures[index];
    const sprite = figure && fusionSprite(renderer, figure, pet.battleIntroTimer, isPlayer);
    if (sprite) drawBattleSpriteFrame(renderer, sprite, square);
  });
}

/** The components slide in one behind the other and spread around the panel's centre. */
export function layoutFusionComponents(
  count: number,
  side: ScreenSide,
  panel: LayoutRect,
  progress: number,
): Square[] {
  const size = INTRO_SPRITE_SIZE;
  const y = Math.floor(panel.y + (panel.h - size) / 2);
  const spacing = clamp((panel.w - size - STAGGER) / Math.max(1, count - 1), SPACING.min, SPACING.max);
  return Array.from({ length: count }, (_, index) => {
    const target = panel.x + (panel.w - size) / 2 + (index - (count - 1) / 2) * spacing;
    const start = side === "PLAYER" ? panel.x - size - STAGGER * index : panel.x + panel.w + STAGGER * index;
    return { x: Math.round(start + (target - start) * easeOutCubic(progress)), y, size };
  });
}
