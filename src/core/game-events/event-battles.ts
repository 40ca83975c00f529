import type { EventCommand, EventOpponent, GameEventInstance } from "../../data/events";
import type { Pet } from "../../data/pet";
import { errorMessage } from "../../shared/errors";
import { numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";
import { showMenuFeedback } from "../presentation";

/** Starts the battle that an event asks for; false when there is none to fight. */
export function startEventBattle(pet: Pet, command: EventCommand, instance: GameEventInstance): boolean {
  previewEventOpponent(pet, command.opponent ?? command);
  const { encounter } = instance.locals;
  if (pet.authorizeQuestStoryBattle && isRecord(encounter) && encounter.eventRef) {
    void showStoryBattle(pet, command, instance);
    return true;
  }
  pet.eventBattleContext = { kind: "event", eventId: instance.eventId };
  if (!pet.startDeviceEventBattle?.()) return false;
  if (command.background) pet.battleBackground = command.background;
  return true;
}

function previewEventOpponent(pet: Pet, opponent: EventOpponent): void {
  const { name, asset = null, rosterId, spriteProfile, format, skill, power, basePower } = opponent;
  const { skillId = null, effectAssetRef = null, attribute, stage } = opponent;
  if (!name && !asset) return;
  pet.opponentPreview = {
    name: name || "EVENT OPPONENT",
    asset,
    rosterId: rosterId || pet.rosterId,
    spriteProfile: spriteProfile ?? (format ? { format } : null),
    skill: Math.max(1, numberOrZero(skill)),
    skillId,
    effectAssetRef,
    power: nonNegative(power ?? basePower),
    attribute: attribute || "Free",
    stage,
  };
}

/** The server fights the battles of a story; here they are only shown. */
async function showStoryBattle(pet: Pet, command: EventCommand, instance: GameEventInstance): Promise<void> {
  if (pet._questStoryBattleAuthorizationPending) return;
  pet._questStoryBattleAuthorizationPending = true;
  try {
    const answer = await pet.authorizeQuestStoryBattle?.({ command, instance });
    const { result, defenderSnapshot, background } = answer?.result?.battle ?? {};
    if (!result || !defenderSnapshot) throw new Error("Quest story battle authorization is incomplete");
    const options = {
      opponentSnapshot: defenderSnapshot,
      battleBackground: background,
      battleType: "quest-story",
    };
    if (!pet.startScriptedBattle?.({ result }, options))
      throw new Error("Quest story battle could not start");
  } catch (error) {
    const message = errorMessage(error) || "BATTLE_SYNC_FAILED";
    pet.gameEventRuntime?.fail(instance, message);
    showMenuFeedback(pet, message);
  } finally {
    pet._questStoryBattleAuthorizationPending = false;
  }
}
