import type { QuestEncounterScene } from "../../data/quest-fields";
import type { SceneBeat } from "../../data/scenes";
import { beatEnd, dialogueStart } from "../../events/scenes/scene-timing";

/** The scene's current beat and its timers, in seconds. */
export interface ShownBeat {
  scene: QuestEncounterScene;
  beat: SceneBeat;
  /** Time since the beat started. Drives one-off motion. */
  time: number;
  /** The beat's duration. */
  length: number;
  /** Keeps running while the beat waits for input. Drives looping animations. */
  animationTime: number;
  hasDialogue: boolean;
}

export function shownBeat(scene: QuestEncounterScene): ShownBeat | null {
  const { definition, beatIndex, timer, animationTimer } = scene;
  const beat = definition.beats?.[beatIndex];
  if (!beat) return null;
  return {
    scene,
    beat,
    time: Math.max(0, timer - beat.at),
    length: beatEnd(definition, beatIndex) - beat.at,
    animationTime: animationTimer,
    hasDialogue: beat.dialogue !== undefined && timer >= dialogueStart(definition, beatIndex),
  };
}
