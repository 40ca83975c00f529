import type { DayPhaseFiles } from "../../data/backgrounds";
import type { PetFields } from "../../data/pet-fields";
import { gameHour } from "./game-clock";

export type DayPhase = "day" | "dusk" | "night";
export type LightsEffect = "none" | "day-lights-off" | "night-lights-on";

const DAWN_HOUR = 6;
const DUSK_HOUR = 16;
const NIGHT_HOUR = 19;

/** Fallback order for image sets that lack a phase. */
const IMAGE_FALLBACK_ORDER: Record<DayPhase, readonly DayPhase[]> = {
  day: ["day", "dusk", "night"],
  dusk: ["dusk", "day", "night"],
  night: ["night", "dusk", "day"],
};

export function dayPhase(pet: PetFields): DayPhase {
  const hour = gameHour(pet);
  if (hour >= NIGHT_HOUR || hour < DAWN_HOUR) return "night";
  return hour >= DUSK_HOUR ? "dusk" : "day";
}

/** Lights off darkens the room by day; lights on adds a warm glow at night. */
export function lightsEffect(pet: PetFields): LightsEffect {
  if (dayPhase(pet) === "night") return pet.lightsOn ? "night-lights-on" : "none";
  return pet.lightsOn ? "none" : "day-lights-off";
}

/** Returns the set's image for the phase, or the closest fallback. */
export function imageForPhase(set: DayPhaseFiles | undefined, phase: DayPhase): string | null {
  const files = IMAGE_FALLBACK_ORDER[phase].map((period) => set?.[period]?.trim());
  return files.find((file) => file) ?? null;
}
