import { countBattle, hasWonBattle } from "../../battle/outcome";
import type { Pet } from "../../data/pet";
import type { FusionDeviceEvent } from "../../data/rosters";
import { addCareScore } from "../care/care-score";
import { previewEncounter } from "../device-lines/device-encounters";
import { fusionEggOf } from "../eggs/fusion-eggs";
import { hasName, isWorldCleared } from "../evolution/unlocks";
import { emitGameEvent } from "../game-events/game-events";
import {
  currentWorld,
  normalizeFusionDeviceState,
  queueAlbumUnlocks,
  refreshClearedWorlds,
} from "./device-state";

/** Trainings and quest battles until the next offer, after one that was declined, lost or won in vain. */
export const EVENT_COOLDOWN_ACTIONS = 3;
const CARE = { won: 4, lost: -2 };

export type OfferedEvent = FusionDeviceEvent & { id: string; opponent: string };

function isEventAvailable(pet: Pet, event: FusionDeviceEvent): event is OfferedEvent {
  const { id, opponent, repeatable, stageMin = 0, trainingMin = 0, world, requiresEvent } = event;
  const { eggRoute, allowedBases } = event;
  const completed = pet.wendalCompletedEvents ?? [];
  if (!id || !opponent || (completed.includes(id) && !repeatable)) return false;
  return (
    pet.stage >= stageMin &&
    pet.trainingCount >= trainingMin &&
    (!world || isWorldCleared(pet, world)) &&
    (!requiresEvent || completed.includes(requiresEvent)) &&
    (!eggRoute || fusionEggOf(eggRoute) === pet.wendalEggRoute) &&
    (!allowedBases?.length || hasName(allowedBases, pet.name))
  );
}

/** In order of preference. Empty for a pet of another line. */
function availableEvents(pet: Pet): OfferedEvent[] {
  if (!normalizeFusionDeviceState(pet)) return [];
  refreshClearedWorlds(pet);
  if (pet.wendalEventCooldownActions) return [];
  return (pet.rosterSettings.events ?? []).filter((event) => isEventAvailable(pet, event));
}

/** The pending event while it is still available, else the next one. */
export function promptFusionEvent(pet: Pet): OfferedEvent | null {
  const events = availableEvents(pet);
  return events.find(({ id }) => id === pet.wendalPendingEventId) ?? events[0] ?? null;
}

/** Makes the event pending, if it is the next one and no other is. */
export function acceptFusionEvent(pet: Pet, eventId: string): boolean {
  if (pet.wendalPendingEventId || availableEvents(pet)[0]?.id !== eventId) return false;
  pet.wendalPendingEventId = eventId;
  pet._needsSave = true;
  return true;
}

/** Signals the event that is due. The event runtime opens its prompt on its next update. */
export function announceFusionEvent(pet: Pet): void {
  const event = promptFusionEvent(pet);
  if (!event) return;
  pet.wendalPendingEventId = event.id;
  const where = { world: currentWorld(pet), eggRoute: pet.wendalEggRoute };
  emitGameEvent(pet, "device.event.ready", { device: "wendal", eventId: event.id, ...where });
}

export function declineFusionEvent(pet: Pet): void {
  pet.wendalPendingEventId = null;
  pet.wendalEventCooldownActions = EVENT_COOLDOWN_ACTIONS;
  pet.screen = "BATTLE_SELECT";
  pet._needsSave = true;
}

/** Sets the opponent and the context of the offered battle. Returns false if there is none. */
export function prepareFusionEventBattle(pet: Pet): boolean {
  const event = promptFusionEvent(pet);
  if (!event || !previewEncounter(pet, event.opponent, event.power)) return false;
  pet.wendalBattleContext = { kind: "event", eventId: event.id, baseName: pet.name };
  return true;
}

/** Settles the event battle that the page has fought by itself. */
export function applyFusionEventResult(pet: Pet): void {
  const event = pet.rosterSettings.events?.find(({ id }) => id === pet.wendalBattleContext?.eventId);
  if (event) settleFusionEvent(pet, event, hasWonBattle(pet));
}

/** Counts the battle and grants the rewards. Returns whether the challenger joined. */
export function settleFusionEvent(pet: Pet, event: FusionDeviceEvent, won: boolean): boolean {
  const { successChance = 1, evolutionReward } = event;
  countBattle(pet, won);
  addCareScore(pet, won ? CARE.won : CARE.lost);
  const joined = won && (successChance <= 0 || pet.environment.random() < successChance);
  if (joined || (won && evolutionReward)) grantRewards(pet, event);
  else pet.wendalEventCooldownActions = EVENT_COOLDOWN_ACTIONS;
  pet.wendalPendingEventId = null;
  pet.wendalBattleContext = null;
  return joined;
}

function grantRewards(pet: Pet, { id, repeatable, evolutionReward, rewards = {} }: FusionDeviceEvent): void {
  const gains = [
    ["wendalCompletedEvents", id && !repeatable ? [id] : []],
    ["wendalFriends", rewards.friends],
    ["wendalUnlockedEggs", rewards.eggs],
    ["wendalAlbumUnlocks", rewards.album],
    ["wendalEventEvolutionWins", evolutionReward ? [(pet._wendalBaseForm ?? pet).name] : []],
  ] as const;
  for (const [field, gained = []] of gains) pet[field] = [...(pet[field] ?? []), ...gained];
  normalizeFusionDeviceState(pet);
  queueAlbumUnlocks(pet, rewards.album);
}
