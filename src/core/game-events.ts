import type { GameEventInstance } from "../data/events";
import type { Pet } from "../data/pet";
import type { GameSignalName, SignalMeta, SignalPayload } from "../data/signals";

/** Tells everyone who listens what happened to the creature; answers with the events it set off. */
export function emitGameEvent(
  pet: Pet,
  name: GameSignalName,
  payload: SignalPayload = {},
  _meta: SignalMeta = {},
): GameEventInstance[] {
  pet.onTutorialSignal?.(name, payload);
  return pet.gameEventRuntime?.emit(name, { pet, payload }) ?? [];
}
