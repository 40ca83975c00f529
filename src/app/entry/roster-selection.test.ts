/*
 * Drives the roster selection through its layer, as the page would, with keys and pointer presses.
 * `choose` opens a selection over mocked dependencies, and the tests then compare
 * `selection.state()` and the mock calls after each sequence. The page logic and the selection
 * rules beneath it are both real, so a sequence covers them together.
 */
import { describe, expect, it, vi } from "vitest";
import { testRoster } from "../../core/testing";
import type { RosterRecord } from "../../data/rosters";
import { rosterSelectLayout } from "../../panels/roster-selection/layout";
import { testRenderer } from "../../render/testing";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasSearch } from "../input/canvas-search";
import { createRosterSelection } from "./roster-selection";

const size = { width: 96, height: 96 };
const layout = rosterSelectLayout(size);

/**
 * The default `hatch` resolves at once; a test that needs a pending or failing hatch passes its
 * own.
 */
function choose(rosters: RosterRecord[], hatch = vi.fn(async () => {})) {
  const deps = {
    renderer: testRenderer().renderer,
    search: { begin: vi.fn(), end: vi.fn() } satisfies CanvasSearch,
    playSound: vi.fn(),
    hatch,
    onCancel: vi.fn(),
    onFailure: vi.fn(),
    openCommissions: vi.fn(),
  };
  const selection = createRosterSelection(deps);
  selection.open({ rosters });
  const { layer } = selection;
  return {
    ...deps,
    selection,
    // The handler reads nothing but `key` from the event, so the cast object is enough.
    key: (key: string) => layer.key?.({ key } as KeyboardEvent),
    tap({ x, y, w, h }: LayoutRect) {
      // Presses the middle of the rectangle. A list row only answers with an object whose `tap`
      // belongs to the release, so the helper calls it right away; other hits have already acted
      // by then.
      const held = layer.press?.({ x: x + w / 2, y: y + h / 2, ...size, event: new Event("pointerdown") });
      if (typeof held === "object") held.tap?.();
    },
  };
}

const meadow = testRoster({ id: "meadow", name: "Meadow", isOriginal: true });
const marsh = testRoster({ id: "marsh", name: "Marsh", isOriginal: true });

describe("choosing an egg", () => {
  it("goes from the category to the egg with the keyboard", async () => {
    const { key, selection, hatch } = choose([meadow, marsh]);
    // "m" fits both names, while "mars" fits only Marsh, so the next Enter opens that roster. The
    // search box is never focused first.
    for (const press of ["ArrowDown", "Enter", "m", "a", "r", "s"]) key(press);
    expect(selection.state()).toMatchObject({ mode: "list", searchQuery: "mars" });
    key("Enter");
    expect(selection.state()?.mode).toBe("detail");
    key("Enter");
    expect(hatch).toHaveBeenCalledWith({ roster: marsh, egg: null });
    // The selection closes only after the promise of `hatch` has settled, which is later than the
    // key press.
    await vi.waitFor(() => expect(selection.state()).toBeNull());
  });

  it("types a space only after a letter, and goes back one step at a time", () => {
    const { key, selection, onCancel } = choose([meadow]);
    // The space after "m" counts as text. Escape then empties the query and stays on the list
    // instead of going back.
    for (const press of ["ArrowDown", "Enter", "m", " ", "x", "Escape"]) key(press);
    expect(selection.state()).toMatchObject({ mode: "list", searchQuery: "" });
    // With the query empty again, the same key confirms and opens the detail page.
    key(" ");
    expect(selection.state()?.mode).toBe("detail");
    for (const mode of ["list", "category"]) {
      key("Escape");
      expect(selection.state()?.mode).toBe(mode);
    }
    key("Escape");
    expect([selection.state(), onCancel.mock.calls.length]).toEqual([null, 1]);
  });

  it("ignores repeated hatch presses, and allows a retry after a failure", async () => {
    // Replaced by the reject function of the pending promise once `hatch` is called, so the test
    // decides when the attempt fails.
    let fail = (_: Error) => {};
    const hatch = vi.fn(() => new Promise<void>((_, reject) => (fail = reject)));
    const { key, tap, selection, onFailure } = choose([meadow], hatch);
    // The first Enter opens the category and the second the detail page. Of the two taps and the
    // Enter that follow, only the first tap starts a hatch; the others meet `loading`.
    for (const press of ["ArrowDown", "Enter", "Enter"]) key(press);
    tap(layout.actions.hatch);
    tap(layout.actions.hatch);
    key("Enter");
    expect(hatch).toHaveBeenCalledOnce();
    fail(new Error("The nest is full."));
    await vi.waitFor(() => expect(onFailure).toHaveBeenCalledOnce());
    // The page is the same as before the attempt and accepts input again.
    expect(selection.state()).toMatchObject({ mode: "detail", loading: false });
  });

  it("shows a locked egg's requirement", () => {
    const device = testRoster({ id: "bazok-v1", deviceType: "bazok", eggUnlock: { battleWins: 5 } });
    const { key, selection, hatch } = choose([device]);
    // The third Enter asks to hatch, but the egg needs 5 wins, so its requirement appears instead.
    for (const press of ["Enter", "Enter", "Enter"]) key(press);
    expect(selection.state()).toMatchObject({ mode: "egg", unlockDialog: true });
    key("Escape");
    expect(selection.state()).toMatchObject({ mode: "egg", unlockDialog: false });
    expect(hatch).not.toHaveBeenCalled();
  });

  it("shows the eggs of a device reached with the arrow keys", () => {
    const { key, selection, hatch } = choose([testRoster({ id: "bazok-v1" }), testRoster({ id: "glade" })]);
    // Enter opens the detail page of one roster, and ArrowLeft steps to the device without leaving
    // that page. The next Enter must therefore show the device's eggs rather than hatch.
    for (const press of ["Enter", "ArrowDown", "Enter", "ArrowLeft"]) key(press);
    expect(selection.state()?.mode).toBe("detail");
    key("Enter");
    expect(selection.state()?.mode).toBe("egg");
    expect(hatch).not.toHaveBeenCalled();
  });
});
