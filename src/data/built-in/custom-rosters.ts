/*
 * Supplies the parts of an owner's private roster and checks the finished whole.
 * `buildGenericSpecies` fills in a species from the defaults of its stage, and `buildCustomRoute`
 * makes the routes between species. `validateCustomRoster` then works on the whole record: it
 * normalises the text, rejects broken references between species, and returns a new object with
 * the ownership flags forced. It adds no stage defaults, so species that need them must be built
 * first.
 */
import { listOf, uniqueStrings } from "../../shared/stored-values";
import type {
  EvolutionRequirement,
  EvolutionRoute,
  RosterRecord,
  RosterSettings,
  SpeciesEntry,
} from "../rosters";

/** A roster made for one owner. */
export interface CustomRoster extends RosterRecord {
  name: string;
  artists: string[];
  /**
   * This and the fields below have literal types, so a record with any other value does not
   * type-check as a custom roster.
   */
  rosterCategory: "custom";
  isCustom: true;
  official: false;
  canonStatus: "unofficial";
  visibility: "owner-only";
  accessPolicy: "owner-only";
}

/** Unvalidated input to `validateCustomRoster`. */
export interface CustomRosterInput extends Omit<Partial<RosterRecord>, "artists"> {
  artists?: unknown;
}

/**
 * The freeze is shallow: the nested `canvas`, `ui` and `backgrounds` objects can still be changed,
 * and every user of this constant would see it.
 */
export const CUSTOM_ROSTER_SETTINGS: RosterSettings = Object.freeze({
  canvas: { width: 96, height: 96 },
  ui: { scale: 2, drawOffsetY: 32, floorY: 64, spriteSize: 16, poopStyle: "grid" as const },
  backgrounds: {
    day: "rosters/bazok-v1/background.png",
    night: "rosters/bazok-v1/background-night.png",
    training: "rosters/bazok-v1/TrainningBG.png",
  },
});

/**
 * Groups of lower-case letters or digits joined by single hyphens: "my-roster-2" passes, while
 * "a--b", "-a" and "my_roster" fail.
 */
const ROSTER_ID = /^[a-z0-9]+(?:-[a-z0-9]+)*$/;

const STAGE_LABELS = [
  "Bovella",
  "I (Baby I)",
  "II (Baby II)",
  "III (Child)",
  "IV (Adult)",
  "V (Perfect)",
  "VI (Ultimate)",
];

type StageDefaults = Readonly<Partial<SpeciesEntry>>;

function stageDefaults(
  basePower: number,
  skill: number,
  minWeight: number,
  stomachCapacity: number,
  lifeExpectancy: number,
  more: StageDefaults,
): StageDefaults {
  // `more` is spread last, so it can also replace one of the five numbers.
  return { basePower, skill, minWeight, stomachCapacity, lifeExpectancy, ...more };
}

/** Defaults by stage for hand-written species. 99999 minutes means that a species never evolves. */
export const CUSTOM_STAGE_DEFAULTS: readonly StageDefaults[] = Object.freeze([
  stageDefaults(0, 1, 5, 4, 1, { attribute: "Free", evolutionSeconds: 10 }),
  stageDefaults(0, 1, 5, 4, 24, { attribute: "Free", timeToEvolve: 10 }),
  stageDefaults(0, 2, 10, 16, 48, { attribute: "Free", sleepTime: 19, timeToEvolve: 30 }),
  stageDefaults(30, 3, 20, 24, 80, { sleepTime: 20, timeToEvolve: 1440 }),
  stageDefaults(52, 5, 30, 28, 112, { sleepTime: 21, timeToEvolve: 2160 }),
  stageDefaults(88, 7, 40, 32, 144, { sleepTime: 22, timeToEvolve: 2880 }),
  stageDefaults(115, 9, 50, 36, 168, { sleepTime: 23, timeToEvolve: 99999 }),
]);

function customStageLabel(stage: number): string {
  // Stages past the end of the list get a plain number: 7 becomes "Stage 7".
  return STAGE_LABELS[stage] ?? `Stage ${stage}`;
}

/** Any other input fields override the defaults. */
export function buildGenericSpecies({
  name,
  stage,
  asset,
  type,
  attribute,
  nextEvolutions,
  ...overrides
}: SpeciesEntry): SpeciesEntry {
  // Undefined for a stage outside 0 to 6. Spreading it then adds nothing, and the attribute falls
  // back to "Free".
  const defaults = CUSTOM_STAGE_DEFAULTS[stage];
  // Later entries win, so `overrides` can replace even the placeholder flags. `||` also replaces
  // an empty type or attribute.
  return {
    ...defaults,
    name,
    stage,
    stageLabel: customStageLabel(stage),
    type: type || "Unknown",
    attribute: attribute || defaults?.attribute || "Free",
    asset,
    assetPlaceholder: true,
    genericSprite: true,
    canonStatus: "unofficial",
    nextEvolutions: nextEvolutions ?? [],
    ...overrides,
  };
}

export function buildCustomRoute(name: string, requirements: EvolutionRequirement = {}): EvolutionRoute {
  // The copy lets several routes start from one requirements object; ranges inside it are still
  // shared.
  return { name, requirements: { ...requirements } };
}

function normalizeArtistCredits(credits: unknown): string[] {
  return uniqueStrings(listOf(credits, (credit) => String(credit ?? "").trim()));
}

/** Validates a custom roster and sets the flags that all custom rosters share. Throws if it is invalid. */
export function validateCustomRoster(input: CustomRosterInput): CustomRoster {
  // Lower-casing comes before the pattern test, so " My-Roster " is accepted as "my-roster".
  const id = String(input.id ?? "")
    .trim()
    .toLowerCase();
  const name = (input.name ?? "").trim();
  const artists = normalizeArtistCredits(input.artists);
  const listed = Array.isArray(input.ombrixData) ? input.ombrixData : [];
  const startOmbrix = (input.startOmbrix ?? "").trim();

  // The id is checked first because all later messages quote it.
  if (!ROSTER_ID.test(id)) throw new Error(`Invalid custom roster id: ${id || "(empty)"}`);
  const invalid = (reason: string) => new Error(`Custom roster '${id}' ${reason}`);
  if (!name) throw invalid("requires a name");
  if (artists.length === 0) throw invalid("requires at least one artist credit");
  if (listed.length === 0) throw invalid("requires species");

  // Names are trimmed on copies, so the input keeps its own. "A" and " A" then count as
  // duplicates, and routes must use the trimmed spelling.
  const ombrixData = listed.map((species) => ({ ...species, name: (species.name ?? "").trim() }));
  const names = new Set(ombrixData.map((species) => species.name));
  if (names.has("")) throw invalid("has an unnamed species");
  // A set drops repeats: three species of which two share a name give a size of 2 against a length
  // of 3.
  if (names.size !== ombrixData.length) throw invalid("has duplicate species names");
  if (!names.has(startOmbrix)) throw invalid("start species is not declared");
  for (const { nextEvolutions = [] } of ombrixData)
    for (const route of nextEvolutions)
      if (!names.has(route.name))
        throw invalid(`evolution target '${route.name || "(empty)"}' is not declared`);

  // The input is spread first so that it cannot override what follows: `official: true` still
  // comes out false.
  return {
    ...input,
    id,
    name,
    artists,
    credits: { ...input.credits, artists },
    rosterCategory: "custom",
    isCustom: true,
    official: false,
    canonStatus: "unofficial",
    visibility: "owner-only",
    accessPolicy: "owner-only",
    startOmbrix,
    ombrixData,
  };
}
