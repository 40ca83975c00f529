/*
 * Flattens the pet, the renderer and the online state into one record of attribute values for a
 * given moment. canvasState spreads the defaults first and then one group per topic, so a later
 * group would win if two set the same key. The groups assign nothing to the pet or the renderer,
 * and what lasts between calls here is a cache of serialized animation frames. Lists travel as
 * JSON text, and most absent values become an empty string, zero or false, so that their keys are
 * still written.
 */
import { selectedBattleForm } from "../../core/battles/form-select";
import {
  buildInviteTargetRows,
  buildRankedRows,
  defenderListRows,
  describeRankedPrimaryAction,
} from "../../core/battles/player-lists";
import { balloonFrameAt, isBalloonVisible } from "../../core/care/emotion-balloon";
import { isEvolutionReady } from "../../core/evolution/clock";
import type { VPet } from "../../core/vpet";
import type { OnlineBattleState } from "../../data/online-battles";
import type { PetScreen } from "../../data/screens";
import type { SpriteFrame } from "../../data/sprites";
import { dialogueText, pageText } from "../../events/scenes/encounter-scene";
import { beatEnd } from "../../events/scenes/scene-timing";
import type { AttributeValues as Values } from "../../panels/page-attributes";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { clamp } from "../../shared/numbers";

/**
 * Limits the size of the attribute: an animation of 80 frames is published as its first 64.
 */
const MAX_FRAMES = 64;
/**
 * Stands in for the asset of the frame whose id is "common"; other frames publish their own asset.
 */
const SMALL_FRAME_IMAGE = "assets/common/Frame/mini.png";

/** The views stay empty without the widget bridge. The invitation list has no tabs, but the widget reads the key. */
const DEFAULT_VALUES: Values = {
  widgetFieldGuideRosterName: "",
  widgetFieldGuideEntries: "[]",
  widgetVitalRows: "[]",
  widgetEvolution: '{"timeLabel":"","candidates":[]}',
  onlineTab: "",
};

/**
 * The pet's state as data attributes of the game canvas. The Android home-screen widget depends on these names
 * and formats.
 */
export function canvasState(pet: VPet, renderer: CanvasRenderer, now: number): Values {
  // The publisher later assigns the real widget views over the default keys when the bridge
  // exists. The menu feedback is blank as soon as now reaches menuFeedbackUntil, because the
  // comparison is strict.
  return {
    ...DEFAULT_VALUES,
    widgetReady: true,
    screen: pet.screen,
    menuPage: pet.menuPage,
    ...vitals(pet, now),
    ...body(pet, renderer),
    ...mood(pet, now),
    ...surroundings(renderer),
    ...battle(pet),
    ...questStory(pet),
    ...training(pet),
    ...online(pet),
    ...liveInvite(pet),
    menuFeedback: pet.menuFeedbackUntil > now ? (pet.menuFeedback ?? "") : "",
  };
}

/**
 * Passes the pet's figures on as they are, without the limits that buildVitalsRows applies to
 * hearts. The exceptions are poopCount, which is kept at zero or above, and evolutionReady, which
 * is worked out for now.
 */
function vitals(pet: VPet, now: number): Values {
  // The shorthand below turns these field names into attribute names, so renaming one here also
  // renames the key that the widget reads.
  const { stage, hunger, strength, conditionHearts, weight, age, effort, careScore, battles, wins } = pet;
  const { lightsOn, isCalling, isEvolving, isCleaning, isRebirthing, isDead, isSick, isSleeping } = pet;
  return {
    stage,
    hunger,
    strength,
    conditionHearts,
    weight,
    age,
    effort,
    careScore,
    battles,
    wins,
    energy: pet.energy,
    maxEnergy: pet.maxEnergy,
    lightsOn,
    isCalling,
    isEvolving,
    isCleaning,
    isRebirthing,
    isDead,
    isSick,
    isSleeping,
    evolutionReady: isReadyToEvolve(pet, now),
    paused: pet.isPaused,
    poopCount: Math.max(0, pet.poopCount),
    foodType: pet.foodType ?? "",
    energyRefillOpen: pet.lowEnergyPopup.open,
  };
}

function isReadyToEvolve(pet: VPet, now: number): boolean {
  // A running evolution, or one pending from the story, counts as ready before death, stage or the
  // expired window is considered.
  if (pet.isEvolving || pet._pendingStoryEvolution) return true;
  // The clock is asked last, and just for a living pet above stage 0 whose window has not expired.
  return !pet.isDead && pet.stage > 0 && !pet.zurgoEvolutionWindowExpired && isEvolutionReady(pet, now);
}

