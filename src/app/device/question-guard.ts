import { UNREAD_MS } from "../../render/touch/unread";
import { type Layer, visibleLayers } from "./layers";

export interface QuestionGuardDeps {
  layers: readonly Layer[];
  /** Whether a page dialog or the loading screen covers the device. */
  isCovered(): boolean;
  monotonicNow(): number;
}

/**
 * Returns a function that tells whether a question on the device has only just opened or been uncovered. Also call it
 * after every draw, because a question can open by itself.
 */
export function createQuestionGuard({ layers, isCovered, monotonicNow }: QuestionGuardDeps): () => boolean {
  let shown: readonly unknown[] = [];
  let changedAt = Number.NEGATIVE_INFINITY;

  return () => {
    const visible = visibleLayers(layers);
    const questions = visible.map((layer) => layer.question?.() || null);
    const current = [isCovered(), ...visible.map((layer, index) => questions[index] ?? layer)];
    if (current.length !== shown.length || current.some((item, index) => item !== shown[index])) {
      shown = current;
      changedAt = monotonicNow();
    }
    return questions.some((question) => question !== null) && monotonicNow() - changedAt < UNREAD_MS;
  };
}
