import type { Pet } from "../../data/pet";
import { slug, trimmedKey } from "../../shared/names";
import { finiteOr, numberOrZero, toInteger } from "../../shared/numbers";
import { listOf, trimmedText } from "../../shared/stored-values";

export interface AdventureProgress {
  adventureId?: string;
  /** 1-based. */
  area?: number;
  progress?: number;
}

export interface StoryCompletion extends AdventureProgress {
  id?: string;
  replayable?: boolean;
}

/** The id that an authored call or outcome refers to. */
export function authoredId({ id, value }: Record<string, unknown>): string {
  return trimmedText(id) || trimmedText(value);
}

/** Reads the story that an authored call or outcome completes. */
export function authoredCompletion(authored: Record<string, unknown>): Required<StoryCompletion> {
  return {
    id: trimmedText(authored.id),
    replayable: authored.replayable !== false,
    adventureId: trimmedText(authored.adventureId),
    area: finiteOr(authored.area, 1),
    progress: finiteOr(authored.progress, 1),
  };
}

/** The storage key of an unlocked background; empty for an invalid id. */
export function backgroundKey(id: string | null | undefined): string {
  const name = slug(trimmedKey(id).replace(/^background:/, ""));
  return name && `background:${name}`;
}

/** Adds a key to a roster's story unlocks. Returns false if nothing was added. */
export function addStoryUnlock(pet: Pet, rosterId: string, key: string): boolean {
  const stored = pet.questStoryUnlocks[rosterId];
  const unlocks = Array.isArray(stored) ? stored : [];
  if (!rosterId || !key || unlocks.includes(key)) return false;
  pet.questStoryUnlocks = { ...pet.questStoryUnlocks, [rosterId]: [...unlocks, key] };
  return true;
}

/** Unlocks the discovery that a call or outcome names; hosts and origins pass a `prefix`. */
export function unlockDiscovery(pet: Pet, authored: Record<string, unknown>, prefix = ""): boolean {
  const id = authoredId(authored);
  return id !== "" && addStoryUnlock(pet, trimmedText(authored.rosterId) || pet.rosterId, prefix + id);
}

/** Unlocks the background that a call, outcome or encounter names. */
export function unlockStoryBackground(pet: Pet, authored: Record<string, unknown>): boolean {
  const rosterId = trimmedText(authored.rosterId) || pet.rosterId || pet.questAdventureId || "quest-path";
  if (!addStoryUnlock(pet, rosterId, backgroundKey(authoredId(authored)))) return false;
  pet._needsSave = true;
  return true;
}

/** Advances the quest past a friend or story encounter and emits the signal. */
export function completeStoryEncounter(pet: Pet, { id = null, type = null }: Record<string, unknown>): void {
  const pathProgressed = pet.completeQuestEncounter();
  pet.emitGameEvent("quest.encounter.completed", { encounterId: id, encounterType: type, pathProgressed });
}

/** Marks a story record as completed. Returns false if it already was. */
export function completeStoryRecord(pet: Pet, completion: StoryCompletion): boolean {
  const { id, replayable = true } = completion;
  if (!id) return false;
  const old = pet.questStoryRecords[id];
  const changes = !old?.unlocked || !old.completed || (replayable && !old.replayable);
  pet.questStoryRecords = {
    ...pet.questStoryRecords,
    [id]: { unlocked: true, completed: true, replayable },
  };
  applyAdventureProgress(pet, completion);
  return changes;
}

/** Raises an adventure's progress; never lowers it. */
export function applyAdventureProgress(
  pet: Pet,
  { adventureId, area = 1, progress = 1 }: AdventureProgress,
): void {
  if (!adventureId) return;
  const isCurrent = adventureId === pet.questAdventureId;
  const counts = listOf(
    pet.questAdventureProgress[adventureId] ?? (isCurrent && pet.pathsProgress),
    numberOrZero,
  );
  const index = Math.max(0, toInteger(area) - 1);
  while (counts.length <= index) counts.push(0);
  counts[index] = Math.max(1, numberOrZero(progress), counts[index] ?? 0);
  const openAreas = pet.questAreaUnlocks[adventureId] ?? (isCurrent ? pet.maxPathUnlocked : 1);

  pet.questAdventureProgress = { ...pet.questAdventureProgress, [adventureId]: counts };
  pet.questAreaUnlocks = { ...pet.questAreaUnlocks, [adventureId]: Math.max(1, numberOrZero(openAreas)) };
  if (!isCurrent) return;
  pet.pathsProgress = [...counts];
  pet.maxPathUnlocked = Math.max(1, numberOrZero(openAreas));
}
