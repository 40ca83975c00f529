import { rebirthSpeciesOf } from "../../src/core/eggs/fusion-eggs";
import { speciesEntryOfPet } from "../../src/core/evolution/clock";
import { rollEggTrait } from "../../src/core/evolution/generations";
import { inheritOnRebirth } from "../../src/core/evolution/successors";
import type { StoredRecord } from "../../src/core/saving/save-record";
import { usesDailyRollFields } from "../../src/data/device-lines";
import type { EconomyRecord } from "../../src/data/economy";
import type { CareReceipt, ProgressionReceipt } from "../../src/data/queues";
import type { PetSaveRecord } from "../../src/data/save-record";
import { trimmedKey } from "../../src/shared/names";
import { clamp, finiteOr, numberOrZero, toInteger } from "../../src/shared/numbers";
import { nonNegative, trimmedText } from "../../src/shared/stored-values";
import type { Economies } from "../economy/economies";
import { conflict, staleStateError } from "../errors";
import { settleSavedStory } from "../stories/hosts";
import type { DeviceControl } from "./devices";
import { type Identities, withoutWait } from "./identities";
import type { PetFactory } from "./pet-factory";
import type { PetUpdates } from "./pet-updates";
import {
  type LoadedPet,
  type PetAuthority,
  type PetResponse,
  type Pets,
  type SaveMark,
  type StoredPet,
  toPetResponse,
} from "./pets";
import { applyProgress, keepClearedEncounters, readProgress } from "./progression";
import {
  careReceiptOf,
  holdsEntries,
  newestEntries,
  progressionReceiptOf,
  settleCareActions,
  settleProgressionEvents,
} from "./receipts";
import type { ReadNames } from "./saved-names";
import { copyOwnedFields, mergeSave, pageBytes } from "./saved-state";

/** How far the page's evolution clock may run ahead of the server's. */
const CLOCK_TOLERANCE_SECONDS = 60;

export interface SaveRequest {
  accountId: number;
  deviceId: string;
  petId: number;
  state: StoredRecord;
  /** Distinguishes the tabs and page loads of one device. */
  pageId?: string;
  /** The state is the egg of a new generation. */
  rebirth?: boolean;
  /** The game is paused, so no time passes for the pet until the next save. */
  paused?: boolean;
  /** Played under an offline lease, where the page judges trainings. Never taken from a request body. */
  leased?: boolean;
}

export interface SaveResponse extends PetResponse {
  economy: EconomyRecord;
  /** Both are absent if the save was superseded. */
  careReceipt?: CareReceipt;
  progressionReceipt?: ProgressionReceipt;
}

export interface SaveDeps {
  pets: Pets;
  petUpdates: PetUpdates;
  petFactory: PetFactory;
  economies: Economies;
  devices: DeviceControl;
  identities: Identities;
  readNames: ReadNames;
  now(): number;
}

export type Save = ReturnType<typeof createSave>;

/**
 * Stores the page's own fields from a save, and moves the server's fields by the game's rules. A forged value is
 * ignored rather than refused, so that an honest page with an outdated value can still save.
 */
