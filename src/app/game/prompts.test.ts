/*
 * Checks when `whenFree` lets a prompt open, by moving a fake clock instead of waiting. The
 * prompts look again every 250 ms, hold back for 4000 ms after an evolution, and stop waiting for
 * a due one after 20,000 ms. The times in the tests are chosen around these limits.
 */
import { afterEach, expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { createPageState, type PageState } from "../state";
import { createPrompts } from "./prompts";

// Keeps the fake clock of one test from reaching the next.
afterEach(() => vi.useRealTimers());

function promptsFor(state: PageState, isOfflinePlayActive = false) {
  return createPrompts({
    page: { querySelector: () => null },
    state,
    // True throughout, because the feature host keeps the flag set while its greetings wait.
    // `whenFree` must not depend on it.
    isGreeting: () => true,
    isOfflinePlayActive: () => isOfflinePlayActive,
    now: Date.now,
  });
}

it.each([
  [{ screen: "BATTLE" }, false],
  [{ screen: "TRAINING_EASY" }, false],
  [{ screen: "STATUS" }, true],
  [{ isDead: true }, true],
] as const)("with a pet in %j, a prompt opens at once: %s", async (fields, opensAtOnce) => {
  vi.useFakeTimers();
  const pet = Object.assign(testPet(), fields);
  const state = { ...createPageState(), pet };
  const open = vi.fn();
  void promptsFor(state).whenFree().then(open);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(open.mock.calls.length > 0).toBe(opensAtOnce);

  // Leaving the battle or training frees the waiting prompt at its next look, at most 250 ms
  // later.
  pet.screen = "GAME";
  await vi.advanceTimersByTimeAsync(1000);
  expect(open).toHaveBeenCalled();
});

it("opens no prompt after a sign-out has dropped the egg", async () => {
  vi.useFakeTimers();
  const state = createPageState();
  state.pet = Object.assign(testPet(), { stage: 0 });
  const open = vi.fn();
  // The first look happens at once, while the egg is still there, so the wait is already under way
  // when the pet goes.
  void promptsFor(state).whenFree().then(open);
  state.pet = null;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(open).not.toHaveBeenCalled();
});

it.each([
  ["waits for an evolution that is due, and for the server's answer", {}, false, false],
  ["does not wait during Offline Play, when no pet evolves", {}, true, true],
  ["does not wait for a paused pet", { isPaused: true }, false, true],
  [
    "does not wait for a pet that has yet to meet a requirement",
    { _evolutionWaitReason: "requirements" },
    false,
    true,
  ],
] as const)("%s", async (_, fields, isOfflinePlayActive, opensAtOnce) => {
  vi.useFakeTimers();
  const pet = Object.assign(testPet("Tufflet"), { evolvedTime: 1e6 }, fields);
  if (pet._evolutionWaitReason) pet.waitForEvolution("requirements");
  const state = { ...createPageState(), pet };
  const open = vi.fn();
  void promptsFor(state, isOfflinePlayActive).whenFree().then(open);
  await vi.advanceTimersByTimeAsync(0);
  expect(open.mock.calls.length > 0).toBe(opensAtOnce);
  if (opensAtOnce) return;

  pet._serverEvolutionAttemptInFlight = true;
  await vi.advanceTimersByTimeAsync(5000);
  // The 60 s that follow exceed the 20 s limit, so a running evolution must block without that
  // limit.
  pet.isEvolving = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(open).not.toHaveBeenCalled();
  Object.assign(state, { pet: testPet("Brindle"), evolvedAt: Date.now() });
  // 3900 ms after `evolvedAt` is still within the first look of 4000 ms. Another 1000 ms passes
  // it.
  await vi.advanceTimersByTimeAsync(3900);
  expect(open).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(open).toHaveBeenCalled();
});

it("does not wait forever for an evolution that the server never answers", async () => {
  vi.useFakeTimers();
  const pet = Object.assign(testPet("Tufflet"), { _serverEvolutionAttemptInFlight: true });
  const open = vi.fn();
  void promptsFor({ ...createPageState(), pet })
    .whenFree()
    .then(open);
  // Longer than the 20 s after which a due evolution no longer holds prompts back.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(open).toHaveBeenCalled();
});
