/*
 * Runs a training in two steps, with the `trainings` table as the link between them. Issuing
 * spends one energy and stores a challenge with a random seed; completing replays the player's
 * inputs against that challenge, so the outcome is computed here and not taken from the page. The
 * row is deleted once a result counts, which makes each training score at most once. A challenge
 * also lapses with time, with a change of the pet's form or with new training rules.
 */
import { validateTrainingTranscript } from "../../src/core/training/challenge";
import {
  FIRST_TRAINING_STAGE,
  TRAINING_PROTOCOL_VERSION,
  TRAINING_RULES_VERSION,
} from "../../src/core/training/constants";
import { applyTrainingResult } from "../../src/core/training/gains";
import { TRAINING_MODES } from "../../src/core/training/game";
import { judgeTraining } from "../../src/core/training/judge";
import type { VPet } from "../../src/core/vpet";
import { isCrossoverDevicePet } from "../../src/data/device-lines";
import type { TrainingChallenge, TrainingRequest, TrainingTranscript } from "../../src/data/training";
import { CodedError, errorMessage } from "../../src/shared/errors";
import { type Random, randomInt } from "../../src/shared/random";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { Command } from "../requests";
import type { DeviceControl } from "./devices";
import type { PetUpdates } from "./pet-updates";
import type { LoadedPet, Pets } from "./pets";

/** How long an issued training stays open, so that it survives a reload or a lost connection. */
const CHALLENGE_TTL_MS = 24 * 3_600_000;
/**
 * The largest signed 32-bit integer, 2147483647.
 */
const MAX_SEED = 2 ** 31 - 1;

/** Tolerance for clock drift: this share of the game's duration must have passed. */
const MIN_DURATION_SHARE = 0.9;

/**
 * Stored as JSON in the `challenge` column. The id is not part of it, since the database assigns
 * that on insert.
 */
interface StoredTraining extends TrainingChallenge {
  issuedAt: string;
  expiresAt: string;
  /** The training is void if the pet has changed form since. */
  identityChangedAt: string;
}

export interface TrainingsDeps {
  database: Database;
  pets: Pets;
  economies: Economies;
  petUpdates: PetUpdates;
  devices: DeviceControl;
  now(): number;
  random: Random;
}

export type Trainings = ReturnType<typeof createTrainings>;

/** Issues training challenges and scores them from the player's inputs. */
export function createTrainings({
  database,
  pets,
  economies,
  petUpdates,
  devices,
  now,
  random,
}: TrainingsDeps) {
  return {
    issue({ accountId, deviceId, petId, body }: Command<TrainingRequest>): object {
      devices.check(accountId, deviceId);
      const pet = pets.loadActive(accountId, petId);
      assertCurrentRules(body);
      // Both assertions come before the energy is spent, so a refused training costs nothing.
      assertCanTrain(petUpdates.open(pet), body);
      const economy = economies.spendEnergy(accountId, 1);
      const { mode, difficulty } = body;
      const training = {
        petId,
        status: "issued",
        mode,
        difficulty,
        seed: randomInt(random, 0, MAX_SEED),
        protocolVersion: TRAINING_PROTOCOL_VERSION,
        rulesVersion: TRAINING_RULES_VERSION,
        issuedAt: new Date(now()).toISOString(),
        earliestCompleteAt: new Date(now()).toISOString(),
        expiresAt: new Date(now() + CHALLENGE_TTL_MS).toISOString(),
        identityChangedAt: pet.authority.identity.changedAt,
      };
      // A pet has one open training at a time. Issuing another drops the earlier one, and the
      // energy spent on it is not returned.
      database.run("DELETE FROM trainings WHERE pet_id = ?", petId);
      const { lastInsertRowid } = database.run(
        "INSERT INTO trainings (pet_id, challenge) VALUES (?, ?)",
        petId,
        JSON.stringify(training),
      );
      // The row id goes out as a string, and `find` turns it back into a number.
      return { ...training, id: String(lastInsertRowid), economy };
    },

    complete({ accountId, deviceId, petId, body }: Command, trainingId: string): object {
      devices.check(accountId, deviceId);
      const pet = pets.load(accountId, petId);
      const training = find(pet, trainingId);
      // The stored version is checked, not one from the request, because the rules may have
      // changed while the training was open.
      assertCurrentRules(training);
      // Inputs are validated and judged before the time check, which needs the duration that the
      // judge reports.
      const { success, outcome, durationMs } = judgeTraining(training, readTranscript(body));
      // A game of 10000 ms can be completed from 9000 ms after its issue. The refusal comes before
      // the row is deleted, so the player can send the result again later.
      if (now() - Date.parse(training.issuedAt) < durationMs * MIN_DURATION_SHARE) {
        throw conflict("TRAINING_TOO_EARLY", "This training cannot be over yet");
      }
      // From here on the training is used up, whether it was won or lost.
      database.run("DELETE FROM trainings WHERE id = ?", Number(trainingId));
      const response = petUpdates.update(pet, (vpet) => {
        // An unknown mode gives -1 from `indexOf`, which is raised to 0, the first mode.
        vpet.trainingMode = Math.max(0, TRAINING_MODES.indexOf(training.mode));
        vpet.trainingDifficulty = training.difficulty;
        // Mode and difficulty are set on the pet first, so that they are in place when the result
        // is applied.
        applyTrainingResult(vpet, outcome, random);
      });
      return { pet: response, result: { success, outcome }, economy: economies.read(accountId) };
    },
  };

  function find(pet: LoadedPet, trainingId: string): StoredTraining {
    // The pet id is part of the query, so a training cannot be completed for another pet.
    const row = database.get<{ challenge: string }>(
      "SELECT challenge FROM trainings WHERE id = ? AND pet_id = ?",
      Number(trainingId),
      pet.id,
    );
    const training: StoredTraining | null = row ? JSON.parse(row.challenge) : null;
    // For a missing row the left side is undefined and the comparison fails. At the exact moment
    // of expiry the training is already closed.
    const isOpen =
      training?.identityChangedAt === pet.authority.identity.changedAt &&
      now() < Date.parse(training.expiresAt);
    if (training && isOpen) return training;
    // Unknown, expired, used and voided trainings all get this one answer.
    throw new CodedError("This training has expired", { status: 404, code: "TRAINING_NOT_FOUND" });
  }
}

/** Inputs recorded under other rules would be replayed as a different game. */
function assertCurrentRules({ rulesVersion }: Pick<TrainingRequest, "rulesVersion">): void {
  if (rulesVersion !== TRAINING_RULES_VERSION) {
    throw conflict("TRAINING_RULES_CHANGED", "The game has been updated. Reload the page.");
  }
}

function assertCanTrain(vpet: VPet, { mode }: TrainingRequest): void {
  const isFit = vpet.stage >= FIRST_TRAINING_STAGE && !vpet.isDead;
  // The mode and the kind of pet must agree: a crossover device pet trains only in "zurgo" mode,
  // and other pets in any mode but that.
  if (!isFit || (mode === "zurgo") !== isCrossoverDevicePet(vpet)) {
    throw conflict("TRAINING_NOT_POSSIBLE", "This Ombrix cannot train like this");
  }
}

function readTranscript(body: unknown): TrainingTranscript {
  try {
    return validateTrainingTranscript(body);
  } catch (cause) {
    // A transcript that fails validation is the client's mistake, so it becomes a 400 that keeps
    // the validator's message and cause.
    throw new CodedError(errorMessage(cause), { status: 400, code: "INVALID_INPUT", cause });
  }
}
