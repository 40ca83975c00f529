/*
 * Answers named questions about a pet, its account and the running event, so that conditions can
 * refer to values by text. The tables of readers are entered into one module-wide map while the
 * module loads, and registerEventFact adds further readers to the same map. readEventFact finds a
 * reader by name and hands it the context, so a value is computed at each read and not cached
 * here. The helpers at the end are hoisted function declarations, which lets the tables above them
 * use them.
 */
import { deviceOf } from "../../data/device-lines";
import type { EventConditionContext, EventFactReader } from "../../data/event-runtime";
import type { PetFields } from "../../data/pet-fields";
import { trimmedKey } from "../../shared/names";
import { numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";
import { DAY_SECONDS, localTime } from "../../shared/time";

/**
 * Passed on unconverted, so these facts are undefined when the pet or the field is missing.
 */
const PLAIN_FIELDS = ["attribute", "type", "screen"] as const;

const NUMBER_FIELDS = [
  "stage",
  "age",
  "hunger",
  "strength",
  "weight",
  "careScore",
  "careMistakes",
  "trainingCount",
  "battles",
  "wins",
  "stageBattles",
  "stageWins",
  "winRatio",
  "poopCount",
  "injuryCount",
  "sleepDisturbances",
  "energy",
  "maxEnergy",
  "accountBits",
  "effort",
  "conditionHearts",
] as const;

const FLAG_FIELDS = ["isDead", "isSleeping", "isSick", "lightsOn", "isCalling"] as const;

/**
 * Each key becomes a fact of its own: "species" is read as "runtime.payload.species".
 */
const PAYLOAD_KEYS = [
  "foodType",
  "success",
  "result",
  "opponent",
  "battleType",
  "encounterId",
  "encounterType",
  "previousSpecies",
  "species",
  "pathProgressed",
  "lightsOn",
  "device",
  "eventId",
  "world",
  "wubo",
  "eggRoute",
];

/**
 * The pet is partial because an empty object stands in when the context has none, so a reader must
 * cope with any field being absent.
 */
type PetReader = (pet: Partial<PetFields>) => unknown;

/**
 * Where a reader uses ||, an empty string also moves on to the next source; where it uses ??, only
 * null and undefined do. A pet with id "local" and cloudPetId 7 therefore has the "pet.id" 7.
 */
const PET_FACTS: Record<string, PetReader> = {
  "pet.id": (pet) => pet.cloudPetId ?? pet.id ?? null,
  "pet.rosterId": (pet) => pet.rosterId || pet.rosterSettings?.id || "",
  "pet.deviceType": (pet) => trimmedKey(deviceOf(pet)),
  "pet.eggRosterId": (pet) => pet.eggRosterId || pet.rosterId || "",
  "pet.eggRouteId": (pet) => pet.eggRouteId || pet.wendalEggRoute || "",
  "pet.unlockedSlots": (pet) => pet.unlockedSlots ?? [],
  "pet.storyUnlocks": (pet) => pet.questStoryUnlocks ?? {},
  "pet.species": (pet) => pet.name ?? "",
  "pet.lineageHost": (pet) => pet.alienLineage?.host ?? null,
  "pet.lineageOrigin": (pet) => pet.alienLineage?.origin ?? null,
  "pet.lineageRoyal": (pet) => Boolean(pet.alienLineage?.royal),
  "pet.speciesAgeSeconds": (pet) => nonNegative(pet.evolvedTime),
  "pet.gameClockSeconds": gameClockSeconds,
  "pet.gameClockHour": (pet) => Math.floor(gameClockSeconds(pet) / 3600),
  "pet.gameClockMinute": (pet) => Math.floor(gameClockSeconds(pet) / 60),

  "gilov.version": (pet) => pet.gilovVersion ?? null,
  "gilov.dailyWubo": (pet) => numberOrZero(pet.gilovDailyWubo),
  "gilov.activityCount": (pet) => numberOrZero(pet.gilovActivityCount),
  "gilov.completedEvents": (pet) => pet.gilovCompletedEvents ?? [],
  "gilov.unlockedSpecies": (pet) => pet.gilovUnlockedSpecies ?? [],
  "gilov.pendingEventId": (pet) => pet.gilovPendingEventId ?? null,

  "wendal.eggRoute": (pet) => pet.wendalEggRoute ?? null,
  "wendal.friends": (pet) => pet.wendalFriends ?? [],
  "wendal.unlockedEggs": (pet) => pet.wendalUnlockedEggs ?? [],
  "wendal.albumUnlocks": (pet) => pet.wendalAlbumUnlocks ?? [],
  "wendal.completedEvents": (pet) => pet.wendalCompletedEvents ?? [],
  "wendal.clearedWorlds": (pet) => pet.wendalClearedWorlds ?? [],
  "wendal.cooldownActions": (pet) => numberOrZero(pet.wendalEventCooldownActions),
  "wendal.pendingEventId": (pet) => pet.wendalPendingEventId ?? null,

  "zurgo.kelsitePoints": (pet) => numberOrZero(pet.zurgoKelsitePoints),
  "zurgo.encounterIndex": (pet) => numberOrZero(pet.zurgoEncounterIndex),
  "zurgo.lastEncounterKey": (pet) => pet.zurgoLastEncounterKey ?? null,
  "zurgo.pendingOpponent": (pet) => pet.zurgoPendingEncounter?.opponent ?? null,
  "zurgo.timeGroup": (pet) => nonNegative(ownSpecies(pet)?.encounterTimeGroup),
  "zurgo.opponentGroup": (pet) => nonNegative(ownSpecies(pet)?.encounterOpponentGroup),

  "quest.adventureId": (pet) => pet.questAdventureId ?? "",
  "quest.area": (pet) => Math.max(1, numberOrZero(pet.battleArea)),
  "quest.encounterIndex": (pet) => nonNegative(pet.questEnemyIndex),
  "quest.storyUnlocks": (pet) => pet.questStoryUnlocks ?? {},
  "quest.storyRecords": (pet) => pet.questStoryRecords ?? {},
};

/**
 * These readers need more than the pet. Where account and pet both hold a value, the account wins:
 * bits of 9 beat accountBits of 5, and the pet's number is used only if the account has none.
 */
const CONTEXT_FACTS: Record<string, EventFactReader> = {
  "pet.generationAgeSeconds": ({ eventState, pet }) =>
    numberOrZero(eventState?.generationAgeSeconds ?? pet?.evolvedTime),
  "pet.lifetimeSeconds": ({ eventState }) => numberOrZero(eventState?.lifetimeSeconds),
  "pet.sleepDurationSeconds": ({ eventState }) => numberOrZero(eventState?.sleepDurationSeconds),

  "account.energy": ({ account, pet }) => numberOrZero(account?.energy ?? pet?.energy),
  "account.bits": ({ account, pet }) => numberOrZero(account?.bits ?? pet?.accountBits),
  "account.realTimestamp": now,
  "account.realDate": (context) => localTime(now(context), context.timezone).dayKey,
  "account.realLocalHour": (context) => localTime(now(context), context.timezone).hour,
  "account.realLocalMinute": (context) => localTime(now(context), context.timezone).minute,
  "account.records": ({ accountEventProgress, account }) =>
    accountEventProgress?.records ?? account?.records ?? {},

  "runtime.signal": ({ signal }) => signal ?? "",
  "runtime.offline": ({ offline }) => Boolean(offline),
  "runtime.evolutionTarget": ({ payload, event }) =>
    payload?.evolutionTarget ?? event?.locals.evolutionTarget ?? null,
  "runtime.replay": ({ event }) => event?.mode === "replay",
  "runtime.battleWon": ({ event, locals = event?.locals }) => {
    // Locals given in the context take precedence; the event's own locals are the default when the
    // context has none.
    const battle = locals?.battleResult;
    return isRecord(battle) && Boolean(battle.won);
  },
};

/**
 * Must be initialized before the loops below, which already call registerEventFact while the
 * module loads.
 */
const facts = new Map<string, EventFactReader>();

for (const field of PLAIN_FIELDS) registerEventFact(`pet.${field}`, ({ pet }) => pet?.[field]);
for (const field of NUMBER_FIELDS) registerEventFact(`pet.${field}`, ({ pet }) => numberOrZero(pet?.[field]));
for (const field of FLAG_FIELDS) registerEventFact(`pet.${field}`, ({ pet }) => Boolean(pet?.[field]));
// The empty default pet lets the readers run without a pet and return their fallbacks.
for (const [name, read] of Object.entries(PET_FACTS)) registerEventFact(name, ({ pet = {} }) => read(pet));
// All the tables share one set of names, so a name listed twice throws here and the module fails
// to load.
for (const [name, read] of Object.entries(CONTEXT_FACTS)) registerEventFact(name, read);
for (const key of PAYLOAD_KEYS)
  registerEventFact(`runtime.payload.${key}`, (context) => payloadValue(context, key));

/** Registers a fact globally, for the conditions of all pets. */
export function registerEventFact(name: string, read: EventFactReader): void {
  // Only registration trims. isEventFact and readEventFact compare the name exactly as given.
  const key = name.trim();
  if (!key) throw new TypeError("Event fact name is required");
  // Refusing a second reader keeps a later registration from silently changing what existing
  // conditions mean.
  if (facts.has(key)) throw new Error(`Duplicate event fact: ${key}`);
  facts.set(key, read);
}

/**
 * Knows registered facts only; a name that exists just in a context's factReaders gives false.
 */
export function isEventFact(name: string): boolean {
  return facts.has(name);
}

export function readEventFact(name: string, context: EventConditionContext): unknown {
  const { factReaders = {} } = context;
  // A registered fact wins over a context reader of the same name. The hasOwn check keeps
  // inherited names such as "constructor" from being taken for readers.
  const read = facts.get(name) ?? (Object.hasOwn(factReaders, name) ? factReaders[name] : undefined);
  // Throwing makes a misspelled fact visible; inside a running event, the error ends up as the
  // event's failure message.
  if (!read) throw new Error(`Unknown event fact: ${name}`);
  return read(context);
}

/** Falls back to the stored trigger payload, so that the value stays readable while the event runs. */
function payloadValue({ payload, event }: EventConditionContext, key: string): unknown {
  const trigger = event?.locals.triggerPayload;
  // Because of ??, a payload value of false, 0 or "" still counts as present and hides the stored
  // one.
  return payload?.[key] ?? (isRecord(trigger) ? trigger[key] : undefined);
}

function gameClockSeconds(pet: Partial<PetFields>): number {
  // The remainder drops whole days, so the clock restarts daily: a timer of 86,460 seconds gives
  // 60, which is minute 1 of hour 0.
  return nonNegative(pet._ageTimer) % DAY_SECONDS;
}

function ownSpecies(pet: Partial<PetFields>) {
  // The first entry bearing the pet's name counts. Without a match the result is undefined, which
  // the two group facts turn into 0.
  return pet.ombrixData?.find((species) => species.name === pet.name);
}

function now({ nowMs }: EventConditionContext): number {
  // A time given in the context fixes the clock, so that the date, hour and minute facts can agree
  // on one moment.
  return nowMs ?? Date.now();
}