export function createSave(deps: SaveDeps) {
  const { pets, petUpdates, petFactory, economies, devices, identities, readNames, now } = deps;

  return function save(request: SaveRequest): SaveResponse {
    const { accountId, deviceId, petId, state: sent, pageId = "", paused = false } = request;
    devices.check(accountId, deviceId);
    const stored = pets.loadAsWritten(accountId, petId);
    const lastSave = markOf(sent, deviceId, pageId);
    if (isSuperseded(stored, lastSave)) {
      return { ...toPetResponse(pets.load(accountId, petId)), economy: economies.read(accountId) };
    }
    assertNotStale(stored, request, lastSave);
    const merged = mergeSave(stored.state, sent, readNames);
    pets.assertFits(stored, pageBytes(merged));

    const name =
      trimmedText(sent.name) || trimmedText(sent.ombrixName) || stored.authority.identity.speciesName;
    const pet = request.rebirth ? reborn(stored, name) : stored;
    const evolves = trimmedKey(name) !== trimmedKey(pet.authority.identity.speciesName);
    if (evolves && trimmedKey(name) !== trimmedKey(trimmedText(pet.state._pendingStoryEvolution))) {
      throw conflict("PET_EVOLUTION_AUTHORIZATION_REQUIRED", "This evolution was not authorized");
    }
    if ((evolves || pet !== stored) && stored.authority.storedAt) {
      throw conflict("PET_SPECIES_TRANSITION_CONFLICT", "This Ombrix is in the storage");
    }

    const { leased: isLeased = false } = request;
    const sleep = economies.readSleep(accountId, sent, { isLeased });
    const maxTrainings = isLeased ? sleep.available : 0;
    const care = settleCareActions(sent, pet.authority);
    const events = settleProgressionEvents(sent, pet.authority, { pageId, maxTrainings });
    const state = pet === stored ? merged : mergeSave(pet.state, sent, readNames);
    const endsWait = settleSavedStory(state, pet.state);
    const savedAt = playedUntil(stored, state);
    state.evolvedTime = pet === stored ? Math.min(state.evolvedTime ?? 0, maxEvolvedTime(pet, savedAt)) : 0;

    const trainings = events.accepted.filter(({ type }) => type === "training.completed").length;
    const { paidBattles } = pet.authority;
    const maxBattles = paidBattles + maxTrainings - trainings;
    const progress = readProgress(state, {
      sent,
      actions: care.accepted,
      events: events.accepted,
      maxBattles,
    });
    if (!progress?.battles.won) keepClearedEncounters(state, pet.state);
    if (progress) {
      const vpet = petUpdates.open({ ...pet, state });
      applyProgress(vpet, progress);
      copyOwnedFields(state, vpet.toState());
    }
    const battles = progress?.battles.fought ?? 0;
    const economy = sleep.settle(isLeased ? trainings + Math.max(0, battles - paidBattles) : 0);

    const authority: PetAuthority = {
      ...pet.authority,
      ...(endsWait && { identity: withoutWait(pet.authority.identity) }),
      careSequence: care.lastSequence,
      settledCare: care.settledIds,
      eventSequence: events.lastSequence,
      settledEvents: events.settledIds,
      lastMistakes: events.lastMistakes,
      paidBattles: Math.max(0, paidBattles - battles),
      paused,
      lastSave,
    };
    const response = evolves
      ? petUpdates.evolve({ ...pet, state, authority }, name)
      : pets.write(pet, state, economy, authority, savedAt);
    return {
      ...response,
      economy,
      careReceipt: careReceiptOf(care),
      progressionReceipt: progressionReceiptOf(events, response.state, now()),
    };
  };

  /** Builds the pet's next egg. A repeated rebirth, whose response was lost, leaves the egg as it is. */
  function reborn(pet: LoadedPet, name: string): LoadedPet {
    const egg = petFactory.build(pet.state, name);
    const species = egg && speciesEntryOfPet(egg);
    if (!egg || species?.stage !== 0)
      throw conflict("PET_SPECIES_TRANSITION_CONFLICT", "There is no such egg");
    if (species.name === pet.authority.identity.speciesName && !pet.state.isDead) return pet;

    const old = petUpdates.open(pet);
    if (!rebirthSpeciesOf(old).includes(species.name))
      throw conflict("PET_SPECIES_TRANSITION_CONFLICT", "This egg is still locked");
    old.evolvedTime += (now() - pet.savedAt) / 1000;
    // No save has reported the death, so its trait has not been rolled here.
    if (!old.isDead) rollEggTrait(old);
    inheritOnRebirth(egg, old);
    const authority = {
      ...pet.authority,
      identity: identities.begin(species),
      nextEvolutionAt: 0,
      paidBattles: 0,
      life: (pet.authority.life ?? 0) + 1,
    };
    return { ...pet, state: egg.toState(), authority };
  }

  /**
   * A story may set the clock to the evolution time; otherwise it cannot outrun real time. The lines with levels have
   * no such story, and there a long last stage makes the next generation stronger.
   */
  function maxEvolvedTime({ state, savedAt, authority }: LoadedPet, until: number): number {
    const { changedAt, storedMs = 0 } = authority.identity;
    return Math.max(
      usesDailyRollFields(state) ? 0 : numberOrZero(state.timeToEvolve),
      numberOrZero(state.evolvedTime) + (until - savedAt) / 1000,
      (until - Date.parse(changedAt) - storedMs) / 1000 + CLOCK_TOLERANCE_SECONDS,
    );
  }

  /** Now, or when the pet was stored. */
  function livesUntil({ storedAt }: PetAuthority): number {
    return Math.min(storedAt ?? now(), now());
  }

  /** A save that was kept while the page was closed must not erase the time away since it was made. */
  function playedUntil({ savedAt, authority }: StoredPet, state: PetSaveRecord): number {
    const playedAt = toInteger(
      finiteOr(state.lastPlayed, now()) + numberOrZero(state._progressionClockOffsetMs),
    );
    return clamp(playedAt, Math.min(savedAt, now()), livesUntil(authority));
  }
}

function markOf(state: StoredRecord, deviceId: string, pageId: string): SaveMark {
  return {
    deviceId,
    pageId,
    basedOn: nonNegative(state._serverStateRevision),
    playedAt: toInteger(state.lastPlayed),
    lastEntries: newestEntries(state),
  };
}

/** A closing page sends several saves, in any order. Its newest one includes the older ones. */
function isSuperseded({ revision, authority: { lastSave } }: StoredPet, mark: SaveMark): boolean {
  const isSamePage = mark.pageId !== "" && lastSave?.pageId === mark.pageId;
  return isSamePage && isOlder(mark, { revision, playedAt: lastSave.playedAt });
}

/** Compares two saves from one source. Its clock may have been set back, but only a save with an old revision is late. */
export function isOlder(
  { basedOn, playedAt }: Pick<SaveMark, "basedOn" | "playedAt">,
  latest: { revision: number; playedAt: number },
): boolean {
  return basedOn < latest.revision && playedAt < latest.playedAt;
}

/**
 * Rejects a save based on any revision but the current one. The exception is a page that only missed the response
 * to its last save: its state already includes everything in that save.
 */
function assertNotStale(
  { revision, authority }: StoredPet,
  { state, rebirth }: SaveRequest,
  mark: SaveMark,
): void {
  if (mark.basedOn === revision) return;
  const { lastSave } = authority;
  const continuesLastSave =
    lastSave?.deviceId === mark.deviceId &&
    lastSave.pageId === mark.pageId &&
    mark.basedOn >= lastSave.basedOn &&
    mark.basedOn < revision &&
    mark.playedAt >= lastSave.playedAt &&
    // A reborn egg no longer has the previous generation's queues.
    (rebirth || holdsEntries(state, lastSave.lastEntries));
  if (!continuesLastSave) throw staleStateError();
}
