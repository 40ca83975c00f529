/*
 * Holds the defaults that roster builders share and the helpers that apply them: evolution timers,
 * display settings, species fields and the source tags of requirements. The helpers leave their
 * arguments unchanged and return new objects, though nested values may be shared with the input.
 * Tags describe where numbers come from and are no conditions; reachability.ts ignores them when
 * it splits a requirement.
 */
import type {
  EvolutionRequirement,
  RosterRecord,
  RosterSettings,
  SpeciesEntry,
} from "../../src/data/rosters";
import { SHEET_FOLDER } from "../../src/data/sprites";
import { alphanumericKey, slug } from "../../src/shared/names";

/** Minutes until a species evolves; a missing stage 6 counts as final. */
export interface StageTimers {
  readonly egg: number;
  readonly stage1: number;
  readonly stage2: number;
  readonly stage3: number;
  readonly stage4: number;
  readonly stage5: number;
  readonly stage6?: number;
  readonly final: number;
}

/**
 * Without a stage6 timer, stage 6 falls through to `final`, and 99999 minutes is more than 69
 * days.
 */
export const BAZOK_TIMERS: StageTimers = {
  egg: 10,
  stage1: 10,
  stage2: 720,
  stage3: 1440,
  stage4: 2160,
  stage5: 2880,
  final: 99999,
};
export const QUAC_TIMERS: StageTimers = { ...BAZOK_TIMERS, stage4: 1920, stage5: 2400 };
/**
 * With its own stage6 timer, stage 6 evolves after 2880 minutes here, and only stages from 7 up
 * use `final`.
 */
export const QUAZ_TIMERS: StageTimers = { ...QUAC_TIMERS, stage6: 2880 };

export const DEFAULT_BACKGROUND = "background.png";
const DUSK_BACKGROUND = "background-dusk.png";

/** The default requirement for late evolutions: many battles and a high win ratio. */
export const BATTLE_PROMOTION_REQUIREMENT: EvolutionRequirement = {
  currentStageBattles: [15, 999],
  winRatioChance: true,
};

export const GENERATED_SOURCE = "generated-playable";
const GENERATED_ROUTE_NOTE =
  "Playable route generated from official species/stage list; exact per-edge chart threshold still needs transcription.";

const SPECIES_DEFAULTS = {
  attribute: "Free",
  type: "Unknown",
  skill: 1,
  basePower: 10,
  sleepTime: 20,
  minWeight: 20,
  stomachCapacity: 24,
  lifeExpectancy: 80,
};

/**
 * Spread shallowly into each roster's settings, so all of them share these canvas and ui objects.
 * Changing one in place would change every roster.
 */
const LEGACY_BASE_SETTINGS: RosterSettings = {
  canvas: { width: 96, height: 96 },
  ui: { scale: 2, drawOffsetY: 32, floorY: 64, spriteSize: 16, poopStyle: "grid" },
};

const BACKGROUND_FAMILIES: Readonly<Record<string, string>> = {
  quac: "quac-local-fallback",
  quaz: "quac-local-fallback",
  zurgo: "zurgo-local",
  fandu20: "fandu20",
  qua20: "qua20",
  xckd: "xckd-local-fallback",
  xczf: "xckd-local-fallback",
};

/** `folder` is for a roster that borrows the backgrounds of another. */
export function buildLegacySettings(deviceType: string, folder = ""): RosterSettings {
  // The folder is joined by plain concatenation, so it has to bring its own trailing slash.
  return {
    ...LEGACY_BASE_SETTINGS,
    backgrounds: {
      day: folder + DEFAULT_BACKGROUND,
      dusk: folder + DUSK_BACKGROUND,
      night: `${folder}background-night.png`,
      training: `${folder}TrainningBG.png`,
      sourceFamily: BACKGROUND_FAMILIES[deviceType] ?? "bazok-local",
    },
  };
}

export function addDuskBackground(roster: RosterRecord): RosterRecord {
  // Replaces only the dusk image and keeps the other backgrounds. A roster without settings ends
  // up with just this one.
  const backgrounds = { ...roster.settings?.backgrounds, dusk: DUSK_BACKGROUND };
  return { ...roster, settings: { ...roster.settings, backgrounds } };
}

export function sheetPath(speciesName: string): string {
  return `${SHEET_FOLDER}${slug(speciesName)}.png`;
}

/** The sheet of a species' own name, unless its `asset` names another. */
export function sheetOf({ name, asset }: SpeciesEntry): string {
  // Any asset outside the sheet folder is passed over, including the plain file name that
  // applySpeciesDefaults fills in.
  return asset?.startsWith(SHEET_FOLDER) ? asset : sheetPath(name);
}

export function namesFromStage(species: readonly { name: string; stage: number }[], min: number): string[] {
  return species.filter(({ stage }) => stage >= min).map(({ name }) => name);
}

export function stageTimer(timers: StageTimers, stage: number): number {
  const { egg, stage1, stage2, stage3, stage4, stage5, stage6, final } = timers;
  // The stage is the index into the list. A missing stage 6 and any stage beyond the list both
  // give undefined and so `final`, while a timer of 0 is kept.
  return [egg, stage1, stage2, stage3, stage4, stage5, stage6][stage] ?? final;
}

/** Defaults the fields that an entry omits. A field that is explicitly undefined stays undefined. */
export function applySpeciesDefaults(entry: SpeciesEntry, timers: StageTimers): SpeciesEntry {
  // The three fields after the spread are computed from the entry, so they are filled even if it
  // sets them to undefined. An empty asset is replaced too, but a timeToEvolve of 0 stays.
  return {
    ...SPECIES_DEFAULTS,
    ...entry,
    asset: entry.asset || `${alphanumericKey(entry.name)}.png`,
    timeToEvolve: entry.timeToEvolve ?? stageTimer(timers, entry.stage),
    nextEvolutions: entry.nextEvolutions ?? [],
  };
}

/** Records where a requirement's numbers come from. Empty or already tagged requirements are unchanged. */
export function tagRequirementSource(
  requirement: EvolutionRequirement,
  source: string,
): EvolutionRequirement {
  // An empty requirement has to stay empty, since a tag would give an unconditional route keys.
  // The first tag wins, so tagging a species twice with different sources keeps the earlier one.
  if (Object.keys(requirement).length === 0 || "source" in requirement) return requirement;
  if (source !== GENERATED_SOURCE) return { ...requirement, source };
  return { ...requirement, source, generated: true, note: GENERATED_ROUTE_NOTE };
}

export function tagRouteSources(species: SpeciesEntry, source: string): SpeciesEntry {
  const routes = species.nextEvolutions ?? [];
  // A route without requirements gets an empty object, which then stays untagged.
  return {
    ...species,
    nextEvolutions: routes.map((route) => ({
      ...route,
      requirements: tagRequirementSource(route.requirements ?? {}, source),
    })),
  };
}
