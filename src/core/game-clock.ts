import type { Pet } from "../data/pet";
import { localTime } from "../shared/time";

/** Sets the game clock to the device's local time, unless the player set it by hand. */
export function syncGameClock(pet: Pet, now = pet.environment.now(), { force = false } = {}): boolean {
  if ((pet.gameClockMode === "manual" && !force) || !Number.isFinite(now)) return false;
  pet._ageTimer = localTime(now).secondsOfDay;
  pet._playerTimezoneOffsetMinutes = new Date(now).getTimezoneOffset();
  return true;
}
