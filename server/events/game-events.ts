/*
 * Decides whether an account may start an event, makes the event's calls and ends its run. A
 * client first authorizes, then sends calls by command id, then completes; each request loads the
 * pet and the event's definition anew, so nothing is kept in memory between them. What limits
 * repeats is the list of runs in the database, which also stores each call's result. The client
 * names a command, but what it does and with which arguments comes from the definition.
 */
import { randomUUID } from "node:crypto";
import { EVENT_CONDITION_CALLS } from "../../src/core/game-events/event-conditions";
import { EVENT_PET_RULES } from "../../src/core/game-events/event-engine";
import { matchStoredPets } from "../../src/core/saving/stored-pets";
import type { EventMode } from "../../src/data/events";
import { evaluateCondition } from "../../src/events/engine/conditions";
import { createEventInstance } from "../../src/events/engine/instances";
import { canOccurAgain } from "../../src/events/engine/memory";
import { serverCallsOf } from "../../src/events/engine/references";
import { normalizeAccountEventProgress } from "../../src/events/engine/state";
import { buildEventRegistry } from "../../src/events/pet-registry";
import { CodedError } from "../../src/shared/errors";
import type { Database } from "../data/database";
import { conflict } from "../errors";
import type { DeviceControl } from "../pets/devices";
import type { PetFactory } from "../pets/pet-factory";
import { createEventEffects, type EventEffectDeps, storedPetsOf } from "./event-effects";
import { createEventRuns, memoryOfRuns } from "./event-runs";

export interface GameEventDeps extends EventEffectDeps {
  database: Database;
  petFactory: PetFactory;
  devices: DeviceControl;
  now(): number;
}

interface EventRequest {
  accountId: number;
  deviceId: string;
  eventId: string;
  subjectPetId: number;
}

/**
 * `signal` and `locals` take part in the event's conditions, and a `mode` of "replay" skips both
 * the conditions and the run.
 */
interface EventStart extends EventRequest {
  signal: string;
  mode: EventMode;
  returnScreen: string;
  locals: Record<string, unknown>;
}

interface RunRequest extends EventRequest {
  instanceId: string;
}

/**
 * For an event, run or call that cannot be found; a refusal by the game rules is a `conflict` with
 * status 409 instead.
 */
const notFound = (code: string, message: string) => new CodedError(message, { status: 404, code });

export type GameEvents = ReturnType<typeof createGameEvents>;

