import { beforeEach, describe, expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import type { PetFields } from "../../data/pet-fields";
import type { PetScreen } from "../../data/screens";
import type { MenuHitId } from "../../render/hits";
import { foodMenuLayout } from "../../render/screens/food-menu";
import { sleepMenuLayout } from "../../render/screens/sleep-menu";
import { testRenderer } from "../../render/testing";
import { iconSlot, MENU_ICON_NAMES, type MenuIconName } from "../../render/widgets/care-bar";
import { onlineListLayout } from "../../render/widgets/player-lists";
import type { LayoutRect } from "../../shared/rects";
import type { HeldPress } from "../device/layers";
import { createPageState } from "../state";
import { deviceContent } from "./device-screens";
import { createDeviceLayer, type DeviceLayerDeps } from "./pet-layer";

const size = { width: 96, height: 96 };

function play(pet: VPet, changes: Partial<DeviceLayerDeps> = {}) {
  const { renderer } = testRenderer();
  const state = { ...createPageState(), pet };
  const deps = {
    state,
    renderer,
    content: deviceContent,
    search: { begin: vi.fn(), end: vi.fn() },
    energy: { pay: () => null, isShort: () => false, offer: vi.fn() },
    playSound: vi.fn(),
    saveGame: vi.fn(),
    openStorage: vi.fn(),
    openSettings: vi.fn(),
    pressGrave: () => false,
    openCareShop: vi.fn(),
    openSpeciesProfile: vi.fn(),
    ...changes,
  } satisfies DeviceLayerDeps;
  const layer = createDeviceLayer(deps);
  const press = (x: number, y: number): HeldPress | boolean | undefined =>
    layer.press?.({ x, y, ...size, event: new Event("pointerdown") });
  return {
    ...deps,
    layer,
    press,
    tap: ({ x, y, w, h }: LayoutRect) => press(x + w / 2, y + h / 2),
    tapIcon: (name: MenuIconName) => {
      const slot = iconSlot(MENU_ICON_NAMES.indexOf(name), size, renderer.iconLayoutSize);
      return press(slot.x + 4, slot.y + 4);
    },
    key: (key: string) => layer.key?.({ key } as KeyboardEvent),
  };
}

describe("taps", () => {
  it("feed the creature, and save it after the meal was chosen", () => {
    const pet = testPet("Brindle", { state: { hunger: 1 } });
    const game = play(pet);
    game.tapIcon("food");
    expect(pet.screen).toBe("FOOD_SELECT");
    expect(game.saveGame).not.toHaveBeenCalled();
    game.tap(foodMenuLayout(size).rows.meat);
    expect(pet).toMatchObject({ screen: "GAME", foodType: "MEAT" });
    expect(game.saveGame).toHaveBeenCalledOnce();
  });

  it("close a menu when they land beside it", () => {
    const pet = testPet("Brindle", { state: { screen: "SLEEP_MENU" } });
    const game = play(pet);
    const { panel } = sleepMenuLayout(size);
    game.press(panel.x + 2, panel.y + panel.h - 2);
    expect(pet.screen).toBe("SLEEP_MENU");
    game.press(0, 0);
    expect(pet.screen).toBe("GAME");
  });

  it("open the creature's status", () => {
    const pet = testPet("Brindle", { state: { x: 40, menuPage: 3 } });
    play(pet).press(48, 48);
    expect(pet).toMatchObject({ screen: "STATUS", menuPage: 0 });
  });

  it("bring a dead creature back to its egg, unless something else takes them", () => {
    const pet = testPet("Gallowan", { state: { isDead: true } });
    const pressGrave = vi.fn(() => true);
    play(pet, { pressGrave }).press(48, 48);
    expect([pressGrave.mock.calls.length, pet.isRebirthing]).toEqual([1, false]);
    play(pet).press(48, 48);
    expect(pet.isRebirthing).toBe(true);
  });

  it("close the album of a dead creature before they reach its grave", () => {
    const pet = testPet("Gallowan", { state: { isDead: true, screen: "STATUS", menuPage: 3 } });
    const { press } = play(pet);
    for (const [x, y] of [
      [48, 48],
      [0, 0],
    ] as const) {
      const held = press(x, y);
      if (typeof held === "object") held.tap?.();
    }
    expect(pet).toMatchObject({ screen: "GAME", isRebirthing: false });
  });

  it.each([
    ["another device plays the creature", { isPlayedElsewhere: true }, {}],
    ["it evolves", {}, { isEvolving: true }],
  ])("and keys change nothing while %s", (_, page, condition) => {
    const pet = testPet("Brindle", { state: condition });
    const game = play(pet);
    Object.assign(game.state, page);
    for (const icon of MENU_ICON_NAMES) game.tapIcon(icon);
    for (const key of ["ArrowRight", "Enter", "Escape"]) game.key(key);
    expect([pet.screen, game.state.careMenuIndex]).toEqual(["GAME", -1]);
    expect(game.openSettings).not.toHaveBeenCalled();
    expect(game.saveGame).not.toHaveBeenCalled();
  });
});

it.each([
  { pointerType: "touch", menuPage: 2, scrolled: 9 },
  { pointerType: "mouse", menuPage: 2, scrolled: 20 },
  { pointerType: "touch", menuPage: 1, scrolled: 20 },
])("a $pointerType that goes 20 pixels moves page $menuPage by $scrolled", (drag) => {
  const game = play(testPet("Brindle", { state: { screen: "STATUS", menuPage: drag.menuPage } }));
  const event = Object.assign(new Event("pointerdown"), { pointerType: drag.pointerType });
  const held = game.layer.press?.({ x: 48, y: 60, ...size, event });
  if (typeof held === "object") held.drag(20);
  expect(game.renderer.evolveScrollY).toBe(drag.scrolled);
});

it("keeps the wheel on the list of quests, also at its end", () => {
  const wheel = (state: Partial<PetFields>) => play(testPet("Brindle", { state })).layer.wheel?.(-100);
  expect([wheel({ screen: "BATTLE_SELECT" }), wheel({ screen: "GAME" })]).toEqual([true, false]);
});

describe("keys", () => {
  let pet: VPet;
  beforeEach(() => {
    pet = testPet("Brindle");
  });

  it("go round the care bar and open what is selected, again and again", () => {
    const game = play(pet);
    for (let press = 0; press < 12; press += 1) game.key("ArrowRight");
    expect(game.state.careMenuIndex).toBe(MENU_ICON_NAMES.indexOf("food"));
    game.key("Enter");
    expect(pet.screen).toBe("FOOD_SELECT");
    game.key("Escape");
    expect(pet.screen).toBe("GAME");
    game.key("ArrowLeft");
    expect(game.state.careMenuIndex).toBe(-1);
    expect(game.key("Escape")).toBe(false);
  });

  it("lead out of every menu, also where C only moves about", () => {
    for (const screen of ["FOOD_SELECT", "TRAINING_SELECT", "BATTLE_MODE_SELECT", "SLEEP_MENU"] as const) {
      pet.screen = screen;
      play(pet).key("Escape");
      expect([screen, pet.screen]).toEqual([screen, "GAME"]);
    }
  });

  it("lead up from an encounter, menu by menu", () => {
    pet.screen = "ENEMY_SELECT";
    const { key } = play(pet);
    const way = [1, 2, 3].map(() => key("Escape") && pet.screen);
    expect(way).toEqual(["QUEST_STAGE_SELECT", "BATTLE_SELECT", "GAME"]);
  });

  it("let an egg leaf through its status and leave it", () => {
    Object.assign(pet, { stage: 0, screen: "STATUS", menuPage: 0 });
    const game = play(pet);
    game.key("ArrowLeft");
    expect(pet.menuPage).toBe(3);
    game.key("Escape");
    expect([pet.screen, game.key("ArrowRight")]).toEqual(["GAME", false]);
  });

  it.each<[PetScreen, keyof VPet]>([
    ["FOOD_SELECT", "menuPage"],
    ["ACTIVITY_SELECT", "activitySelection"],
    ["TRAINING_SELECT", "trainingMode"],
    ["BATTLE_MODE_SELECT", "battleModeSelection"],
  ])("go down and up the rows of %s, round its end", (screen, field) => {
    Object.assign(pet, { stage: 2, screen, [field]: 0 });
    const { key } = play(pet);
    const places = ["ArrowDown", "ArrowUp", "ArrowUp", "ArrowDown"].map((name) => [key(name), pet[field]]);
    const last = screen === "FOOD_SELECT" ? 1 : 2;
    expect(places).toEqual([1, 0, last, 0].map((place) => [true, place]));
  });

  it("reach the end of a long page", () => {
    Object.assign(pet, { screen: "STATUS", menuPage: 1 });
    const { key, renderer } = play(pet);
    expect([key("ArrowUp"), key("ArrowDown")]).toEqual([false, true]);
    expect(renderer.evolveScrollY).toBeGreaterThan(0);
  });
});

it("searches players by letters, and turns to the list and the buttons for other keys", () => {
  vi.useFakeTimers();
  const pet = testPet("Brindle", { state: { screen: "ONLINE_INVITE_LIST" } });
  const game = play(pet);
  for (const key of ["a", " ", "b", "Backspace"]) expect(game.key(key)).toBe(true);
  expect(pet.onlineBattle?.searchQuery).toBe("a ");
  expect(pet.pendingCanvasOnlineAction).toBeUndefined();
  vi.advanceTimersByTime(180);
  expect(pet.pendingCanvasOnlineAction).toEqual({ type: "refresh-invite" });
  game.tap(onlineListLayout("ONLINE_INVITE_LIST", size).search);
  expect(game.search.begin).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

describe("a press that costs energy", () => {
  const paying = (isPaid: boolean) => {
    const pay = vi.fn((_: VPet, hit: MenuHitId) => (hit === "B" ? Promise.resolve(isPaid) : null));
    const pet = testPet("Brindle", { state: { screen: "SLEEP_MENU" } });
    return { pet, game: play(pet, { energy: { pay, isShort: () => false, offer: () => {} } }) };
  };
  const button = sleepMenuLayout(size).actionButton;

  it.each([
    ["counts once it is paid", true, false, true],
    ["is dropped when the account cannot pay", false, false, false],
    ["is dropped when the creature has gone elsewhere", true, true, false],
  ])("%s", async (_, isPaid, hasLeft, isPressed) => {
    const { pet, game } = paying(isPaid);
    const handleButtonB = vi.spyOn(pet, "handleButtonB");
    game.tap(button);
    expect(handleButtonB).not.toHaveBeenCalled();
    if (hasLeft) pet.screen = "GAME";
    await new Promise((resolve) => setTimeout(resolve));
    expect(handleButtonB).toHaveBeenCalledTimes(isPressed ? 1 : 0);
  });
});
