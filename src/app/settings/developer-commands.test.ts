/*
 * Checks what the two console commands return and what they leave behind on the pet. The fake
 * evolution controller gives a fixed response, and takes the queued target off the pet only when
 * it has one, so `null` plays a request that was never sent.
 */
import { expect, test, vi } from "vitest";
import type { EvolutionAttemptResponse } from "../../cloud/client/responses";
import { testPet } from "../../core/testing";
import { createPageState } from "../state";
import { createDeveloperCommands } from "./developer-commands";

function testCommands({
  isDevMode = true,
  isPlayedElsewhere = false,
  fields = {},
  response = null as EvolutionAttemptResponse | null,
} = {}) {
  const pet = Object.assign(testPet(), fields);
  const logger = { warn: vi.fn(), error: vi.fn() };
  const requested: (string | null)[] = [];
  const commands = createDeveloperCommands({
    state: { ...createPageState(), pet, isPlayedElsewhere },
    isDevMode: () => isDevMode,
    evolution: {
      async process() {
        // Without a response the target stays queued, which lets a test see whether the command
        // clears it.
        if (response) requested.push(pet.drainServerEvolutionAttempt());
        return response;
      },
    },
    ensureSaved: async () => {},
    logger,
  });
  return { ...commands, pet, requested, logger };
}

test("both commands only log an error outside developer mode", async () => {
  const { transform, kill, pet, requested, logger } = testCommands({ isDevMode: false, response: {} });
  // The empty response object is truthy, so the fake would record a call: the empty list shows
  // that `process` was not reached.
  expect([await transform("Next"), kill(), pet.isDead, requested]).toEqual([false, false, false, []]);
  expect(logger.error).toHaveBeenCalledTimes(2);
});

test.each<[string, EvolutionAttemptResponse | null, boolean]>([
  ["committed", { outcome: "authorized", committed: true }, true],
  ["authorized but not committed", { outcome: "authorized" }, false],
  ["never sent", null, false],
])("transform reports an evolution that was %s", async (_, response, result) => {
  const { transform, pet, requested } = testCommands({ response });
  expect(await transform("Next")).toBe(result);
  // In the "never sent" case nothing drained the target, so `null` here comes from the reset in
  // `transform`.
  expect([requested, pet._pendingServerEvolutionTarget]).toEqual([response ? ["Next"] : [], null]);
});

test.each([
  ["a living pet", {}, true],
  ["an egg", { fields: { stage: 0 } }, false],
  ["a dead pet", { fields: { isDead: true } }, false],
  ["a pet played elsewhere", { isPlayedElsewhere: true }, false],
])("kill reports whether it killed %s", (_, situation, result) => {
  const { kill, pet } = testCommands(situation);
  // The dead pet starts out dead, so only a comparison with the earlier state shows whether `kill`
  // did anything.
  const wasDead = pet.isDead;
  expect([kill(), pet.isDead !== wasDead]).toEqual([result, result]);
});
