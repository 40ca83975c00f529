/*
 * Shows a full-screen notice for an unlocked egg. openEggNotice builds a panel and hands it to the
 * controller, which draws it and routes input to it; the CONTINUE button and the confirm or back
 * keys all end in the same close callback. Drawing and hit-testing compute the button's box with
 * the same function, so they agree at any screen size.
 */
import type { EggOption } from "../../core/eggs/egg-options";
import type { PetSound } from "../../data/screens";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenPoint } from "../../render/device-screen";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { drawEggImage } from "../egg-image";
import { drawEvolutionParade } from "../evolution-parade";
import { drawNamePlate, drawPanelButton, drawPanelHeader, drawRosterBackdrop } from "../panel-widgets";
import { isBackKey, isConfirmKey, type Panel } from "./panel";
import type { PanelController } from "./panel-controller";

/** A newly unlocked egg and the name of its device. */
export interface EggNotice {
  egg: EggOption;
  deviceName?: string;
}

export interface EggNoticeDeps {
  panels: Pick<PanelController, "open" | "close">;
  playSound(sound: PetSound): void;
}

export function openEggNotice({ panels, playSound }: EggNoticeDeps, notice: EggNotice): void {
  function close(): void {
    // The notice opens without a fade and leaves the same way, so the controller has dropped it
    // before the sound plays.
    panels.close({ immediate: true });
    playSound("Decision");
  }
  panels.open(createEggNoticePanel(notice, close), { fades: false });
  playSound("Evolution");
}

export function createEggNoticePanel(notice: EggNotice, onClose: () => void): Panel {
  const { egg } = notice;
  let isHovered = false;
  const hits = ({ x, y, width, height }: ScreenPoint) => insideRect(continueButton(width, height), x, y);
  return {
    draw: (renderer) => drawEggNotice(renderer, notice, isHovered),
    hover(point) {
      isHovered = point !== null && hits(point);
      return isHovered;
    },
    press(point) {
      if (hits(point)) onClose();
    },
    key(key) {
      if (isConfirmKey(key) || isBackKey(key)) onClose();
    },
    question: () => null,
    speak: () => `${eggNoticeTitle(notice)} unlocked`,
    attributes: () => ({
      screen: "EGG_UNLOCKED",
      canvasPanel: "egg-unlock",
      eggUnlockedId: egg.id,
      eggUnlockedLabel: egg.label,
    }),
  };
}

/** "Ombrix - Version 2 Egg" */
export function eggNoticeTitle({ egg, deviceName }: EggNotice): string {
  // Empty strings are passed over too. The trim lets the next check see the last word: "Golden EGG
  // " becomes "Golden EGG" and gets no second "Egg", while "Sun" becomes "Sun Egg".
  const label = (egg.label || egg.name || egg.species || "Egg").trim();
  const title = /\begg$/i.test(label) ? label : `${label} Egg`;
  return [deviceName || egg.roster.deviceName, title].filter(Boolean).join(" - ");
}

function continueButton(width: number, height: number): LayoutRect {
  // On a 96 by 96 screen this is x 3, y 83, 90 wide and 12 high, which leaves one row free at the
  // bottom.
  return { x: 3, y: height - 13, w: width - 6, h: 12 };
}

function drawEggNotice(renderer: CanvasRenderer, notice: EggNotice, isHovered: boolean): void {
  const { egg } = notice;
  const { width, height } = renderer.ctx.canvas;
  drawRosterBackdrop(renderer, egg.roster);
  drawPanelHeader(renderer, eggNoticeTitle(notice), "hidden");
  drawNamePlate(renderer, { x: 3, y: 17, w: width - 6, h: 12 }, "EGG UNLOCKED");
  drawEggImage(renderer, egg, { x: Math.floor(width / 2) - 16, y: 29, w: 32, h: 32 });
  // The parade ends at y 81 and the button starts at height - 13, so they stay apart on screens at
  // least 94 pixels high.
  drawEvolutionParade(renderer, egg.roster, { x: 0, y: 63, w: width, h: 18 }, egg);
  drawPanelButton(renderer, continueButton(width, height), "CONTINUE", { hovered: isHovered });
}
