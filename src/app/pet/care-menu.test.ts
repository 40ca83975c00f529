/*
 * Checks the care bar's icon order and what pressing an icon does to the pet, its screen and the
 * saved game. The press helper builds a fresh pet and fresh mocks for each call, so cases share no
 * state.
 */
import { expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { MENU_ICON_NAMES, type MenuIconName } from "../../render/widgets/care-bar";
import { nextMenuIndex, pressCareMenuIcon } from "./care-menu";

function press(icon: MenuIconName, state: object, species = "Brindle") {
  const pet = testPet(species, { state });
  const deps = { openStorage: vi.fn(), openSettings: vi.fn(), saveGame: vi.fn() };
  // The icon is given by name and turned into its index, so these tests do not depend on its
  // position in the bar.
  const staysSelected = pressCareMenuIcon(pet, MENU_ICON_NAMES.indexOf(icon), deps);
  return { pet, staysSelected, ...deps };
}

it("cycles through the icons, starting at the first", () => {
  // Minus one stands for no selection, so the first step lands on index 0.
  let index = -1;
  const names = MENU_ICON_NAMES.map(() => {
    index = nextMenuIndex(index);
    return MENU_ICON_NAMES[index];
  });
  expect(names).toEqual(MENU_ICON_NAMES);
  // One step past the last icon wraps round to the first.
  expect(MENU_ICON_NAMES[nextMenuIndex(index)]).toBe("status");
});

// The food row has both needs at zero, which shows that hunger is answered before strength. The
// last row meets both needs, so only the light is left. Training alone expects false, because
// answerCall runs it through `does`.
it.each<[string, object, string, boolean]>([
  ["food", { hunger: 0, strength: 0 }, "FOOD_SELECT", true],
  ["training", { hunger: 2, strength: 0 }, "TRAINING_SELECT", false],
  ["the light switch", { hunger: 2, strength: 2, isSleeping: true, lightsOn: true }, "SLEEP_MENU", true],
])("answering a call opens %s and leaves the call active", (_, state, screen, stays) => {
  const { pet, staysSelected, saveGame } = press("call", { isCalling: true, ...state });
  expect([pet.screen, staysSelected, pet.isCalling]).toEqual([screen, stays, true]);
  expect(saveGame).not.toHaveBeenCalled();
});

it("ends a call when no need is left, and saves immediately", () => {
  const { pet, saveGame } = press("call", {
    isCalling: true,
    hunger: 2,
    strength: 2,
    _callTimer: 40,
    _callReasons: { hunger: true },
  });
  // The timer and reasons are cleared along with the call, not just the calling flag.
  expect(pet).toMatchObject({ isCalling: false, _callTimer: 0, _callReasons: {}, _needsSave: true });
  expect(saveGame).toHaveBeenCalledOnce();
});

// Hunger is 0 here to show that a need alone does not open a menu: without a call the pet gets
// angry.
it("annoys a pet that is not calling", () => {
  const { pet } = press("call", { isCalling: false, hunger: 0 });
  expect([pet.screen, pet.currentAction]).toEqual(["GAME", "ANGRY"]);
});

it("opens the settings and the storage", () => {
  expect(press("settings", {}).openSettings).toHaveBeenCalledOnce();
  expect(press("storage", {}).openStorage).toHaveBeenCalledOnce();
});
