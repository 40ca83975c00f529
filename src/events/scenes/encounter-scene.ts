/*
 * Runs the one scene that a pet can show at a time, held in `pet.questEncounterScene`. Starting
 * compiles the scene and switches the screen; after that, timed updates and player presses move it
 * from beat to beat. Both routes show beats through `showBeat` and end in `finishEncounterScene`,
 * which applies the results, whereas cancelling skips them. Updates, presses and cancelling act
 * only while the encounter screen is showing. Closing restores the earlier background and leaves
 * the result on the pet.
 */
import type { Pet } from "../../data/pet";
import type { QuestEncounterScene } from "../../data/quest-fields";
import type { EventScene, SceneBeat, SceneOutcome } from "../../data/scenes";
import type { PetScreen } from "../../data/screens";
import { trimmedKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import { queueFieldGuideDiscovery } from "./discoveries";
import { compileEventScene } from "./scene-compiler";
import { applySceneOutcome } from "./scene-outcomes";
import { beatHold, dialogueStart } from "./scene-timing";
import { completeStoryEncounter, unlockStoryBackground } from "./story-progress";
import { questStoryResolution } from "./story-resolution";

const DEFAULT_CHARACTERS_PER_SECOND = 30;
const FRIEND_TYPES: ReadonlySet<string> = new Set(["friend", "partner"]);

export interface EncounterSceneOptions {
  encounter: QuestEncounterScene["encounter"];
  /** A replay changes nothing. Defaults to "replay" if the pet has already completed the story. */
  mode?: QuestEncounterScene["mode"];
  /** Whether finishing the scene completes the current quest encounter. */
  completeQuest?: boolean;
  returnScreen?: PetScreen;
  cancelable?: boolean;
}

/** Whether an encounter of this type is a meeting with a friend. */
export function isFriendType(type: string | undefined): boolean {
  return FRIEND_TYPES.has(trimmedKey(type));
}

/** Returns false if the encounter has no scene. */
export function startEncounterScene(pet: Pet, options: EncounterSceneOptions): boolean {
  const { encounter, completeQuest = false, returnScreen = "GAME" } = options;
  if (!encounter.scene) return false;
  pet.prepareForUserAction();
  const definition = compileEventScene(encounter.scene);
  // An explicit mode wins over the pet's record of the story.
  const mode = options.mode ?? (isReplayable(pet, encounter.recordId) ? "replay" : "canonical");
  // An encounter without a type counts as a friend, so its species is queued for the field guide.
  const type = encounter.type || "Friend";
  if (isFriendType(type)) queueFieldGuideDiscovery(pet, encounter.name, encounter.rosterId);

  // Stays null while the scene is open; closing sets it to "completed" or "cancelled".
  pet._questEncounterSceneResult = null;
  pet.questEncounterScene = {
    timer: 0,
    type,
    name: encounter.displayName || encounter.name || "",
    encounter,
    story: true,
    definition,
    beatIndex: 0,
    animationTimer: 0,
    ...initialDialogueState(),
    mode,
    completeQuest,
    returnScreen,
    cancelable: options.cancelable ?? definition.cancelable ?? mode === "replay",
    previousBattleBackground: pet.battleBackground,
  };
  // Must come after the scene object is built, which has just stored the old background for
  // restoring on close.
  pet.battleBackground =
    sceneBeatBackground(definition, 0) || encounter.sceneBackground || pet.battleBackground;
  queueBeatAudio(pet, definition.beats?.[0]);
  pet.screen = "QUEST_ENCOUNTER";
  pet.queueSound("Decision");
  return true;
}

/** Advances the scene by `dt` seconds. */
export function updateQuestEncounterScene(pet: Pet, dt: number): void {
  const scene = activeScene(pet);
  if (!scene) return;
  const { definition, beatIndex } = scene;
  const beat = definition.beats?.[beatIndex];
  // Reached at once by a scene without beats, which finishes on its first update.
  if (!beat) {
    finishEncounterScene(pet);
    return;
  }
  const duration = definition.duration ?? 0;
  const isWaiting = dialogueText(beat) !== "" && beat.waitForInput !== false;
  // Read before the timer moves, so the step that reaches the text's start types nothing. With a
  // start at 1, a step from 0 to 1 leaves the count at 0.
  const mayType = scene.timer >= dialogueStart(definition, beatIndex);
  scene.animationTimer += dt;
  // A waiting beat is held short of the next one, such as at 1.999 when that begins at 2;
  // otherwise the clock stops at the scene's duration.
  scene.timer = Math.min(isWaiting ? beatHold(definition, beatIndex) : duration, scene.timer + dt);
  if (mayType) typeDialogue(scene, beat, dt);
  // While dialogue waits, only a press can change the beat or finish the scene.
  if (isWaiting) return;

  // A long step goes straight to the latest beat that has begun: with beats at 0, 1 and 2, a step
  // of 2.5 shows the third, and the second's audio is not queued.
  const next = beatIndexAtTime(definition, scene.timer);
  if (next !== beatIndex) showBeat(pet, scene, next);
  if (scene.timer >= duration) finishEncounterScene(pet);
}

/**
 * Handles a press by doing the first that applies: start the text, complete it, turn the page, go to the next
 * beat, finish the scene.
 */
export function advanceQuestEncounterScene(pet: Pet): boolean {
  const scene = activeScene(pet);
  if (!scene) return false;
  const { definition, beatIndex } = scene;
  const beat = definition.beats?.[beatIndex];
  const text = pageText(scene, beat);
  const textStart = dialogueStart(definition, beatIndex);
  const nextBeat = definition.beats?.[beatIndex + 1];

  if (text && scene.timer < textStart) {
    scene.timer = textStart;
    scene.dialogueChars = 0;
  } else if (text && scene.dialogueChars < text.length) {
    scene.dialogueChars = text.length;
  } else if (text && scene.dialoguePage + 1 < (scene.dialoguePages?.length ?? 0)) {
    scene.dialoguePage += 1;
    scene.dialogueChars = 0;
  } else if (nextBeat) {
    // The clock must reach the next beat's start, or the following update would pick the earlier
    // beat again. `Math.max` keeps it from moving back.
    scene.timer = Math.max(scene.timer, nextBeat.at);
    showBeat(pet, scene, beatIndex + 1);
  } else {
    finishEncounterScene(pet);
    // Returns early because finishing queues its own sound in place of "Cursor".
    return true;
  }
  pet.queueSound("Cursor");
  return true;
}

/** Closes the scene without applying its outcomes. Returns false if it is not cancelable. */
export function cancelQuestEncounterScene(pet: Pet): boolean {
  const scene = activeScene(pet);
  if (!scene?.cancelable) return false;
  abandonEncounterScene(pet);
  return true;
}

/** Closes the scene without applying its outcomes, even if it is not cancelable. */
export function abandonEncounterScene(pet: Pet): void {
  // Reads the scene directly, so it also closes one that is open while the pet is on another
  // screen.
  const { questEncounterScene: scene } = pet;
  if (!scene) return;
  pet.screen = scene.returnScreen;
  closeScene(pet, scene, "cancelled");
}

/** Closes the scene and, unless it is a replay, applies its outcomes. */
export function finishEncounterScene(pet: Pet): void {
  const { questEncounterScene: scene } = pet;
  if (!scene) return;
  // Set before the results are applied, so that an outcome which changes the screen is not
  // overwritten.
  pet.screen = scene.returnScreen;
  if (scene.mode !== "replay") applySceneResults(pet, scene);
  // A replay also ends as "completed"; only its results are left out.
  closeScene(pet, scene, "completed");
  pet.queueSound("Decision");
}

function applySceneResults(pet: Pet, scene: QuestEncounterScene): void {
  const { definition, encounter, completeQuest, type } = scene;
  const outcomes = definition.outcomes ?? [];
  // Built before the encounter is completed, so that the report holds the quest position at which
  // the scene took place.
  if (completeQuest && encounter.id) {
    const eventId = encounter.eventRef || definition.id || encounter.id;
    pet._pendingQuestStoryResolution = questStoryResolution(pet, encounter.id, eventId);
  }
  // A save is requested only if an outcome reports that it took effect.
  for (const outcome of outcomes) if (applySceneOutcome(pet, outcome)) pet._needsSave = true;
  // Flattening accepts single unlocks and lists alike: `[a, [b, c]]` becomes a, b, c. The record
  // check drops absent fields.
  for (const unlock of [encounter.backgroundUnlock, encounter.backgroundUnlocks].flat(2)) {
    if (isRecord(unlock)) unlockStoryBackground(pet, unlock);
  }
  // One condition covers both triggers, so the encounter is completed once even if the flag and an
  // outcome both ask for it.
  if (completeQuest || outcomes.some(completesEncounter))
    completeStoryEncounter(pet, { id: encounter.id, type });
}

function completesEncounter({ type }: SceneOutcome): boolean {
  return trimmedKey(type) === "complete-encounter";
}

function closeScene(pet: Pet, scene: QuestEncounterScene, result: "completed" | "cancelled"): void {
  pet.battleBackground = scene.previousBattleBackground;
  pet.questEncounterScene = null;
  pet._questEncounterSceneResult = result;
}

/**
 * A scene left open behind another screen counts as inactive, so its clock stands still and
 * presses do not reach it.
 */
function activeScene(pet: Pet): QuestEncounterScene | null {
  return pet.screen === "QUEST_ENCOUNTER" ? pet.questEncounterScene : null;
}

function showBeat(pet: Pet, scene: QuestEncounterScene, beatIndex: number): void {
  // Clears typed characters and pages, which belong to the previous beat's text. The timer is left
  // to the caller.
  Object.assign(scene, initialDialogueState(), { beatIndex });
  applyBeatBackground(pet, scene);
  queueBeatAudio(pet, scene.definition.beats?.[beatIndex]);
}

export function applyBeatBackground(pet: Pet, { definition, beatIndex }: QuestEncounterScene): void {
  pet.battleBackground = sceneBeatBackground(definition, beatIndex) || pet.battleBackground;
}

/** The renderer lays out the dialogue and fills in `dialoguePages`. */
function initialDialogueState() {
  // Until pages are laid out, null makes `pageText` use the whole text. The layout index of -1
  // matches no beat.
  return { dialogueChars: 0, dialoguePage: 0, dialoguePages: null, dialogueLayoutBeatIndex: -1 };
}

function typeDialogue(scene: QuestEncounterScene, beat: SceneBeat, dt: number): void {
  // A missing or zero speed becomes 30, and other values below 1 are raised to 1. The count keeps
  // fractions, so short frames still add up.
  const speed = Math.max(1, beat.dialogue?.charactersPerSecond || DEFAULT_CHARACTERS_PER_SECOND);
  scene.dialogueChars = Math.min(pageText(scene, beat).length, scene.dialogueChars + dt * speed);
}

/** The full text of the current page. */
export function pageText(
  { dialoguePages, dialoguePage }: QuestEncounterScene,
  beat: SceneBeat | undefined,
): string {
  return dialoguePages?.[dialoguePage] ?? dialogueText(beat);
}

export function dialogueText(beat: SceneBeat | undefined): string {
  // An empty `text` also gives way to the fallback. An empty result means that the beat has no
  // dialogue and does not wait.
  return beat?.dialogue?.text || beat?.dialogue?.fallbackText || "";
}

function queueBeatAudio(pet: Pet, beat: SceneBeat | undefined): void {
  for (const command of beat?.audio ?? []) pet.queueEventAudio(command);
  pet.queueSound(beat?.sound ?? "");
}

function sceneBeatBackground({ beats, background }: EventScene, beatIndex: number): string | null {
  return beats?.[beatIndex]?.background || background || null;
}

function beatIndexAtTime({ beats = [] }: EventScene, time: number): number {
  // Relies on beats being ordered by `at`. With beats at 0 and 2, time 1.9 gives index 0 and time
  // 2 gives 1; a time before the first beat also gives 0.
  return Math.max(
    0,
    beats.findLastIndex(({ at }) => at <= time),
  );
}

function isReplayable({ questStoryRecords }: Pet, recordId = ""): boolean {
  const record = questStoryRecords[recordId];
  return Boolean(record?.completed && record.replayable);
}
