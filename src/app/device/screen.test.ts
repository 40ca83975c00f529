/*
 * Checks when the screen draws and when it brings the rest of the page up to date, with a test
 * renderer whose log shows what was drawn. Both tests begin after the first paint, with the log
 * and the callback's calls cleared, so they see only what a later frame does.
 */
import { expect, it, vi } from "vitest";
import { testRenderer } from "../../render/testing";
import { createScreen } from "./screen";

/** A screen that has drawn its one still layer. */
function stillScreen() {
  const { renderer, drawn } = testRenderer();
  const layer = { x: 0, isOpen: () => true, draw: () => renderer.ctx.fillRect(layer.x, 0, 1, 1) };
  const afterDraw = vi.fn();
  const screen = createScreen({ renderer, layers: [layer], afterDraw });
  screen.draw();
  afterDraw.mockClear();
  drawn.length = 0;
  return { renderer, layer, screen, afterDraw, isPresented: () => drawn.splice(0).includes("screen") };
}

it("leaves a still screen alone, and updates the page on request and a few times a second", async () => {
  const { screen, afterDraw, isPresented } = stillScreen();
  screen.draw();
  expect(afterDraw).not.toHaveBeenCalled();
  await screen.render();
  expect(afterDraw).toHaveBeenCalledTimes(1);
  // The request set the count of still frames back to zero, so the tenth of these 15 frames
  // updates the page and the last five do not.
  for (let frame = 0; frame < 15; frame += 1) screen.draw();
  expect(afterDraw).toHaveBeenCalledTimes(2);
  expect(isPresented()).toBe(false);
});

it.each<[string, (stage: ReturnType<typeof stillScreen>) => unknown]>([
  ["a move", ({ layer }) => Object.assign(layer, { x: 1 })],
  ["a resize", ({ renderer }) => renderer.applyViewModeCanvasSize()],
  ["being hidden", ({ renderer }) => renderer.setCanvasPresentationVisible(false)],
])("presents the next frame and updates the page after %s", (_, change) => {
  const stage = stillScreen();
  change(stage);
  stage.screen.draw();
  expect(stage.isPresented()).toBe(true);
  expect(stage.afterDraw).toHaveBeenCalledOnce();
});
