import { buildBattleScript } from "../../battle/script";
import { simulatePetBattle } from "../../battle/simulation";
import { opponentFromSnapshot } from "../../battle/snapshots";
import type { OpponentPreview } from "../../data/battle-fields";
import type { DecidedBattle, ScriptedBattleOptions } from "../../data/battle-scene";
import type { Pet } from "../../data/pet";
import { FIRST_BATTLE_STAGE } from "../../data/pet-fields";
import { spendActivityEnergy } from "../care/activity-energy";
import { ensureQuestRoll } from "../device-lines/daily-roll";
import { showMenuFeedback } from "../presentation/screens";
import { currentEncounterBackground } from "../quests/encounter-backgrounds";
import { forceSave } from "../saving/save-request";
import { clearBattleContexts } from "./contexts";
import { refreshBattlePreview } from "./opponent-preview";
import { enterBattleScreen } from "./scene";

/** Shows why not, if the pet is too young. */
export function isOldEnoughToFight(pet: Pet): boolean {
  return pet.stage >= FIRST_BATTLE_STAGE || refuse(pet, "STAGE III");
}

/** Plays a battle that was decided elsewhere and changes nothing about the pet: a story battle or an online one. */
export function startScriptedBattleScene(
  pet: Pet,
  battle: Partial<DecidedBattle>,
  options: ScriptedBattleOptions = {},
): boolean {
  const { result } = battle;
  if (!result || !isOldEnoughToFight(pet)) return false;
  // If this interrupts an authorized battle, its pending start is played again afterwards.
  if (pet.questBattleAuthorization || pet.eventBattleAuthorization) pet._isBattleResumeDue = true;
  clearBattleContexts(pet);
  playDecidedBattle(pet, { ...battle, result }, options);
  pet.onlineBattleState = options.pvpIntro ? { battleType: options.battleType ?? "casual" } : null;
  return true;
}

export function playDecidedBattle(
  pet: Pet,
  battle: DecidedBattle,
  options: ScriptedBattleOptions = {},
): void {
  const { result, attackerSnapshot, defenderSnapshot } = battle;
  const opponent = opponentFromSnapshot(options.opponentSnapshot ?? defenderSnapshot ?? {});
  forgetPreviousBattle(pet);
  pet.battleScript = buildBattleScript(result);
  enterBattleScreen(pet, opponent, {
    ...options,
    strategicResult: result,
    attackerSnapshot,
    defenderSnapshot,
  });
}

/** Fights the selected quest encounter without the server. */
export function startLocalQuestBattle(pet: Pet): boolean {
  refreshBattlePreview(pet);
  if (!pet.opponentPreview) return false;
  if (!spendActivityEnergy(pet)) return refuse(pet, "NO_ENERGY");
  ensureQuestRoll(pet);
  simulateBattle(pet, pet.opponentPreview, currentEncounterBackground(pet));
  return true;
}

/** Fights the previewed opponent without the server. One that a reload cut short goes the same way, at no charge. */
export function startLocalEventBattle(pet: Pet): boolean {
  if (!pet.opponentPreview) return refuse(pet, "EVENT_UNAVAILABLE");
  if (!pet._paidEventBattleSeed && !spendActivityEnergy(pet)) return refuse(pet, "NO_ENERGY");
  pet._paidEventBattleSeed ||= pet.environment.now();
  forceSave(pet);
  simulateBattle(pet, pet.opponentPreview, null, pet._paidEventBattleSeed);
  return true;
}

function simulateBattle(
  pet: Pet,
  opponent: OpponentPreview,
  battleBackground: string | null,
  seed = pet.environment.now(),
): void {
  const { result, ...snapshots } = simulatePetBattle(pet, opponent, seed);
  forgetPreviousBattle(pet);
  enterBattleScreen(pet, opponent, { battleBackground, strategicResult: result, ...snapshots });
}

function forgetPreviousBattle(pet: Pet): void {
  pet.battleScript = null;
  pet.questBattleAuthorization = null;
  pet.eventBattleAuthorization = null;
}

function refuse(pet: Pet, feedback: string): false {
  showMenuFeedback(pet, feedback);
  return false;
}
