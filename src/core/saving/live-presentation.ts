/*
 * Carries what a pet is showing from one device to another as plain data. Capturing copies a fixed
 * list of fields and the animation frame, stamped with the server time and the pet's identity.
 * Applying checks identity and age first, then either copies the fields onto the live pet or sends
 * it to the home screen. The identity helpers also serve to reposition a rebuilt pet and to
 * compare two save records.
 */
import type { LivePresentationSnapshot, PetIdentity } from "../../data/live-presentation";
import type { Pet } from "../../data/pet";
import type { PetSaveRecord } from "../../data/save-record";
import { clamp, finiteOr } from "../../shared/numbers";
import { copyData, isRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";
import { checkState, showAction } from "../presentation/actions";
import { serverNow } from "../queues/server-queue";
import { canRestoreScreen } from "./restorable-screens";

/** Snapshots older than this are ignored. */
const MAX_AGE_MS = 15_000;

/**
 * Used for both capturing and applying: a field missing here is neither sent nor accepted. Care
 * values such as hunger are therefore untouched by a snapshot.
 */
const LIVE_PRESENTATION_FIELDS = [
  "screen",
  "menuPage",
  "currentAction",
  "x",
  "flip",
  "battleArea",
  "battleBackground",
  "battleTimer",
  "battleDelay",
  "battleRound",
  "battleHits",
  "opponentHits",
  "battleSubState",
  "battleStateTimer",
  "battleBannerActive",
  "battleBannerTimer",
  "battleBannerHold",
  "battleProjectileX",
  "battleProjectileSpeed",
  "battleProjectileVisible",
  "battleProjectileOwner",
  "battleImpactX",
  "battleStepTimer",
  "battleRoundResult",
  "battleScript",
  "battleIsJumping",
  "playerBattleXOffset",
  "opponentBattleXOffset",
  "playerVisualHP",
  "opponentVisualHP",
  "opponentBattleAction",
  "battleResultEmoji",
  "damageActive",
  "damageTimer",
  "dodgeActive",
  "dodgeTimer",
  "hitFrame",
  "happyEmojiTimer",
  "happyBounceTimer",
  "opponent",
  "opponentPreview",
  "onlineBattleState",
  "onlineBattleHandshake",
  "wendalBattleContext",
  "gilovBattleContext",
  "zurgoBattleContext",
];

/**
 * Uses server time rather than the device's clock, since the receiving device compares it with its
 * own reading of server time.
 */
export function captureLivePresentation(pet: Pet): LivePresentationSnapshot {
  return {
    version: 1,
    capturedAt: serverNow(pet),
    identity: petIdentity(pet),
    presentation: {
      ...pickPresentation({ ...pet }),
      animationFrame: pet.currentAnimation?.currentFrameIndex ?? 0,
    },
  };
}

/** Restores what another device was showing. Returns false if the snapshot is stale or of another pet or form. */
export function applyLivePresentation(pet: Pet, snapshot: unknown): boolean {
  if (!isRecord(snapshot) || !isRecord(snapshot.identity) || !isRecord(snapshot.presentation)) return false;
  // A missing or invalid capture time counts as infinitely old, so the snapshot is ignored.
  const age = serverNow(pet) - finiteOr(snapshot.capturedAt, Number.NEGATIVE_INFINITY);
  if (!presentationMatchesPet(pet, snapshot.identity) || age > MAX_AGE_MS) return false;

  const shown: Partial<Pet> = pickPresentation(snapshot.presentation);
  // The check sees the pet as it would be after applying, so state may come from the snapshot or
  // from the pet itself. Going home still counts as applied, hence true.
  if (shown.screen !== undefined && !canRestoreScreen({ ...pet, ...shown }, shown.screen)) {
    showHomeScreen(pet);
    return true;
  }
  // The action is played before the fields are copied, so that the snapshot's values win over
  // whatever playing it sets.
  pet.playAction(shown.currentAction ?? "WALKING");
  Object.assign(pet, shown);
  const { currentAnimation: animation } = pet;
  if (animation) {
    const frame = nonNegative(snapshot.presentation.animationFrame);
    // The frame must exist in this animation: 99 in one of nine frames becomes 8.
    animation.currentFrameIndex = Math.min(frame, animation.frames.length - 1);
  }
  return true;
}

/** A screen without its state would freeze. Its action and position make no sense at home, so they are skipped too. */
export function showHomeScreen(pet: Pet): void {
  pet.screen = "GAME";
  showAction(pet, "WALKING");
  checkState(pet);
}

/** Copies the presentation fields as JSON-safe data. */
function pickPresentation(source: Record<string, unknown>): Record<string, unknown> {
  // Absent fields are left out, so that assigning the result does not overwrite the pet's values
  // with undefined.
  const shown = LIVE_PRESENTATION_FIELDS.filter((field) => source[field] !== undefined);
  return Object.fromEntries(shown.map((field) => [field, cloneJsonValue(source[field])]));
}

/**
 * JSON would turn NaN and Infinity into null, so a field holding such a number becomes 0.
 */
function cloneJsonValue(value: unknown): unknown {
  return typeof value === "number" ? finiteOr(value, 0) : copyData(value);
}

export function petIdentity(pet: Pet): PetIdentity {
  return {
    cloudPetId: petIdText(pet),
    rosterId: rosterIdOf(pet),
    name: pet.name,
    stage: pet.stage,
    x: pet.x,
    flip: pet.flip,
  };
}

function presentationMatchesPet(pet: Pet, identity: Partial<PetIdentity>): boolean {
  const own = petIdentity(pet);
  // Ids are compared only if both sides have one; roster, name and stage must match in any case.
  if (identity.cloudPetId && own.cloudPetId && identity.cloudPetId !== own.cloudPetId) return false;
  return identity.rosterId === own.rosterId && identity.name === own.name && identity.stage === own.stage;
}

/** Restores a rebuilt pet's position; returns false if the identity is of another pet or form. */
export function applyPetPosition(pet: Pet, identity: PetIdentity | null): boolean {
  if (!identity || !presentationMatchesPet(pet, identity)) return false;
  // If the sprite is wider than the canvas, the upper bound is 0 rather than negative.
  pet.x = clamp(identity.x, 0, Math.max(0, pet.canvasWidth - pet.drawSize));
  pet.flip = identity.flip;
  return true;
}

/** Whether two states are the same pet in the same form. */
export function isSamePetIdentity(a: PetSaveRecord | null, b: PetSaveRecord | null): boolean {
  if (!a || !b) return false;
  const [idA, idB] = [petIdText(a), petIdText(b)];
  if (idA && idB && idA !== idB) return false;
  // Two states without a known roster are not considered the same pet.
  if (!rosterIdOf(a) || rosterIdOf(a) !== rosterIdOf(b) || a.stage !== b.stage) return false;
  const speciesA = a.speciesId || a.entryId;
  const speciesB = b.speciesId || b.entryId;
  // Names are compared only when at least one side has no species id.
  return speciesA && speciesB ? speciesA === speciesB : a.name === (b.name || b.ombrixName);
}

/**
 * Ids may be numbers or strings, so 7 and "7" are made equal here. No id gives an empty string,
 * which the callers treat as unknown.
 */
function petIdText({ cloudPetId, id }: PetSaveRecord): string {
  return String(cloudPetId ?? id ?? "");
}

function rosterIdOf({ rosterId, rosterSettings }: PetSaveRecord): string {
  return rosterId || rosterSettings?.id || "";
}
