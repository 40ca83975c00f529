import { applyCareReceipt, applyProgressionReceipt } from "../../core/queues/queue-receipts";
import {
  inheritServerSimulationRevision,
  inheritServerStateRevision,
} from "../../core/saving/reconciliation";
import type { Pet } from "../../data/pet";
import type { PetSaveRecord } from "../../data/save-record";
import { copyData } from "../../shared/records";
import type { SaveAnswer } from "../client/answers";

/**
 * Takes over what the server alone decides: revisions, receipts and, from the newest save's answer, who the creature
 * is and what it has achieved. All else stays, for the creature has lived on since the record was written.
 */
export function takeSaveAnswer(pet: Pet, sent: PetSaveRecord, answer: SaveAnswer, isNewest: boolean): void {
  const { state = {}, stateRevision, careReceipt, progressionReceipt } = answer;
  inheritServerStateRevision(pet, { stateRevision, ...state });
  inheritServerSimulationRevision(pet, { ...state });
  // A save that was on its way during an evolution tells of the creature that was.
  if (speciesOf(pet) !== sent.name) return;

  const hasCaredSince = pet._careActionSequence !== sent._careActionSequence;
  const hasAchievedSince = pet._progressionEventSequence !== sent._progressionEventSequence;
  applyCareReceipt(pet, careReceipt, { applyProjection: isNewest && !hasCaredSince });
  applyProgressionReceipt(pet, progressionReceipt, { applyProjection: isNewest && !hasAchievedSince });
  if (!isNewest || state.name !== sent.name) return;
  const { _serverCompetitiveIdentity: identity, _serverProgression: progression } = copyData(state);
  if (identity) pet._serverCompetitiveIdentity = identity;
  if (progression) pet._serverProgression = progression;
}

/** A battle form is worn, not saved. */
function speciesOf({ name, _wendalBaseForm }: Pet): string {
  return _wendalBaseForm?.name ?? name;
}
