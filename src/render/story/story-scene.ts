/*
 * Draws the pet's open encounter scene and turns taps on its prompts into answers. `draw` paints
 * the beat and then any prompt on top; `hit` names the control under a point, and `act` runs the
 * event function for that name. The names link these steps, so `risk`, `hit` and `act` must spell
 * them alike. The screen keeps no state of its own and reads everything from
 * `pet.questEncounterScene`, which may be missing.
 */
import type { VPet } from "../../core/vpet";
import type { QuestEncounterScene } from "../../data/quest-fields";
import { dialogueText } from "../../events/scenes/encounter-scene";
import { adjustEventNumber, selectEventChoice, selectEventNumber } from "../../events/scenes/prompts";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { hitIndex, pressed } from "../menu-actions";
import { drawDialogueBox } from "./dialogue-box";
import { drawActors } from "./scene-actors";
import {
  drawBlackout,
  drawFlash,
  drawGlitchEffect,
  drawWeather,
  sceneFadeAmount,
  sceneShakeOffset,
} from "./scene-effects";
import {
  choiceLabel,
  drawChoiceList,
  drawNumberInput,
  numberInputLayout,
  numberText,
  sceneChoiceLayout,
} from "./scene-prompts";
import { shownBeat } from "./shown-beat";

/** Plays encounter and story scenes, including their choice and number prompts. */
export const storyScene: DeviceScreen = {
  draw(renderer, pet) {
    const { questEncounterScene: scene } = pet;
    if (!scene) return;
    drawBeat(renderer, pet, scene);
    if (scene.eventChoice) drawChoiceList(renderer, scene.eventChoice);
    if (scene.eventNumberInput) drawNumberInput(renderer, scene.eventNumberInput);
  },

  question: ({ questEncounterScene: scene }) => scene?.eventChoice ?? scene?.eventNumberInput,
  // A step of the number can be taken back with the opposite button, so it carries no risk. Every
  // other non-empty hit, "B" included, counts as a choice.
  risk: (hit) => (hit && hit !== "EVENT_NUMBER_DEC" && hit !== "EVENT_NUMBER_INC" ? "choice" : null),

  speak({ questEncounterScene: scene }) {
    if (!scene) return "";
    const { eventChoice: choice, eventNumberInput: input, definition, beatIndex } = scene;
    if (input) return `${input.label ?? "Number"}: ${numberText(input)}`;
    if (choice) return choiceLabel(choice.options[choice.selectedIndex]);
    const beat = definition.beats?.[beatIndex];
    const said = dialogueText(beat);
    // Without any dialogue text, the scene's name is spoken instead.
    return said ? `${beat?.dialogue?.speaker ?? "System"}: ${said}` : `With ${scene.name}`;
  },

  // `point` also carries the screen's width and height, so it can be passed to the layout
  // functions as the canvas size.
  hit(point, { questEncounterScene: scene }) {
    const isHit = (rect: LayoutRect) => insideRect(rect, point.x, point.y);
    if (scene?.eventNumberInput) {
      const { decrement, increment, confirm } = numberInputLayout(point);
      if (isHit(decrement)) return "EVENT_NUMBER_DEC";
      if (isHit(increment)) return "EVENT_NUMBER_INC";
      if (isHit(confirm)) return "EVENT_NUMBER_CONFIRM";
    }
    // Without a choice the layout has no rows, so a tap beside the number controls, or on a scene
    // without a prompt, ends up as "B".
    const row = sceneChoiceLayout(point, scene?.eventChoice?.options.length ?? 0).rows.find(isHit);
    return row ? `EVENT_CHOICE_${row.index}` : "B";
  },

  act(hit, pet) {
    if (hit === "EVENT_NUMBER_DEC") return pressed(pet, () => adjustEventNumber(pet, -1));
    if (hit === "EVENT_NUMBER_INC") return pressed(pet, () => adjustEventNumber(pet, 1));
    if (hit === "EVENT_NUMBER_CONFIRM") return pressed(pet, () => selectEventNumber(pet));
    // "B" has no action here and gives null.
    if (!hit.startsWith("EVENT_CHOICE_")) return null;
    return pressed(pet, () => selectEventChoice(pet, hitIndex(hit)));
  },
};

/**
 * The order of the layers matters. Actors, glitch and ordinary dialogue move with the shake and
 * disappear under the fade. Flash and weather come last, so they stay visible even when the fade
 * is fully black.
 */
function drawBeat(renderer: CanvasRenderer, pet: VPet, scene: QuestEncounterScene): void {
  const shown = shownBeat(scene);
  if (!shown) return;
  const { ctx } = renderer;
  const { beat, hasDialogue } = shown;
  // Painted before the shake moves the context, so the black is not shifted with the actors.
  if (beat.blackout) drawBlackout(ctx);
  const { x, y } = sceneShakeOffset(shown);
  ctx.save();
  ctx.translate(x, y);
  drawActors(renderer, pet, shown);
  drawGlitchEffect(ctx, shown);
  if (hasDialogue && !beat.blackout) drawDialogueBox(renderer, scene);
  // Ends the shake here; otherwise the fade would be shifted and leave a strip uncovered at the
  // edge.
  ctx.restore();
  drawBlackout(ctx, sceneFadeAmount(shown));
  // In a blackout, draw the dialogue over the fade so that it stays readable.
  if (hasDialogue && beat.blackout) drawDialogueBox(renderer, scene);
  drawFlash(ctx, shown);
  drawWeather(ctx, shown);
}
