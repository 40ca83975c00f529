import { isFusionDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { toInteger } from "../../shared/numbers";
import { uniqueStrings } from "../../shared/stored-values";
import { FIRST_FUSION_EGG, fusionEggOf } from "../eggs/fusion-eggs";
import { isWorldCleared } from "../evolution/unlocks";
import { currentEncounter } from "../quests/quest-state";

const WORLDS = [...Array.from({ length: 19 }, (_, index) => String(index + 1)), "F"];

/** What the player has achieved on the device. It outlives the pet. */
export const FUSION_PROGRESS_FIELDS = [
  "wendalUnlockedEggs",
  "wendalFriends",
  "wendalAlbumUnlocks",
  "wendalUsedForms",
  "wendalCompletedEvents",
  "wendalEventEvolutionWins",
  "wendalClearedWorlds",
  "wendalEventCooldownActions",
] as const;

/** Brings the fusion device's fields into their normal form. Returns false for a pet of another line. */
export function normalizeFusionDeviceState(pet: Pet): boolean {
  if (!isFusionDevicePet(pet)) return false;
  const { wendalUnlockedEggs = [], wendalAlbumUnlocks = [], wendalUsedForms = [] } = pet;
  pet.wendalEggRoute = fusionEggOf(pet.wendalEggRoute);
  pet.wendalUnlockedEggs = uniqueStrings([FIRST_FUSION_EGG, ...wendalUnlockedEggs.map(fusionEggOf)]);
  pet.wendalFriends = uniqueStrings(pet.wendalFriends);
  pet.wendalUsedForms = uniqueStrings(wendalUsedForms);
  pet.wendalAlbumUnlocks = uniqueStrings([...wendalAlbumUnlocks, ...wendalUsedForms]);
  pet.wendalCompletedEvents = uniqueStrings(pet.wendalCompletedEvents);
  pet.wendalEventEvolutionWins = uniqueStrings(pet.wendalEventEvolutionWins);
  pet.wendalClearedWorlds = uniqueStrings(pet.wendalClearedWorlds?.map((world) => world.toUpperCase()));
  pet.wendalEventCooldownActions = Math.max(0, toInteger(pet.wendalEventCooldownActions));
  pet.wendalPendingEventId ||= null;
  pet.wendalSleepSeconds = Math.max(0, pet.wendalSleepSeconds ?? 0);
  return true;
}

export function tickFusionDeviceSleep(pet: Pet, seconds: number): void {
  if (isFusionDevicePet(pet))
    pet.wendalSleepSeconds = pet.isSleeping ? (pet.wendalSleepSeconds ?? 0) + seconds : 0;
}

/** Counts a training or a quest battle off the wait for the next event. */
export function tickEventCooldown(pet: Pet): void {
  if (!isFusionDevicePet(pet)) return;
  pet.wendalEventCooldownActions = Math.max(0, (pet.wendalEventCooldownActions ?? 0) - 1);
  refreshClearedWorlds(pet);
}

export function refreshClearedWorlds(pet: Pet): void {
  const cleared = WORLDS.filter((world) => isWorldCleared(pet, world));
  pet.wendalClearedWorlds = uniqueStrings([...(pet.wendalClearedWorlds ?? []), ...cleared]);
}

/** The world of the selected quest encounter; empty outside the worlds. */
export function currentWorld(pet: Pet): string {
  return String(currentEncounter(pet)?.world ?? "").toUpperCase();
}

/** Remembers a form that the pet has fought in. Other recipes and evolutions depend on these. */
export function recordUsedForm(pet: Pet, name: string): void {
  if (!isFusionDevicePet(pet)) return;
  pet.wendalUsedForms = [...(pet.wendalUsedForms ?? []), name];
  normalizeFusionDeviceState(pet);
  queueAlbumUnlocks(pet, [name]);
  pet._needsSave = true;
}

export function queueAlbumUnlocks(pet: Pet, names: readonly string[] = []): void {
  pet.wendalPendingAlbumUnlocks = uniqueStrings([...(pet.wendalPendingAlbumUnlocks ?? []), ...names]);
}

const NOTHING: readonly string[] = [];

/** Empties the queue of names for the account's album. */
export function drainPendingAlbumUnlocks(pet: Pet): readonly string[] {
  const names = pet.wendalPendingAlbumUnlocks ?? NOTHING;
  pet.wendalPendingAlbumUnlocks = null;
  return names;
}
