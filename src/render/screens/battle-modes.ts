/*
 * Offers the three kinds of battle as a column of cards and hands the choice to the pet. The mode
 * table ties it together: a mode's position is the value stored as the pet's selection, its hit id
 * links taps to it, and its card key finds its rectangle in the layout. Drawing and hit testing
 * share that layout. Hovering changes only what is drawn, while a tap stores the selection and
 * confirms it.
 */
import type { VPet } from "../../core/vpet";
import { insideRectClosed } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import type { MenuHitId } from "../hits";
import type { SmallIcon } from "../images/small-icons";
import { DONE } from "../menu-actions";
import { drawCenteredFittedText } from "../text/text-fitting";
import { THEME } from "../theme";
import { type CanvasSize, screenSize } from "../view-modes";
import { closeBoxOf, hitsCloseBox } from "../widgets/close-button";
import { drawMenuCard, drawTitledPanel } from "../widgets/menu-controls";
import { ACTION_ROW, largePanel } from "../widgets/menu-layouts";

interface BattleMode {
  card: "online" | "ranked" | "quest";
  hit: MenuHitId;
  icon: SmallIcon;
  title: string;
  /** Shown below the cards while this mode is selected. */
  meta: string;
  accent: string;
}

/** In the order in which the buttons cycle through them. */
const MODES: readonly BattleMode[] = [
  {
    card: "online",
    hit: "BATTLE_ONLINE",
    icon: "globe",
    title: "ONLINE",
    meta: "BATTLE INVITE",
    accent: THEME.accent,
  },
  {
    card: "ranked",
    hit: "BATTLE_RANKED",
    icon: "cup",
    title: "RANKED",
    meta: "CLIMB LADDER",
    accent: THEME.amber,
  },
  {
    card: "quest",
    hit: "BATTLE_QUEST",
    icon: "flag",
    title: "QUEST PATH",
    meta: "AREA BATTLES",
    accent: THEME.success,
  },
];

/** Chooses between online, ranked and quest battles. */
export const battleModeMenu: DeviceScreen = {
  draw: drawBattleModes,

  speak: ({ battleModeSelection = 0 }) => `Battle: ${MODES[battleModeSelection]?.title.toLowerCase()}`,

  hit(point) {
    const { close, cards } = battleModeLayout(point);
    if (hitsCloseBox(close, point)) return "CLOSE";
    // The cards lie 3 pixels apart, so a point on an edge still belongs to one card at most.
    return MODES.find(({ card }) => insideRectClosed(cards[card], point.x, point.y))?.hit ?? null;
  },

  act(hit, pet) {
    const place = MODES.findIndex((mode) => mode.hit === hit);
    // Ids of other menus are left alone, and the selection stays as it was.
    if (place < 0) return null;
    // The button handler takes no argument, so the choice has to be on the pet before it is
    // called.
    pet.battleModeSelection = place;
    pet.handleButtonB();
    return DONE;
  },

  bounds: (size) => battleModeLayout(size).panel,
};

export function battleModeLayout(size: Partial<CanvasSize>) {
  const panel = largePanel(screenSize(size));
  const top = panel.y + 17;
  const gap = 3;
  // Shares the height between the title and the action row among three cards and two gaps. With 50
  // pixels available, each card gets (50 - 6) / 3, rounded down to 14, and the 2 spare pixels stay
  // below the last card.
  const h = Math.floor((panel.y + panel.h - ACTION_ROW - top - 2 * gap) / 3);
  const card = (index: number) => ({ x: panel.x + 5, y: top + index * (h + gap), w: panel.w - 10, h });
  return { panel, close: closeBoxOf(panel), cards: { online: card(0), ranked: card(1), quest: card(2) } };
}

function drawBattleModes(renderer: CanvasRenderer, pet: VPet): void {
  const { panel, cards } = battleModeLayout(renderer.bufferCanvas);
  // This is -1 when the pointer is on no card, so the comparison below marks none as hovered.
  const hovered = MODES.findIndex(({ hit }) => hit === renderer.hoverMenuHint);
  // A hovered card takes over the highlight and the line below the cards, but the pet's stored
  // selection does not change.
  const selected = hovered >= 0 ? hovered : (pet.battleModeSelection ?? 0);
  drawTitledPanel(renderer, panel, "BATTLE");
  MODES.forEach(({ card, icon, title, accent }, place) => {
    const state = { selected: place === selected, hovered: place === hovered };
    drawMenuCard(renderer, { ...cards[card], icon, title, accent, ...state });
  });
  // The quest card is the lowest one, so the selected mode's line is placed 5 pixels under it,
  // whichever mode is selected.
  const { x, y, w, h } = cards.quest;
  drawCenteredFittedText(renderer, MODES[selected]?.meta ?? "", x, y + h + 5, w, THEME.textDim);
}
