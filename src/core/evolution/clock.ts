import type { MessageKey } from "../../data/built-in/messages";
import { createTranslator } from "../../data/built-in/translator";
import type { EvolutionBranch, RequirementState } from "../../data/evolution";
import type { PetFields } from "../../data/pet-fields";
import type { SpeciesEntry } from "../../data/rosters";
import { trimmedKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import { DAY_SECONDS, hoursMinutes, hoursMinutesSeconds, MINUTE_MS } from "../../shared/time";
import { readProgressionCounters } from "../queues/progression-counters";
import { getEvolutionBranches } from "./choice";
import { getNaturalRoutes } from "./routes";

/** The server progression versions that include competitive counters. */
const COMPETITIVE_VERSIONS: readonly unknown[] = [3, 4];

/** Translates a key and fills in `{time}`. */
export type TranslateEvolution = (key: MessageKey, values: { time: string }) => string;

const translateToEnglish = createTranslator("en");

export function speciesEntryOfPet({
  name,
  ombrixData,
  rosterSettings,
}: RequirementState): SpeciesEntry | undefined {
  const key = trimmedKey(name);
  const isOwn = (species: SpeciesEntry) => trimmedKey(species.name) === key;
  return ombrixData?.find(isOwn) ?? rosterSettings?.ombrixData?.find(isOwn);
}

/** The state that requirements are checked against: the pet, overlaid with the server's counters if it has any. */
export function getRequirementState(pet: RequirementState): RequirementState {
  const { version, competitiveCounters } = pet._serverProgression ?? {};
  const isServerAuthoritative =
    pet.requiresServerEvolutionAuthorization || pet._serverCompetitiveIdentity?.verified;
  if (!isServerAuthoritative || !COMPETITIVE_VERSIONS.includes(version) || !isRecord(competitiveCounters))
    return pet;
  return Object.assign({ ...pet }, readProgressionCounters(competitiveCounters));
}

export function evolutionBranchesOf(pet: RequirementState): EvolutionBranch[] {
  return getEvolutionBranches(getRequirementState(pet), speciesEntryOfPet(pet));
}

/** Seconds until the server allows evolution; null if it has not sent a time. */
export function remainingEvolutionSeconds(pet: RequirementState, nowMs: number): number | null {
  const readyAt = serverReadyAt(pet);
  return readyAt === null ? null : Math.max(0, Math.ceil((readyAt - nowMs) / 1000));
}

/** Whether the ready time sent by the server has passed. */
export function isEvolutionClockReady(pet: RequirementState, nowMs: number): boolean {
  const readyAt = serverReadyAt(pet);
  return readyAt !== null && nowMs >= readyAt;
}

/** When the next evolution falls due, for a pet that has lived up to `livedUntil`. */
export function evolutionDueAt(pet: PetFields, livedUntil: number): number {
  return serverReadyAt(pet) ?? livedUntil + (pet.timeToEvolve - pet.evolvedTime) * 1000;
}

/** Whether the pet is in the retry cooldown that follows a failed roll or a refusal. */
export function isEvolutionParked(pet: RequirementState, nowMs: number): boolean {
  return (pet._evolutionParkedUntilMs ?? 0) > nowMs;
}

/** Whether the pet can evolve now: it is due, not in cooldown, and meets a natural route. */
export function isEvolutionReady(pet: RequirementState, nowMs: number): boolean {
  if (pet._evolutionWaitReason === "requirements" || isEvolutionParked(pet, nowMs)) return false;
  return isEvolutionClockReady(pet, nowMs) && hasOpenNaturalBranch(pet);
}

/** The evolution timer's text on the status pages; empty for a species with no timed evolution. */
export function getEvolutionTimerLabel(
  pet: RequirementState,
  nowMs: number,
  translate: TranslateEvolution = translateToEnglish,
): string {
  const remaining = remainingEvolutionSeconds(pet, nowMs);
  if (!hasNaturalRoutes(pet)) return "";
  if (isEvolutionParked(pet, nowMs)) {
    const minutes = Math.ceil(((pet._evolutionParkedUntilMs ?? 0) - nowMs) / MINUTE_MS);
    return translate("evolution.retry", { time: hoursMinutes(minutes) });
  }
  if (remaining === null) return translate("evolution.waitingServer", { time: "" });
  if (pet._evolutionWaitReason !== "requirements") {
    if (remaining > 0) return translate("evolution.countdown", { time: formatEvolutionCountdown(remaining) });
    if (hasOpenNaturalBranch(pet)) return translate("evolution.ready", { time: "" });
  }
  return translate("evolution.waitingRequirements", { time: "" });
}

/** The formatted time until the next evolution; empty if unknown. */
export function getEvolutionFormattedTime(pet: RequirementState, nowMs: number): string {
  const remaining = remainingEvolutionSeconds(pet, nowMs);
  return remaining === null || !hasNaturalRoutes(pet) ? "" : formatCountdown(remaining);
}

/** Seconds as "MM:SS", "HH:MM:SS" or "2 Days HH:MM:SS". */
export function formatCountdown(seconds: number): string {
  const total = Math.max(0, Math.ceil(seconds));
  const days = Math.floor(total / DAY_SECONDS);
  const clock = hoursMinutesSeconds(total % DAY_SECONDS);
  if (days > 0) return `${days} ${days === 1 ? "Day" : "Days"} ${clock}`;
  return total < 3600 ? clock.slice(3) : clock;
}

/** Seconds as "2H 01M", "10M 05S" or "42S". */
function formatEvolutionCountdown(total: number): string {
  const hours = Math.floor(total / 3600);
  const [minutes = "", seconds = ""] = hoursMinutesSeconds(total % 3600)
    .split(":")
    .slice(1);
  if (hours > 0) return `${hours}H ${minutes}M`;
  return total >= 60 ? `${Number(minutes)}M ${seconds}S` : `${total}S`;
}

/** A species that lists no routes counts as having one if it has a time to evolve. */
function hasNaturalRoutes(pet: RequirementState): boolean {
  const species = speciesEntryOfPet(pet);
  return species?.nextEvolutions?.length ? getNaturalRoutes(species).length > 0 : (pet.timeToEvolve ?? 0) > 0;
}

function hasOpenNaturalBranch(pet: RequirementState): boolean {
  return evolutionBranchesOf(pet).some(({ routeKind, met }) => routeKind === "natural" && met);
}

/** The server's ready time on this device's clock, in epoch milliseconds; null unless verified. */
function serverReadyAt(pet: RequirementState): number | null {
  const { _serverCompetitiveIdentity: identity, _progressionClockOffsetMs: offset = 0 } = pet;
  const readyAt = Date.parse(identity?.evolutionReadyAt ?? "");
  return identity?.verified && Number.isFinite(readyAt) ? readyAt - offset : null;
}
