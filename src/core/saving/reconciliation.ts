import { FULL_HEARTS } from "../../data/pet-fields";
import type { CareAction, CareActionType } from "../../data/queues";
import type { PetSaveRecord } from "../../data/save-record";
import { finiteOr, numberOrZero } from "../../shared/numbers";
import { copyData, isRecord } from "../../shared/records";
import { stableStringify } from "../../shared/stable-json";
import { distinctTexts, nonNegative, trimmedText } from "../../shared/stored-values";
import { careAfter, normalizePendingCareActions } from "../queues/care-queue";
import { FIELDS_IN_FLIGHT } from "../queues/queue-receipts";
import type { StoredRecord } from "./save-record";

type Merge = (local: unknown, remote: unknown) => unknown;

const keepLocal: Merge = (local) => local;
const keepLarger: Merge = (local, remote) => Math.max(nonNegative(local), nonNegative(remote));
const keepEither: Merge = (local, remote) => Boolean(local || remote);
const keepLess: Merge = (local, remote) => (amountOf(local) < amountOf(remote) ? local : remote);
const amountOf = (value: unknown) => (Array.isArray(value) ? value.length : Number(value));

/** What the player decided or did on this page, and how it joins the server's copy. All else is the server's. */
const COMMAND_FIELDS: Readonly<Record<string, Merge>> = {
  gameClockMode: keepLocal,
  sleepMode: keepLocal,
  automaticSleepEnabled: keepLocal,
  automaticLightsEnabled: keepLocal,
  _evolutionWaitReason: keepLocal,
  _evolutionWaitSignature: keepLocal,
  _evolutionRetryAt: keepLocal,
  _evolutionParkedUntilMs: keepLocal,
  _playerTimezoneOffsetMinutes: keepLocal,
  _hatchingTriggered: keepLocal,
  _pendingStoryEvolution: keepLocal,
  _quacAreaFImmediateTarget: keepLocal,
  _pendingProgressionEvents: mergeQueues,
  _progressionEventSequence: keepLarger,
  _progressionSyncRequired: keepEither,
  _progressionClockOffsetMs: keepLocal,
  _pendingCareActions: mergeQueues,
  _careActionSequence: keepLarger,
  _careSyncRequired: keepEither,
  trainingDifficulty: keepLocal,
  battlePluginLoadout: keepLocal,
  battleItemLoadout: keepLocal,
  battleArea: keepLocal,
  questAdventureId: keepLocal,
  questAdventureIndex: keepLocal,
  questAdventureFamily: keepLocal,
  questAdventureMapIndex: keepLocal,
  pendingQuestBattleReward: keepLocal,
  pendingQuestBattleStart: keepLocal,
  pendingEventBattleStart: keepLocal,
  questEnemyIndex: keepLocal,
  wendalEggRoute: keepLocal,
  wendalPendingEventId: keepLocal,
  gilovPendingEventId: keepLocal,
  zurgoPendingEncounter: keepLocal,
};

const keepAllLocal = (fields: readonly string[]) =>
  Object.fromEntries(fields.map((field) => [field, keepLocal]));

/**
 * What care that the server has not seen has changed. It may have been given on another device as well: the better of
 * both counts.
 */
const CARED_FIELDS: Partial<Record<CareActionType, Readonly<Record<string, Merge>>>> = {
  "feed-meat": { hunger: keepLarger },
  "feed-protein": { strength: keepLarger },
  clean: { poopCount: keepLess, poopPositions: keepLess },
  heal: { isSick: keepLess, injuryCount: keepLess },
  "set-lights": keepAllLocal(FIELDS_IN_FLIGHT["set-lights"]),
  "wake-for-action": keepAllLocal(FIELDS_IN_FLIGHT["wake-for-action"]),
};

/** What each care adds to the creature, whoever else has cared for it. */
const CARE_GAINS: Partial<
  Record<CareActionType, (payload: CareAction["payload"]) => Readonly<Record<string, number>>>
> = {
  "feed-meat": ({ overfeedDelta }) => ({ hunger: 1, weight: 1, overfeedCount: nonNegative(overfeedDelta) }),
  "feed-protein": () => ({ strength: 1, weight: 2 }),
  "play-level": ({ special }) => ({ strength: special === true ? 1 : 0 }),
};
const MOST: Readonly<Record<string, number>> = { hunger: FULL_HEARTS, strength: FULL_HEARTS };

/** What is on the screen just now. */
const PRESENTATION_FIELDS = [
  "poopAnimationTimer",
  "currentTraining",
  "correctTrainingGuess",
  "offsetTraining",
  "battleRound",
  "battleHits",
  "opponentHits",
  "isCleaning",
  "waveX",
  "happyEmojiTimer",
  "happyBounceTimer",
];

const VERSION_FIELDS = ["evolutionTimingVersion", "_careActionContractVersion"];

