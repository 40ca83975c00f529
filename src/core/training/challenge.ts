/*
 * Turns untrusted training data into typed values or throws. Challenges are normalised and keep
 * their unknown fields, whereas transcripts are rebuilt from known fields alone. Both rely on the
 * same test for whole numbers.
 */
import type { TrainingChallenge, TrainingInput, TrainingTranscript } from "../../data/training";
import { trimmedKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";
import { MAX_TRANSCRIPT_EVENTS, TRAINING_PROTOCOL_VERSION, TRAINING_RULES_VERSION } from "./constants";

const CHALLENGE_MODES = ["easy", "medium", "hard", "zurgo"] as const;
const INPUT_TYPES = ["tap", "choice", "press"] as const;
const LANES = ["up", "down"] as const;

/** Validates a challenge from the server. Throws if it is malformed or of an unsupported version. */
export function validateTrainingChallenge(response: unknown): TrainingChallenge {
  const record = isRecord(response) ? response : {};
  const id = trimmedText(record.id) || trimmedText(record.challengeId);
  const mode = CHALLENGE_MODES.find((known) => known === trimmedKey(trimmedText(record.mode)));
  if (!id || !mode) throw new Error("Invalid training challenge");
  const { difficulty, seed } = record;
  if (!isWhole(difficulty) || difficulty > 2) throw new Error("Invalid training challenge difficulty");
  if (!isWhole(seed)) throw new Error("Invalid training challenge seed");
  // Absent or null versions count as the current ones; any other value must match exactly.
  const protocolVersion = record.protocolVersion ?? record.version ?? TRAINING_PROTOCOL_VERSION;
  const rulesVersion = record.rulesVersion ?? TRAINING_RULES_VERSION;
  if (protocolVersion !== TRAINING_PROTOCOL_VERSION || rulesVersion !== TRAINING_RULES_VERSION) {
    throw new Error("Unsupported training challenge version");
  }
  // The checked values come after the spread, so they replace the raw ones, such as "hard" for
  // "Hard".
  return { ...record, id, mode, difficulty, seed, protocolVersion, rulesVersion };
}

/** Validates a transcript from a client. Throws if no real game could have recorded it. */
export function validateTrainingTranscript(sent: unknown): TrainingTranscript {
  const events = isRecord(sent) && Array.isArray(sent.events) ? sent.events : null;
  if (!events || events.length > MAX_TRANSCRIPT_EVENTS) throw new Error("Invalid training transcript");
  // Starting below zero lets the first input happen at 0 ms.
  let previousMs = -1;
  return {
    events: events.map((event: unknown, index) => {
      const input = readInput(event);
      // Sequences must run 1, 2, 3 without gaps, and times must strictly increase, so two inputs
      // at 5 ms are refused. An unreadable event gives null and fails the first comparison.
      if (input?.sequence !== index + 1 || input.offsetMs <= previousMs) {
        throw new Error("Invalid training transcript");
      }
      previousMs = input.offsetMs;
      return input;
    }),
  };
}

function readInput(event: unknown): TrainingInput | null {
  if (!isRecord(event)) return null;
  const { sequence, offsetMs } = event;
  const type = INPUT_TYPES.find((known) => known === event.type);
  const value = LANES.find((known) => known === event.value);
  // A choice needs a known lane, and the other types must not carry one.
  if (!isWhole(sequence) || !isWhole(offsetMs) || !type || (type === "choice") !== (value !== undefined))
    return null;
  return value ? { sequence, offsetMs, type, value } : { sequence, offsetMs, type };
}

function isWhole(value: unknown): value is number {
  // Beyond the safe range, different integers can become the same number.
  return typeof value === "number" && Number.isSafeInteger(value) && value >= 0;
}
