import type { SleepFields, SleepMode } from "../data/pet-fields";

export function setSleepMode(pet: SleepFields, mode: SleepMode): SleepMode {
  pet.sleepMode = mode === "manual" ? "manual" : "automatic";
  pet.automaticSleepEnabled = pet.sleepMode === "automatic";
  pet.automaticLightsEnabled = pet.automaticSleepEnabled;
  return pet.sleepMode;
}

/** Wakes the creature because the player wants something of it; false when it was awake. */
export function wakeForAction(pet: SleepFields): boolean {
  if (!pet.isSleeping && pet.lightsOn && pet._sleepPendingTimer <= 0) return false;
  pet.isSleeping = false;
  pet.lightsOn = true;
  pet._sleepPendingTimer = 0;
  pet._sleepKind = null;
  return true;
}
