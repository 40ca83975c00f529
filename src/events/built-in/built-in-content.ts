import type { Pet } from "../../data/pet";
import type { EventContent } from "../engine/contracts";
import { deviceEvents } from "./device-events";
import { FRIEND_ENCOUNTERS } from "./friend-encounter";

/** What each kind of creature has before its roster adds anything. A module of events adds its row here. */
export const BUILT_IN_CONTENT: readonly ((pet: Pet) => EventContent)[] = [
  () => FRIEND_ENCOUNTERS,
  deviceEvents,
];
