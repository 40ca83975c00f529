import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import { MINUTE_MS } from "../../shared/time";
import { playerSecondsOfDay } from "../clock/game-clock";
import { usesManualEvolutionControl } from "../evolution/attempts";
import { getEvolutionBranches } from "../evolution/choice";
import { evolutionDueAt, speciesEntryOfPet } from "../evolution/clock";
import { PROGRESSION_COUNTERS } from "../queues/progression-counters";
import { catchUpSleepOffline } from "../sleep/sleep-recovery";
import { advanceDropping, MAX_DROPPINGS } from "./droppings";
import { switchDecayMode } from "./heart-drop";
import { checkDeathTimers, simulateVitals } from "./vitals";

/** A gap longer than this between two ticks is time away, and is never handed to a tick. */
export const AWAY_AFTER_MS = 2 * MINUTE_MS;

/** Whether the time since the pet's last tick is time away. Only the server can tell, if the clock has been set back. */
export function isAway({ lastPlayed }: Pick<PetFields, "lastPlayed">, now: number): boolean {
  return Math.abs(now - lastPlayed) > AWAY_AFTER_MS;
}

type OnStep = (moment: number) => void;

/** What care during the time away can change about the route of an evolution. */
const ROUTE_FIELDS = [
  ...PROGRESSION_COUNTERS,
  "careScore",
  "zurgoKelsitePoints",
] as const satisfies readonly (keyof PetFields)[];

/**
 * Runs the pet through a time in which nobody watched it: sleep, vitals, droppings, calls and sickness, but no game
 * events. The pet never dies unseen. Returns false for an egg and for a dead or paused pet, which stand still.
 * `onStep` is told each moment that has been reached.
 */
export function liveTimeAway(pet: Pet, from: number, to: number, onStep?: OnStep): boolean {
  pet.lastPlayed = to;
  // The days are counted below, and not again by the game clock.
  pet._gameClockDay = null;
  if (pet.stage <= 0 || pet.isDead || pet.isPaused || !(to > from)) return false;
  const { gameEventRuntime, soundQueue, soundToPlay, careMistakes } = pet;
  const { _pendingProgressionEvents: reported } = pet;
  pet.gameEventRuntime = null;
  pet._pendingProgressionEvents = [];
  pet.soundQueue = [];
  pet.isUnattended = true;
  switchDecayMode(pet, "closed");
  liveUntilEvolution(pet, from, to, onStep);
  switchDecayMode(pet, "open");
  pet.isUnattended = false;
  Object.assign(pet, { gameEventRuntime, soundQueue, soundToPlay });
  // The server must not count a mistake that does not count here.
  const counted = pet._pendingProgressionEvents.slice(0, Math.max(0, pet.careMistakes - careMistakes));
  pet._pendingProgressionEvents = [...reported, ...counted];
  if (pet.gameClockMode !== "manual") pet._ageTimer = playerSecondsOfDay(pet, to);
  return true;
}

/** An automatic evolution that falls due waits for the player. Neglect after that moment does not change its route. */
function liveUntilEvolution(pet: Pet, from: number, to: number, onStep?: OnStep): void {
  const dueAt = usesManualEvolutionControl(pet) ? Infinity : Math.max(from, evolutionDueAt(pet, from));
  live(pet, from, Math.min(dueAt, to), onStep);
  if (dueAt >= to) return;
  const routes = openRoutes(pet);
  const fields = Object.fromEntries(ROUTE_FIELDS.map((field) => [field, pet[field]]));
  live(pet, dueAt, to, onStep);
  if (routes && openRoutes(pet) !== routes) Object.assign(pet, fields);
}

/** The routes whose requirements are met. Reads the pet's own counters, since the server's are of its last save. */
function openRoutes(pet: Pet): string {
  const branches = getEvolutionBranches(pet, speciesEntryOfPet(pet));
  const open = branches.filter(({ routeKind, met }) => routeKind === "natural" && met);
  return open.map(({ name }) => name).join();
}

function live(pet: Pet, from: number, to: number, onStep?: OnStep): void {
  let moment = from;
  catchUpSleepOffline(pet, from, to, (dt) => {
    if (isFullyNeglected(pet)) checkDeathTimers(pet, dt, "closed");
    else {
      simulateVitals(pet, dt, "closed");
      advanceDropping(pet, dt);
    }
    moment += dt * 1000;
    onStep?.(moment);
  });
  pet.evolvedTime += (to - from) / 1000;
}

/** Nothing is left to lose, so further neglect is not counted. */
function isFullyNeglected({ hunger, strength, careScore, conditionHearts, poopCount, isSick }: Pet): boolean {
  return hunger + strength + careScore + conditionHearts <= 0 && poopCount >= MAX_DROPPINGS && isSick;
}
