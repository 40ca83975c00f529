/*
 * Turns what a client's save reports into changes that the server makes by running the game's
 * rules itself. `readProgress` compares the sent record with the stored state and reduces the
 * difference to a `Progress`, or to null, and `applyProgress` then replays that on a pet, which it
 * changes in place. Battle figures are cut down on the way: fights by `maxBattles`, wins by the
 * fights counted, and experience by what those wins can yield.
 */
import { countBattle } from "../../src/battle/outcome";
import { countCareMistake } from "../../src/core/care/care-calls";
import { scoreKelsites } from "../../src/core/device-lines/kelsites";
import { maxEncounterExperience } from "../../src/core/device-lines/roll-encounters";
import { gainDailyRollExperience } from "../../src/core/device-lines/roll-levels";
import { rollEggTrait } from "../../src/core/evolution/generations";
import type { StoredRecord } from "../../src/core/saving/save-record";
import { applyTrainingResult } from "../../src/core/training/gains";
import { reportedTrainingOutcome } from "../../src/core/training/game";
import type { VPet } from "../../src/core/vpet";
import { fightsEventsOnPage, isCrossoverDevicePet } from "../../src/data/device-lines";
import type { CareAction, ProgressionEvent, ProgressionEventType } from "../../src/data/queues";
import type { PetSaveRecord } from "../../src/data/save-record";
import { clamp, numberOrZero, toInteger } from "../../src/shared/numbers";

/** What a save reports that moves server-owned values. */
export interface Progress {
  events: readonly ProgressionEvent[];
  /** Servings that cost Kelsite points. */
  proteins: number;
  /** Event battles fought on the page. */
  battles: { fought: number; won: number; experience: number };
  hasDied: boolean;
}

const EVENT_RULES: Record<ProgressionEventType, (vpet: VPet, payload: ProgressionEvent["payload"]) => void> =
  {
    "care.mistake": countCareMistake,
    "care.overfed": (vpet) => {
      vpet.overfeedCount += 1;
    },
    "sleep.disturbed": (vpet) => {
      vpet.sleepDisturbances += 1;
    },
    "training.completed": (vpet, { mode, difficulty, success }) => {
      vpet.trainingMode = toInteger(mode);
      vpet.trainingDifficulty = clamp(toInteger(difficulty), 0, 2);
      // The outcome is judged by the mode just stored as an integer, and only a strict `true`
      // counts as success.
      const outcome = reportedTrainingOutcome(vpet.trainingMode, success === true);
      applyTrainingResult(vpet, outcome, vpet.environment.random);
    },
  };

interface Report {
  sent: StoredRecord;
  actions: readonly CareAction[];
  events: readonly ProgressionEvent[];
  /** How many event battles energy has paid for. */
  maxBattles: number;
}

/** Returns null if the save moves no server-owned value, as most do. */
export function readProgress(state: PetSaveRecord, report: Report): Progress | null {
  const { sent, actions, events, maxBattles } = report;
  // A gain is never negative: with 10 battles stored, a sent 13 gives 3 and a sent 8 gives 0.
  const gainOf = (field: "battles" | "wins" | "gilovExperience") =>
    Math.max(0, toInteger(sent[field]) - numberOrZero(state[field]));
  const fought = fightsEventsOnPage(state) ? Math.min(gainOf("battles"), maxBattles) : 0;
  const proteins = isCrossoverDevicePet(state)
    ? actions.filter(({ type }) => type === "feed-protein").length
    : 0;
  const hasDied = sent.isDead === true && !state.isDead;
  // Wins or experience that rise without a counted battle move nothing by themselves.
  if (events.length + fought + proteins === 0 && !hasDied) return null;
  const battles = { fought, won: Math.min(gainOf("wins"), fought), experience: gainOf("gilovExperience") };
  return { events, proteins, battles, hasDied };
}

/** A cleared special encounter opens evolutions, so a save may report one only with a won battle that counts. */
export function keepClearedEncounters(state: PetSaveRecord, stored: StoredRecord): void {
  const { gilovCompletedEvents, gilovSpecialEncounterCleared, gilovUnlockedSpecies } = stored;
  // A field that `stored` lacks is assigned as undefined, so the value in `state` is replaced in
  // that case too.
  Object.assign(state, { gilovCompletedEvents, gilovSpecialEncounterCleared, gilovUnlockedSpecies });
}

/** Runs the game's own rules for what the save reports. */
export function applyProgress(vpet: VPet, { events, proteins, battles, hasDied }: Progress): void {
  for (const { type, payload } of events) EVENT_RULES[type](vpet, payload);
  for (let serving = 0; serving < proteins; serving += 1) scoreKelsites(vpet, "protein");
  for (let battle = 0; battle < battles.fought; battle += 1) {
    // Only totals are known, so the wins are replayed first: with 3 fought and 2 won, battles 0
    // and 1 are wins and battle 2 is a loss.
    const won = battle < battles.won;
    countBattle(vpet, won);
    scoreKelsites(vpet, won ? "encounter-won" : "encounter-lost");
  }
  // Without a counted win the limit is 0, whatever experience was sent.
  gainDailyRollExperience(vpet, Math.min(battles.experience, battles.won * maxEncounterExperience(vpet)));
  if (!hasDied) return;
  // Death comes last, so the trait is rolled after the events and battles above have been scored.
  rollEggTrait(vpet);
  vpet.isDead = true;
}
