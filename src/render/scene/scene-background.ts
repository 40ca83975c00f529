/*
 * Selects one background path by trying sources in a fixed order and stopping at the first that
 * yields one. The screen and evolution cases are decided in chooseSceneBackground; the rest goes
 * to specialBackground, whose null lets the theme or the roster's own set decide. Sets with
 * several times of day are resolved by pickPeriod. A null result means that no source had an image
 * for this scene.
 */
import { type DayPhase, dayPhase, imageForPhase } from "../../core/clock/lights";
import { ALIEN_CROSSOVER_ROSTER, FIRST_CONTACT_RECORD } from "../../core/device-lines/alien-lineage";
import { cellMeter } from "../../core/device-lines/kelsites";
import { areaBackground } from "../../core/quests/encounter-backgrounds";
import { currentAdventure, currentQuestArea } from "../../core/quests/quest-state";
import type { DayPhaseFiles, RosterBackgrounds } from "../../data/backgrounds";
import { isCrossoverDevicePet } from "../../data/device-lines";
import type { PetFields } from "../../data/pet-fields";
import type { PetScreen } from "../../data/screens";
import { isTrainingScene } from "../screen-sets";
import { getEvolutionBackgroundFade } from "./evolution-timeline";

const DEFAULT_BACKGROUNDS: RosterBackgrounds = {
  day: "background.png",
  night: "background-night.png",
  training: "TrainningBG.png",
};
const EVOLUTION_BACKGROUND = "common/EvoBG.png";
const MEDICAL_BAY = "eidolon-medlab.png";
const PATIENTS = ["Lunnoch", "Nilvask"];

const BATTLE_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  "BATTLE",
  "BATTLE_INTRO",
  "QUEST_ENCOUNTER",
]);

/**
 * Returns the background's path, relative to the assets folder or the roster's. In order of priority:
 * training, battle and evolution; story unlocks, species and Kelsite level; the player's theme; the roster's
 * default.
 */
export function chooseSceneBackground(pet: PetFields, theme: DayPhaseFiles | null): string | null {
  // The defaults replace a missing set as a whole. A roster with its own set but no training image
  // does not get the default one, and its training scene falls through to the later sources.
  const own = pet.rosterSettings.settings?.backgrounds ?? DEFAULT_BACKGROUNDS;
  if (isTrainingScene(pet.screen) && own.training) return own.training;
  if (BATTLE_SCREENS.has(pet.screen)) {
    const area = currentQuestArea(pet);
    // The || treats a blank path like a missing one, so the quest area is asked next.
    const arena = pet.battleBackground?.trim() || (area && areaBackground(currentAdventure(pet), area));
    // Without an arena the battle goes on to the last line and uses the ordinary scene.
    if (arena) return arena;
  } else if (pet.isEvolving && getEvolutionBackgroundFade(pet.evolutionTimer).background === "evolution") {
    return EVOLUTION_BACKGROUND;
  }
  // A theme replaces the roster's set entirely; the two are not merged by time of day.
  return specialBackground(pet, own) ?? pickPeriod(theme ?? own, dayPhase(pet));
}

function specialBackground(pet: PetFields, own: RosterBackgrounds): string | null {
  const phase = dayPhase(pet);
  const unlocks = pet.questStoryUnlocks[pet.rosterId] ?? [];
  if (pet.rosterId === ALIEN_CROSSOVER_ROSTER && PATIENTS.includes(pet.name)) {
    const hadContact = pet.questStoryRecords[FIRST_CONTACT_RECORD]?.completed;
    // Either sign of progress is enough. This comes before the story unlocks, so it overrides them
    // for these pets.
    if (hadContact || unlocks.includes("first-cycle-complete")) return MEDICAL_BAY;
  }
  const opened = own.byStoryUnlock && latestUnlocked(own.byStoryUnlock, unlocks, phase);
  if (opened) return opened;
  const ofSpecies = pickPeriod(own.bySpecies?.[pet.name], phase);
  // This returns the species' image if there is one, and otherwise null when Kelsite levels do not
  // apply.
  if (ofSpecies || !own.kelsiteLevels || !isCrossoverDevicePet(pet)) return ofSpecies;
  // Levels count from 1 and the list from 0, so level 2 reads index 1.
  return pickPeriod(own.kelsiteLevels[cellMeter(pet).level - 1], phase);
}

/** Later entries override earlier ones, following the story. */
function latestUnlocked(
  places: NonNullable<RosterBackgrounds["byStoryUnlock"]>,
  unlocks: readonly string[],
  phase: DayPhase,
): string | null {
  let latest: string | null = null;
  // The order is that of the keys in the roster's data. JavaScript lists integer-like keys first,
  // so such names would break the story order.
  for (const [key, place] of Object.entries(places)) {
    // An unlocked place without a usable image keeps the earlier one instead of clearing it.
    if (unlocks.includes(key)) latest = pickPeriod(place, phase) ?? latest;
  }
  return latest;
}

/** A single path is used all day. */
function pickPeriod(set: string | DayPhaseFiles | undefined, phase: DayPhase): string | null {
  return typeof set === "string" ? set.trim() || null : imageForPhase(set, phase);
}