/** Authorizes the events that change an account, and makes their calls from the server's own definitions. */
export function createGameEvents(deps: GameEventDeps) {
  const { database, pets, economies, petFactory, devices, now } = deps;
  const runs = createEventRuns(database, now);
  const effects = createEventEffects(deps);

  function load({ accountId, deviceId, eventId, subjectPetId: petId }: EventRequest) {
    const { state, authority } = pets.load(accountId, petId);
    devices.check(accountId, deviceId);
    const pet = petFactory.build(state, authority.identity.speciesName);
    // The registry is built before the saved state is applied, so that no save can supply a definition.
    const registry = pet && buildEventRegistry(pet, EVENT_PET_RULES);
    const event = registry?.getEvent(eventId);
    if (!pet || !registry || !event) throw notFound("UNKNOWN_EVENT", "There is no such event");
    pet.fromState(state);
    // A pet without a recorded life is in life 0. The event is the registry's definition, whose
    // limit decides which runs are listed for this owner.
    const owner = { accountId, petId, life: authority.life ?? 0, event };
    // Searching the owner's runs alone means that an instance id from another account or event
    // finds nothing.
    const findRun = (id: string) => runs.list(owner).find(({ instanceId }) => instanceId === id);

    /** The pet's copy of the account's progress, with this event's completions as the server has counted them. */
    function eventProgress() {
      // Runs are listed again at each call, so progress asked for after a run has ended includes
      // it.
      const progress = normalizeAccountEventProgress(pet?.accountEventProgress);
      Object.assign(
        progress.completions,
        memoryOfRuns(owner.event, runs.list(owner)).accountProgress.completions,
      );
      return progress;
    }
    return { pet, registry, event, owner, findRun, eventProgress };
  }

  function checkAvailable(
    { pet, event, owner, eventProgress }: ReturnType<typeof load>,
    { signal, locals }: EventStart,
  ): void {
    const nowMs = now();
    // Compares the ended runs with the event's repeat rule. This comes before the conditions, so
    // an event that is both used up and unavailable is reported as completed.
    if (!canOccurAgain(memoryOfRuns(event, runs.list(owner)), event, { nowMs })) {
      throw conflict("EVENT_ALREADY_COMPLETED", "This event cannot be repeated now");
    }
    // Lets conditions count stored pets as the server knows them, which must be in place before
    // they are evaluated.
    pet.countEventStorageSpecies = (query) =>
      matchStoredPets(storedPetsOf(pets, owner.accountId), query).length;
    const isMet = evaluateCondition(event.activation?.when, {
      pet,
      signal,
      locals,
      nowMs,
      eventState: pet.gameEventState ?? undefined,
      accountEventProgress: eventProgress(),
      account: economies.read(owner.accountId),
      conditionCalls: EVENT_CONDITION_CALLS,
    });
    if (!isMet) throw conflict("EVENT_CONDITIONS_NOT_MET", "This event is not available now");
  }

  return {
    /** An unfinished run is returned again, so that its calls are still made only once. */
    authorize(start: EventStart): object {
      const loaded = load(start);
      const { event, owner } = loaded;
      const { subjectPetId, mode, returnScreen, locals } = start;
      // A replay makes no calls, so it needs no run.
      const isReplay = mode === "replay";
      // An open run is returned without checking the conditions again. Once "trade" in the tests
      // has consumed the sole Tuffip, its condition no longer holds, yet the remaining calls must
      // still be possible.
      const open = isReplay ? undefined : runs.list(owner).find(({ endedAt }) => endedAt === null);
      const instanceId = open?.instanceId ?? `${event.id}:${randomUUID()}`;
      if (!open && !isReplay) {
        checkAvailable(loaded, start);
        runs.add(owner, instanceId);
      }
      const instance = createEventInstance(event, {
        instanceId,
        nowMs: now(),
        subjectPetId,
        mode,
        returnScreen,
        locals,
      });
      // A replay also gets an instance id, but no run is stored under it, so a call with that id
      // is refused.
      return { instance, eventProgress: loaded.eventProgress() };
    },

    call(request: RunRequest & { commandId: string }): object {
      const { accountId, instanceId, commandId } = request;
      const { registry, event, findRun } = load(request);
      const run = findRun(instanceId);
      // A repeated call gets its stored result, even after the run has ended. A client that lost
      // the response can therefore ask again without being paid or charged twice.
      let result = run?.results.get(commandId);
      if (!result) {
        if (!run || run.endedAt !== null)
          throw notFound("UNKNOWN_EVENT_INSTANCE", "This event is not running");
        // An unknown command id leaves the name empty, which has no effect and ends in the 404
        // below.
        const { name = "", args = {} } =
          serverCallsOf(registry, event.commands).find(({ id }) => id === commandId) ?? {};
        const effect = effects.get(name);
        // A call whose registration has no `validateArgs` is refused too, since the effects rely
        // on checked arguments.
        if (!effect || !registry.getCall(name)?.validateArgs?.(args)) {
          throw notFound("UNKNOWN_EVENT_CALL", "This event has no such action");
        }
        // The result is stored after the effect. If the effect throws, for instance for lack of
        // energy, nothing is recorded and the same command can be tried again.
        result = effect(accountId, args);
        runs.addResult(run, commandId, result);
      }
      // Read after the effect, so the client gets the current economy for a repeated call as well.
      return { result, economy: economies.read(accountId) };
    },

    complete(request: RunRequest & { status: "completed" | "cancelled" }): object {
      const { owner, findRun, eventProgress } = load(request);
      const run = findRun(request.instanceId);
      // Completing a run twice changes nothing the second time, so its end time stays and the
      // cooldown does not start over. An unknown id, such as that of a replay, just returns the
      // progress.
      if (run?.endedAt === null) runs.end(owner, run, request.status);
      return { eventProgress: eventProgress() };
    },
  };
}
