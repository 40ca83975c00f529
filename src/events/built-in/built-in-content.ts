import type { Pet } from "../../data/pet";
import type { EventContent } from "../engine/contracts";
import { crossoverBirths } from "./crossover-births";
import { deviceEvents } from "./device-events";
import { FRIEND_ENCOUNTERS } from "./friend-encounter";

/** Events that a pet has regardless of roster content. Add new event modules here. */
export const BUILT_IN_CONTENT: readonly ((pet: Pet) => EventContent)[] = [
  () => FRIEND_ENCOUNTERS,
  deviceEvents,
  crossoverBirths,
];
