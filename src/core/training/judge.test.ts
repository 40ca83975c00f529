/*
 * Checks that replaying a transcript gives the same outcome and duration as the live game that
 * recorded it. A simulated player operates a real pet through its buttons at various frame rates,
 * the transcript is caught on its way to the server, and the judge replays it from the same
 * challenge. Two further tests feed the judge handwritten transcripts for slow shots and for
 * missing input.
 */
import { describe, expect, it } from "vitest";
import type { TrainingChallenge, TrainingModeName, TrainingTranscript } from "../../data/training";
import { handleButtonA, handleButtonB } from "../buttons";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { SHOOT_PATTERNS, TRAINING_PROTOCOL_VERSION, TRAINING_RULES_VERSION } from "./constants";
import { trainingOutcomeOf } from "./game";
import { judgeTraining } from "./judge";

const challenge = (mode: TrainingModeName, difficulty = 1): TrainingChallenge => ({
  id: "c1",
  mode,
  difficulty,
  seed: 4,
  protocolVersion: TRAINING_PROTOCOL_VERSION,
  rulesVersion: TRAINING_RULES_VERSION,
});

/** Frame duration in seconds, by frame number. */
const FRAMES: Record<string, (frame: number) => number> = {
  "60 fps": () => 1 / 60,
  "144 fps": () => 1 / 144,
  "uneven frames": (frame) => [0.011, 0.09, 0.0004, 0.033][frame % 4] ?? 0,
  "a long pause": (frame) => (frame === 60 ? 40 : 1 / 30),
};

/** A simulated player who reacts to the screen, taps twice per frame, and makes mistakes according to `skill`. */
function createPlayer(skill: number) {
  let tappedAt = 0;
  let moves = 0;
  return (pet: VPet) => {
    const elapsed = pet._trainingProtocolElapsedMs;
    // Spreads the mistakes evenly and repeatably: over 100 moves the remainder takes each value
    // from 0 to 99 once. At skill 0.5 the first values 0, 37, 74, 11 mean right, right, wrong,
    // right.
    const isRight = (moves * 37) % 100 < skill * 100;
    const press = (button: typeof handleButtonA) => {
      // Refused presses do not count as moves, so the pattern of mistakes does not depend on the
      // frame rate.
      if (button(pet)) moves += 1;
    };
    // Taps come every 250 ms at skill 1, but only every 1250 ms at skill 0.2, too slowly to win.
    if (pet.screen === "TRAINING_EASY" && elapsed - tappedAt >= 250 / skill) {
      tappedAt = elapsed;
      press(handleButtonB);
      press(handleButtonB);
    }
    if (pet.screen === "TRAINING_MEDIUM") {
      const isUpper = SHOOT_PATTERNS[pet.currentTraining]?.[pet.offsetTraining] === 1;
      press(isUpper === isRight ? handleButtonA : handleButtonB);
    }
    // A mistaken move presses at once, wherever the pointer is; a right one waits until it is
    // within 10 of the middle.
    if (pet.screen === "TRAINING_HARD" && (!isRight || Math.abs(pet.trainingPointer - 50) < 10)) {
      press(handleButtonB);
    }
  };
}

async function playLive(issued: TrainingChallenge, frames: (frame: number) => number, skill: number) {
  const pet = testPet("Brindle", { roster: issued.mode === "zurgo" ? { deviceType: "zurgo" } : {} });
  const player = createPlayer(skill);
  let sent: TrainingTranscript | null = null;
  // The promise never settles, so no result is presented and the pet keeps the finished game's
  // fields, which are read below.
  pet.completeTrainingAuthorization = ({ transcript }) => {
    sent = transcript;
    return new Promise(() => {});
  };
  pet.startAuthorizedTraining(issued);
  // The frame limit keeps a game that never ends from hanging the test.
  for (let frame = 0; !sent && frame < 100_000; frame += 1) {
    pet.update(frames(frame));
    player(pet);
  }
  return {
    transcript: sent ?? { events: [] },
    outcome: trainingOutcomeOf(pet),
    durationMs: pet._trainingProtocolElapsedMs,
  };
}

describe("a training judged from its inputs", () => {
  const games = (["easy", "medium", "hard", "zurgo"] as const).flatMap((mode) =>
    Object.keys(FRAMES).map((frames) => ({ mode, frames })),
  );

  it.each(games)("matches the live game: $mode with $frames", async ({ mode, frames }) => {
    const outcomes = [];
    for (const skill of [1, 0.5, 0.2]) {
      const { transcript, ...live } = await playLive(challenge(mode), FRAMES[frames] ?? (() => 0.02), skill);
      expect(judgeTraining(challenge(mode), transcript)).toMatchObject(live);
      outcomes.push(live.outcome);
    }
    // Makes sure that the comparison has covered both won and lost games.
    expect(outcomes[0]).toBe("success");
    expect(outcomes[2]).not.toBe("success");
  });

  it("accepts slow shots on hard, as the page does", () => {
    const issued = challenge("medium", 2);
    // Uses the seed directly as a pattern index, so it must be one that `patternIndexFromSeed`
    // maps to the same pattern. Shots 6 seconds apart stay within the timeout.
    const events = (SHOOT_PATTERNS[issued.seed] ?? []).map((lane, shot) => ({
      sequence: shot + 1,
      offsetMs: (shot + 1) * 6000,
      type: "choice" as const,
      value: lane === 1 ? ("up" as const) : ("down" as const),
    }));
    expect(judgeTraining(issued, { events }).outcome).toBe("success");
  });

  it("ends within 90 seconds without input, and ignores later inputs", () => {
    // The huge offset costs no extra steps, because advancing stops when the game ends.
    const late: TrainingTranscript = { events: [{ sequence: 1, offsetMs: 2 ** 50, type: "press" }] };
    for (const mode of ["easy", "medium", "hard", "zurgo"] as const) {
      for (const difficulty of [0, 1, 2]) {
        const { outcome, durationMs } = judgeTraining(challenge(mode, difficulty), late);
        expect(outcome).toBe("failure");
        expect(durationMs).toBeLessThan(90_000);
      }
    }
  });
});
