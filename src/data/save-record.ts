import type { PetFields } from "./pet-fields";

/**
 * One creature as it is stored and sent: plain data under the names of its fields. A record of an older version,
 * or one that the server changed, may lack any of them.
 */
export type PetSaveRecord = Partial<PetFields>;
