import { hasBattleStart } from "../../battle/pending-starts";
import type { PetFields } from "../../data/pet-fields";
import { PET_SCREENS, type PetScreen } from "../../data/screens";

type HasState = (pet: PetFields) => boolean;

const always: HasState = () => true;
const never: HasState = () => false;
const hasOpponent: HasState = ({ opponent }) => Boolean(opponent);
/** A timeline does not travel between devices, and a pending start is played again from its beginning. */
const hasClassicBattle: HasState = (pet) =>
  hasOpponent(pet) && pet.battleSubState !== "STRATEGIC" && !hasBattleStart(pet);
const hasPlayerLists: HasState = ({ onlineBattle }) => Boolean(onlineBattle);

/** The state that each screen needs. `never` marks screens whose state stays on the device that opened them. */
const HAS_STATE: Readonly<Record<PetScreen, HasState>> = {
  GAME: always,
  STATUS: always,
  FOOD_SELECT: always,
  ACTIVITY_SELECT: always,
  PLAY: ({ playState }) => Boolean(playState),
  TRAINING_SELECT: always,
  TRAINING_EASY: never,
  TRAINING_MEDIUM: never,
  TRAINING_HARD: never,
  TRAINING_RESULTS: never,
  SLEEP_MENU: always,
  BATTLE_MODE_SELECT: always,
  ONLINE_BATTLE_SELECT: always,
  ONLINE_INVITE_LIST: hasPlayerLists,
  ONLINE_DEFENDER_LIST: hasPlayerLists,
  ONLINE_RANKED_LIST: hasPlayerLists,
  BATTLE_SELECT: always,
  QUEST_MAP_SELECT: always,
  QUEST_STAGE_SELECT: always,
  ENEMY_SELECT: always,
  QUEST_ENCOUNTER: ({ questEncounterScene }) => Boolean(questEncounterScene),
  BATTLE: hasClassicBattle,
  BATTLE_INTRO: hasOpponent,
  BATTLE_REWARDS: ({ battleRewardScreen }) => Boolean(battleRewardScreen),
  EVOLUTION_SELECT: ({ evolutionChoices }) => evolutionChoices.length > 0,
  ALIEN_HOST_SELECT: never,
  WENDAL_FORM_SELECT: never,
  WENDAL_EVENT: ({ wendalPendingEventId }) => Boolean(wendalPendingEventId),
  GILOV_EVENT: ({ gilovPendingEventId }) => Boolean(gilovPendingEventId),
  ZURGO_EVENT: ({ zurgoPendingEncounter }) => Boolean(zurgoPendingEncounter),
  GILOV_WUBO: ({ gilovWuboPresentation }) => Boolean(gilovWuboPresentation),
};

/** Whether the pet has the state that a screen needs. The name comes from another device and may be unknown. */
export function canRestoreScreen(pet: PetFields, name: unknown): boolean {
  const screen = PET_SCREENS.find((known) => known === name);
  return screen !== undefined && HAS_STATE[screen](pet);
}
