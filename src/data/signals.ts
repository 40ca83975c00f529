import type { CareActionPreview } from "./queues";

/** Signals that rules emit through `emitGameEvent`; the scheduler adds "simulation.minute". */
export type GameSignal =
  | "pet.loaded"
  | "pet.died"
  | "pet.evolution.ready"
  | "pet.evolution.started"
  | "pet.evolved"
  | "egg.hatched"
  | "pet.rebirth"
  | "care.fed"
  | "care.healed"
  | "care.cleaned"
  | "care.poop"
  | "care.injured"
  | "care.call.started"
  | "care.call.ended"
  | "care.mistake"
  | "sleep.started"
  | "sleep.ended"
  | "sleep.refused"
  | "lights.changed"
  | "battle.started"
  | "battle.completed"
  | "training.started"
  | "training.completed"
  | "play.started"
  | "play.level"
  | "play.completed"
  | "scout.started"
  | `${string}.completed`
  | "quest.encounter.completed"
  | "device.event.ready"
  | "device.menu.opened"
  | "simulation.minute";

export type SignalPayload = Record<string, unknown>;

export interface SignalMeta {
  /** The previewed care action whose id and sequence the recorder must use. */
  careAction?: CareActionPreview | null;
  /** If false, the signal is not added to the server queues. */
  recordAuthority?: boolean;
  offline?: boolean;
  nowMs?: number;
}
