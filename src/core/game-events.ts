import type { GameEventInstance } from "../data/events";
import type { Pet } from "../data/pet";
import type { GameSignalName, SignalMeta, SignalPayload } from "../data/signals";
import { recordCareAction } from "./care-queue";
import { recordProgressionEvent } from "./progression-queue";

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
  return pet.gameEventRuntime?.emit(name, { pet, payload }) ?? [];
}
