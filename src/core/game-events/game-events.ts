import type { GameEventInstance } from "../../data/events";
import type { Pet } from "../../data/pet";
import type { GameSignalName, SignalMeta, SignalPayload } from "../../data/signals";
import { recordCareAction } from "../queues/care-queue";
import { recordProgressionEvent } from "../queues/progression-queue";

/** What the player does, for events that rest for a number of actions. */
const COUNTED_SIGNALS: ReadonlySet<GameSignalName> = new Set([
  "care.fed",
  "care.healed",
  "care.cleaned",
  "training.completed",
  "battle.completed",
  "quest.encounter.completed",
  "play.completed",
  "scout.completed",
]);

/** Tells everyone who listens what happened to the creature; answers with the events it set off. */
export function emitGameEvent(
  pet: Pet,
  name: GameSignalName,
  payload: SignalPayload = {},
  meta: SignalMeta = {},
): GameEventInstance[] {
  if (meta.recordAuthority !== false) {
    recordCareAction(pet, name, payload, meta);
    recordProgressionEvent(pet, name, payload);
  }
  pet.onTutorialSignal?.(name, payload);

  const { gameEventRuntime: runtime } = pet;
  if (!runtime) return [];
  if (COUNTED_SIGNALS.has(name)) runtime.recordAction(name);
  const { offline, nowMs } = meta;
  const queued = runtime.emit(name, { pet, payload, offline, nowMs });
  if (name === "battle.completed") runtime.resolveWait("battle", payload);
  if (queued.length > 0) pet._needsSave = true;
  return queued;
}
