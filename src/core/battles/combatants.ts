import type { BattleSide, BattleSnapshot, ScreenSide } from "../../data/battle";
import type { Pet } from "../../data/pet";
import type { PetAction } from "../../data/screens";
import { playAction } from "../presentation/actions";
import { queueSound } from "../presentation/sounds";

export const SCREEN_SIDES: readonly ScreenSide[] = ["PLAYER", "OPPONENT"];

/** The pet's field names for each side. */
export const SIDE_FIELDS = {
  PLAYER: {
    hits: "battleHits",
    health: "playerBattleHP",
    visualHealth: "playerVisualHP",
    x: "playerBattleXOffset",
    y: "playerBattleYOffset",
    rhythm: "playerBattleRhythm",
  },
  OPPONENT: {
    hits: "opponentHits",
    health: "opponentBattleHP",
    visualHealth: "opponentVisualHP",
    x: "opponentBattleXOffset",
    y: "opponentBattleYOffset",
    rhythm: "opponentBattleRhythm",
  },
} as const;

/** The x direction in which each side attacks. */
export const FORWARD: Readonly<Record<ScreenSide, number>> = { PLAYER: 1, OPPONENT: -1 };

/** How far from the center a combatant is hit, in unscaled pixels. */
const IMPACT_DISTANCE = 13;
const RESULT_BALLOON_SECONDS = 3;

export function opposite(side: ScreenSide): ScreenSide {
  return side === "PLAYER" ? "OPPONENT" : "PLAYER";
}

export function presentationSide(pet: Pick<Pet, "battlePlayerSide">, side: BattleSide): ScreenSide {
  return side === pet.battlePlayerSide ? "PLAYER" : "OPPONENT";
}

export function centerX(pet: Pet): number {
  return Math.floor(pet.canvasWidth / 2);
}

/** Where an attack on `target` lands. */
export function impactX(pet: Pet, target: ScreenSide): number {
  return centerX(pet) - FORWARD[target] * IMPACT_DISTANCE * pet.scale;
}

export function resetOffsets(pet: Pet): void {
  pet.playerBattleXOffset = 0;
  pet.playerBattleYOffset = 0;
  pet.opponentBattleXOffset = 0;
  pet.opponentBattleYOffset = 0;
}

/** Does not restart the animation of a pose that is already showing. */
export function setCombatantPose(pet: Pet, side: ScreenSide, pose: PetAction): void {
  if (side === "OPPONENT") pet.opponentBattleAction = pose;
  else if (pet.currentAction !== pose) playAction(pet, pose);
}

/** The pose for taking damage and for losing. Sheets without a sick pose lie down instead. */
export function hurtPoseOf(
  combatant: Pick<BattleSnapshot, "spriteProfile" | "spriteMeta"> | null,
): PetAction {
  const profile = combatant?.spriteProfile ?? combatant?.spriteMeta?.spriteProfile;
  if (!profile?.actions) {
    const format = profile?.format ?? combatant?.spriteMeta?.format;
    return format?.toUpperCase() === "STATICIMAGE" ? "SLEEPING" : "SICK";
  }
  const hasSickPose = Object.entries(profile.actions).some(
    ([action, frames]) => action.trim().toUpperCase() === "SICK" && frames.length > 0,
  );
  return hasSickPose ? "SICK" : "SLEEPING";
}

export function showHurtPose(pet: Pet, side: ScreenSide): void {
  setCombatantPose(pet, side, hurtPoseOf(side === "PLAYER" ? pet : pet.opponent));
}

/** The winner cheers and the loser is hurt. */
export function showResult(pet: Pet, { won, winSound }: { won: boolean; winSound: string }): void {
  const winner = won ? "PLAYER" : "OPPONENT";
  pet.battleSubState = "RESULT";
  pet.battleStateTimer = 0;
  pet.battleResultEmoji = won ? "Happy" : "Mad";
  pet.happyEmojiTimer = RESULT_BALLOON_SECONDS;
  setCombatantPose(pet, winner, "HAPPY");
  showHurtPose(pet, opposite(winner));
  queueSound(pet, won ? winSound : "Defeat");
}
