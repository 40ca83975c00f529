/*
 * Checks that logging out and restarting do nothing irreversible when a condition speaks against
 * it. `leave` builds the real `createLeaving` around mocked services and dialogs, and each test
 * changes one circumstance, then looks at which mocks were called.
 */
import { expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { createPageState } from "../state";
import { createLeaving } from "./leaving";

/**
 * The defaults describe a player for whom everything succeeds, so a test names only what differs.
 */
function leave({
  confirms = true,
  isOfflinePlay = false,
  isOnline = true,
  fails = false,
  isElsewhere = false,
} = {}) {
  // Shared by both services, so `fails` makes signing out and restarting reject alike.
  const fail = async () => {
    if (fails) throw new Error("The server is unreachable.");
  };
  const deps = {
    state: { ...createPageState(), pet: testPet(), isPlayedElsewhere: isElsewhere },
    services: { signOut: vi.fn(fail), rebirthPartner: vi.fn(async () => fail().then(() => true)) },
    dialog: { confirm: vi.fn(async () => confirms), alert: vi.fn(async () => true) },
    beforeSignOut: async () => {},
    isOfflinePlayActive: () => isOfflinePlay,
    isOnline: () => isOnline,
    reload: vi.fn(),
    logger: { warn() {}, error() {} },
  };
  // Dependencies and methods end up in one object, so a test can call a method and inspect its
  // mocks through the same variable.
  return { ...deps, ...createLeaving(deps) };
}

it("signs out and reloads the page", async () => {
  const page = leave();
  await page.logoutPlayer();
  expect([page.services.signOut.mock.calls.length, page.reload.mock.calls.length]).toEqual([1, 1]);
});

// The last column is the expected number of sign-out calls. Unsynced offline progress is noticed
// beforehand, hence 0; a failed save shows only by trying, hence 1.
it.each([
  ["offline progress has not been synced", { isOfflinePlay: true, isOnline: false }, "Offline Progress", 0],
  ["the pet cannot be saved", { fails: true }, "Sync Required", 1],
])("keeps the player signed in while %s", async (_, situation, title, attempts) => {
  const page = leave(situation);
  await page.logoutPlayer();
  expect(page.services.signOut).toHaveBeenCalledTimes(attempts);
  expect(page.dialog.alert).toHaveBeenCalledWith(expect.objectContaining({ title }));
  expect(page.reload).not.toHaveBeenCalled();
});

// In the second case the dialog is still confirmed, so the refusal has to come from the check that
// follows it.
it.each([
  ["the player declines", { confirms: false }],
  ["another device controls the pet", { isElsewhere: true }],
])("does not restart the pet when %s", async (_, situation) => {
  const page = leave(situation);
  await page.restartPartner();
  expect(page.services.rebirthPartner).not.toHaveBeenCalled();
});

it("keeps the pet when the restart fails", async () => {
  const failing = leave({ fails: true });
  await failing.restartPartner();
  expect(failing.dialog.alert).toHaveBeenCalledWith(expect.objectContaining({ title: "Reset Failed" }));
  expect([failing.state.pet !== null, failing.reload.mock.calls.length]).toEqual([true, 0]);
});

it("says so instead of restarting a pet that is evolving", async () => {
  const page = leave();
  // Takes effect because `createLeaving` holds this same state object and reads the pet only when
  // the restart is requested.
  page.state.pet.isEvolving = true;
  await page.restartPartner();
  expect(page.services.rebirthPartner).not.toHaveBeenCalled();
  expect(page.dialog.alert).toHaveBeenCalledWith(expect.objectContaining({ title: "Reset Failed" }));
});