function body(pet: VPet, renderer: CanvasRenderer): Values {
  const { width, height } = renderer.bufferCanvas;
  // Each of the three ui values falls back separately. Settings that hold just a scale of 2 give
  // uiScale 2, the pet's own spriteSize and the "grid" style.
  const ui = pet.rosterSettings.settings?.ui;
  return {
    rosterId: pet.rosterId,
    widgetFieldGuideRosterId: pet.rosterId,
    petName: pet.name,
    asset: pet.asset,
    spriteFormat: pet.spriteProfile?.format ?? pet.format,
    canvasWidth: width,
    canvasHeight: height,
    iconLayoutSize: renderer.iconLayoutSize,
    uiScale: ui?.scale ?? pet.scale,
    spriteSize: ui?.spriteSize ?? pet.spriteSize,
    poopStyle: ui?.poopStyle ?? "grid",
    petX: Math.round(pet.x),
    petFlip: pet.flip,
    movementStep: Math.max(1, pet.movementStep),
    currentAction: pet.currentAction,
    transitionDirection: pet.transitionDirection,
    animationFrame: pet.currentAnimation?.currentFrameIndex ?? 0,
    widgetAnimationFrames: animationText(pet.currentAnimation?.frames ?? []),
    cleaningWaveX: Math.round(pet.waveX),
    poopDropActive: pet.poopAnimationTimer > 0,
  };
}

/** Cached by identity: an animation keeps the same frame array while it plays. */
const animationTexts = new WeakMap<readonly SpriteFrame[], string>();

/**
 * The key is the array itself, so a frame changed in place would keep its old text; changed frames
 * need a new array. The weak map lets an entry go once nothing else holds its array.
 */
function animationText(frames: readonly SpriteFrame[]): string {
  const cached = animationTexts.get(frames);
  if (cached !== undefined) return cached;
  const text = JSON.stringify(frames.slice(0, MAX_FRAMES).map(shownFrame));
  animationTexts.set(frames, text);
  return text;
}

/**
 * The mirrored cell is spread in under its own short keys, and a frame without one gets no such
 * keys. A duration that is zero or missing becomes 0.5 before the clamp, so 0 gives 0.5, while
 * 0.01 gives 0.05 and 12 gives 5.
 */
function shownFrame({ clip, mirroredClip, duration }: SpriteFrame): object {
  const { x, y, w, h } = wholeCell(clip);
  const mirrored = mirroredClip && wholeCell(mirroredClip);
  return {
    x,
    y,
    w,
    h,
    duration: clamp(duration || 0.5, 0.05, 5),
    ...(mirrored && { mx: mirrored.x, my: mirrored.y, mw: mirrored.w, mh: mirrored.h }),
  };
}

/**
 * Makes a cell that can be cut from an image: whole numbers, no negative position and no empty
 * side. For example x -3.2, y 10.7, w 0, h 24.9 becomes 0, 10, 16, 24.
 */
function wholeCell({ x, y, w, h }: SpriteFrame["clip"]): SpriteFrame["clip"] {
  const place = (value: number) => Math.max(0, Math.floor(value || 0));
  // Zero and NaN take the default of 16 before rounding, whereas 0.5 rounds down to 0 and is then
  // raised to 1.
  const side = (value: number) => Math.max(1, Math.floor(value || 16));
  return { x: place(x), y: place(y), w: side(w), h: side(h) };
}

/**
 * Active means that there is a mood to show, and visible also needs the balloon to be on at this
 * moment. The emotion therefore stays published while the balloon is off between the two. The
 * frame depends on the time alone and is written even without a mood.
 */
function mood(pet: VPet, now: number): Values {
  const isActive = pet.currentAction !== "EATING" && pet.mood.visible;
  return {
    widgetMoodActive: isActive,
    widgetMoodVisible: isActive && isBalloonVisible(pet.mood, now),
    widgetMoodEmotion: isActive ? Math.max(0, Math.floor(pet.mood.emotion)) : 0,
    widgetMoodFrame: balloonFrameAt(now),
  };
}

function surroundings(renderer: CanvasRenderer): Values {
  const { id, asset, background, backgroundFit } = renderer.getActiveFrameConfig();
  return {
    frameId: id,
    frameAsset: id === "common" ? SMALL_FRAME_IMAGE : asset,
    frameBackground: background,
    frameBackgroundFit: backgroundFit,
    backgroundTheme: renderer.backgroundThemes.selected.id,
    statusScroll: Math.round(renderer.evolveScrollY),
  };
}

function battle(pet: VPet): Values {
  // The player's fusion takes precedence, and the opponent's is published when the player has
  // none.
  const fusion = pet.battleIntroFusions?.player ?? pet.battleIntroFusions?.opponent;
  // The choice is looked up just on its own screen; elsewhere its name is empty and its components
  // are "[]". The form already active is published on any screen.
  const form = pet.screen === "WENDAL_FORM_SELECT" ? selectedBattleForm(pet) : null;
  return {
    battleIntro: pet.battleIntroActive,
    battleIntroTimer: pet.battleIntroTimer,
    battleFusion: fusion?.kind ?? "",
    battleFusionComponents: JSON.stringify(fusion?.components.map(({ name }) => name) ?? []),
    battleSubState: pet.battleSubState,
    battleArea: pet.battleArea,
    questEnemyIndex: pet.questEnemyIndex,
    questAdventureScrollY: Math.round(pet.questAdventureScrollY ?? 0),
    wendalBattleFormSelection: pet.wendalBattleFormSelection ?? 0,
    wendalBattleFormName: form?.name ?? "",
    wendalBattleFormComponents: form ? JSON.stringify(form.componentRefs) : "[]",
    wendalActiveBattleForm: pet.wendalActiveBattleForm?.name ?? "",
  };
}

