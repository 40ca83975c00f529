/*
 * Works out which eggs a device offers and which of them are open. Species registered in any of
 * the device's rosters are pooled and, together with the player's progress, tested against the
 * rule of each egg; the marker of an announced unlock is looked up only in the album of the egg's
 * own roster. An egg is open if its marker is there or its rule is met now, so an unlock lasts
 * only once a caller has added the marker to the album, which nothing here does.
 */
import { DEFAULT_BACKGROUND_UNLOCK_KEY } from "../../data/backgrounds";
import type { EggUnlockRule, RosterEggOption, RosterRecord } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";
import { numberOrZero } from "../../shared/numbers";
import { eggRouteLabel } from "../catalogue/roster-labels";
import { type EggUnlockProgress, NO_EGG_PROGRESS, questDefeatKey } from "./unlock-progress";

/** Album entries by roster id: species names and markers. */
export type AlbumUnlocks = Readonly<Record<string, readonly string[]>>;

/** An egg that a device offers. */
export interface EggOption {
  id: string;
  name: string;
  label: string;
  /** The species it hatches as, in its roster. */
  species: string;
  asset: string | null;
  rosterId: string;
  roster: RosterRecord;
  unlocked: boolean;
  /** The unmet requirement in upper case; empty when unlocked. */
  requirement: string;
  unlockedByDefault: boolean;
  /** The album entry that records the unlock as announced; empty for an egg without a rule. */
  unlockMarker: string;
  /** The requirement is met, but the unlock has not been announced yet. */
  shouldNotify: boolean;
}

const EGG_MARKER = "__egg_unlocked__:";

/** A roster with a single egg uses its own id as the egg id. */
export function eggUnlockMarker(rosterId: string, eggId = rosterId): string {
  return `${EGG_MARKER}${rosterId}:${eggId}`;
}

/** Lists the eggs of all of a device's rosters, or of a single roster. */
export function eggOptionsForDevice(
  device: RosterRecord,
  unlocksByRoster: AlbumUnlocks = {},
  progress: EggUnlockProgress = NO_EGG_PROGRESS,
): EggOption[] {
  const members = device.memberRosters?.length ? device.memberRosters : [device];
  const registered = speciesKeys(members.flatMap(({ id }) => unlocksByRoster[id] ?? []));
  return members.flatMap((roster) => {
    const album = unlocksByRoster[roster.id] ?? [];
    if (!roster.eggOptions?.length) return singleEgg(roster, album, registered, progress);
    return roster.eggOptions.map((egg) => choiceEgg(roster, egg, album, registered, progress));
  });
}

function choiceEgg(
  roster: RosterRecord,
  egg: RosterEggOption,
  album: readonly string[],
  registered: ReadonlySet<string>,
  progress: EggUnlockProgress,
): EggOption {
  // Only an explicit false locks the egg; with the field missing it is open from the start and is
  // not announced.
  const isLockedAtFirst = egg.unlockedByDefault === false;
  const unlockMarker = eggUnlockMarker(roster.id, egg.id);
  const isRecorded = album.includes(unlockMarker);
  const isReached =
    hasAny(registered, egg.unlockAlbumSpecies) || isStoryUnlockReached(progress, roster.id, egg.storyUnlock);
  const unlocked = !isLockedAtFirst || isRecorded || isReached;
  // The spread has to come first, so that the egg's own id, name and label replace those taken
  // from the roster.
  return {
    ...eggOf(roster, egg.species),
    id: egg.id,
    name: egg.name,
    label: egg.label || egg.name,
    unlocked,
    requirement: unlocked ? "" : eggRequirementText(egg),
    unlockedByDefault: egg.unlockedByDefault === true,
    unlockMarker,
    shouldNotify: isLockedAtFirst && isReached && !isRecorded,
  };
}

function singleEgg(
  roster: RosterRecord,
  album: readonly string[],
  registered: ReadonlySet<string>,
  progress: EggUnlockProgress,
): EggOption {
  const rule = roster.eggUnlock;
  const unlockMarker = eggUnlockMarker(roster.id);
  // The marker keeps the egg open when its rule is no longer met, for example once the pet with
  // the required wins is gone from the progress.
  const isRecorded = album.includes(unlockMarker);
  const isReached = isEggUnlockMet(rule, registered, progress);
  const unlocked = isRecorded || isReached;
  return {
    ...eggOf(roster, roster.startOmbrix),
    unlocked,
    requirement: rule && !unlocked ? eggRequirementText(rule) : "",
    unlockedByDefault: !rule,
    unlockMarker: rule ? unlockMarker : "",
    shouldNotify: rule !== undefined && isReached && !isRecorded,
  };
}

