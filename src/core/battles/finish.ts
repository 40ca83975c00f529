import { applyInteractiveBattleResult, isAssistedBattleSnapshot } from "../../battle/outcome";
import type { Pet } from "../../data/pet";
import { applyBeatBackground } from "../../events/scenes/encounter-scene";
import {
  applyCrossoverBattleResult,
  resolveCrossoverEncounterBattle,
} from "../device-lines/crossover-device";
import {
  applyQuestBattleRollResult,
  countActivityForEncounter,
  resolveRandomEncounterBattle,
} from "../device-lines/roll-encounters";
import { applyFusionEventResult } from "../fusion/device-events";
import { queueAlbumUnlocks, tickEventCooldown } from "../fusion/device-state";
import { emitGameEvent } from "../game-events/game-events";
import { currentEncounter, ensureQuestState } from "../quests/quest-state";
import { advanceAfterQuestBattle, recordQuestWin } from "../quests/quest-wins";
import { applyProjection } from "../saving/projection";
import { eventContextKind } from "./contexts";
import { dropEventBattleStart, dropQuestBattleStart } from "./pending-starts";
import { exitBattleScreen } from "./scene";

type EventKind = NonNullable<ReturnType<typeof eventContextKind>>;

/** The payload of "battle.completed". */
type BattleCompletedPayload = {
  opponent: string | null;
  won: boolean;
  playerHits: number;
  opponentHits: number;
  battleType: string;
};

/** How an event battle changes the pet when the server did not fight it. */
const LOCAL_EVENT_RESULTS: Partial<Record<EventKind, (pet: Pet) => void>> = {
  wendal: applyFusionEventResult,
  gilov: resolveRandomEncounterBattle,
  zurgo: resolveCrossoverEncounterBattle,
};

/** Closes the battle and settles it according to what it was fought for. Does nothing on other screens. */
export function finishBattleScene(pet: Pet): void {
  if (pet.screen !== "BATTLE") return;
  const summary = summarizeBattle(pet);
  const kind = eventContextKind(pet);
  if (kind) {
    finishEventBattle(pet, kind);
    summary.battleType = kind === "event" ? kind : `${kind}-event`;
  } else if (pet.battleScript && !pet.questBattleAuthorization && !pet.eventBattleAuthorization) {
    exitBattleScreen(pet);
    pet._needsSave = true;
  } else {
    summary.won = finishQuestBattle(pet);
    summary.battleType = "quest";
  }
  returnToOpenScene(pet);
  emitGameEvent(pet, "battle.completed", summary);
}

function summarizeBattle(pet: Pet): BattleCompletedPayload {
  const { battleHits: playerHits, opponentHits } = pet;
  return {
    opponent: pet.opponent?.name || pet.opponentPreview?.name || null,
    won: pet.battlePlayerWon ?? playerHits >= opponentHits,
    playerHits,
    opponentHits,
    battleType: "scripted",
  };
}

function finishEventBattle(pet: Pet, kind: EventKind): void {
  if (!pet.eventBattleAuthorization) LOCAL_EVENT_RESULTS[kind]?.(pet);
  // The server has granted its album rewards to the pet, but the account's album is filled by the page.
  else queueAlbumUnlocks(pet, pet.wendalAlbumUnlocks);
  exitBattleScreen(pet);
  dropEventBattleStart(pet);
  pet.eventBattleAuthorization = null;
  pet._paidEventBattleSeed = 0;
}

function finishQuestBattle(pet: Pet): boolean {
  const { id: adventureId } = ensureQuestState(pet);
  const { battleArea: areaIndex, questEnemyIndex: encounterIndex, questBattleAuthorization: attempt } = pet;
  const encounter = currentEncounter(pet);
  const outcome = applyQuestBattleResult(pet);
  // The server counted the battle when it fought it, and a save or a reload may have brought those numbers already.
  applyProjection(pet, attempt?.projection);
  outcome.pathUnlocked = attempt?.pathUnlocked ?? outcome.pathUnlocked;
  exitBattleScreen(pet);
  const { won } = outcome;
  const returnScreen = advanceAfterQuestBattle(pet, outcome, {
    completedEncounterIndex: outcome.restartsArea ? 0 : encounterIndex,
    advancePastCompleted: won,
  });
  if (won && encounter) {
    pet.pendingQuestBattleReward = {
      ...(attempt && { attemptId: attempt.id }),
      adventureId,
      areaIndex,
      encounterIndex,
      encounterId: encounter.id ?? null,
      encounterName: encounter.name || "Enemy",
      returnScreen,
      retryAt: 0,
    };
  }
  dropQuestBattleStart(pet);
  pet.questBattleAuthorization = null;
  return won;
}

/** Counts the battle against the selected encounter, moves the quest on and applies the device lines' rules. */
export function applyQuestBattleResult(pet: Pet) {
  const encounter = currentEncounter(pet);
  const outcome = applyInteractiveBattleResult(pet, () => recordQuestWin(pet));
  if (isAssistedBattleSnapshot(pet.battlePlayerSnapshot)) return { ...outcome, restartsArea: false };
  const restarts = [
    applyCrossoverBattleResult(pet, outcome),
    encounter !== null && applyQuestBattleRollResult(pet, outcome, encounter),
  ];
  tickEventCooldown(pet);
  countActivityForEncounter(pet);
  return { ...outcome, restartsArea: restarts.includes(true) };
}

/** A battle can interrupt a scene, for example when it is resumed after a reload. */
function returnToOpenScene(pet: Pet): void {
  if (!pet.questEncounterScene) return;
  pet.screen = "QUEST_ENCOUNTER";
  applyBeatBackground(pet, pet.questEncounterScene);
}
