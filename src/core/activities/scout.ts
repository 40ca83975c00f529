/*
 * Lets a pet meet another young species in a short scene that raises its care score. The
 * candidates are gathered from the rosters, one is drawn at random and turned into a friend, and
 * that friend is put into an encounter with a reward as its outcome. When no candidate exists, the
 * pet's own species takes the friend's place.
 */
import { officialBabySpeciesIds } from "../../data/built-in/roster-tables";
import type { Pet } from "../../data/pet";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { buildFriendEncounterScene } from "../../events/built-in/friend-encounter";
import { startEncounterScene } from "../../events/scenes/encounter-scene";
import { alphanumericKey, trimmedKey } from "../../shared/names";
import { randomInt } from "../../shared/random";
import { currentRosters } from "../catalogue/current-catalogue";
import { rosterAssetPath } from "../catalogue/roster-assets";
import { dayPhase, imageForPhase } from "../clock/lights";
import { emitGameEvent } from "../game-events/game-events";

const SCOUT_SCENE_ID = "activity:scout-encounter-scene";
const CARE_GAIN = 2;

/** A young species and the roster that lists it. */
interface Companion {
  /**
   * Kept beside the entry because the scene needs the roster's id and background.
   */
  roster: RosterRecord;
  entry: SpeciesEntry;
}

/** Starts a scene in which the pet meets another young species. Returns false if there is none. */
export function startScoutActivity(pet: Pet, rosters: readonly RosterRecord[] = currentRosters()): boolean {
  const companions = scoutCandidates(pet, rosters);
  // With no candidates the upper bound is -1, but every index into an empty array gives undefined,
  // which selects the fallback below.
  const companion = companions[randomInt(pet.environment.random, 0, companions.length - 1)];
  const friend = companion ? friendOf(pet, companion) : ownSpeciesFriend(pet);
  if (!friend) return false;

  // The outcomes come after the spread, so they replace any that the builder sets. The care is
  // thus tied to the scene's outcome, and a cancelled scene gives none.
  const scene = {
    ...buildFriendEncounterScene(SCOUT_SCENE_ID),
    outcomes: [{ type: "activity-reward", activity: "scout", care: CARE_GAIN }],
  };
  const encounter = { ...friend, type: "Friend", nonBattle: true, scene };
  startEncounterScene(pet, { encounter, mode: "canonical", cancelable: true });
  // Sent at the start, so a scout that is cancelled later has still sent it.
  emitGameEvent(pet, "scout.started", { companion: friend.name });
  return true;
}

/** The young official species, deduplicated and sorted by name. */
export function scoutCandidates(pet: Pet, rosters: readonly RosterRecord[]): Companion[] {
  // Keeps the order of the rosters, which decides between duplicates when none is from the pet's
  // own roster.
  const young = rosters.flatMap((roster) =>
    roster.ombrixData.filter(isYoung).map((entry) => ({ roster, entry })),
  );
  // This set must be complete before the loop below filters by it: an official roster late in the
  // list can vouch for a species that an earlier roster also has.
  const officialKeys = new Set(officialBabySpeciesIds.map(alphanumericKey));
  for (const { roster, entry } of young)
    if (isOfficial(roster)) officialKeys.add(alphanumericKey(entry.name));

  const companions = new Map<string, Companion>();
  for (const companion of young) {
    const key = alphanumericKey(companion.entry.name);
    // An entry passes if it is marked official itself or if its name is known as official. Without
    // an image it could not be shown, so it is skipped.
    if (!companion.entry.asset || !(isOfficial(companion.entry) || officialKeys.has(key))) continue;
    const known = companions.get(key);
    // An entry of the pet's own roster replaces one from elsewhere, but not an earlier one of that
    // same roster.
    const isFromOwnRoster = companion.roster.id === pet.rosterId && known?.roster.id !== pet.rosterId;
    if (!known || isFromOwnRoster) companions.set(key, companion);
  }
  // Ignores case and accents, so "Élo" sorts between "Abo" and "Zib" and not after them.
  const byName = new Intl.Collator(undefined, { sensitivity: "base" });
  return [...companions.values()].sort((one, other) => byName.compare(one.entry.name, other.entry.name));
}

function isYoung({ stage }: SpeciesEntry): boolean {
  return stage === 1 || stage === 2;
}

/**
 * Takes a roster or a species entry, since either may carry these marks.
 */
function isOfficial({ official, canonStatus }: { official?: boolean; canonStatus?: string }): boolean {
  return official === true || trimmedKey(canonStatus) === "official";
}

/** The scene uses the background of the companion's roster. */
function friendOf(pet: Pet, { roster, entry }: Companion) {
  const { name, asset, format, spriteProfile, spriteMeta } = entry;
  // A roster without backgrounds leaves the scene background undefined.
  const home = imageForPhase(roster.settings?.backgrounds, dayPhase(pet));
  const sceneBackground = home ? rosterAssetPath(roster, home) : undefined;
  return { name, asset, format, spriteProfile, spriteMeta, rosterId: roster.id, sceneBackground };
}

/** Fallback when there are no candidates: the pet meets one of its own species. */
function ownSpeciesFriend({ name, asset, rosterId }: Pet) {
  // Null makes startScoutActivity return false before it has changed the pet.
  return asset ? { name, asset, rosterId } : null;
}
