/**
 * Holds the screen, animation and sound names as runtime arrays and derives a union type from
 * each, so a name added to an array is at once valid in its type. `as const` keeps the literals;
 * without it each union would widen to string. PetAction is a separate union with no array behind
 * it, so a change there does not reach PET_ANIMATIONS.
 */
export const PET_SCREENS = [
  "GAME",
  "STATUS",
  "FOOD_SELECT",
  "ACTIVITY_SELECT",
  "PLAY",
  "TRAINING_SELECT",
  "TRAINING_EASY",
  "TRAINING_MEDIUM",
  "TRAINING_HARD",
  "TRAINING_RESULTS",
  "SLEEP_MENU",
  "BATTLE_MODE_SELECT",
  "ONLINE_BATTLE_SELECT",
  "ONLINE_INVITE_LIST",
  "ONLINE_DEFENDER_LIST",
  "ONLINE_RANKED_LIST",
  "BATTLE_SELECT",
  "QUEST_MAP_SELECT",
  "QUEST_STAGE_SELECT",
  "ENEMY_SELECT",
  "QUEST_ENCOUNTER",
  "BATTLE",
  "BATTLE_INTRO",
  "BATTLE_REWARDS",
  "EVOLUTION_SELECT",
  "ALIEN_HOST_SELECT",
  "WENDAL_FORM_SELECT",
  "WENDAL_EVENT",
  "GILOV_EVENT",
  "ZURGO_EVENT",
  "GILOV_WUBO",
] as const;

export type PetScreen = (typeof PET_SCREENS)[number];

/** What the pet is doing. */
export type PetAction =
  | "WALKING"
  | "STANDING"
  | "HATCHING"
  | "HATCHING_FINAL"
  | "EATING"
  | "HAPPY"
  | "ANGRY"
  | "SLEEPING"
  | "SICK"
  | "DEAD"
  | "EVOLVING"
  | "TRAINING"
  | "TRAINING_UP"
  | "TRAINING_DOWN"
  | "TRAINING_POWER_ATTACK"
  | "TRAINING_TIMING_ATTACK"
  | "TRAINING_SYNC"
  | "BATTLE_WALKING"
  | "ATTACK"
  | "REFUSE"
  | "IDLE";

/** Animation names: the lower-case name of the matching action. */
export const PET_ANIMATIONS = [
  "walking",
  "standing",
  "battle_walking",
  "hatching",
  "hatching_final",
  "happy",
  "angry",
  "training",
  "attack",
  "eating",
  "refuse",
  "sleeping",
  "sick",
  "dead",
] as const;

/**
 * Lower-casing a PetAction does not always give one of these: EVOLVING, IDLE and the longer
 * training actions, such as TRAINING_UP, have no entry.
 */
export type PetAnimationName = (typeof PET_ANIMATIONS)[number];

/** Sound file names without their extension. */
export const PET_SOUNDS = [
  "Attack",
  "Battle_Awaiting_Start",
  "Battle_Clash",
  "Battle_Guard",
  "Battle_Impact",
  "Battle_Projectile",
  "Battle_Start",
  "Battle_Won",
  "Byte",
  "Call",
  "Cancel",
  "Cursor",
  "Death_Music",
  "Decision",
  "Defeat",
  "Egg",
  "Event",
  "Evolution",
  "Evolution_BAZOKOG",
  "Flush",
  "Flush_begin",
  "Happy",
  "Heal",
  "Heal_when_Sick",
  "Option_click",
  "Training",
  "select",
] as const;

/**
 * Case counts: "select" is a member, "Select" is not.
 */
export type PetSound = (typeof PET_SOUNDS)[number];
