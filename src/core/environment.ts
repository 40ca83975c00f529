import type { PetEnvironment } from "../data/pet";
import { createUuid } from "../shared/ids";
import type { Logger } from "../shared/logger";

declare const console: Logger;

/** The clock, the dice and the console of the machine the creature runs on. */
export const platformEnvironment: PetEnvironment = {
  now: () => Date.now(),
  random: () => Math.random(),
  createId: createUuid,
  logger: console,
};
