import type { EventOpponent } from "../../data/events";
import type { Pet } from "../../data/pet";
import { nonNegative } from "../../shared/stored-values";
import { currentEncounter, ensureQuestState } from "../quests/quest-state";

/** Sets the next opponent from an event, quest or roster entry, filling in defaults. */
export function previewOpponent(pet: Pet, opponent: EventOpponent): void {
  const { name, asset = null, rosterId, spriteProfile, format, skill, power, basePower } = opponent;
  const { skillId = null, effectAssetRef = null, attribute, stage } = opponent;
  pet.opponentPreview = {
    name: name || "EVENT OPPONENT",
    asset,
    rosterId: rosterId || pet.rosterId,
    spriteProfile: spriteProfile ?? (format ? { format } : null),
    skill: skill || 1,
    skillId,
    effectAssetRef,
    power: nonNegative(power ?? basePower),
    attribute: attribute || "Free",
    stage,
  };
}

/** Previews the current quest encounter. The roster's entry for that species takes precedence, except in power. */
export function refreshBattlePreview(pet: Pet): void {
  ensureQuestState(pet);
  const encounter = currentEncounter(pet);
  const species = pet.ombrixData.find(({ name }) => name === encounter?.name);
  const opponent = species ?? encounter ?? pet.ombrixData[0];
  if (opponent) previewOpponent(pet, { ...opponent, power: encounter?.power ?? species?.basePower });
}
