/*
 * Pages through the encounters of the current quest area, showing each with its scene, its kind
 * and whether it can be started. The describe step turns quest progress into one state object, and
 * drawPage relies on that object for the encounter and its lock, so the button, title and picture
 * agree. Indexes in a list count from zero while the battle area counts from one, hence the
 * repeated subtraction.
 */
import { isWaitingForBattle } from "../../battle/pending-starts";
import { hasActivityEnergy } from "../../core/care/activity-energy";
import { encounterSceneBackground } from "../../core/quests/encounter-backgrounds";
import { areaEncounters, encounterKind, isNonBattleEncounter } from "../../core/quests/encounters";
import { costsEnergy } from "../../core/quests/quest-menus";
import {
  adventureProgress,
  currentAdventure,
  currentQuestArea,
  ensureQuestState,
} from "../../core/quests/quest-state";
import type { VPet } from "../../core/vpet";
import { FIRST_BATTLE_STAGE } from "../../data/pet-fields";
import type { QuestEncounter } from "../../data/quests";
import { trimmedKey } from "../../shared/names";
import type { BattleBlockReason } from "../hits";
import { drawPannedBackground } from "../images/panned-images";
import { drawOpponent } from "../images/species-sheets";
import { DONE } from "../menu-actions";
import { questAreaMapPosition } from "../scene/quest-scenes";
import { toPixelFontText } from "../text/text-fitting";
import { belowHeader, drawLabelBox, drawLabelLine } from "../widgets/image-labels";
import { imageMenu, isBlockShown } from "../widgets/image-menus";

/** Encounter types that are watched rather than met. */
const WATCHED_TYPES: ReadonlySet<string> = new Set(["story", "event"]);

/**
 * The type requires a label for every block reason, so a new reason will not compile until it has
 * one here.
 */
const BLOCKED_ACTIONS: Record<BattleBlockReason, string> = {
  LOCKED_BATTLE: "LOCKED",
  "STAGE III": "STAGE III",
  NO_ENERGY: "NO ENERGY",
};

/** The encounters of a quest area. */
export const encounterMenu = imageMenu({
  back: { hit: "ENEMY_BACK", label: "BACK" },
  question: ({ screen }) => screen,

  describe(pet) {
    // This must come first, because the area, progress and adventure below are read from the quest
    // state.
    ensureQuestState(pet);
    const encounters = areaEncounters(currentQuestArea(pet));
    const selected = pet.questEnemyIndex;
    // An index beyond the list falls back to the first encounter. In an empty area the encounter
    // is undefined, which blockOf reports as locked.
    const encounter = encounters[selected] ?? encounters[0];
    const block = blockOf(pet, encounter);
    const isSeen = encounter !== undefined && canWatchAgain(pet, encounter);
    return {
      encounter,
      isSeen,
      title: block === "LOCKED_BATTLE" ? "???" : encounter?.displayName || encounter?.name || "ENCOUNTER",
      action: block ? BLOCKED_ACTIONS[block] : actionOf(encounter, isSeen),
      block,
      isWaiting: isWaitingForBattle(pet) && encounter !== undefined && !isNonBattleEncounter(encounter),
      dots: { count: encounters.length, selected },
    };
  },

  drawPage(renderer, pet, state, preview) {
    const { encounter, isSeen, block } = state;
    const adventure = currentAdventure(pet);
    const area = currentQuestArea(pet);
    const isLocked = block === "LOCKED_BATTLE";
    drawPannedBackground(renderer, belowHeader(renderer), {
      path: area && encounterSceneBackground(adventure, area, encounter ?? null),
      focus: questAreaMapPosition(adventure, pet.battleArea - 1),
      seed: `${adventure.id}:${pet.battleArea}:enemy`,
      isLocked,
    });
    if (!encounter) return;
    const { x, y, w } = preview;
    drawOpponent(
      renderer,
      encounter,
      { x: x + Math.floor((w - 32) / 2), y: y + 5, w: 32, h: 32 },
      { isHidden: isLocked },
    );
    // The sprite ends at y + 37, which leaves 5 pixels above this strip.
    const strip = { x, y: y + 42, w, h: 11 };
    drawLabelBox(renderer, strip, { warns: isBlockShown(renderer, pet, state) });
    drawLabelLine(renderer, infoText(encounter, isSeen), strip, { isLocked });
  },

  act(hit, pet) {
    if (hit !== "ENEMY_BACK") return null;
    // Going back sets the screen directly. Other hits return null, as they are not handled here.
    pet.screen = "QUEST_STAGE_SELECT";
    return DONE;
  },
});

/** Only the first uncleared encounter and those before it are open. Battles also need stage III and energy. */
function blockOf(pet: VPet, encounter: QuestEncounter | undefined): BattleBlockReason | null {
  // Progress is the index of the first uncleared encounter. With a progress of 2, indexes 0 to 2
  // are open and 3 is locked; an area without progress opens only index 0. This check comes first,
  // so a locked encounter does not reveal a stage or energy requirement.
  if (!encounter || pet.questEnemyIndex > (adventureProgress(pet)[pet.battleArea - 1] ?? 0))
    return "LOCKED_BATTLE";
  if (!isNonBattleEncounter(encounter) && pet.stage < FIRST_BATTLE_STAGE) return "STAGE III";
  return costsEnergy(pet, encounter) && !hasActivityEnergy(pet) ? "NO_ENERGY" : null;
}

/** For example "BATTLE / B3". */
function infoText(encounter: QuestEncounter, isSeen: boolean): string {
  const kind = isSeen ? "COMPLETED" : encounterKind(encounter);
  // The steps take precedence over the battle number. If neither is set, the filter below drops
  // the empty part and only the kind remains.
  const step = encounter.steps || (encounter.battle && `B${encounter.battle}`);
  return toPixelFontText([kind, step].filter(Boolean).join(" / "));
}

function canWatchAgain({ questStoryRecords }: VPet, { recordId }: QuestEncounter): boolean {
  const record = recordId ? questStoryRecords[recordId] : undefined;
  // Both flags are needed: a completed story that cannot be replayed is not offered as seen.
  return Boolean(record?.completed && record.replayable);
}

function actionOf(encounter: QuestEncounter | undefined, isSeen: boolean): string {
  if (!encounter || !isNonBattleEncounter(encounter)) return "BATTLE";
  // A seen encounter is watched again whatever its type. Otherwise the type decides, after
  // trimmedKey has brought it into the form used by the set.
  return isSeen || WATCHED_TYPES.has(trimmedKey(encounter.type)) ? "WATCH" : "MEET";
}
