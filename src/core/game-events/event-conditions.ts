/*
 * Answers the questions that event conditions ask about the pet, its clock and its past events.
 * The runtime looks a function up by name and passes the condition's arguments and context. Calls
 * that lack a pet or the needed data answer false or 0 instead of throwing, so a condition simply
 * does not hold.
 */
import type { EventConditionCall, EventConditionContext } from "../../data/event-runtime";
import type { CompletionMap } from "../../data/events";
import type { PetFields } from "../../data/pet-fields";
import { finiteOr, numberOrZero, wrapIndex } from "../../shared/numbers";
import { trimmedText } from "../../shared/stored-values";
import { crossedMinute, DAY_MINUTES, DAY_SECONDS, minuteOfDay } from "../../shared/time";
import { isWorldCleared } from "../evolution/unlocks";

/** The functions that event conditions can call, by name. */
export const EVENT_CONDITION_CALLS: Record<string, EventConditionCall> = {
  "storage.count": (query, { pet }) => pet?.countEventStorageSpecies?.(query) ?? 0,
  "device.wendalWorldCleared": ({ world }, { pet }) =>
    pet !== undefined && isWorldCleared(pet, trimmedText(world)),
  "device.gameClockCrossedMinute": minuteCrossed,
  "quest.recordCompleted": ({ id }, { pet }) => Boolean(pet?.questStoryRecords?.[trimmedText(id)]?.completed),
  "event.completed": ({ id }, { pet }) => pet !== undefined && hasCompletedEvent(pet, trimmedText(id)),
  "event.counter": ({ id, name }, { pet }) =>
    pet?.gameEventState?.counters[trimmedText(id) || trimmedText(name)] ?? 0,
};

/** Whether the game clock has passed the given minute since conditions were last evaluated. */
function minuteCrossed(
  args: Record<string, unknown>,
  { pet, payload, previousContext }: EventConditionContext,
): boolean {
  // Only null or undefined falls through to the second name, so minute 0, midnight, is kept.
  const target = args.minute ?? args.minuteOfDay;
  const current = clockMinute(pet);
  if (typeof target !== "number" || !Number.isInteger(target) || current === null) return false;
  // After a full day every minute has passed, though the clock may show it as no change: 10:00 to
  // 10:00.
  if (numberOrZero(payload?.elapsedSeconds) >= DAY_SECONDS) return true;
  // The signal's own previous minute takes precedence over the pet of the previous evaluation.
  const previous = finiteOr(payload?.previousMinute, clockMinute(previousContext?.pet));
  const minute = wrapIndex(target, DAY_MINUTES);
  // Being in the target minute is enough, even when no earlier time is known.
  return minute === current || (previous !== null && crossedMinute(minute, previous, current));
}

function clockMinute(pet: Partial<PetFields> | undefined): number | null {
  return pet?._ageTimer === undefined ? null : minuteOfDay(pet._ageTimer);
}

/**
 * One run in any scope counts, whether it was recorded for the generation, the pet, the day or the
 * account.
 */
function hasCompletedEvent(
  { gameEventState, accountEventProgress }: Partial<PetFields>,
  eventId: string,
): boolean {
  const { generation, pet, daily } = gameEventState?.completions ?? {};
  const hasRun = (completions: CompletionMap | undefined) => (completions?.[eventId]?.runs ?? 0) > 0;
  return [generation, pet, daily, accountEventProgress?.completions].some(hasRun);
}
