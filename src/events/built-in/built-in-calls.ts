/*
 * Registers the calls that event commands make by name and implements those that act on the pet.
 * Server calls get an argument check and an empty handler, while the pet calls close over one pet
 * and its injected rules. Their handlers change that pet directly, and several set `_needsSave` to
 * request that the change be stored.
 */
import type { EventCallContext } from "../../data/event-runtime";
import type { Pet } from "../../data/pet";
import type { PetScreen } from "../../data/screens";
import { finiteOr, numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";
import type { EventCallRegistration, GameEventRegistry } from "../engine/contracts";
import {
  authoredCompletion,
  authoredId,
  completeStoryEncounter,
  completeStoryRecord,
  unlockDiscovery,
  unlockStoryBackground,
} from "../scenes/story-progress";
import { eventStoryResolution, STORY_BATTLE_KEY } from "../scenes/story-resolution";

type CallArgs = Record<string, unknown>;
/**
 * Only the handler is required; the other options go to the registry as they are given.
 */
type PetCall = Pick<EventCallRegistration, "handler"> & Partial<EventCallRegistration>;

/** Calls that run on the server; the client only validates their arguments. */
const SERVER_CALLS: Record<string, (args: CallArgs) => boolean> = {
  "economy.spendEnergy": ({ amount }) => isIntegerInRange(amount, 1, 999),
  "economy.grantBits": ({ amount }) => isIntegerInRange(amount, 1, 1_000_000),
  "inventory.grantItem": ({ sku, quantity = 1 }) =>
    trimmedText(sku) !== "" && isIntegerInRange(quantity, 1, 999),
  "storage.consumeSpecies": ({ species }) => trimmedText(species) !== "",
};

/** Pet rules that event calls need, injected because they live in `core/`. */
export interface EventPetRules {
  /** Picks the next encounter on the daily-roll line. */
  pickRandomEncounterEvent(pet: Pet): boolean;
  /** Creates the crossover device line's encounter for the given minute. */
  checkTimedEncounter(pet: Pet, time: { timeGroup: number; minuteOfDay: number }): boolean;
  /** Returns the fusion-device event that is due, if any. */
  promptFusionEvent(pet: Pet): { id: string } | null;
  acceptFusionEvent(pet: Pet, eventId: string): boolean;
}

/** Replays skip all of these calls. */
export function registerBuiltInEventCalls(registry: GameEventRegistry, pet: Pet, rules: EventPetRules): void {
  for (const [name, validateArgs] of Object.entries(SERVER_CALLS)) {
    registry.registerCall(name, () => undefined, { authority: "server", validateArgs });
  }
  for (const [name, { handler, ...options }] of Object.entries(petCalls(pet, rules))) {
    registry.registerCall(name, handler, options);
  }
}

function petCalls(pet: Pet, rules: EventPetRules): Record<string, PetCall> {
  // Returns its argument so that a handler can request a save and report its result in one
  // expression. It never clears the flag, so an earlier request for a save survives a call that
  // changes nothing.
  const saveWhen = (changed: boolean) => {
    if (changed) pet._needsSave = true;
    return changed;
  };
  return {
    "quest.completeEncounter": {
      handler(_args, { event }) {
        const { locals } = event;
        const resolution = eventStoryResolution(pet, event);
        // The server has resolved the encounter already if it fought the event's battle.
        if (resolution.encounterId && !locals[STORY_BATTLE_KEY])
          pet._pendingQuestStoryResolution = resolution;
        // Without an encounter in the locals this passes an empty object, so
        // `completeStoryEncounter` must cope with a missing id and type.
        completeStoryEncounter(pet, isRecord(locals.encounter) ? locals.encounter : {});
      },
    },

    "pet.queueEvolution": {
      handler(args, { event }) {
        // `name` comes before `value`, and the local is read only if both are empty. `||` lets an
        // empty string fall through as well. With `{ fromLocal: "target" }` and a local `target`
        // of "Pipra", the result is "Pipra".
        const target = args.name || args.value || event.locals[trimmedText(args.fromLocal)];
        // This only notes the target on the pet and does not evolve it. Without a target, one that
        // was queued earlier stays in place.
        if (target) pet._pendingStoryEvolution = String(target);
        return saveWhen(Boolean(target));
      },
    },
    "pet.setEvolutionReady": {
      handler() {
        // The time is raised but never lowered: 3 of 9 becomes 9, while 12 of 9 stays 12.
        pet.evolvedTime = Math.max(pet.evolvedTime, pet.timeToEvolve);
        return saveWhen(true);
      },
    },

    "event.unlockDiscovery": {
      handler: (args) => saveWhen(unlockDiscovery(pet, args)),
    },
    "event.unlockBackground": {
      validateArgs: (args) => authoredId(args) !== "",
      handler: (args) => unlockStoryBackground(pet, args),
    },
    "event.completeRecord": {
      handler: (args, context) => saveWhen(completeRecord(pet, args, context)),
    },

    "device.openPendingPrompt": {
      effectful: false,
      handler: ({ device }) => openPendingPrompt(pet, rules, device),
    },
    "device.selectGilovEvent": { handler: () => rules.pickRandomEncounterEvent(pet) },
    "device.setWendalPendingEvent": {
      validateArgs: ({ eventId }) => trimmedText(eventId) !== "",
      handler: ({ eventId }) => rules.acceptFusionEvent(pet, trimmedText(eventId)),
    },
    "device.createZurgoEncounter": {
      validateArgs: ({ timeGroup, minuteOfDay }) =>
        isIntegerInRange(timeGroup) && isIntegerInRange(minuteOfDay),
      // Validation lets numeric strings through, so they are converted here and the rule receives
      // 2 for "2".
      handler: ({ timeGroup, minuteOfDay }) =>
        rules.checkTimedEncounter(pet, { timeGroup: Number(timeGroup), minuteOfDay: Number(minuteOfDay) }),
    },
  };
}

/** Also records the story and its latest completion time on the account. */
function completeRecord(
  pet: Pet,
  args: CallArgs,
  { accountEventProgress, nowMs = 0 }: EventCallContext,
): boolean {
  const completion = authoredCompletion(args);
  const { id, replayable } = completion;
  const records = accountEventProgress?.records;
  if (id && records) {
    // The time never moves back: a story completed at 5000 and again at 4000 keeps 5000.
    const completedAt = Math.max(numberOrZero(records[id]?.completedAt), nowMs);
    records[id] = { ...records[id], unlocked: true, completed: true, replayable, completedAt };
  }
  // The result concerns the pet's record alone, so repeating a story can update the account's time
  // without requesting a save of the pet.
  return completeStoryRecord(pet, completion);
}

/**
 * Returns false and leaves the screen, the save flag and the sound alone when no prompt is due.
 */
function openPendingPrompt(pet: Pet, rules: EventPetRules, device: unknown): boolean {
  const screen = pendingPromptScreen(pet, rules, device);
  if (!screen) return false;
  pet.screen = screen;
  pet._needsSave = true;
  pet.queueSound("Event");
  return true;
}

/**
 * Two devices need an encounter that is already pending on the pet. For "wendal" the rules are
 * asked for a due event, whose id is stored on the pet before the screen is returned. An unknown
 * device gives null.
 */
function pendingPromptScreen(pet: Pet, rules: EventPetRules, device: unknown): PetScreen | null {
  if (device === "gilov") return pet.gilovPendingEventId ? "GILOV_EVENT" : null;
  if (device === "zurgo") return pet.zurgoPendingEncounter ? "ZURGO_EVENT" : null;
  const prompt = device === "wendal" ? rules.promptFusionEvent(pet) : null;
  if (!prompt) return null;
  pet.wendalPendingEventId = prompt.id;
  return "WENDAL_EVENT";
}

/** Also accepts numeric strings, which authored events use. */
function isIntegerInRange(
  value: unknown,
  min = Number.NEGATIVE_INFINITY,
  max = Number.POSITIVE_INFINITY,
): boolean {
  // A value that cannot be read as a finite number becomes NaN, which fails the integer test
  // whatever the bounds are.
  const number = finiteOr(value, Number.NaN);
  return Number.isInteger(number) && number >= min && number <= max;
}
