import type { GameEventInstance } from "../../data/events";
import type { Pet } from "../../data/pet";
import type { GameSignal, SignalMeta, SignalPayload } from "../../data/signals";
import { recordCareAction } from "../queues/care-queue";
import { recordProgressionEvent } from "../queues/progression-queue";

/** Player actions that count towards action-based event cooldowns. */
const COUNTED_ACTION_SIGNALS: ReadonlySet<GameSignal> = new Set([
  "care.fed",
  "care.healed",
  "care.cleaned",
  "training.completed",
  "battle.completed",
  "quest.encounter.completed",
  "play.completed",
  "scout.completed",
]);

/** Sends a signal to the sync queues, the tutorial and the event runtime. Returns the events it queued. */
export function emitGameEvent(
  pet: Pet,
  name: GameSignal,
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
  if (COUNTED_ACTION_SIGNALS.has(name)) runtime.recordAction(name);
  const { offline, nowMs } = meta;
  const queued = runtime.emit(name, { pet, payload, offline, nowMs });
  if (name === "battle.completed") runtime.resolveWait("battle", payload);
  if (queued.length > 0) pet._needsSave = true;
  return queued;
}
