import { fightsEventsOnPage } from "../../data/device-lines";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { CareAction, CareActionType, ProgressionEventType } from "../../data/queues";
import type { PetSaveRecord } from "../../data/save-record";
import { finiteOr, numberOrZero } from "../../shared/numbers";
import { copyData, isRecord } from "../../shared/records";
import { stableStringify } from "../../shared/stable-json";
import { nonNegative, trimmedText, uniqueStrings } from "../../shared/stored-values";
import { AWAY_AFTER_MS } from "../care/time-away";
import { normalizePendingCareActions } from "../queues/care-queue";
import { normalizePendingProgressionEvents } from "../queues/progression-queue";
import { careActionFields } from "../queues/queue-receipts";
import { unsettledEntries } from "../queues/server-queue";
import type { StoredRecord } from "./save-record";

type Merge = (local: unknown, remote: unknown) => unknown;

const keepLocal: Merge = (local) => local;
const keepLarger: Merge = (local, remote) => Math.max(nonNegative(local), nonNegative(remote));
const keepEither: Merge = (local, remote) => Boolean(local || remote);
const keepSmaller: Merge = (local, remote) => (amountOf(local) < amountOf(remote) ? local : remote);
const uniteLists: Merge = (local, remote) => uniqueStrings([remote, local].flat());
const amountOf = (value: unknown) => (Array.isArray(value) ? value.length : Number(value));

/**
 * Fields set by the player's actions on this page, and how each merges with the server's value. The server
 * wins on all others.
 */
const RECONCILE_COMMAND_KEYS: Readonly<Record<string, Merge>> = {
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
  _sleepEnergyTotalPoints: keepLarger,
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
  alienLineage: (local, remote) => (isRecord(remote) && remote.host ? remote : local),
  questStoryUnlocks: uniteByKey(uniteLists),
  questStoryRecords: uniteByKey(uniteByKey(keepEither)),
};

/** Settings, which the page keeps over the server's copy only if the player changed them on this page. */
const SETTING_KEYS = [
  "gameClockMode",
  "sleepMode",
  "automaticSleepEnabled",
  "automaticLightsEnabled",
  "trainingDifficulty",
  "battlePluginLoadout",
  "battleItemLoadout",
];

/** Counters moved by events that the server has yet to settle. Its receipt brings the exact values. */
const EVENT_MERGES: Partial<Record<ProgressionEventType, Readonly<Record<string, Merge>>>> = {
  "sleep.disturbed": { sleepDisturbances: keepLarger },
};

/** The gains of event battles fought on the page, which reach the server only in a save. */
const EVENT_BATTLE_MERGES: Readonly<Record<string, Merge>> = {
  battles: keepLarger,
  wins: keepLarger,
  gilovExperience: keepLarger,
  gilovCompletedEvents: uniteLists,
  gilovUnlockedSpecies: uniteLists,
  gilovSpecialEncounterCleared: keepEither,
};

const keepAllLocal = (fields: readonly string[]) =>
  Object.fromEntries(fields.map((field) => [field, keepLocal]));

/** Fields changed by unsent care actions. Another device may have given the same care, so the better value wins. */
const CARE_MERGES: Partial<Record<CareActionType, Readonly<Record<string, Merge>>>> = {
  "feed-meat": { hunger: keepLarger },
  "feed-protein": { strength: keepLarger },
  clean: { poopCount: keepSmaller, poopPositions: keepSmaller },
  heal: { isSick: keepSmaller, injuryCount: keepSmaller },
  "set-lights": keepAllLocal(careActionFields["set-lights"]),
  "wake-for-action": keepAllLocal(careActionFields["wake-for-action"]),
};

/** The amounts that each care action adds, regardless of care given on other devices. */
const CARE_GAINS: Partial<
  Record<CareActionType, (payload: CareAction["payload"]) => Readonly<Record<string, number>>>
> = {
  "feed-meat": ({ overfeedDelta }) => ({ hunger: 1, weight: 1, overfeedCount: nonNegative(overfeedDelta) }),
  "feed-protein": () => ({ strength: 1, weight: 2 }),
  "play-level": ({ special }) => ({ strength: special === true ? 1 : 0 }),
};
const MAX_VALUES: Readonly<Record<string, number>> = { hunger: FULL_HEARTS, strength: FULL_HEARTS };

