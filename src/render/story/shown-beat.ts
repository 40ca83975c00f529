import type { QuestEncounterScene } from "../../data/quest-fields";
import type { SceneBeat } from "../../data/scenes";
import { beatEnd, dialogueStart } from "../../events/scenes/scene-timing";

/** The beat that a scene shows, and its clocks in seconds. */
export interface ShownBeat {
  scene: QuestEncounterScene;
  beat: SceneBeat;
  /** Since the beat began: moves what happens once. */
  time: number;
  /** From the beat's beginning to its end. */
  length: number;
  /** Goes on while the beat waits for the player: moves what happens again and again. */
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
