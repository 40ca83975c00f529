/*
 * Tests the overlay panels without a browser: fades, the controller's input routing, the welcome
 * greeting, egg notices and the host picker. Time comes from a clock variable that the tests move
 * by hand, so a fade can be checked at an exact millisecond. Panels are driven through the same
 * press and key methods that real input uses, and results are read from recorded calls, attributes
 * or the current panel.
 */
import { describe, expect, test } from "vitest";
import type { ListedPet } from "../../cloud/client/responses";
import { type EggOption, eggOptionsForDevice } from "../../core/eggs/egg-options";
import { testEnvironment, testRoster } from "../../core/testing";
import { testRenderer } from "../../render/testing";
import { eggNoticeTitle, openEggNotice } from "./egg-notice";
import { overlayFadeState } from "./fade";
import { createHostPicker } from "./host-picker";
import type { Panel } from "./panel";
import { createPanelController } from "./panel-controller";
import { createWelcomePanel } from "./welcome";

/**
 * Lies inside the CONTINUE button of an egg notice, which covers y 83 to 95 on this screen.
 */
const POINT = { x: 40, y: 90, width: 96, height: 96 };

function testPanels() {
  let clock = 0;
  const controller = createPanelController({
    renderer: testRenderer().renderer,
    monotonicNow: () => clock,
    isMotionReduced: () => false,
  });
  const pass = (ms: number) => {
    clock += ms;
  };
  return { ...controller, pass };
}

/**
 * Records the presses and keys that reach it. Its press returns undefined, so the controller
 * treats it as handled, with nothing held.
 */
function panel(pressed: string[] = []): Panel {
  return {
    draw: () => {},
    hover: () => true,
    press: () => void pressed.push("press"),
    key: (key) => void pressed.push(key),
    question: () => null,
    speak: () => "test",
    attributes: () => ({ screen: "TEST", canvasPanel: "test" }),
  };
}

describe("panels", () => {
  // The screen switches at half of the 320 ms, when black is at its peak. At 159 ms the alpha is
  // just short of 1, hence the comparison to three digits, and 400 ms shows that progress stops at
  // the end.
  test.each([
    ["in", 0, false, 0],
    ["in", 159, false, 1],
    ["in", 160, true, 1],
    ["in", 320, true, 0],
    ["out", 0, true, 0],
    ["out", 160, false, 1],
    ["out", 400, false, 0],
  ] as const)("fade %s after %i ms: panel shown %s, black alpha %d", (phase, now, showsPanel, black) => {
    const state = overlayFadeState({ phase, startedAt: 0, duration: 320 }, now);
    expect(state.showsPanel).toBe(showsPanel);
    expect(state.blackAlpha).toBeCloseTo(black, 3);
  });

  test("drop a held press when the panel is replaced before the release", () => {
    const seen: unknown[] = [];
    const { open, layer } = testPanels();
    open({ ...panel(), press: () => ({ tap: () => seen.push("tap"), drag: (step) => seen.push(step) }) });
    const held = layer.press(POINT);
    if (held === true) throw new Error("The press was not held");
    held.drag(7);
    // Replaces the panel while the press is held. The later tap finds another panel in use and is
    // dropped, so the drag by 7 is all that was seen.
    open(panel());
    held.tap?.();
    expect(seen).toEqual([7]);
  });

  test("swallow input while they close", () => {
    const pressed: string[] = [];
    const { open, close, current, layer, pass } = testPanels();
    open(panel(pressed));
    // A panel that is fading in isn't opaque yet, as the old screen may still be visible.
    expect(layer.isOpaque).toBe(false);
    pass(320);
    expect(layer.isOpaque).toBe(true);
    layer.key({ key: "Enter" });
    // Tab isn't one of the device keys, so it is left to the page.
    expect(layer.key({ key: "Tab" })).toBe(false);
    close();
    pass(200);
    // A second close must not restart the fade. It began 200 ms ago, so the 120 ms passed below
    // complete its 320 ms; a restart would leave the panel open.
    close();
    // Both report the input as handled although the panel never receives it.
    expect([layer.press(POINT), layer.key({ key: "Escape" })]).toEqual([true, true]);
    expect(pressed).toEqual(["Enter"]);
    pass(120);
    expect(current()).toBeNull();
  });
});

