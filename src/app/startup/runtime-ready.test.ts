/*
 * Checks that a second ready report returns false, keeps the first phase and does not call the
 * release hook again.
 */
import { expect, it, vi } from "vitest";
import { markRuntimeReady } from "./runtime-ready";

it("reports only the first ready phase", () => {
  const root = { dataset: {} };
  const __zelvoReleaseReady = vi.fn();
  expect(markRuntimeReady("auth", root, { __zelvoReleaseReady })).toBe(true);
  expect(markRuntimeReady("game", root, { __zelvoReleaseReady })).toBe(false);
  expect(root.dataset).toEqual({ zelvoRuntimeReady: "true", zelvoRuntimeReadyPhase: "auth" });
  expect(__zelvoReleaseReady).toHaveBeenCalledOnce();
});
