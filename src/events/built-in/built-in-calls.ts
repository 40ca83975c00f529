import type { EventCallContext } from "../../data/event-runtime";
import type { Pet } from "../../data/pet";
import type { PetScreen } from "../../data/screens";
import { finiteOr, numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";
import type { EventCall, GameEventRegistry } from "../engine/contracts";
import {
  authoredCompletion,
  authoredId,
  completeQuestMeeting,
  completeStoryRecord,
  unlockDiscovery,
  unlockStoryBackground,
} from "../scenes/story-progress";

type CallArgs = Record<string, unknown>;
type CreatureCall = Pick<EventCall, "handler"> & Partial<EventCall>;

/** The server does these; the creature only says what it asks for. */
const SERVER_CALLS: Record<string, (args: CallArgs) => boolean> = {
  "economy.spendEnergy": ({ amount }) => isWhole(amount, 1, 999),
  "economy.grantBits": ({ amount }) => isWhole(amount, 1, 1_000_000),
  "inventory.grantItem": ({ sku, quantity = 1 }) => trimmedText(sku) !== "" && isWhole(quantity, 1, 999),
  "storage.consumeSpecies": ({ species }) => trimmedText(species) !== "",
};

/** Rules of the creature that events can have applied; the creature hands them in with itself. */
export interface EventCreatureRules {
  /** Lets the daily-roll line pick its next encounter. */
  pickRandomEncounterEvent(pet: Pet): boolean;
  /** Lets the crossover device line meet the opponent of that minute. */
  checkTimedEncounter(pet: Pet, time: { timeGroup: number; minuteOfDay: number }): boolean;
  /** The fusion-device event that is due; a creature without that line's rules has none. */
  promptFusionEvent?(pet: Pet): { id?: string } | null;
  acceptFusionEvent?(pet: Pet, eventId: string): boolean;
}

/** Registers what events can have done; a replay does none of it. */
export function registerBuiltInEventCalls(
  registry: GameEventRegistry,
  pet: Pet,
  rules: EventCreatureRules,
): void {
  for (const [name, validateArgs] of Object.entries(SERVER_CALLS)) {
    registry.registerCall(name, () => undefined, { authority: "server", validateArgs });
  }
  for (const [name, { handler, ...options }] of Object.entries(creatureCalls(pet, rules))) {
    registry.registerCall(name, handler, options);
  }
}

function creatureCalls(pet: Pet, rules: EventCreatureRules): Record<string, CreatureCall> {
  const saveWhen = (changed: boolean) => {
    if (changed) pet._needsSave = true;
    return changed;
  };
  return {
    "quest.completeEncounter": {
      handler(_args, { event: { locals } }) {
        completeQuestMeeting(pet, isRecord(locals.encounter) ? locals.encounter : {});
      },
    },

    "pet.queueEvolution": {
      handler(args, { event }) {
        const target = args.name || args.value || event.locals[trimmedText(args.fromLocal)];
        if (target) pet._pendingStoryEvolution = String(target);
        return saveWhen(Boolean(target));
      },
    },
    "pet.setEvolutionReady": {
      handler() {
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
      handler: ({ eventId }) => rules.acceptFusionEvent?.(pet, trimmedText(eventId)) ?? false,
    },
    "device.createZurgoEncounter": {
      validateArgs: ({ timeGroup, minuteOfDay }) => isWhole(timeGroup) && isWhole(minuteOfDay),
      handler: ({ timeGroup, minuteOfDay }) =>
        rules.checkTimedEncounter(pet, { timeGroup: Number(timeGroup), minuteOfDay: Number(minuteOfDay) }),
    },
  };
}

/** The account remembers the story too, and when it was last lived through. */
function completeRecord(
  pet: Pet,
  args: CallArgs,
  { accountEventProgress, nowMs = 0 }: EventCallContext,
): boolean {
  const completion = authoredCompletion(args);
  const { id, replayable } = completion;
  const records = accountEventProgress?.records;
  if (id && records) {
    const completedAt = Math.max(numberOrZero(records[id]?.completedAt), nowMs);
    records[id] = { ...records[id], unlocked: true, completed: true, replayable, completedAt };
  }
  return completeStoryRecord(pet, completion);
}

function openPendingPrompt(pet: Pet, rules: EventCreatureRules, device: unknown): boolean {
  const screen = pendingPromptScreen(pet, rules, device);
  if (!screen) return false;
  pet.screen = screen;
  pet._needsSave = true;
  pet.queueSound("Event");
  return true;
}

function pendingPromptScreen(pet: Pet, rules: EventCreatureRules, device: unknown): PetScreen | null {
  if (device === "gilov") return pet.gilovPendingEventId ? "GILOV_EVENT" : null;
  if (device === "zurgo") return pet.zurgoPendingEncounter ? "ZURGO_EVENT" : null;
  const prompt = device === "wendal" ? rules.promptFusionEvent?.(pet) : null;
  if (!prompt) return null;
  pet.wendalPendingEventId = prompt.id ?? null;
  return "WENDAL_EVENT";
}

/** Also accepts a number written as text, as authored events have it. */
function isWhole(value: unknown, min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY): boolean {
  const number = finiteOr(value, Number.NaN);
  return Number.isInteger(number) && number >= min && number <= max;
}