export interface ReconcileResult {
  state: PetSaveRecord;
  samePet: boolean;
  /** Whether the server has to hear of what was carried over. */
  shouldRetry: boolean;
  rebasedCommandKeys: string[];
  preservedPresentationKeys: string[];
}

/** Carries what was done on this page onto a newer copy of the same creature from the server. */
export function reconcileStaleState(local: StoredRecord, remote: StoredRecord): ReconcileResult {
  const petId = petIdOf(remote);
  const samePet = petId !== null && petIdOf(local) === petId;
  const state: Record<string, unknown> = copyData({ ...remote });
  const rebasedCommandKeys: string[] = [];
  const preservedPresentationKeys: string[] = [];
  if (samePet) {
    const carry = (key: string, value: unknown, changed?: string[]) => {
      state[key] = copyData(value);
      if (differs(value, remote[key])) changed?.push(key);
    };
    const actions = normalizePendingCareActions(local._pendingCareActions);
    Object.assign(state, addUnseenCare(remote, actions));
    const care = actions.map(({ type }) => CARED_FIELDS[type]);
    const merges: Record<string, Merge> = Object.assign({}, COMMAND_FIELDS, ...care);
    for (const [key, merge] of Object.entries(merges)) {
      if (Object.hasOwn(local, key)) carry(key, merge(local[key], state[key]), rebasedCommandKeys);
    }
    for (const key of PRESENTATION_FIELDS) {
      if (Object.hasOwn(local, key)) carry(key, local[key], preservedPresentationKeys);
    }
    for (const key of VERSION_FIELDS) if (Object.hasOwn(local, key)) carry(key, local[key]);
    Object.assign(state, { id: petId, cloudPetId: petId, _serverStateRevision: stateRevisionOf(remote) });
  }
  const shouldRetry = rebasedCommandKeys.length > 0;
  return { state, samePet, shouldRetry, rebasedCommandKeys, preservedPresentationKeys };
}

/** What care that the server's copy lacks makes of its figures; nothing when the copy does not tell which it has. */
function addUnseenCare(remote: StoredRecord, actions: readonly CareAction[]): Record<string, number> {
  const { _serverCareAuthority: authority } = remote;
  if (!isRecord(authority) || !Array.isArray(authority.settledActionIds)) return {};
  const figures: Record<string, number> = {};
  for (const { type, payload } of careAfter(actions, distinctTexts(authority.settledActionIds))) {
    for (const [field, gain] of Object.entries(CARE_GAINS[type]?.(payload) ?? {})) {
      const sum = (figures[field] ?? numberOrZero(remote[field])) + gain;
      figures[field] = Math.min(sum, MOST[field] ?? sum);
    }
  }
  return figures;
}

/** Both queues' entries by their sequence; where both have one, the local entry counts. */
function mergeQueues(local: unknown, remote: unknown): unknown[] {
  const entries = [remote, local].flatMap((queue) => (Array.isArray(queue) ? queue : [])).filter(isRecord);
  const byId = new Map(entries.map((entry) => [trimmedText(entry.id), entry]));
  byId.delete("");
  return [...byId.values()].sort((a, b) => numberOrZero(a.sequence) - numberOrZero(b.sequence));
}

/** A missing field equals one that holds nothing. */
function differs(a: unknown, b: unknown): boolean {
  return stableStringify({ value: a }) !== stableStringify({ value: b });
}

/** Whether a copy may take the place of the one in use: another creature always, the same one unless it is older. */
export function canReplaceState(
  candidate: StoredRecord,
  current: StoredRecord | null | undefined,
  /** Local changes that the server has not seen weigh more than its copy of the same revision. */
  { preserveLocal = false } = {},
): boolean {
  if (!current) return true;
  const candidateId = petIdOf(candidate);
  const currentId = petIdOf(current);
  if (candidateId !== null && currentId !== null && candidateId !== currentId) return true;
  const ahead = stateRevisionOf(candidate) - stateRevisionOf(current);
  return preserveLocal ? ahead > 0 : ahead >= 0;
}

/** The server's number of a creature; null for a guest's. */
function petIdOf({ cloudPetId, id }: StoredRecord): number | null {
  const number = finiteOr(cloudPetId ?? id, 0);
  return number > 0 ? number : null;
}

function stateRevisionOf({ _serverStateRevision, stateRevision }: StoredRecord): number {
  return nonNegative(_serverStateRevision ?? stateRevision);
}

/** Raises the creature's revision to that of a server answer; it never goes back. */
export function inheritServerStateRevision(state: PetSaveRecord, source: StoredRecord): void {
  state._serverStateRevision = Math.max(nonNegative(state._serverStateRevision), stateRevisionOf(source));
}

/** Like `inheritServerStateRevision`, for the server's simulation of the creature. */
export function inheritServerSimulationRevision(state: PetSaveRecord, source: StoredRecord): void {
  const own = nonNegative(state._serverSimulationRevision);
  state._serverSimulationRevision = Math.max(own, nonNegative(source._serverSimulationRevision));
}
