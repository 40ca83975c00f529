import type { Pet } from "../../data/pet";
import { wrapIndex } from "../../shared/numbers";
import { forceSave } from "../saving/save-request";
import { checkTimeEvents } from "../sleep/sleep-actions";
import { syncGameClock } from "./game-clock";

/** Switches between device time and a manually set clock. Returns false if the mode is unchanged. */
export function setGameClockMode(pet: Pet, mode: string, now?: number): boolean {
  const next = mode === "manual" ? "manual" : "device";
  if (next === pet.gameClockMode) return false;
  pet.gameClockMode = next;
  pet._gameClockDay = null;
  syncGameClock(pet, now);
  forceSave(pet);
  return true;
}

/** Sets the hour and minute, keeping the seconds, and switches the clock to manual mode. */
export function setGameClockTime(pet: Pet, hour: number, minute = 0): void {
  const second = Math.floor(pet._ageTimer) % 60;
  pet.gameClockMode = "manual";
  pet._ageTimer = wrapIndex(Math.trunc(hour), 24) * 3600 + wrapIndex(Math.trunc(minute), 60) * 60 + second;
  forceSave(pet);
  checkTimeEvents(pet);
}
