import type { PetEnvironment } from "../data/pet";
import { createUuid } from "../shared/ids";
import type { Logger } from "../shared/logger";

declare const console: Logger;

/** The real clock, random source and console. */
export const platformEnvironment: PetEnvironment = {
  now: () => Date.now(),
  random: () => Math.random(),
  createId: createUuid,
  logger: console,
};
