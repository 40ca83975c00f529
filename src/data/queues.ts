/** One entry of a queue that the server settles. */
export interface QueueEntry<Type extends string = string> {
  id: string;
  /** At least 1, rising. */
  sequence: number;
  type: Type;
  /** Milliseconds since the epoch. */
  occurredAt: number;
  payload: Record<string, unknown>;
}

export type CareActionType =
  | "feed-meat"
  | "feed-protein"
  | "clean"
  | "heal"
  | "wake-for-action"
  | "set-lights"
  | "training-completed"
  | "play-level";

export type ProgressionEventType = "training.completed" | "care.mistake" | "care.overfed" | "sleep.disturbed";

export type CareAction = QueueEntry<CareActionType>;
export type ProgressionEvent = QueueEntry<ProgressionEventType>;

/** A care action about to be recorded: its rule draws from a source seeded with these. */
export type CareActionPreview = Omit<CareAction, "payload">;

/** How the server settled a save's care actions. */
export interface CareReceipt {
  acceptedActionIds: string[];
  duplicateActionIds: string[];
  rejectedActionIds: string[];
  /** Creature fields as the server counts them. */
  state?: Record<string, unknown>;
  lastSequence?: number;
  version?: number;
}

/** How the server settled a save's progression events. */
export interface ProgressionReceipt {
  /** ISO date-time. */
  serverNow?: string;
  acceptedEventIds: string[];
  duplicateEventIds: string[];
  rejectedEventIds: string[];
  counters?: Record<string, number>;
  competitiveCounters?: Record<string, number>;
  lastSequence?: number;
  version?: number;
}
