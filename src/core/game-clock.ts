import type { Pet } from "../data/pet";
import type { SleepFields } from "../data/pet-fields";
import { hoursMinutes, localTime } from "../shared/time";

export const DAY_SECONDS = 86_400;
const DAY_MS = DAY_SECONDS * 1000;
const MINUTE_MS = 60_000;

/** The hour of the game clock, 0 to 23. */
export function gameHour(pet: SleepFields): number {
  return Math.floor(Math.max(0, pet._ageTimer) / 3600) % 24;
}

/** The game clock as "HH:MM". */
export function gameTime(pet: SleepFields): string {
  return hoursMinutes(Math.floor(pet._ageTimer / 60));
}

/**
 * Sets the game clock to a moment of the device's clock, unless the player keeps it by hand. Before a tick that
 * is the moment at which the tick's time began. Midnights that no tick has counted are counted here.
 */
export function syncGameClock(pet: Pet, moment = pet.environment.now(), { force = false } = {}): boolean {
  if ((pet.gameClockMode === "manual" && !force) || !Number.isFinite(moment)) return false;
  const offset = new Date(moment).getTimezoneOffset();
  const day = Math.floor((moment - offset * MINUTE_MS) / DAY_MS);
  if (pet._gameClockDay !== null && !pet.isPaused) pet.age += Math.max(0, day - pet._gameClockDay);
  pet._gameClockDay = day;
  pet._ageTimer = localTime(moment).secondsOfDay;
  pet._playerTimezoneOffsetMinutes = offset;
  return true;
}

/** Moves the game clock on; each midnight makes the creature a day older. */
export function advanceGameClock(pet: SleepFields & { age: number }, dt: number): void {
  pet._ageTimer += dt;
  if (pet._ageTimer < DAY_SECONDS) return;
  if (pet.gameClockMode === "manual") {
    pet.age += 1;
    pet._ageTimer = 0;
    return;
  }
  const midnights = Math.floor(pet._ageTimer / DAY_SECONDS);
  pet.age += midnights;
  pet._ageTimer -= midnights * DAY_SECONDS;
  if (pet._gameClockDay !== null) pet._gameClockDay += midnights;
}
