import type { MessageKey } from "../../data/built-in/messages";
import { createTranslator } from "../../data/built-in/translator";
import type { EvolutionBranch, RequirementState } from "../../data/evolution";
import type { SpeciesEntry } from "../../data/rosters";
import { trimmedKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import { DAY_SECONDS, hoursMinutes, hoursMinutesSeconds, MINUTE_MS } from "../../shared/time";
import { readProgressionCounters } from "../queues/progression-counters";
import { evolutionBranches } from "./choice";
import { naturalRoutesOf } from "./routes";

/** The forms of the server's progression that count what evolutions depend on. */
const COUNTING_VERSIONS: readonly unknown[] = [3, 4];

/** Gives the text of a key, with `{time}` filled in. */
export type TranslateEvolution = (key: MessageKey, values: { time: string }) => string;

const inEnglish = createTranslator("en");

/** The entry of the creature's own species. */
export function speciesOf({ name, ombrixData, rosterSettings }: RequirementState): SpeciesEntry | undefined {
  const key = trimmedKey(name);
  const isOwn = (species: SpeciesEntry) => trimmedKey(species.name) === key;
  return ombrixData?.find(isOwn) ?? rosterSettings?.ombrixData?.find(isOwn);
}

/** What evolution requirements are measured on: the creature, as far as the server does not know better. */
export function requirementStateOf(pet: RequirementState): RequirementState {
  const { version, competitiveCounters } = pet._serverProgression ?? {};
  const isJudged = pet.requiresServerEvolutionAuthorization || pet._serverCompetitiveIdentity?.verified;
  if (!isJudged || !COUNTING_VERSIONS.includes(version) || !isRecord(competitiveCounters)) return pet;
  return Object.assign({ ...pet }, readProgressionCounters(competitiveCounters));
}

/** Every way on for the creature as it is now. */
export function evolutionBranchesOf(pet: RequirementState): EvolutionBranch[] {
  return evolutionBranches(requirementStateOf(pet), speciesOf(pet));
}

/** Seconds until the server lets the creature evolve; null while it has not said. */
export function remainingEvolutionSeconds(pet: RequirementState, nowMs: number): number | null {
  const readyAt = serverReadyAt(pet);
  return readyAt === null ? null : Math.max(0, Math.ceil((readyAt - nowMs) / 1000));
}

/** Whether the server's time has come. */
export function isEvolutionClockReady(pet: RequirementState, nowMs: number): boolean {
  const readyAt = serverReadyAt(pet);
  return readyAt !== null && nowMs >= readyAt;
}

/** After a failed chance or a refusal the creature rests until it may try again. */
export function isEvolutionParked(pet: RequirementState, nowMs: number): boolean {
  return (pet._evolutionParkedUntilMs ?? 0) > nowMs;
}

/** Whether the creature may evolve at once: its time has come and a way is open. */
export function isEvolutionReady(pet: RequirementState, nowMs: number): boolean {
  if (pet._evolutionWaitReason === "requirements" || isEvolutionParked(pet, nowMs)) return false;
  return isEvolutionClockReady(pet, nowMs) && hasOpenNaturalBranch(pet);
}

/** What the status pages say about the evolution clock; a species that evolves by no clock has no label. */
export function evolutionClockLabel(
  pet: RequirementState,
  nowMs: number,
  translate: TranslateEvolution = inEnglish,
): string {
  const remaining = remainingEvolutionSeconds(pet, nowMs);
  if (!hasNaturalRoutes(pet)) return "";
  if (isEvolutionParked(pet, nowMs)) {
    const minutes = Math.ceil(((pet._evolutionParkedUntilMs ?? 0) - nowMs) / MINUTE_MS);
    return translate("evolution.retry", { time: hoursMinutes(minutes) });
  }
  if (remaining === null) return translate("evolution.waitingServer", { time: "" });
  if (pet._evolutionWaitReason !== "requirements") {
    if (remaining > 0) return translate("evolution.countdown", { time: shortCountdown(remaining) });
    if (hasOpenNaturalBranch(pet)) return translate("evolution.ready", { time: "" });
  }
  return translate("evolution.waitingRequirements", { time: "" });
}

/** The time to the next evolution as a clock, or an empty text where nothing is known. */
export function evolutionCountdown(pet: RequirementState, nowMs: number): string {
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
function shortCountdown(total: number): string {
  const hours = Math.floor(total / 3600);
  const [minutes = "", seconds = ""] = hoursMinutesSeconds(total % 3600)
    .split(":")
    .slice(1);
  if (hours > 0) return `${hours}H ${minutes}M`;
  return total >= 60 ? `${Number(minutes)}M ${seconds}S` : `${total}S`;
}

/** A species without any route is taken to wait for one as long as it has a time to evolve. */
function hasNaturalRoutes(pet: RequirementState): boolean {
  const species = speciesOf(pet);
  return species?.nextEvolutions?.length ? naturalRoutesOf(species).length > 0 : (pet.timeToEvolve ?? 0) > 0;
}

function hasOpenNaturalBranch(pet: RequirementState): boolean {
  return evolutionBranchesOf(pet).some(({ routeKind, met }) => routeKind === "natural" && met);
}

/** In milliseconds since the epoch by this device's clock; only a verified identity has a time. */
function serverReadyAt(pet: RequirementState): number | null {
  const { _serverCompetitiveIdentity: identity, _progressionClockOffsetMs: offset = 0 } = pet;
  const readyAt = Date.parse(identity?.evolutionReadyAt ?? "");
  return identity?.verified && Number.isFinite(readyAt) ? readyAt - offset : null;
}
