/*
 * Plays trainings through the client against a test server whose clock is moved by hand. The cases
 * follow one training from its issue to its result, including completions that come too early,
 * twice, with broken inputs or after a change of rules.
 */
import { afterAll, expect, it } from "vitest";
import { TRAINING_RULES_VERSION } from "../../src/core/training/constants";
import type { TrainingInput } from "../../src/data/training";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const EASY = { mode: "easy", difficulty: 1, rulesVersion: TRAINING_RULES_VERSION } as const;

/** Ten seconds of taps at the given rate. */
function taps(perSecond: number): { events: TrainingInput[] } {
  // At 8 taps per second this gives 80 events, 125 ms apart, the last at 9875 ms. At 2 per second
  // it gives 20, the last at 9500 ms.
  const events = Array.from({ length: perSecond * 10 }, (_, index) => ({
    sequence: index + 1,
    offsetMs: Math.floor((index * 1000) / perSecond),
    type: "tap" as const,
  }));
  return { events };
}

async function trainee(name: string) {
  const client = await server.player(name);
  const pet = await server.give(client, { name: "Tuffip", stage: 2, strength: 1, weight: 20 });
  return { client, id: pet.id };
}

// Both outcomes end with the same count, but only the win brings mastery and lifts the strength
// from the trainee's 1 to 2.
it.each([
  ["won by fast taps", 8, true, { trainingCount: 4, trainingMastery: 4, strength: 2 }],
  ["lost by slow taps", 2, false, { trainingCount: 4, trainingMastery: 0, strength: 1 }],
])("a training is %s and counts once", async (name, speed, success, gains) => {
  const { client, id } = await trainee(name.slice(0, 3));
  const training = await client.issueTrainingChallenge(id, EASY);
  expect(training).toMatchObject({ status: "issued", petId: id, economy: { energy: 19 } });
  const trainingId = String(training.id);
  // No time has passed since the issue. The refusal must leave the training open, because the same
  // id is completed below.
  const early = await rejectionOf(client.completeTrainingChallenge(id, trainingId, taps(speed)));
  expect(early).toMatchObject({ code: "TRAINING_TOO_EARLY" });

  server.pass(15);
  const key = "training:complete:1";
  const judged = await client.completeTrainingChallenge(id, trainingId, taps(speed), key);
  expect(judged).toMatchObject({
    result: { success },
    pet: { state: { ...gains, energy: 19 }, stateRevision: 2 },
  });
  // The repeated key returns the first answer instead of scoring again. Without a key the request
  // runs anew and finds the training gone.
  expect(await client.completeTrainingChallenge(id, trainingId, taps(speed), key)).toEqual(judged);
  const again = await rejectionOf(client.completeTrainingChallenge(id, trainingId, taps(speed)));
  expect(again).toEqual({ status: 404, code: "TRAINING_NOT_FOUND" });
});

it("rejects an invalid transcript, and a training without energy", async () => {
  const { client, id } = await trainee("zoe");
  const training = await client.issueTrainingChallenge(id, EASY);
  // The sequence starts at 2, while valid inputs start at 1.
  const events: TrainingInput[] = [{ sequence: 2, offsetMs: 0, type: "tap" }];
  const impossible = client.completeTrainingChallenge(id, String(training.id), { events });
  expect(await rejectionOf(impossible)).toMatchObject({ status: 400 });
  // Issuing the first training took 1 energy and left 19, so this empties the account.
  await client.spendEnergy(19);
  expect(await rejectionOf(client.issueTrainingChallenge(id, EASY))).toMatchObject({
    code: "NOT_ENOUGH_ENERGY",
  });
});

it("does not judge a training that was issued under other rules", async () => {
  const { client, id } = await trainee("ida");
  const training = await client.issueTrainingChallenge(id, EASY);
  // Changes only the version inside the stored challenge. Enough time passes and the taps would
  // win, so nothing else stands in the way of the completion.
  server.database().run("UPDATE trainings SET challenge = json_set(challenge, '$.rulesVersion', 'older')");
  server.pass(15);
  const completion = client.completeTrainingChallenge(id, String(training.id), taps(8));
  expect(await rejectionOf(completion)).toEqual({ status: 409, code: "TRAINING_RULES_CHANGED" });
});
