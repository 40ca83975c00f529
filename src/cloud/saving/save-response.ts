import { normalizeMemoryInventory } from "../../battle/memory-records";
import { hasBattleStart } from "../../battle/pending-starts";
import { PROGRESSION_COUNTERS } from "../../core/queues/progression-counters";
import { applyCareReceipt, applyProgressionReceipt } from "../../core/queues/queue-receipts";
import {
  inheritServerSimulationRevision,
  inheritServerStateRevision,
} from "../../core/saving/reconciliation";
import type { Pet } from "../../data/pet";
import type { PetSaveRecord } from "../../data/save-record";
import { copyData } from "../../shared/records";
import type { SaveResponse } from "../client/responses";

/** Server-owned values that a save can move and that its receipt does not list. */
const DEVICE_LINE_RESULTS = [
  "zurgoKelsitePoints",
  "zurgoEggTrait",
  "zurgoTraitActive",
  "zurgoFragmentActive",
  "gilovTraitedEgg",
  "gilovTraitActive",
] as const;

/**
 * Applies the server-owned fields: revisions, receipts and, for the newest save, identity and progression.
 * Everything else is kept, because the pet has kept running since the save was sent.
 */
export function applySaveResponse(
  pet: Pet,
  sent: PetSaveRecord,
  response: SaveResponse,
  isNewest: boolean,
): void {
  const { state = {}, stateRevision, careReceipt, progressionReceipt } = response;
  // An older copy may have been loaded meanwhile. It lacks what was saved, and must not overwrite it.
  if (pet.lastPlayed >= (sent.lastPlayed ?? 0)) {
    inheritServerStateRevision(pet, { stateRevision, ...state });
    inheritServerSimulationRevision(pet, { ...state });
  }
  if (state.ombriMemoryInventory)
    pet.ombriMemoryInventory = normalizeMemoryInventory(state.ombriMemoryInventory);
  // A save sent before an evolution describes the previous species.
  if (speciesOf(pet) !== sent.name) return;

  const hasCaredSince = pet._careActionSequence !== sent._careActionSequence;
  // The server counts a battle when it starts and the page when it ends, so the two differ while it is shown.
  const isAheadOrBehind =
    pet._progressionEventSequence !== sent._progressionEventSequence ||
    pet.screen === "BATTLE" ||
    hasBattleStart(pet) ||
    PROGRESSION_COUNTERS.some((counter) => pet[counter] !== (sent[counter] ?? pet[counter]));
  applyCareReceipt(pet, careReceipt, { applyProjection: isNewest && !hasCaredSince });
  applyProgressionReceipt(pet, progressionReceipt, { applyProjection: isNewest && !isAheadOrBehind });
  if (!isNewest || state.name !== sent.name) return;
  for (const field of isAheadOrBehind ? [] : DEVICE_LINE_RESULTS) {
    if (field in state && pet[field] === sent[field]) Object.assign(pet, { [field]: state[field] });
  }
  const { _serverCompetitiveIdentity: identity, _serverProgression: progression } = copyData(state);
  if (identity) pet._serverCompetitiveIdentity = identity;
  if (progression) pet._serverProgression = progression;
}

/** Battle forms are temporary; saves use the base form's name. */
function speciesOf({ name, _wendalBaseForm }: Pet): string {
  return _wendalBaseForm?.name ?? name;
}