function eggOf(
  roster: RosterRecord,
  speciesName: string,
): Pick<EggOption, "id" | "name" | "label" | "species" | "asset" | "rosterId" | "roster"> {
  // An unknown species name falls back to the roster's first stage 0 species; if there is none
  // either, the name is kept and the asset is null.
  const species =
    roster.ombrixData.find(({ name }) => name === speciesName) ??
    roster.ombrixData.find(({ stage }) => stage === 0);
  return {
    id: roster.id,
    name: speciesName || roster.name || roster.id,
    label: eggRouteLabel(roster),
    species: species?.name ?? speciesName,
    asset: species?.asset ?? null,
    rosterId: roster.id,
    roster,
  };
}

/** Whether any one of the rule's conditions is met. */
function isEggUnlockMet(
  rule: EggUnlockRule | undefined,
  registered: ReadonlySet<string>,
  progress: EggUnlockProgress,
): boolean {
  // No rule counts as met, which is why `singleEgg` also checks that a rule exists before it asks
  // for an announcement.
  if (!rule || rule.unlockedByDefault) return true;
  const { albumSpeciesCount, battleWins, deviceId = "", questDefeat, questAdventureComplete } = rule;
  return (
    hasAny(registered, rule.unlockAlbumSpecies ?? rule.albumSpecies) ||
    isCountReached(albumSpeciesCount, registered.size) ||
    isCountReached(battleWins, progress.winsByDevice.get(deviceId) ?? 0) ||
    (questDefeat !== undefined &&
      progress.defeatedQuestEnemies.has(questDefeatKey(questDefeat.adventureId, questDefeat.enemy))) ||
    (questAdventureComplete !== undefined && progress.completedQuestAdventures.has(questAdventureComplete))
  );
}

function isCountReached(required: number | undefined, reached: number): boolean {
  // A missing or zero count means that the rule has no such condition. Without the `min > 0`
  // check, a player with no wins would satisfy `0 >= 0` and open the egg.
  const min = numberOrZero(required);
  return min > 0 && reached >= min;
}

/** The species in an album, without its markers. */
function speciesKeys(album: readonly string[]): Set<string> {
  // Markers have to go before the keys are made, because the keys drop the punctuation by which a
  // marker is recognised. One left in would also raise the size that `albumSpeciesCount` is
  // compared with.
  const species = album.filter(
    (entry) => !entry.startsWith(EGG_MARKER) && entry !== DEFAULT_BACKGROUND_UNLOCK_KEY,
  );
  return new Set(species.map(alphanumericKey));
}

function hasAny(registered: ReadonlySet<string>, names: readonly string[] = []): boolean {
  return names.some((name) => registered.has(alphanumericKey(name)));
}

function isStoryUnlockReached(
  { storyUnlocksByRoster }: EggUnlockProgress,
  rosterId: string,
  storyUnlock: string | string[] = [],
): boolean {
  const reached = storyUnlocksByRoster.get(rosterId) ?? [];
  // A single id and a list are handled alike; an egg without a story unlock gives an empty list,
  // which matches nothing.
  return [storyUnlock].flat().some((id) => reached.includes(id));
}

function eggRequirementText(rule: EggUnlockRule | RosterEggOption): string {
  return requirementText(rule).toUpperCase();
}

/**
 * The first text that applies wins, even if the rule has several conditions. An egg that depends
 * on `storyUnlock` alone gets the general text at the end, unless its record states one.
 */
function requirementText(rule: EggUnlockRule): string {
  const { albumSpeciesCount, battleWins, questDefeat, questAdventureComplete } = rule;
  const stated = rule.unlockText || rule.requirementLabel;
  if (stated) return stated;
  // Only the first species is named, although registering any one of the list is enough.
  const [species] = rule.unlockAlbumSpecies ?? rule.albumSpecies ?? [];
  if (species) return `Register ${species}`;
  if (numberOrZero(albumSpeciesCount) > 0) return `Register ${albumSpeciesCount} Ombrix`;
  if (numberOrZero(battleWins) > 0) return `Win ${battleWins} battles with this device`;
  if (questDefeat?.enemy) return `Defeat ${questDefeat.enemy} in quest path`;
  if (questAdventureComplete) return `Complete ${rule.questAdventureLabel || questAdventureComplete}`;
  return "Requirement not met";
}