function questStory(pet: VPet): Values {
  const scene = pet.screen === "QUEST_ENCOUNTER" ? pet.questEncounterScene : null;
  // The index is blank rather than 0 without a scene, since 0 is the first beat.
  if (!scene) return { questStoryBeatIndex: "", questStoryTimer: "", questStoryWaitingForConfirm: false };
  const { definition, beatIndex, timer, dialogueChars } = scene;
  const beat = definition.beats?.[beatIndex];
  // The page must be fully typed and the beat's time used up. The margin of 0.01 absorbs rounding
  // in the timer: a beat that ends at 3 counts as finished from 2.99.
  const isTyped =
    dialogueChars >= pageText(scene, beat).length && timer >= beatEnd(definition, beatIndex) - 0.01;
  // A beat waits unless waitForInput is exactly false, so leaving the setting out means waiting. A
  // beat without dialogue text does not wait. The timer is text with three decimals, such as
  // "1.500".
  return {
    questStoryBeatIndex: beatIndex,
    questStoryTimer: timer.toFixed(3),
    questStoryWaitingForConfirm: dialogueText(beat) !== "" && beat?.waitForInput !== false && isTyped,
  };
}

/**
 * playBubbles tells two cases apart: "[]" is the PLAY screen without bubbles, and an empty string
 * is any other screen.
 */
function training(pet: VPet): Values {
  const { playState, screen } = pet;
  const bubbles = playState?.bubbles.map(({ id, x, y }) => ({ id, x: Math.round(x), y: Math.round(y) }));
  return {
    trainingPower: Math.round(pet.trainingPower),
    trainingPaused: pet.trainingPaused,
    trainingDifficultyMenuOpen: pet.trainingDifficultyMenuOpen,
    playLevel: playState?.config.level ?? "",
    playHits: playState?.hits ?? 0,
    playBubbles: screen === "PLAY" ? JSON.stringify(bubbles ?? []) : "",
  };
}

/**
 * Gives the visible row count for the screens that list rows; a screen without an entry counts as
 * 0.
 */
const ONLINE_ROWS: Partial<Record<PetScreen, (state: OnlineBattleState) => unknown[]>> = {
  ONLINE_INVITE_LIST: buildInviteTargetRows,
  ONLINE_DEFENDER_LIST: defenderListRows,
  ONLINE_RANKED_LIST: buildRankedRows,
};

function online({ screen, onlineBattle }: VPet): Values {
  const ranked = onlineBattle?.rankedState;
  // The button and the detail belong to the ranked list, so they are blank on other screens. Rank,
  // pet id and participation come from rankedState and do not depend on the screen.
  const ladder = screen === "ONLINE_RANKED_LIST" ? onlineBattle : null;
  const button = ladder && describeRankedPrimaryAction(ladder);
  // Index 0 is a valid detail, which is why the scroll below tests for null and not for a falsy
  // value.
  const detail = ladder?.rankedDetailIndex;
  return {
    onlineMode: onlineBattle?.mode ?? "",
    onlineError: onlineBattle?.error ?? "",
    onlineStatus: onlineBattle?.status ?? "",
    onlineSearch: onlineBattle?.searchQuery ?? "",
    onlineLoading: onlineBattle?.loading ?? false,
    onlineSelection: onlineBattle?.selection ?? 0,
    onlineVisibleCount: (onlineBattle && ONLINE_ROWS[screen]?.(onlineBattle).length) ?? 0,
    onlineOpponentCount: onlineBattle?.opponents.length ?? 0,
    onlineTargetCount: onlineBattle?.targets.length ?? 0,
    onlineInvitationCount: onlineBattle?.invitations.length ?? 0,
    onlineRankedParticipating: ranked ? ranked.participating === true : "",
    onlineRankedRank: ranked?.me?.rank ?? "",
    onlineRankedPetId: ranked?.me?.petId ?? "",
    onlineRankedPrimaryLabel: button?.label ?? "",
    onlineRankedPrimaryAction: button?.action ?? "",
    onlineRankedDetail: detail ?? "",
    onlineRankedDetailScroll: detail == null ? "" : Math.max(0, ladder?.rankedDetailScroll ?? 0),
  };
}

/**
 * The flag follows the invitation itself, so an invitation without a requester or a snapshot still
 * counts and just leaves those names blank.
 */
function liveInvite({ liveInvitePopout }: VPet): Values {
  const invitation = liveInvitePopout?.invitation;
  return {
    liveInvite: invitation !== undefined,
    liveInviteId: invitation?.id ?? "",
    liveInviteRequester: invitation?.requester?.name ?? "",
    liveInviteOmbrix: invitation?.attackerSnapshot?.name ?? "",
  };
}
