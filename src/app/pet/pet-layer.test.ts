/*
 * Tests the pet layer through its handlers: presses, keys, wheel turns and questions go in, and
 * the pet's fields, the renderer's scroll position and mocked callbacks are checked. A shared
 * helper builds a new layer around one pet, a test renderer and the device's screen table, with
 * the outer services replaced by mocks that a test can override. The layer changes the pet object
 * in place, so tests read it directly after an input. Delayed effects are reached with fake timers
 * or by letting promises settle.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { ensureOnlineBattleState, newOnlineBattleState } from "../../core/battles/online-menus";
import { testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import type { RankedState } from "../../data/online-battles";
import type { PetScreen } from "../../data/screens";
import { createStatusWindow } from "../../panels/status/status-window";
import type { MenuHitId } from "../../render/hits";
import { foodMenuLayout } from "../../render/screens/food-menu";
import { sleepMenuLayout } from "../../render/screens/sleep-menu";
import { testRenderer } from "../../render/testing";
import { iconSlotRect, MENU_ICON_NAMES, type MenuIconName } from "../../render/widgets/care-bar";
import { onlineListLayout } from "../../render/widgets/player-lists";
import type { LayoutRect } from "../../shared/rects";
import { settle } from "../../shared/testing";
import type { HeldPress } from "../device/layers";
import { createPageState } from "../state";
import { petScreens } from "./device-screens";
import { createPetLayer, type PetLayerDeps } from "./pet-layer";

/**
 * Used both for the layout functions and in each press, so a rectangle computed in a test is the
 * one the layer hits.
 */
const size = { width: 96, height: 96 };

/**
 * Builds a layer with a page state of its own and no popups, so input goes straight to the pet's
 * screen. The changes are spread last and replace the default mocks. The returned state and
 * renderer are the objects the layer itself uses, so a test can alter them after the layer is
 * made.
 */
function play(pet: VPet, changes: Partial<PetLayerDeps> = {}) {
  const { renderer } = testRenderer();
  const state = { ...createPageState(), pet };
  const deps = {
    state,
    renderer,
    content: { screens: { ...petScreens, STATUS: createStatusWindow({}) }, popups: [] },
    search: { begin: vi.fn(), end: vi.fn() },
    energy: { pay: () => null, lacksEnergy: () => false, offer: vi.fn() },
    playSound: vi.fn(),
    saveGame: vi.fn(),
    openStorage: vi.fn(),
    openSettings: vi.fn(),
    pressGrave: vi.fn(),
    reviveFromBackup: vi.fn(),
    openCareShop: vi.fn(),
    openSpeciesProfile: vi.fn(),
    ...changes,
  } satisfies PetLayerDeps;
  const layer = createPetLayer(deps);
  const press = (x: number, y: number): HeldPress | boolean | undefined =>
    layer.press?.({ x, y, ...size, event: new Event("pointerdown") });
  return {
    ...deps,
    layer,
    press,
    // Presses the centre: a rectangle at x 10 with width 20 is pressed at x 20.
    tap: ({ x, y, w, h }: LayoutRect) => press(x + w / 2, y + h / 2),
    tapIcon: (name: MenuIconName) => {
      const slot = iconSlotRect(MENU_ICON_NAMES.indexOf(name), size, renderer.iconLayoutSize);
      return press(slot.x + 4, slot.y + 4);
    },
    // A bare object is enough for the cast, because the layer's key handler reads only the key
    // field.
    key: (key: string) => layer.key?.({ key } as KeyboardEvent),
  };
}

