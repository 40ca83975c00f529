import type { DeviceScreens } from "../../render/device-screen";
import { activityMenu } from "../../render/screens/activity-menu";
import { battleModeMenu } from "../../render/screens/battle-modes";
import { battleRewards } from "../../render/screens/battle-rewards";
import { defenderList } from "../../render/screens/defender-list";
import { deviceEncounter } from "../../render/screens/device-encounter";
import { diceRoll } from "../../render/screens/dice-roll";
import { encounterMenu } from "../../render/screens/encounter-menu";
import { evolutionChoice } from "../../render/screens/evolution-choice";
import { foodMenu } from "../../render/screens/food-menu";
import { formMenu } from "../../render/screens/form-menu";
import { onlineInvites } from "../../render/screens/online-invites";
import { onlineModes } from "../../render/screens/online-modes";
import { petScene } from "../../render/screens/pet-scene";
import { playScene } from "../../render/screens/play-scene";
import { questList } from "../../render/screens/quest-list";
import { questMapMenu } from "../../render/screens/quest-map";
import { questStageMenu } from "../../render/screens/quest-stage";
import { rankedLadder } from "../../render/screens/ranked-ladder";
import { sleepMenu } from "../../render/screens/sleep-menu";
import { trainingMenu } from "../../render/screens/training-menu";
import {
  powerTraining,
  reflexTraining,
  shootTraining,
  trainingResult,
} from "../../render/screens/training-scenes";
import { storyScene } from "../../render/story/story-scene";

/** The pet's own screens, one file each. Other features add theirs through `Feature.screens`. */
export const petScreens: DeviceScreens = {
  GAME: petScene,
  ACTIVITY_SELECT: activityMenu,
  PLAY: playScene,
  TRAINING_SELECT: trainingMenu,
  TRAINING_EASY: powerTraining,
  TRAINING_MEDIUM: shootTraining,
  TRAINING_HARD: reflexTraining,
  TRAINING_RESULTS: trainingResult,
  BATTLE_REWARDS: battleRewards,
  EVOLUTION_SELECT: evolutionChoice,
  GILOV_WUBO: diceRoll,
  FOOD_SELECT: foodMenu,
  SLEEP_MENU: sleepMenu,
  BATTLE_MODE_SELECT: battleModeMenu,
  ONLINE_BATTLE_SELECT: onlineModes,
  ONLINE_INVITE_LIST: onlineInvites,
  ONLINE_DEFENDER_LIST: defenderList,
  ONLINE_RANKED_LIST: rankedLadder,
  BATTLE_SELECT: questList,
  QUEST_MAP_SELECT: questMapMenu,
  QUEST_STAGE_SELECT: questStageMenu,
  ENEMY_SELECT: encounterMenu,
  QUEST_ENCOUNTER: storyScene,
  WENDAL_FORM_SELECT: formMenu,
  WENDAL_EVENT: deviceEncounter,
  GILOV_EVENT: deviceEncounter,
  ZURGO_EVENT: deviceEncounter,
};
