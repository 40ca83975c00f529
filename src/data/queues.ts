/** An entry that is queued until the server acknowledges it. */
export interface QueueEntry<Type extends string = string> {
  id: string;
  /** Starts at 1 and increases. */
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

/** A care action before it is recorded; these fields seed its random generator. */
export type CareActionPreview = Omit<CareAction, "payload">;

/** The server's response to the care actions in a save. */
export interface CareReceipt {
  acceptedActionIds: string[];
  duplicateActionIds: string[];
  rejectedActionIds: string[];
  /** The server's authoritative values of pet fields. */
  state?: Record<string, unknown>;
  lastSequence?: number;
  version?: number;
}

/** The server's response to the progression events in a save. */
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
