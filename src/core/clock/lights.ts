import type { DayPhaseFiles } from "../../data/backgrounds";
import type { PetFields } from "../../data/pet-fields";
import { gameHour } from "./game-clock";

export type DayPhase = "day" | "dusk" | "night";
export type LightsEffect = "none" | "day-lights-off" | "night-lights-on";

const DAWN_HOUR = 6;
const DUSK_HOUR = 16;
const NIGHT_HOUR = 19;

/** Which picture stands in for one that a set lacks. */
const PICTURE_ORDER: Record<DayPhase, readonly DayPhase[]> = {
  day: ["day", "dusk", "night"],
  dusk: ["dusk", "day", "night"],
  night: ["night", "dusk", "day"],
};

/** The light outside the creature's window. */
export function dayPhase(pet: PetFields): DayPhase {
  const hour = gameHour(pet);
  if (hour >= NIGHT_HOUR || hour < DAWN_HOUR) return "night";
  return hour >= DUSK_HOUR ? "dusk" : "day";
}

/** What the lamp changes: darkness by day, a warm glow by night. */
export function lightsEffect(pet: PetFields): LightsEffect {
  if (dayPhase(pet) === "night") return pet.lightsOn ? "night-lights-on" : "none";
  return pet.lightsOn ? "none" : "day-lights-off";
}

/** Of a set of pictures, the one that fits the light best. */
export function pictureOfPhase(set: DayPhaseFiles | undefined, phase: DayPhase): string | null {
  const files = PICTURE_ORDER[phase].map((period) => set?.[period]?.trim());
  return files.find((file) => file) ?? null;
}
