import { describe, expect, test } from "vitest";
import { type EggOption, eggOptionsForDevice } from "../../core/eggs/egg-options";
import { testRoster } from "../../core/testing";
import { testRenderer } from "../../render/testing";
import { createEggNotices, eggNoticeTitle } from "./egg-notice";
import { overlayFadeState } from "./fade";
import type { Panel } from "./panel";
import { createPanelController } from "./panel-controller";
import { createWelcomePanel } from "./welcome";

const POINT = { x: 40, y: 90, width: 96, height: 96 };

function testPanels() {
  let clock = 0;
  const controller = createPanelController({
    renderer: testRenderer().renderer,
    now: () => clock,
    isMotionReduced: () => false,
  });
  const pass = (ms: number) => {
    clock += ms;
  };
  return { ...controller, pass };
}

function panel(pressed: string[] = []): Panel {
  return {
    draw: () => {},
    hover: () => true,
    press: () => void pressed.push("press"),
    key: (key) => void pressed.push(key),
    attributes: () => ({ screen: "TEST", canvasPanel: "test" }),
  };
}

describe("panels", () => {
  test.each([
    ["in", 0, false, 0],
    ["in", 159, false, 1],
    ["in", 160, true, 1],
    ["in", 320, true, 0],
    ["out", 0, true, 0],
    ["out", 160, false, 1],
    ["out", 400, false, 0],
  ] as const)(
    "fade %s: after %i ms the panel is seen: %s, under so much black: %d",
    (phase, now, showsPanel, black) => {
      const state = overlayFadeState({ phase, startedAt: 0, duration: 320 }, now);
      expect(state.showsPanel).toBe(showsPanel);
      expect(state.blackAlpha).toBeCloseTo(black, 3);
    },
  );

  test("hear nothing any more once they close, and keep it from what lies below", () => {
    const pressed: string[] = [];
    const { open, close, current, layer, pass } = testPanels();
    open(panel(pressed));
    expect(layer.isOpaque).toBe(false);
    pass(320);
    expect(layer.isOpaque).toBe(true);
    layer.key({ key: "Enter" });
    expect(layer.key({ key: "Tab" })).toBe(false);
    close();
    pass(200);
    close();
    expect([layer.press(POINT), layer.key({ key: "Escape" })]).toEqual([true, true]);
    expect(pressed).toEqual(["Enter"]);
    pass(120);
    expect(current()).toBeNull();
  });
});

test("the greeting can be hurried: it begins, it is told, it is done", () => {
  let clock = 0;
  const heard: string[] = [];
  const welcome = createWelcomePanel({
    now: () => clock,
    playSound: (sound) => void heard.push(sound),
    onFinished: () => void heard.push("finished"),
  });
  welcome.press(POINT);
  clock = 100;
  welcome.key("Enter");
  welcome.key("Escape");
  expect(heard).toEqual(["Cursor", "Cursor"]);
  welcome.press(POINT);
  expect(heard.slice(2)).toEqual(["Decision", "finished"]);
});

describe("news of eggs", () => {
  const [egg] = eggOptionsForDevice(testRoster());
  const eggNamed = (label: string) => ({ ...egg, id: label, label }) as EggOption;

  test("are told one after the other, as soon as nothing else is open", () => {
    const panels = testPanels();
    const notices = createEggNotices({ panels, playSound: () => {}, hasCreature: () => true });
    const shown = () => panels.current()?.attributes().eggUnlockedId;
    const other = panel();
    panels.open(other);
    notices.announce([{ egg: eggNamed("Sun") }, { egg: eggNamed("Moon") }]);
    expect(panels.current()).toBe(other);
    panels.close({ immediate: true });
    notices.openNext();
    expect(shown()).toBe("Sun");
    panels.layer.key({ key: "Enter" });
    expect(shown()).toBe("Moon");
    panels.layer.press(POINT);
    expect(panels.current()).toBeNull();
  });

  test.each([
    ["Sun", "Ombrix", "Ombrix - Sun Egg"],
    ["Golden EGG ", undefined, "Golden EGG"],
  ])("%j of %s is titled %j", (label, deviceName, title) => {
    expect(eggNoticeTitle({ egg: eggNamed(label), deviceName })).toBe(title);
  });
});
