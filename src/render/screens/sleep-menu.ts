/*
 * Shows when the pet sleeps naturally and what it is doing now, with one button whose meaning
 * depends on the sleep phase. The phase is read afresh from the pet for drawing and for speech,
 * and it picks the button label in both. Drawing, hit testing and the screen bounds compute the
 * same layout from the canvas size, so no layout has to be kept between them.
 */
import { isNaturalSleepTime, type SleepPhase, sleepPhaseOf, sleepScheduleOf } from "../../core/sleep/sleep";
import type { VPet } from "../../core/vpet";
import type { PetFields } from "../../data/pet-fields";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { hoursMinutes } from "../../shared/time";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawCenteredFittedText } from "../text/text-fitting";
import { THEME } from "../theme";
import type { CanvasSize } from "../view-modes";
import { closeBoxOf, hitsCloseBox } from "../widgets/close-button";
import { drawPrimaryButton, drawTitledPanel, isMenuFeedbackShown } from "../widgets/menu-controls";
import { smallPanel } from "../widgets/menu-layouts";

/** Shows the sleep schedule and state, and puts the pet to bed or wakes it. */
export const sleepMenu: DeviceScreen = {
  draw: drawSleepMenu,

  section: sleepPhaseOf,

  speak: (pet) => `Sleep: ${ACTIONS[sleepPhaseOf(pet)].toLowerCase()}`,

  hit(point) {
    // The point brings the canvas size along with its coordinates.
    const { close, actionButton } = sleepMenuLayout(point);
    if (hitsCloseBox(close, point)) return "CLOSE";
    return insideRect(actionButton, point.x, point.y) ? "B" : null;
  },

  bounds: (size) => sleepMenuLayout(size).panel,
};

export function sleepMenuLayout(size: Partial<CanvasSize>) {
  const panel = smallPanel(size, 0.75);
  const content = { x: panel.x + 4, y: panel.y + 14, w: panel.w - 8, h: panel.h - 18 };
  // Offsets count from the top of the content: the status line covers 17 to 24, just above the
  // warning at 25.
  const line = (y: number) => ({ x: content.x, y: content.y + y, w: content.w, h: 7 });
  return {
    panel,
    close: closeBoxOf(panel),
    content,
    scheduleLabel: line(0),
    scheduleValue: line(8),
    status: line(17),
    warning: line(25),
    actionButton: { x: content.x, y: panel.y + panel.h - 19, w: content.w, h: 15 },
  };
}

/**
 * Keyed by phase, so a new phase fails to compile until it has a label.
 */
const ACTIONS: Record<SleepPhase, string> = { awake: "SLEEP", preparing: "CANCEL", sleeping: "WAKE UP" };

function drawSleepMenu(renderer: CanvasRenderer, pet: VPet): void {
  const layout = sleepMenuLayout(renderer.bufferCanvas);
  const phase = sleepPhaseOf(pet);
  const isAsleep = phase === "sleeping";
  // A nap outside the natural sleep time can be ended without this warning.
  const warning = isAsleep && isNaturalSleepTime(pet) ? "WAKE: +1 DIST." : "";
  // Without a warning, centre the other lines vertically.
  const shift = warning ? 0 : 4;
  // The shift applies to the text lines alone; the button stays where taps are tested.
  const line = ({ x, y, w }: LayoutRect, text: string, colour: string) =>
    drawCenteredFittedText(renderer, text, x, y + shift, w, colour);
  drawTitledPanel(renderer, layout.panel, "SLEEP");
  line(layout.scheduleLabel, "NATURAL", THEME.textDim);
  line(layout.scheduleValue, sleepScheduleText(pet), THEME.text);
  // A rested pet refuses a nap.
  if (isMenuFeedbackShown(renderer, pet, "NOT TIRED")) line(layout.status, "NOT TIRED", THEME.danger);
  else line(layout.status, statusText(pet, phase), isAsleep ? THEME.success : THEME.textDim);
  line(layout.warning, warning, THEME.danger);
  drawPrimaryButton(renderer, layout.actionButton, ACTIONS[phase], {
    hovered: renderer.hoverMenuHint === "B",
  });
}

function statusText({ _sleepKind }: PetFields, phase: SleepPhase): string {
  // Sleep that is not marked as a nap counts as natural.
  if (phase === "sleeping") return _sleepKind === "nap" ? "NAP" : "NATURAL SLEEP";
  return phase === "preparing" ? "GETTING READY" : "AWAKE";
}

/** For example "20:00-06:00". */
function sleepScheduleText(pet: PetFields): string {
  const { sleepHour, wakeHour } = sleepScheduleOf(pet);
  // Hour 0 is midnight and a valid start, hence the comparison with null. The formatter gets
  // minutes, so hour 20 is passed as 1200.
  return sleepHour === null
    ? "NO SCHEDULE"
    : `${hoursMinutes(sleepHour * 60)}-${hoursMinutes(wakeHour * 60)}`;
}
