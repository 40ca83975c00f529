/*
 * Plays the intro of a battle in which at least one side may be a fusion. planFusionIntroTimeline
 * splits the time in two: before transformationStart the components slide in beside the tamers,
 * and from then on each panel is handed to the drawer for its kind of fusion. The position follows
 * from battleIntroTimer on every call, so nothing is remembered between frames except which
 * fusions have had their art requested. The banner is laid over the last half second.
 */
import { planFusionIntroTimeline } from "../../../battle/fusion-timing";
import { SCREEN_SIDES } from "../../../core/battles/combatants";
import type { ScreenSide } from "../../../data/battle";
import type { FusionIntroDescriptor } from "../../../data/battle-scene";
import type { PetFields } from "../../../data/pet-fields";
import { easeOutCubic } from "../../../shared/easing";
import { clamp } from "../../../shared/numbers";
import type { LayoutRect } from "../../../shared/rects";
import type { CanvasRenderer } from "../../canvas-renderer";
import { speciesSheet } from "../../images/species-sheets";
import { fillScreen } from "../../pixel-shapes";
import { EVOLUTION_SHEET } from "../../scene/evolution-timeline";
import { clipped } from "../../text/text-fitting";
import { drawBattleBanner } from "../banner";
import { combatantName, drawBattleSpriteFrame } from "../combatants";
import { drawIntroDivider, drawIntroTamer, INTRO_SPRITE_SIZE, introHalf } from "../intro-layout";
import type { Square } from "../layout";
import type { AvatarPainter } from "../tamers";
import { BATTLE_COLOURS } from "../text";
import { BATTLE_BLAST_TAG_PATH } from "./blast-tag";
import { drawBattleOmbriMemoryEntry } from "./memory-entry";
import { drawMultiFusionPanel, multiFusionImages } from "./multi-panel";
import { drawPairFusionPanel, PAIR_FUSION_IMAGES } from "./pair-panel";
import { type FusionClock, type FusionPanel, fusionOf, fusionSprite, listFusionPanels } from "./panels";

const BANNER_LEAD_SECONDS = 0.5;
const DIVIDER_COLOUR = "#d9fbff";
/**
 * Limits in pixels for the distance between neighbouring components.
 */
const SPACING = { min: 8, max: 19 };
const STAGGER = 4;

type PanelDrawer = (renderer: CanvasRenderer, panel: FusionPanel, clock: FusionClock) => void;

const PANEL_DRAWERS: Record<FusionIntroDescriptor["kind"], PanelDrawer> = {
  ombrimemory: drawBattleOmbriMemoryEntry,
  kinvex: drawPairFusionPanel,
  ombriquorl: drawMultiFusionPanel,
};

/** Between two players, the components first slide in beside their tamers. Then each fused side transforms. */
export function drawFusionIntro(renderer: CanvasRenderer, pet: PetFields, paintAvatar: AvatarPainter): void {
  const elapsed = pet.battleIntroTimer;
  const { transformationStart, duration } = planFusionIntroTimeline(pet.battleIntroFusions, {
    withTamers: pet.battleIntroPvp,
  });
  for (const side of SCREEN_SIDES) requestFusionArt(renderer, fusionOf(pet, side));
  // A start of 0 skips this part as soon as the timer is at 0, so the division below has no zero
  // divisor and its result stays under 1.
  if (elapsed < transformationStart) {
    for (const side of SCREEN_SIDES) {
      drawFusionComponents(renderer, pet, side, elapsed / transformationStart);
      // Comes after the components, so the tamer lies on top wherever a sliding sprite passes
      // beneath.
      drawIntroTamer(renderer, pet, { side, label: fusionIntroLabel(pet, side), paintAvatar });
    }
    return;
  }
  drawFusionTransformation(renderer, pet, { elapsed, localElapsed: elapsed - transformationStart });
  const bannerStart = duration - BANNER_LEAD_SECONDS;
  // Compared with false so that an unset flag still shows the banner.
  if (pet.battleIntroShowBanner !== false && elapsed >= bannerStart) drawBattleBanner(renderer, elapsed);
}

/**
 * Keyed by the descriptor object, because drawFusionIntro asks again on every frame. An equal but
 * newly created descriptor is requested once more.
 */
const requested = new WeakSet<FusionIntroDescriptor>();

/** Some images show for a tenth of a second, which is too short to load them in. */
function requestFusionArt(renderer: CanvasRenderer, fusion: FusionIntroDescriptor | null): void {
  if (!fusion || requested.has(fusion)) return;
  requested.add(fusion);
  for (const figure of [...fusion.components, fusion.result]) speciesSheet(renderer, figure);
  // The table is built in full before the kind is looked up, so multiFusionImages runs for each
  // kind of fusion and must accept them all.
  const images = { kinvex: PAIR_FUSION_IMAGES, ombriquorl: multiFusionImages(fusion), ombrimemory: [] };
  for (const path of [...images[fusion.kind], EVOLUTION_SHEET, BATTLE_BLAST_TAG_PATH]) renderer.image(path);
}

function drawFusionTransformation(renderer: CanvasRenderer, pet: PetFields, clock: FusionClock): void {
  const panels = listFusionPanels(pet, renderer.bufferCanvas);
  fillScreen(renderer.ctx, BATTLE_COLOURS.night);
  for (const record of panels) {
    // Clipping keeps one side's effects from spilling into the other's panel.
    clipped(renderer.ctx, record.panel, () => PANEL_DRAWERS[record.fusion.kind](renderer, record, clock));
  }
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
  // The snapshot may be absent. The list then still has one place, which the check on figure below
  // leaves undrawn.
  const figures = components.length > 0 ? components : [own];
  const half = introHalf(renderer.bufferCanvas, side);
  // Leaves a strip as wide as a sprite free at the outer edge for the tamer: on the left for the
  // player, on the right for the opponent.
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
  // For sprites 24 wide in a panel of 60, there are 32 pixels to share. Two components would get
  // 32, cut to 19; six would get 6.4, raised to 8, and overlap more. Math.max avoids dividing by
  // zero for a single one.
  const spacing = clamp((panel.w - size - STAGGER) / Math.max(1, count - 1), SPACING.min, SPACING.max);
  return Array.from({ length: count }, (_, index) => {
    // The offsets are symmetric: -0.5 and 0.5 spacings for two components, -1, 0 and 1 for three.
    const target = panel.x + (panel.w - size) / 2 + (index - (count - 1) / 2) * spacing;
    // Each component starts just outside its side's edge of the panel, 4 pixels further out than
    // the one before, so at progress 0 none is inside yet.
    const start = side === "PLAYER" ? panel.x - size - STAGGER * index : panel.x + panel.w + STAGGER * index;
    return { x: Math.round(start + (target - start) * easeOutCubic(progress)), y, size };
  });
}
