/*
 * Drives the settings panel through presses, drags, wheel turns and keys, and checks the results
 * through its attributes, its spoken text and the choices its fake rows record. The panel is real
 * and the screen has a fixed size, so the tap coordinates depend on the numbers in the layout and
 * must change with them. The last test does the same for the background picker, with a clock that
 * the test sets.
 */
import { expect, test, vi } from "vitest";
import { testRoster } from "../../core/testing";
import { buildBackgroundThemeCatalog } from "../../render/scene/background-themes";
import { testRenderer } from "../../render/testing";
import { createBackgroundPicker } from "./background-picker";
import { type RowKey, type SettingsRows, settingsListItems } from "./categories";
import { createSettingsPanel } from "./settings-panel";

/**
 * At this size the list covers x 5 to 87 and y 29 to 92, which leaves 63 pixels for rows.
 */
const SIZE = { width: 96, height: 96 };
/** One row of each category. */
const KEYS: RowKey[] = [
  "volume",
  "frame",
  "sleep-mode",
  "push",
  "reset",
  "tutorial",
  "offline",
  "logout",
  "version",
];

/**
 * Each fake row reports "ON" and records its key and direction when chosen. Rows in `changed` are
 * spread last, so they replace the fake of the same key.
 */
function testPanel(changed: SettingsRows = {}) {
  const chosen: string[] = [];
  const row = (key: RowKey) => ({ value: () => "ON", choose: (way: number) => chosen.push(`${key} ${way}`) });
  const rows: SettingsRows = { ...Object.fromEntries(KEYS.map((key) => [key, row(key)])), ...changed };
  const onClose = vi.fn();
  const logger = { warn() {}, error() {} };
  const panel = createSettingsPanel({ rows, screenSize: () => SIZE, playSound() {}, onClose, logger });
  return {
    panel,
    rows,
    chosen,
    onClose,
    // A press on a list that can scroll returns a tap to call on release. Elsewhere the press has
    // already acted and returns nothing, hence the optional calls.
    tap: (x: number, y: number) => panel.press({ x, y, ...SIZE })?.tap?.(),
    keys(...keys: string[]): void {
      for (const key of keys) panel.key(key);
    },
  };
}

test("lists only the rows that are available, and no empty category", () => {
  const row = { value: () => "" };
  const rows = { mute: row, offline: row, widget: { ...row, isAvailable: () => false }, more: row };
  expect(settingsListItems(rows, null).map(({ label }) => label)).toEqual(["AUDIO", "MOBILE", "MORE"]);
  expect(settingsListItems(rows, "mobile").map(({ label }) => label)).toEqual(["OFFLINE PLAY"]);
});

test("scrolls by drag and wheel, and returns from a category with its row in view", () => {
  const { panel, keys, tap, onClose } = testPanel();
  // Nine categories take 178 pixels, so the drag of 500 stops at 178 - 63 = 115.
  panel.press({ x: 40, y: 60, ...SIZE })?.drag(500);
  expect(panel.attributes()).toMatchObject({ canvasPanelScrollY: 115, canvasSettingsCategory: "" });
  panel.wheel?.(-100);
  // Row 6 starts at y 149 less the scroll offset, so it lies under y 70 only once the wheel has
  // moved the list back from 115; an offset of 80 to 96 will do.
  tap(40, 70);
  expect(panel.attributes()).toMatchObject({ canvasSettingsCategory: "mobile", canvasPanelScrollY: 0 });
  keys("Escape");
  // The selection returns to row 6, which needs an offset of 6 * 20 + 18 - 63 = 75 to be fully
  // visible.
  expect(panel.attributes()).toMatchObject({ canvasPanelSelection: 6, canvasPanelScrollY: 75 });
  expect([panel.speak(), onClose.mock.calls.length]).toEqual(["Settings: MOBILE", 0]);
  keys("Escape");
  expect(onClose).toHaveBeenCalledOnce();
});

test("the left half of a row lowers its value; the right half and Enter raise it", () => {
  const { panel, tap, keys, chosen } = testPanel();
  panel.openCategory("audio");
  // The list starts at x 5 and is 82 wide, so its right half begins at 5 + 41 = 46.
  tap(45, 35);
  tap(46, 35);
  keys("Enter");
  expect(chosen).toEqual(["volume -1", "volume 1", "volume 1"]);
});

test("a destructive row runs only after YES, and once", () => {
  const { panel, tap, keys, chosen, onClose } = testPanel();
  panel.openCategory("ombrix");
  // The three ways to decline are Escape, the NO button and the close box in the header. The last
  // must drop the question without closing the panel, which the check on `onClose` below confirms.
  for (const decline of [() => keys("Escape"), () => tap(30, 62), () => tap(90, 6)]) {
    keys("Enter");
    expect(panel.attributes().canvasPanelConfirm).toBe("reset");
    decline();
    expect(panel.attributes().canvasPanelConfirm).toBe("");
  }
  expect([chosen, onClose.mock.calls]).toEqual([[], []]);
  keys("Enter");
  tap(60, 62);
  // The question is gone by now and the category's single row ends at y 47, so this second tap
  // finds nothing to run.
  tap(60, 62);
  expect(chosen).toEqual(["reset 1"]);
});

test("ignores a row while its change is pending, then shows why it failed", async () => {
  const choose = vi.fn(() => Promise.reject(new Error("Blocked by the browser")));
  const { panel, keys } = testPanel({ push: { value: () => "OFF", choose } });
  panel.openCategory("notifications");
  // The second Enter arrives while the first promise is unsettled and must not call `choose`
  // again.
  keys("Enter", "Enter");
  await vi.waitFor(() => expect(panel.speak()).toBe("Settings: PUSH, OFF, BLOCKED BY THE BROWSER"));
  expect(choose).toHaveBeenCalledOnce();
  // Once the failure has been handled the row can be chosen again. The old error is cleared at
  // once, and the check runs before the new rejection can arrive.
  keys("Enter");
  expect([choose.mock.calls.length, panel.attributes().canvasPanelError]).toEqual([2, ""]);
});

test("the background picker cycles the times of day, and changes nothing before SAVE", () => {
  const { renderer } = testRenderer();
  const rosters = [
    testRoster({ id: "own", settings: { backgrounds: { day: "a.png", night: "b.png" } } }),
    testRoster({ id: "other", settings: { backgrounds: { day: "c.png" } } }),
  ];
  const sources = { activeRosterId: "own", activatedRosterIds: ["other"] };
  renderer.backgroundThemes.setCatalog(buildBackgroundThemeCatalog(rosters, sources));
  let clock = 0;
  const onSave = vi.fn();
  const picker = createBackgroundPicker({
    renderer,
    onSave,
    onClose() {},
    playSound() {},
    monotonicNow: () => clock,
  });
  const periodAt = (ms: number) => {
    clock = ms;
    return picker.attributes().canvasBackgroundPeriod;
  };
  // Each period lasts 5000 ms and the two images wrap round, so 10,000 is day again.
  expect([4999, 5000, 10_000].map(periodAt)).toEqual(["day", "night", "day"]);
  picker.key("ArrowLeft");
  expect(picker.attributes()).toMatchObject({
    canvasBackgroundTheme: "roster:other",
    canvasBackgroundVariantCount: 1,
  });
  picker.key("Escape");
  expect(onSave).not.toHaveBeenCalled();
  // `onClose` does nothing here, so the picker still takes keys after Escape and the same instance
  // can show that Enter saves.
  picker.key("Enter");
  expect(onSave).toHaveBeenCalledWith("roster:other");
});
