import type { PetFields } from "./pet-fields";

/**
 * A pet as it is saved and sent to the server. Records from older versions, or changed by the server, may lack
 * any field.
 */
export type PetSaveRecord = Partial<PetFields>;

/** The fields that lists need, so that they can show a pet without loading its full state. */
export interface CloudPetSummary {
  rosterId: string;
  eggRosterId: string;
  eggRouteId: string | null;
  name: string | undefined;
  canonicalRosterId: string | null;
  entryId: string | null;
  speciesId: string | null;
  stage: number;
  asset: string | null;
  spriteVariantId: string | null;
  attribute: string;
  basePower: number;
  age: number;
  isDead: boolean;
  battles: number;
  wins: number;
  winRatio: number;
}