/** Transient display state; the local value wins. */
const RECONCILE_PRESENTATION_KEYS = [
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

const RECONCILE_VERSION_KEYS = ["evolutionTimingVersion", "_careActionContractVersion"];

const QUEUE_KEYS: readonly string[] = ["_pendingCareActions", "_pendingProgressionEvents"];

/** Two open pages of one player may care for the pet at the same time. */
const OVERLAP_MS = AWAY_AFTER_MS;

export interface ReconcileResult {
  state: PetSaveRecord;
  /** Whether the merged state must be saved again. */
  shouldRetry: boolean;
}

/** Rebases this page's pending changes onto a newer server state of the same pet. */
export function reconcileStaleState(page: StoredRecord, remote: StoredRecord): ReconcileResult {
  const petId = petIdOf(remote);
  const state: Record<string, unknown> = copyData({ ...remote });
  if (petId === null || petIdOf(page) !== petId) return { state, shouldRetry: false };
  const local = withoutOldEntries(page, remote);

  function carry(key: string, merge: Merge): boolean {
    if (!Object.hasOwn(local, key)) return false;
    state[key] = copyData(merge(local[key], state[key]));
    return differs(state[key], remote[key]);
  }
  const actions = normalizePendingCareActions(local._pendingCareActions);
  Object.assign(state, replayUnsettledCare(remote, actions));
  const rebased = Object.entries(mergesFor(local, actions)).filter(([key, merge]) => carry(key, merge));
  // These are kept too, but are no reason to save again.
  for (const key of [...RECONCILE_PRESENTATION_KEYS, ...RECONCILE_VERSION_KEYS]) carry(key, keepLocal);
  if (wasMadeReady(local, remote)) carry("evolvedTime", () => local.timeToEvolve);
  Object.assign(state, { id: petId, cloudPetId: petId, _serverStateRevision: stateRevisionOf(remote) });
  return { state, shouldRetry: rebased.length > 0 };
}

/**
 * Whether an event has set this page's evolution clock to the end. Otherwise the server's is right, since the pet has yet
 * to live the time after that copy.
 */
function wasMadeReady(local: PetSaveRecord, remote: PetSaveRecord): boolean {
  const { evolvedTime = 0, timeToEvolve = Infinity, lastPlayed = 0 } = local;
  const { evolvedTime: stored = 0, lastPlayed: livedUntil = lastPlayed } = remote;
  const jump = evolvedTime - stored - (lastPlayed - livedUntil) / 1000;
  return evolvedTime >= timeToEvolve && stored < timeToEvolve && jump > OVERLAP_MS / 1000;
}

/**
 * Leaves out the queue entries that do not count any more: care that the server has seen, or that was given long before
 * its copy's last tick, and care mistakes, since the pet will live the time after that tick again.
 */
function withoutOldEntries(page: StoredRecord, remote: StoredRecord): StoredRecord {
  const livedUntil = numberOrZero(remote.lastPlayed) + numberOrZero(page._progressionClockOffsetMs);
  const actions = normalizePendingCareActions(page._pendingCareActions);
  const unsettled = unsettledEntries(actions, settledCareOf(remote) ?? []);
  const isOld = (action: CareAction) =>
    !unsettled.includes(action) || action.occurredAt < livedUntil - OVERLAP_MS;
  const mistakes = normalizePendingProgressionEvents(page._pendingProgressionEvents).filter(
    ({ type }) => type === "care.mistake",
  );
  const old = new Set([...actions.filter(isOld), ...mistakes].map(({ id }) => id));
  const withoutOld = (queue: unknown) =>
    Array.isArray(queue) ? queue.filter((entry) => !old.has(trimmedText(entry?.id))) : queue;
  return Object.fromEntries(
    Object.entries(page).map(([key, value]) => [key, QUEUE_KEYS.includes(key) ? withoutOld(value) : value]),
  );
}

function settledCareOf({ _serverCareAuthority: authority }: StoredRecord): string[] | null {
  const ids = isRecord(authority) ? authority.settledActionIds : null;
  return Array.isArray(ids) ? uniqueStrings(ids) : null;
}

function mergesFor(local: PetSaveRecord, actions: readonly CareAction[]): Record<string, Merge> {
  const penalties = normalizePendingProgressionEvents(local._pendingProgressionEvents)
    .map(({ type }) => EVENT_MERGES[type])
    .filter(Boolean);
  const merges: Record<string, Merge> = Object.assign(
    { ...RECONCILE_COMMAND_KEYS },
    ...actions.map(({ type }) => CARE_MERGES[type]),
    ...penalties,
    fightsEventsOnPage(local) && EVENT_BATTLE_MERGES,
  );
  // Care raises the score and a penalty lowers it; after both, only this page knows the result.
  if (actions.length > 0) merges.careScore = penalties.length > 0 ? keepLocal : keepLarger;
  else if (penalties.length > 0) merges.careScore = keepSmaller;
  return merges;
}

/** Leaves out the settings that are unchanged since `synced`, so that another page's choice survives a merge. */
export function withoutUnchangedSettings(local: StoredRecord, synced: StoredRecord): PetSaveRecord {
  const isUnchanged = (key: string) => SETTING_KEYS.includes(key) && !differs(local[key], synced[key]);
  return Object.fromEntries(Object.entries(local).filter(([key]) => !isUnchanged(key)));
}

/** Unites two records; `merge` decides the keys that both have. */
function uniteByKey(merge: Merge): Merge {
  return (local, remote) => {
    if (!isRecord(local) || !isRecord(remote)) return isRecord(local) ? local : remote;
    const own = Object.entries(local).map(([key, value]) => [
      key,
      Object.hasOwn(remote, key) ? merge(value, remote[key]) : value,
    ]);
    return { ...remote, ...Object.fromEntries(own) };
  };
}

/**
 * Replays unsettled care actions onto the server's values. Returns {} if the server does not list its settled
 * actions.
 */
function replayUnsettledCare(remote: StoredRecord, actions: readonly CareAction[]): Record<string, number> {
  if (!settledCareOf(remote)) return {};
  const values: Record<string, number> = {};
  for (const { type, payload } of actions) {
    for (const [field, gain] of Object.entries(CARE_GAINS[type]?.(payload) ?? {})) {
      const sum = (values[field] ?? numberOrZero(remote[field])) + gain;
      values[field] = Math.min(sum, MAX_VALUES[field] ?? sum);
    }
  }
  return values;
}

/** Merges two queues in sequence order; the local entry wins on a duplicate id. */
function mergeQueues(local: unknown, remote: unknown): unknown[] {
  const entries = [remote, local].flatMap((queue) => (Array.isArray(queue) ? queue : [])).filter(isRecord);
  const byId = new Map(entries.map((entry) => [trimmedText(entry.id), entry]));
  byId.delete("");
  return [...byId.values()].sort((a, b) => numberOrZero(a.sequence) - numberOrZero(b.sequence));
}

/** A missing field and an undefined one compare as equal. */
function differs(a: unknown, b: unknown): boolean {
  return stableStringify({ value: a }) !== stableStringify({ value: b });
}

/** Whether a state may replace the current one: always for a different pet, otherwise unless it is older. */
export function canReplaceState(
  candidate: StoredRecord,
  current: StoredRecord | null | undefined,
  /** Prefer unsent local changes over a server state of the same revision. */
  { preserveLocal = false } = {},
): boolean {
  if (!current) return true;
  const candidateId = petIdOf(candidate);
  const currentId = petIdOf(current);
  if (candidateId !== null && currentId !== null && candidateId !== currentId) return true;
  const ahead = stateRevisionOf(candidate) - stateRevisionOf(current);
  return preserveLocal ? ahead > 0 : ahead >= 0;
}

/** Returns the server's pet id, or null for a guest's pet. */
function petIdOf({ cloudPetId, id }: StoredRecord): number | null {
  const number = finiteOr(cloudPetId ?? id, 0);
  return number > 0 ? number : null;
}

function stateRevisionOf({ _serverStateRevision, stateRevision }: StoredRecord): number {
  return nonNegative(_serverStateRevision ?? stateRevision);
}

/**
 * Takes over the revision of a response that brings only a part of the pet. A greater step includes a change by another
 * page, so the revision stays behind, and the next save is refused and loads the server's copy.
 */
export function inheritNextStateRevision(state: PetSaveRecord, source: StoredRecord): void {
  const next = nonNegative(state._serverStateRevision) + 1;
  if (stateRevisionOf(source) === next) state._serverStateRevision = next;
}

/** Raises the pet's revision to that of a saved copy; it never decreases. */
export function inheritServerStateRevision(state: PetSaveRecord, source: StoredRecord): void {
  state._serverStateRevision = Math.max(nonNegative(state._serverStateRevision), stateRevisionOf(source));
}

/** Like `inheritServerStateRevision`, for the simulation revision. */
export function inheritServerSimulationRevision(state: PetSaveRecord, source: StoredRecord): void {
  const own = nonNegative(state._serverSimulationRevision);
  state._serverSimulationRevision = Math.max(own, nonNegative(source._serverSimulationRevision));
}
