import type { StoryRecord } from "./events";
import type { QuestEncounter } from "./quests";
import type { EventScene } from "./scenes";
import type { PetScreen } from "./screens";

/** The pet's campaign progress. */
export interface QuestFields {
  battleArea: number;
  maxPathUnlocked: number;
  pathsProgress: number[];
  questAdventureId: string;
  questAdventureIndex: number;
  questAdventureFamily: string;
  questAdventureMapIndex: number;
  questAdventureScrollY?: number | null;
  questAdventureProgress: Record<string, number[]>;
  /** The last open area by adventure, 1-based. Every area before it counts as cleared, also after a restart. */
  questAreaUnlocks: Record<string, number>;
  questStoryUnlocks: Record<string, string[]>;
  questStoryRecords: Record<string, StoryRecord>;
  questEnemyIndex: number;
  questEncounterScene: QuestEncounterScene | null;
  _questEncounterSceneResult: EncounterSceneResult | "completed" | "cancelled" | null;
  _pendingQuestStoryResolution: QuestStoryResolution | null;
  /** Settles when the server has answered. A report raises the revision, so saves wait for it. */
  _questStoryReport?: Promise<unknown> | null;
  _questEncounterSceneLoadPromise?: Promise<unknown> | null;
  _questStoryBattleAuthorizationPending?: boolean;
}

/** A completed story encounter, as reported to the server. */
export interface QuestStoryResolution {
  rosterId: string;
  adventureId: string;
  areaId: string;
  /** 1-based. */
  areaIndex: number;
  encounterIndex: number;
  encounterId: string;
  eventId: string;
  choices: { choiceId: string; optionId: string }[];
  idempotencyKey?: string;
}

export interface EncounterSceneResult {
  status: "completed" | "cancelled";
  type?: string;
  value?: unknown;
}

export interface SceneChoice {
  id?: string;
  options: { id?: string; label?: string; value?: unknown; [field: string]: unknown }[];
  selectedIndex: number;
}

export interface SceneNumberInput {
  id?: string;
  label?: string;
  min: number;
  max: number;
  step: number;
  digits?: number;
  value: number;
}

/** The scene that "QUEST_ENCOUNTER" shows. */
export interface QuestEncounterScene {
  timer: number;
  type: string;
  name: string;
  encounter: QuestEncounter | (Partial<QuestEncounter> & { [field: string]: unknown });
  story: true;
  definition: EventScene;
  beatIndex: number;
  animationTimer: number;
  dialogueChars: number;
  dialoguePage: number;
  dialoguePages: string[] | null;
  dialogueLayoutBeatIndex: number;
  mode: "canonical" | "replay";
  completeQuest: boolean;
  returnScreen: PetScreen;
  cancelable: boolean;
  previousBattleBackground: string | null;
  eventChoice?: SceneChoice | null;
  eventNumberInput?: SceneNumberInput | null;
}
