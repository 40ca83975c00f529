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
import type { TrainingChallenge, TrainingRequest, TrainingTranscript } from "../../src/data/training";
import { isCrossoverDevicePet } from "../../src/shared/device-lines";
import { CodedError, errorMessage } from "../../src/shared/errors";
import { drawWhole, type Random } from "../../src/shared/random";
import type { Database } from "../data/database";
import type { Purses } from "../economy/purse";
import { refusal } from "../refusals";
import type { Command } from "../requests";
import type { Creatures } from "./creatures";
import type { DeviceControl } from "./devices";
import type { LoadedPet, Pets } from "./pets";

/** A training that was begun may be finished for so long, also after a reload or a lost connection. */
const OPEN_MS = 24 * 3_600_000;
const LARGEST_SEED = 2 ** 31 - 1;

/** No two clocks run alike: a game may seem this much shorter than it was. */
const SHORTEST_SHARE = 0.9;

interface StoredTraining extends TrainingChallenge {
  issuedAt: string;
  expiresAt: string;
  /** A form that is gone learns nothing any more. */
  identityChangedAt: string;
}

export interface TrainingsDeps {
  database: Database;
  pets: Pets;
  purses: Purses;
  creatures: Creatures;
  devices: DeviceControl;
  now(): number;
  random: Random;
}

export type Trainings = ReturnType<typeof createTrainings>;

/** Issues trainings and judges them by what the player did. */
export function createTrainings({ database, pets, purses, creatures, devices, now, random }: TrainingsDeps) {
  return {
    issue({ accountId, deviceId, petId, body }: Command<TrainingRequest>): object {
      devices.check(accountId, deviceId);
      const pet = pets.load(accountId, petId);
      refuseUnfit(living(pet), body);
      const economy = purses.spendEnergy(accountId, 1);
      const { mode, difficulty } = body;
      const training = {
        petId,
        status: "issued",
        mode,
        difficulty,
        seed: drawWhole(random, 0, LARGEST_SEED),
        protocolVersion: TRAINING_PROTOCOL_VERSION,
        rulesVersion: TRAINING_RULES_VERSION,
        issuedAt: new Date(now()).toISOString(),
        earliestCompleteAt: new Date(now()).toISOString(),
        expiresAt: new Date(now() + OPEN_MS).toISOString(),
        identityChangedAt: pet.authority.identity.changedAt,
      };
      database.run("DELETE FROM trainings WHERE pet_id = ?", petId);
      const { lastInsertRowid } = database.run(
        "INSERT INTO trainings (pet_id, challenge) VALUES (?, ?)",
        petId,
        JSON.stringify(training),
      );
      return { ...training, id: String(lastInsertRowid), economy };
    },

    complete({ accountId, deviceId, petId, body }: Command, trainingId: string): object {
      devices.check(accountId, deviceId);
      const pet = pets.load(accountId, petId);
      const training = find(pet, trainingId);
      const { success, outcome, durationMs } = judgeTraining(training, readTranscript(body));
      if (now() - Date.parse(training.issuedAt) < durationMs * SHORTEST_SHARE) {
        throw refusal("TRAINING_TOO_EARLY", "This training cannot be over yet");
      }
      const creature = living(pet);
      creature.trainingMode = Math.max(0, TRAINING_MODES.indexOf(training.mode));
      creature.trainingDifficulty = training.difficulty;
      applyTrainingResult(creature, outcome, random);
      database.run("DELETE FROM trainings WHERE id = ?", Number(trainingId));
      const economy = purses.read(accountId);
      const answer = pets.write(pet, creature.toState(), economy);
      return { pet: answer, result: { success, outcome }, economy };
    },
  };

  function living({ state, authority }: LoadedPet): VPet {
    const creature = creatures.bringToLife(state, authority.identity.speciesName);
    if (!creature) throw refusal("UNKNOWN_SPECIES", "This species is not known here");
    return creature;
  }

  function find(pet: LoadedPet, trainingId: string): StoredTraining {
    const row = database.get<{ challenge: string }>(
      "SELECT challenge FROM trainings WHERE id = ? AND pet_id = ?",
      Number(trainingId),
      pet.id,
    );
    const training: StoredTraining | null = row ? JSON.parse(row.challenge) : null;
    const isOpen =
      training?.identityChangedAt === pet.authority.identity.changedAt &&
      now() < Date.parse(training.expiresAt);
    if (training && isOpen) return training;
    throw new CodedError("This training is over", { status: 404, code: "TRAINING_NOT_FOUND" });
  }
}

function refuseUnfit(creature: VPet, { mode, rulesVersion }: TrainingRequest): void {
  if (rulesVersion !== TRAINING_RULES_VERSION) {
    throw refusal("TRAINING_RULES_CHANGED", "The game has been updated. Reload the page.");
  }
  const isFit = creature.stage >= FIRST_TRAINING_STAGE && !creature.isDead;
  if (!isFit || (mode === "zurgo") !== isCrossoverDevicePet(creature)) {
    throw refusal("TRAINING_NOT_POSSIBLE", "This Ombrix cannot train like this");
  }
}

function readTranscript(body: unknown): TrainingTranscript {
  try {
    return validateTrainingTranscript(body);
  } catch (cause) {
    throw new CodedError(errorMessage(cause), { status: 400, code: "INVALID_INPUT", cause });
  }
}
