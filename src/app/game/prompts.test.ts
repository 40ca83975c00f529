import { afterEach, expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { createPageState } from "../state";
import { createPrompts } from "./prompts";

afterEach(() => vi.useRealTimers());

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
  void createPrompts({ page: { querySelector: () => null }, state, isGreeting: () => true })
    .whenFree()
    .then(open);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(open.mock.calls.length > 0).toBe(opensAtOnce);

  pet.screen = "GAME";
  await vi.advanceTimersByTimeAsync(1000);
  expect(open).toHaveBeenCalled();
});

it("opens no prompt after a sign-out has dropped the egg", async () => {
  vi.useFakeTimers();
  const state = createPageState();
  state.pet = Object.assign(testPet(), { stage: 0 });
  const prompts = createPrompts({ page: { querySelector: () => null }, state, isGreeting: () => true });
  const open = vi.fn();
  void prompts.afterHatching().then(prompts.whenFree).then(open);
  state.pet = null;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(open).not.toHaveBeenCalled();
});
