import type { Pet } from "../../data/pet";
import type { SleepFields, VitalFields } from "../../data/pet-fields";
import { wrapIndex } from "../../shared/numbers";
import { DAY_SECONDS, hoursMinutes, MINUTE_MS } from "../../shared/time";

const DAY_MS = DAY_SECONDS * 1000;

/** The hour of the game clock, 0 to 23. */
export function gameHour(pet: SleepFields): number {
  return Math.floor(Math.max(0, pet._ageTimer) / 3600) % 24;
}

/** The game clock as "HH:MM". */
export function gameTime(pet: SleepFields): string {
  return hoursMinutes(Math.floor(pet._ageTimer / 60));
}

/** Days since the epoch in the player's time zone. */
export function playerDay(pet: SleepFields, moment: number): number {
  return Math.floor((moment - pet._playerTimezoneOffsetMinutes * MINUTE_MS) / DAY_MS);
}

/** Seconds since midnight in the player's time zone, which may differ from the server's. */
export function playerSecondsOfDay(pet: SleepFields, moment: number): number {
  return wrapIndex(Math.floor(moment - pet._playerTimezoneOffsetMinutes * MINUTE_MS), DAY_MS) / 1000;
}

/** Dead pets do not age. */
export function growOlder(pet: VitalFields, days: number): void {
  if (!pet.isDead) pet.age += Math.max(0, days);
}

/**
 * Syncs the game clock to a device timestamp, unless it is in manual mode. Before a tick, pass the start of the
 * tick's elapsed time. Also ages the pet for any midnights that no tick has counted.
 */
export function syncGameClock(pet: Pet, moment = pet.environment.now()): boolean {
  if (pet.gameClockMode === "manual" || !Number.isFinite(moment)) return false;
  pet._playerTimezoneOffsetMinutes = new Date(moment).getTimezoneOffset();
  const day = playerDay(pet, moment);
  if (pet._gameClockDay !== null && !pet.isPaused) growOlder(pet, day - pet._gameClockDay);
  pet._gameClockDay = day;
  pet._ageTimer = playerSecondsOfDay(pet, moment);
  return true;
}

/** Advances the game clock; the pet ages one day at each midnight. */
export function advanceGameClock(pet: SleepFields & VitalFields, dt: number): void {
  pet._ageTimer += dt;
  if (pet._ageTimer < DAY_SECONDS) return;
  if (pet.gameClockMode === "manual") {
    growOlder(pet, 1);
    pet._ageTimer = 0;
    return;
  }
  const midnights = Math.floor(pet._ageTimer / DAY_SECONDS);
  growOlder(pet, midnights);
  pet._ageTimer -= midnights * DAY_SECONDS;
  if (pet._gameClockDay !== null) pet._gameClockDay += midnights;
}