describe("taps", () => {
  // The save mock is checked between the taps as well, since opening the menu must not save yet.
  it("feed the pet, and save after the meal is chosen", () => {
    const pet = testPet("Brindle", { state: { hunger: 1 } });
    const game = play(pet);
    game.tapIcon("food");
    expect(pet.screen).toBe("FOOD_SELECT");
    expect(game.saveGame).not.toHaveBeenCalled();
    game.tap(foodMenuLayout(size).rows.meat);
    expect(pet).toMatchObject({ screen: "GAME", foodType: "MEAT" });
    expect(game.saveGame).toHaveBeenCalledOnce();
  });

  // The first point lies 2 pixels inside the panel's lower left corner and must leave the menu
  // open. The second, at 0, 0, is outside the panel.
  it("outside a menu close it", () => {
    const pet = testPet("Brindle", { state: { screen: "SLEEP_MENU" } });
    const game = play(pet);
    const { panel } = sleepMenuLayout(size);
    game.press(panel.x + 2, panel.y + panel.h - 2);
    expect(pet.screen).toBe("SLEEP_MENU");
    game.press(0, 0);
    expect(pet.screen).toBe("GAME");
  });

  // Starting on page 3 makes it visible that opening the status goes back to page 0.
  it("on the pet open its status", () => {
    const pet = testPet("Brindle", { state: { x: 40, menuPage: 3 } });
    play(pet).press(48, 48);
    expect(pet).toMatchObject({ screen: "STATUS", menuPage: 0 });
  });

  // Both inputs must only hand the pet to the callback, which is why the rebirth flag is expected
  // to stay false.
  it("on a dead pet go to its grave, like button B", () => {
    const pet = testPet("Gallowan", { state: { isDead: true } });
    const game = play(pet);
    game.press(48, 48);
    game.key("Enter");
    expect(vi.mocked(game.pressGrave).mock.calls).toEqual([[pet], [pet]]);
    expect(pet.isRebirthing).toBe(false);
  });

  // The layer looks at the open screen before it looks at whether the pet is dead, so these
  // presses belong to the album. A scrolling screen returns a held press instead of acting at
  // once, so the test runs its tap itself.
  it("close a dead pet's album before they reach its grave", () => {
    const pet = testPet("Gallowan", { state: { isDead: true, screen: "STATUS", menuPage: 3 } });
    const { press, pressGrave } = play(pet);
    for (const [x, y] of [
      [48, 48],
      [0, 0],
    ] as const) {
      const held = press(x, y);
      if (typeof held === "object") held.tap?.();
    }
    expect(pet.screen).toBe("GAME");
    expect(pressGrave).not.toHaveBeenCalled();
  });

  // The second column changes the page state and the third the pet, as input can be blocked from
  // either side. The page is changed after the layer is built, which works because the layer reads
  // it again at each input.
  it.each([
    ["another device controls the pet", { isPlayedElsewhere: true }, {}],
    ["the pet is stopped for a change", { isSwitchingPet: true }, {}],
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

// The same 20 pixels scroll by 9 only for a finger on page 2. A mouse on that page, or a finger on
// page 1, scrolls by the full distance.
it.each([
  { pointerType: "touch", menuPage: 2, scrolled: 9 },
  { pointerType: "mouse", menuPage: 2, scrolled: 20 },
  { pointerType: "touch", menuPage: 1, scrolled: 20 },
])("a $pointerType drag of 20 pixels scrolls page $menuPage by $scrolled", (drag) => {
  const game = play(testPet("Brindle", { state: { screen: "STATUS", menuPage: drag.menuPage } }));
  // The pointer type is added to a plain event, since the layer classifies the press by the event
  // it is given.
  const event = Object.assign(new Event("pointerdown"), { pointerType: drag.pointerType });
  const held = game.layer.press?.({ x: 48, y: 60, ...size, event });
  if (typeof held === "object") held.drag(20);
  expect(game.renderer.evolveScrollY).toBe(drag.scrolled);
});

// A turn of -100 asks to go up from the very start. Nothing can move, but lists and scrolling
// pages must still report the turn as handled, or it would go on to the camera. The first status
// page and the home view let it pass.
it.each([
  [{ screen: "BATTLE_SELECT" }, true],
  [{ screen: "ONLINE_INVITE_LIST" }, true],
  [{ screen: "STATUS", menuPage: 1 }, true],
  [{ screen: "STATUS", menuPage: 0 }, false],
  [{ screen: "GAME" }, false],
] as const)("keeps the wheel from the camera at the end of a list: %j", (state, isConsumed) => {
  expect(play(testPet("Brindle", { state })).layer.wheel?.(-100)).toBe(isConsumed);
});

const ladder = (rankedState: RankedState) => ({ ...newOnlineBattleState(), rankedState });

// The same screen can appear with both answers. The ranked list asks only when the player takes
// part and may challenge, and a dead pet only when a revive backup is left.
it.each<[boolean, Partial<VPet>]>([
  [true, { screen: "EVOLUTION_SELECT" }],
  [true, { screen: "ZURGO_EVENT" }],
  [true, { isDead: true, reviveBackupCount: 1 }],
  [true, { screen: "ONLINE_RANKED_LIST", onlineBattle: ladder({ participating: true, canChallenge: true }) }],
  [false, { screen: "ONLINE_RANKED_LIST", onlineBattle: ladder({ participating: false }) }],
  [false, { isDead: true }],
  [false, { screen: "STATUS" }],
  [false, { screen: "BATTLE_MODE_SELECT" }],
  [false, { screen: "TRAINING_MEDIUM" }],
])("asks a question: %s for %j", (isAsking, state) => {
  const { layer } = play(Object.assign(testPet("Brindle"), state));
  expect(Boolean(layer.question?.())).toBe(isAsking);
});

describe("keys", () => {
  let pet: VPet;
  beforeEach(() => {
    pet = testPet("Brindle");
  });

  // Twelve steps are more than the ten icons, so the selection has to wrap before it stops at
  // food. The last lines check that the left arrow clears the selection and that Escape, with
  // nothing left to close, returns false.
  it("cycle through the care bar and open the selected icon", () => {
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

  // The screen's name is part of both arrays so that a failure shows which menu stayed open.
  it("close every menu with Escape, even where C only moves the selection", () => {
    for (const screen of ["FOOD_SELECT", "TRAINING_SELECT", "BATTLE_MODE_SELECT", "SLEEP_MENU"] as const) {
      pet.screen = screen;
      play(pet).key("Escape");
      expect([screen, pet.screen]).toEqual([screen, "GAME"]);
    }
  });

  // Each Escape must return true as well, because a false would take the place of the screen name
  // in the array.
  it("go back from an encounter one menu at a time", () => {
    pet.screen = "ENEMY_SELECT";
    const { key } = play(pet);
    const way = [1, 2, 3].map(() => key("Escape") && pet.screen);
    expect(way).toEqual(["QUEST_STAGE_SELECT", "BATTLE_SELECT", "GAME"]);
  });

  // Going left from page 0 wraps to page 3. Once the status is closed, an egg does not take the
  // right arrow, so the key is reported as unhandled.
  it("let an egg page through its status and close it", () => {
    Object.assign(pet, { stage: 0, screen: "STATUS", menuPage: 0 });
    const game = play(pet);
    game.key("ArrowLeft");
    expect(pet.menuPage).toBe(3);
    game.key("Escape");
    expect([pet.screen, game.key("ArrowRight")]).toEqual(["GAME", false]);
  });

  // From row 0, down gives 1, up returns to 0, up again wraps to the last row and down comes back
  // to 0. The last row is 1 for food, which has two rows, and 2 for the others, which have three.
  it.each<[PetScreen, keyof VPet]>([
    ["FOOD_SELECT", "menuPage"],
    ["ACTIVITY_SELECT", "activitySelection"],
    ["TRAINING_SELECT", "trainingMode"],
    ["BATTLE_MODE_SELECT", "battleModeSelection"],
  ])("move down and up the rows of %s, wrapping around", (screen, field) => {
    Object.assign(pet, { stage: 2, screen, [field]: 0 });
    const { key } = play(pet);
    const places = ["ArrowDown", "ArrowUp", "ArrowUp", "ArrowDown"].map((name) => [key(name), pet[field]]);
    const last = screen === "FOOD_SELECT" ? 1 : 2;
    expect(places).toEqual([1, 0, last, 0].map((place) => [true, place]));
  });

  it("scroll a long page", () => {
    Object.assign(pet, { screen: "STATUS", menuPage: 1 });
    const { key, renderer } = play(pet);
    key("ArrowDown");
    expect(renderer.evolveScrollY).toBeGreaterThan(0);
    key("ArrowUp");
    expect(renderer.evolveScrollY).toBe(0);
  });
});

// The query ends as "a ", which shows that the space was typed and not taken as a press of button
// B. No request is pending until 180 ms have passed since the last key.
it("searches for players as the user types, with a debounced request", () => {
  vi.useFakeTimers();
  const pet = testPet("Brindle", { state: { screen: "ONLINE_INVITE_LIST" } });
  const game = play(pet);
  for (const key of ["a", " ", "b", "Backspace"]) expect(game.key(key)).toBe(true);
  expect(pet.onlineBattle?.searchQuery).toBe("a ");
  expect(pet.pendingCanvasOnlineAction).toBeUndefined();
  vi.advanceTimersByTime(180);
  expect(pet.pendingCanvasOnlineAction).toEqual({ type: "refresh-invite", isSearch: true });
  game.tap(onlineListLayout("ONLINE_INVITE_LIST", size).search);
  expect(game.search.begin).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

describe("a press that costs energy", () => {
  // Only button B gets a payment promise here. Other hits get null and would run at once, without
  // waiting.
  const paying = (isPaid: boolean) => {
    const pay = vi.fn((_: VPet, hit: MenuHitId) => (hit === "B" ? Promise.resolve(isPaid) : null));
    const pet = testPet("Brindle", { state: { screen: "SLEEP_MENU" } });
    return { pet, game: play(pet, { energy: { pay, lacksEnergy: () => false, offer: () => {} } }) };
  };
  const button = sleepMenuLayout(size).actionButton;

  it.each([
    ["runs once it is paid for", true, false, true],
    ["is dropped when the account cannot pay", false, false, false],
    ["is dropped when the screen has changed meanwhile", true, true, false],
  ])("%s", async (_, isPaid, hasLeft, isPressed) => {
    const { pet, game } = paying(isPaid);
    const handleButtonB = vi.spyOn(pet, "handleButtonB");
    game.tap(button);
    expect(handleButtonB).not.toHaveBeenCalled();
    // The screen changes after the tap but before the payment settles, so even a paid press must
    // be dropped.
    if (hasLeft) pet.screen = "GAME";
    await settle();
    expect(handleButtonB).toHaveBeenCalledTimes(isPressed ? 1 : 0);
  });
});

// The scroll position starts at 4, so a move in either direction would show.
it.each(["Escape", "ArrowUp", "ArrowDown"])("ignores %s while the pet is paused", (key) => {
  const pet = testPet("Brindle", { state: { screen: "STATUS", menuPage: 1, isPaused: true } });
  const game = play(pet);
  game.renderer.evolveScrollY = 4;
  expect(game.key(key)).toBe(false);
  expect([pet.screen, game.renderer.evolveScrollY]).toEqual(["STATUS", 4]);
});

// With three players and the selection at 0, both a missing step and a jump of two rows would be
// noticed.
it("moves the selection of a player list by one row for the smallest turn of the wheel", () => {
  const pet = testPet("Brindle", { state: { screen: "ONLINE_INVITE_LIST" } });
  ensureOnlineBattleState(pet).targets = [1, 2, 3].map((userId) => ({
    userId,
    activeOmbrix: { name: "Brindle" },
  }));
  expect(play(pet).layer.wheel?.(1)).toBe(true);
  expect(ensureOnlineBattleState(pet).selection).toBe(1);
});
