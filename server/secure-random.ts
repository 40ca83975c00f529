import { randomInt } from "node:crypto";
import type { Random } from "../src/shared/random";

const STEPS = 2 ** 47;

/** Players see seeds and results of draws, from which the next numbers of `Math.random` could be computed. */
export const secureRandom: Random = () => randomInt(STEPS) / STEPS;
