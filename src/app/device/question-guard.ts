import type { ScreenInput } from "../../render/device-screen";
import { createUnreadGuard, type PressEvent, pressTime, type Risk } from "../../render/touch/unread";
import { type Layer, visibleLayers } from "./layers";

export interface QuestionGuardDeps {
  layers: readonly Layer[];
  /** Whether a page dialog or the loading screen covers the device. */
  isCovered(): boolean;
  monotonicNow(): number;
}

export type QuestionGuard = ReturnType<typeof createQuestionGuard>;

/** Ignores presses on a question on the device that has only just opened or been uncovered. */
export function createQuestionGuard({ layers, isCovered, monotonicNow }: QuestionGuardDeps) {
  const guard = createUnreadGuard();
  let shown: readonly unknown[] = [];
  let isAsking = false;

  function update(): void {
    const visible = visibleLayers(layers);
    const questions = visible.map((layer) => layer.question?.() || null);
    isAsking = questions.some((question) => question !== null);
    const current = [isCovered(), ...visible.map((layer, index) => questions[index] ?? layer)];
    if (current.length === shown.length && current.every((item, index) => item === shown[index])) return;
    shown = current;
    guard.change();
  }

  /** The risk in the topmost layer that has one. */
  function riskOf(input: ScreenInput): Risk | null {
    const asking = visibleLayers(layers).filter((layer) => layer.question?.());
    const risks = asking.map((layer) => (layer.risk ? layer.risk(input) : "cost"));
    return risks.findLast((risk) => risk !== null) ?? null;
  }

  return {
    /** Call before every draw, because a question can open by itself. */
    update,

    /** Call at the end of every frame. */
    showFrame: () => guard.showFrame(monotonicNow()),

    /** The least that is still too early to answer. */
    unread: (): Risk | null => (isAsking ? guard.unread(monotonicNow()) : null),

    /** Whether to ignore a press or key. */
    ignores(input: ScreenInput, event: PressEvent): boolean {
      update();
      return isAsking && guard.ignores(pressTime(event, monotonicNow()), riskOf(input));
    },
  };
}
