import type { BattleSnapshot } from "../data/battle";
import type { Pet } from "../data/pet";
import { alphanumericKey } from "../shared/names";

export interface QuestWin {
  pathProgressed: boolean;
  pathUnlocked: boolean;
}

export interface BattleOutcome extends QuestWin {
  won: boolean;
  careDelta: number;
  winRatio: number;
}

/** The pet's fields that a finished quest battle reads and changes. */
export type BattleOutcomePet = Pick<
  Pet,
  | "battlePlayerWon"
  | "battleHits"
  | "battlePlayerSnapshot"
  | "opponent"
  | "opponentPreview"
  | CountedField
  | "stageBattleOpponents"
  | "environment"
  | "updateCareScore"
>;

type CountedField = "battles" | "wins" | "winRatio" | "stageBattles" | "stageWins" | "_needsSave";

const HITS_TO_WIN = 3;
const NO_PROGRESS: QuestWin = { pathProgressed: false, pathUnlocked: false };

/** True when another combatant fought in the pet's place. */
export function isAssistedBattleSnapshot(snapshot: BattleSnapshot | null | undefined): boolean {
  return snapshot?.battleRole?.kind === "quest-assisted";
}

/** Hit counts are only a fallback: the loser of a long battle may land more hits. */
export function hasWonBattle(pet: Pick<Pet, "battlePlayerWon" | "battleHits">): boolean {
  return pet.battlePlayerWon ?? pet.battleHits >= HITS_TO_WIN;
}

/** Adds a battle to the pet's win and battle counts. */
export function countBattle(pet: Pick<Pet, CountedField>, won: boolean): void {
  pet.battles += 1;
  pet.stageBattles += 1;
  if (won) {
    pet.wins += 1;
    pet.stageWins += 1;
  }
  // Multiply first: flooring 0.29 × 100 would give 28.
  pet.winRatio = Math.floor((100 * pet.wins) / pet.battles);
  pet._needsSave = true;
}

/** Applies a finished quest battle to the pet. After a win, calls `recordQuestWin` to advance the quest path. */
export function applyInteractiveBattleResult(
  pet: BattleOutcomePet,
  recordQuestWin: () => QuestWin,
): BattleOutcome {
  const won = hasWonBattle(pet);
  if (isAssistedBattleSnapshot(pet.battlePlayerSnapshot)) {
    return { won, careDelta: 0, ...NO_PROGRESS, winRatio: pet.winRatio };
  }

  countBattle(pet, won);
  rememberOpponent(pet);
  const draw = Math.floor(pet.environment.random() * 3);
  const careDelta = won ? 3 + draw : -1 - draw;
  pet.updateCareScore(careDelta);
  const progress = won ? recordQuestWin() : NO_PROGRESS;
  return { won, careDelta, ...progress, winRatio: pet.winRatio };
}

function rememberOpponent({ opponent, opponentPreview, stageBattleOpponents }: BattleOutcomePet): void {
  const name = (opponent?.name || opponentPreview?.name || "").trim();
  const key = alphanumericKey(name);
  if (name && !stageBattleOpponents.some((known) => alphanumericKey(known) === key)) {
    stageBattleOpponents.push(name);
  }
}
