/*
 * Starts the battle that an event command asks for, by one of two paths. An ordinary battle starts
 * at once on the device. A story battle is requested from the server, and its finished result is
 * replayed when the response arrives. In that case the caller hears true before the outcome is
 * known, so a later failure is reported to the event runtime instead.
 */
import type { EventCommand, GameEventInstance } from "../../data/events";
import type { Pet } from "../../data/pet";
import { errorMessage } from "../../shared/errors";
import { isRecord } from "../../shared/records";
import { setBattleContext } from "../battles/contexts";
import { previewOpponent } from "../battles/opponent-preview";
import { FAILURE_FEEDBACK_MS, showMenuFeedback } from "../presentation/screens";

/** Starts an event's battle. Returns false if it could not start. */
export function startEventBattle(pet: Pet, command: EventCommand, instance: GameEventInstance): boolean {
  // The opponent may be nested or written directly on the command.
  const opponent = command.opponent ?? command;
  if (opponent.name || opponent.asset) previewOpponent(pet, opponent);
  const { encounter } = instance.locals;
  // Both are needed for a story battle: the server hook and an encounter that carries an event
  // reference.
  if (pet.authorizeQuestStoryBattle && isRecord(encounter) && encounter.eventRef) {
    void showStoryBattle(pet, command, instance);
    return true;
  }
  setBattleContext(pet, { eventBattleContext: { kind: "event", eventId: instance.eventId } });
  if (!pet.startDeviceEventBattle()) return false;
  if (command.background) pet.battleBackground = command.background;
  return true;
}

/** Story battles are computed by the server and only replayed here. */
async function showStoryBattle(pet: Pet, command: EventCommand, instance: GameEventInstance): Promise<void> {
  // Allows one request at a time; a further call leaves without asking the server again.
  if (pet._questStoryBattleAuthorizationPending) return;
  pet._questStoryBattleAuthorizationPending = true;
  try {
    const response = await pet.authorizeQuestStoryBattle?.({ command, instance });
    const { result, attackerSnapshot, defenderSnapshot, background } = response?.result?.battle ?? {};
    // The attacker's snapshot is not required here, only the result and the defender's.
    if (!result || !defenderSnapshot) throw new Error("Quest story battle authorization is incomplete");
    const options = {
      battleBackground: background,
      battleType: "quest-story",
    };
    if (!pet.startScriptedBattle({ result, attackerSnapshot, defenderSnapshot }, options))
      throw new Error("Quest story battle could not start");
  } catch (error) {
    const message = errorMessage(error) || "BATTLE_SYNC_FAILED";
    pet.gameEventRuntime?.fail(instance, message);
    showMenuFeedback(pet, message, FAILURE_FEEDBACK_MS);
    // If only the response was lost, this save conflicts, and the reloaded pet resumes the battle.
    pet._needsSave = true;
  } finally {
    // Runs after success and failure alike; otherwise no later story battle could be requested.
    pet._questStoryBattleAuthorizationPending = false;
  }
}