test("presses start the greeting, skip its typing and finish it", () => {
  let clock = 0;
  const heard: string[] = [];
  const welcome = createWelcomePanel({
    monotonicNow: () => clock,
    playSound: (sound) => void heard.push(sound),
    onFinished: () => void heard.push("finished"),
  });
  welcome.press(POINT);
  clock = 100;
  welcome.key("Enter");
  welcome.key("Escape");
  expect(heard).toEqual(["Cursor", "Cursor"]);
  welcome.press(POINT);
  // Skips the two sounds checked above, so this last press alone has to give the sound and then
  // the callback, in that order.
  expect(heard.slice(2)).toEqual(["Decision", "finished"]);
});

describe("egg-unlock notices", () => {
  const [egg] = eggOptionsForDevice(testRoster());
  // Copying a real option keeps its roster, which the title falls back on when no device name is
  // given.
  const eggNamed = (label: string) => ({ ...egg, id: label, label }) as EggOption;

  test("close with a key or the button", () => {
    const panels = testPanels();
    // The notice closes without a fade, so the panel is gone without moving the clock and the
    // second round can open a new one.
    for (const dismiss of [() => panels.layer.key({ key: "Enter" }), () => panels.layer.press(POINT)]) {
      openEggNotice({ panels, playSound: () => {} }, { egg: eggNamed("Sun") });
      expect(panels.current()?.attributes().eggUnlockedId).toBe("Sun");
      dismiss();
      expect(panels.current()).toBeNull();
    }
  });

  test.each([
    ["Sun", "Ombrix", "Ombrix - Sun Egg"],
    ["Golden EGG ", undefined, "Golden EGG"],
  ])("%j of %s is titled %j", (label, deviceName, title) => {
    expect(eggNoticeTitle({ egg: eggNamed(label), deviceName })).toBe(title);
  });
});

describe("the host picker", () => {
  const stored = (id: number, name = "Pyrrel") => ({ id, name, isActive: false });

  async function openPicker(pets: ListedPet[], chooseHost = async (_: number): Promise<unknown> => null) {
    const chosen: number[] = [];
    const picker = createHostPicker({
      listPets: async () => pets,
      chooseHost: (id) => {
        chosen.push(id);
        return chooseHost(id);
      },
      close: () => {},
      playSound: () => {},
      logger: testEnvironment().logger,
    });
    // Two turns of the microtask queue are needed: the first stores the listed pets, the second
    // lets busy clear loading.
    await Promise.resolve();
    await Promise.resolve();
    return { picker, chosen };
  }

  test("goes straight to the confirmation with a single candidate", async () => {
    // Pet 1 is active and pet 2 has another name, which leaves pet 3 as the single candidate
    // despite its capitals.
    const { picker, chosen } = await openPicker([
      { ...stored(1), isActive: true },
      stored(2, "Brindle"),
      stored(3, "PYRREL"),
    ]);
    expect(picker.attributes()).toMatchObject({
      canvasPanelConfirm: "alien-host",
      canvasPanelLoading: false,
    });
    picker.key("Enter");
    expect(chosen).toEqual([3]);
  });

  test("the close box dismisses an open confirmation first", async () => {
    const { picker } = await openPicker([stored(1)]);
    picker.press({ ...POINT, x: 90, y: 6 });
    expect(picker.attributes().canvasPanelConfirm).toBe("");
  });

  test("scrolls to the selection and hit-tests the visible rows", async () => {
    const { picker, chosen } = await openPicker([1, 2, 3, 4, 5, 6].map((id) => stored(id)));
    // Nine steps over six pets stop at index 5, with the rows from index 2 on visible. The press
    // at y 20 hits the first visible row, which is index 2 and so pet 3.
    for (let step = 0; step < 9; step += 1) picker.key("ArrowDown");
    picker.press({ x: 40, y: 20, width: 96, height: 96 });
    picker.key("Enter");
    expect(chosen).toEqual([3]);
  });

  test.each([
    [401, "LOGIN REQUIRED"],
    [409, "NOT AUTHORITATIVE"],
  ])("shows the error when the request fails with status %i", async (status, text) => {
    // The status on the error decides the text: 401 counts as signed out, while 409 shows the
    // message in capitals.
    const fails = async () => {
      throw Object.assign(new Error("Not authoritative"), { status });
    };
    const { picker } = await openPicker([stored(1)], fails);
    picker.key("Enter");
    await Promise.resolve();
    await Promise.resolve();
    expect(picker.attributes()).toMatchObject({
      canvasPanelError: text,
      canvasPanelLoading: false,
    });
  });
});
