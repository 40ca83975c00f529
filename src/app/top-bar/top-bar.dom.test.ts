/*
 * Checks the top bar through the DOM that it builds in the document. A fresh bar is created and
 * updated once before each test; a test then changes the shared `state` or its pet, calls `update`
 * and reads the elements by id. The last table checks `formatPlayerName` without the bar.
 */
import { beforeEach, expect, test } from "vitest";
import { formatPlayerName, GUEST_PROFILE } from "../../account/player-profile";
import { testPet } from "../../core/testing";
import { settle } from "../../shared/testing";
import { createPageState } from "../state";
import { createTopBar } from "./top-bar";

/**
 * The bar keeps a reference to this object, so the tests change its fields and don't replace it.
 */
const state = { ...createPageState(), player: { ...GUEST_PROFILE, name: "ADA" } };
let update: () => void;

const part = (id: string) => document.getElementById(id)!;
const filledCells = () => document.querySelectorAll(".energy-meter-cell.is-filled").length;

beforeEach(() => {
  document.body.replaceChildren();
  state.pet = null;
  update = createTopBar({
    host: document.body,
    state,
    economy: () => ({ energy: 12, maxEnergy: 20, bits: 12_345.6 }),
    // Stands for "nothing painted", so no test needs a real canvas.
    paintAvatar: async () => false,
    // Reads `state.pet` when called, so it resumes the pet that the running test has set.
    resume: () => Object.assign(state.pet ?? {}, { isPaused: false }),
    actions: {},
    playSound: () => {},
    focusGame: () => {},
    openLowEnergyPopup: () => {},
    openBitsShop: () => {},
  });
  update();
});

// The 12,345.6 bits are cut to 12,345, not rounded up.
test("shows the account's economy when there is no pet", () => {
  expect(
    ["topbar-player-name", "topbar-energy", "topbar-bits", "game-clock"].map((id) => part(id).textContent),
  ).toEqual(["ADA", "12/20", "12,345", "00:00"]);
});

// 7 of 20 is 3.5 cells, which rounds to 4. A maximum of 0 is raised to 1, so 1 energy fills all
// ten cells.
test.each([
  [7, 20, 4],
  [0, 20, 0],
  [1, 0, 10],
])("energy %i of %i fills %i cells", (accountEnergy, maxAccountEnergy, cells) => {
  state.pet = testPet("Brindle", { state: { accountEnergy, maxAccountEnergy } });
  update();
  expect(filledCells()).toBe(cells);
});

test("shows the energy countdown only while the pet sleeps", () => {
  const pet = testPet("Brindle", { state: { accountEnergy: 10, maxAccountEnergy: 20 } });
  state.pet = pet;
  update();
  expect(part("topbar-energy-refill").hidden).toBe(true);
  pet.isSleeping = true;
  update();
  expect(part("topbar-energy-refill").textContent).toContain("03:00:00 until full energy");
  pet.accountEnergy = 20;
  update();
  expect(part("topbar-energy-refill").hidden).toBe(true);
});

test("a paused game shows a button that resumes it", () => {
  const pet = testPet("Brindle", { state: { isPaused: true } });
  state.pet = pet;
  update();
  expect(part("topbar-paused").hidden).toBe(false);
  // The click changes only the pet; the button disappears with the next `update`.
  part("topbar-paused").click();
  update();
  expect([pet.isPaused, part("topbar-paused").hidden]).toEqual([false, true]);
});

test("does not touch the DOM when nothing has changed", async () => {
  const changes: MutationRecord[] = [];
  const observer = new MutationObserver((records) => changes.push(...records));
  observer.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true });
  update();
  // A MutationObserver delivers its records asynchronously, so the check has to wait for them.
  await settle();
  expect(changes).toEqual([]);
  observer.disconnect();
});

test.each([
  ["  ada   b ", "ADA B"],
  ["", "PLAYER"],
  [undefined, "PLAYER"],
])("%j is shown as %s", (name, shown) => {
  expect(formatPlayerName(name)).toBe(shown);
});
