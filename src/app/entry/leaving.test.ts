import { expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { createPageState } from "../state";
import { createLeaving } from "./leaving";

function leave({
  confirms = true,
  isLent = false,
  isOnline = true,
  fails = false,
  isElsewhere = false,
} = {}) {
  const fail = async () => {
    if (fails) throw new Error("The server is away.");
  };
  const deps = {
    state: { ...createPageState(), pet: testPet(), isPlayedElsewhere: isElsewhere },
    services: { signOut: vi.fn(fail), rebirthPartner: vi.fn(async () => fail().then(() => true)) },
    dialog: { confirm: vi.fn(async () => confirms), alert: vi.fn(async () => true) },
    stopPush: async () => {},
    isPlayedOffline: () => isLent,
    isOnline: () => isOnline,
    reload: vi.fn(),
    logger: { warn() {}, error() {} },
  };
  return { ...deps, ...createLeaving(deps) };
}

it("signs out and starts the page anew", async () => {
  const page = leave();
  await page.logoutPlayer();
  expect([page.services.signOut.mock.calls.length, page.reload.mock.calls.length]).toEqual([1, 1]);
});

it.each([
  ["what was played offline has not been sent", { isLent: true, isOnline: false }, "Offline Progress", 0],
  ["the creature cannot be saved", { fails: true }, "Sync Required", 1],
])("keeps the player signed in while %s", async (_, situation, title, attempts) => {
  const page = leave(situation);
  await page.logoutPlayer();
  expect(page.services.signOut).toHaveBeenCalledTimes(attempts);
  expect(page.dialog.alert).toHaveBeenCalledWith(expect.objectContaining({ title }));
  expect(page.reload).not.toHaveBeenCalled();
});

it.each([
  ["the player declines", { confirms: false }],
  ["another device plays the creature", { isElsewhere: true }],
])("leaves the creature what it is when %s", async (_, situation) => {
  const page = leave(situation);
  await page.restartPartner();
  expect(page.services.rebirthPartner).not.toHaveBeenCalled();
});

it("never loses a creature that cannot begin anew", async () => {
  const failing = leave({ fails: true });
  await failing.restartPartner();
  expect(failing.dialog.alert).toHaveBeenCalledWith(expect.objectContaining({ title: "Reset Failed" }));
  expect([failing.state.pet !== null, failing.reload.mock.calls.length]).toEqual([true, 0]);
});
