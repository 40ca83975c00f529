/*
 * Shows the online battle menu as one large card and opens the invite list when it is tapped.
 * Drawing, hit testing and the panel bounds all take their rectangles from the same layout
 * function, so the visible card and its touch area stay aligned on each screen size.
 */
import { openInviteList } from "../../core/battles/online-menus";
import { insideRectClosed } from "../../shared/rects";
import type { DeviceScreen } from "../device-screen";
import { DONE } from "../menu-actions";
import { THEME } from "../theme";
import { type CanvasSize, screenSize } from "../view-modes";
import { drawMenuCard, drawTitledPanel } from "../widgets/menu-controls";
import { largePanel } from "../widgets/menu-layouts";

/** The online battle menu. Inviting a player is its only mode. */
export const onlineModes: DeviceScreen = {
  draw(renderer) {
    const { panel, cards } = onlineModeLayout(renderer.bufferCanvas);
    const hovered = renderer.hoverMenuHint === "ONLINE_INVITE_MODE";
    const card = {
      icon: "globe",
      title: "ONLINE TAMERS",
      meta: "BATTLE INVITE",
      accent: THEME.accent,
    } as const;
    drawTitledPanel(renderer, panel, "ONLINE BATTLE", { close: false });
    // The card is drawn as selected at all times, since there is no other card to move to.
    drawMenuCard(renderer, { ...cards.invite, ...card, selected: true, hovered });
  },

  // The point is also passed as the size, so the layout is worked out for the canvas that the tap
  // refers to.
  hit: (point) =>
    insideRectClosed(onlineModeLayout(point).cards.invite, point.x, point.y) ? "ONLINE_INVITE_MODE" : null,

  act(hit, pet) {
    if (hit !== "ONLINE_INVITE_MODE") return null;
    openInviteList(pet);
    return DONE;
  },

  bounds: (size) => onlineModeLayout(size).panel,
};

export function onlineModeLayout(size: Partial<CanvasSize>) {
  const panel = largePanel(screenSize(size));
  const top = panel.y + 17;
  // On a 96 × 96 screen the panel is 92 high from y 2, so the card starts at 19 and is 2 + 92 − 19
  // − 16 = 59 high.
  return {
    panel,
    cards: { invite: { x: panel.x + 5, y: top, w: panel.w - 10, h: panel.y + panel.h - top - 16 } },
  };
}
