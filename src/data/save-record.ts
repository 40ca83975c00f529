import type { PetFields } from "./pet-fields";

/**
 * One creature as it is stored and sent: plain data under the names of its fields. A record of an older version,
 * or one that the server changed, may lack any of them.
 */
export type PetSaveRecord = Partial<PetFields>;

/** What lists show of a creature without reading its whole state. */
export interface PetSummary {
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
