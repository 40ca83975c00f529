/** The pet that a snapshot belongs to, with its species and position. */
export interface PetIdentity {
  /** The pet's server id as a string; empty if it has none. */
  cloudPetId: string;
  rosterId: string;
  name: string;
  stage: number;
  x: number;
  flip: boolean;
}

/** A snapshot of what the pet is showing, for the player's other devices. */
export interface LivePresentationSnapshot {
  version: 1;
  /** On the server's clock. */
  capturedAt: number;
  identity: PetIdentity;
  /** Pet fields by name, and `animationFrame`. */
  presentation: Record<string, unknown>;
}
