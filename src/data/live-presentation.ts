/** Which creature a snapshot shows, in which form, and where it stood. */
export interface PetIdentity {
  /** The creature's number as text; empty for one without. */
  cloudPetId: string;
  rosterId: string;
  name: string;
  stage: number;
  x: number;
  flip: boolean;
}

/** What a creature is showing at a moment, for another device of its player. */
export interface LivePresentationSnapshot {
  version: 1;
  /** Milliseconds since the epoch. */
  capturedAt: number;
  identity: PetIdentity;
  /** Creature fields by name, and `animationFrame`. */
  presentation: Record<string, unknown>;
}
