/*
 * Advances the battle screen frame by frame: one call moves a single stage, the intro first, then
 * the banner, then either the strategic playback or the classic fight. A request to end the banner
 * that arrives during the intro is kept in battleBannerReleasePending and carried out in the frame
 * where the intro finishes.
 */
import { fusionIntroDuration } from "../../battle/fusion-timing";
import type { Pet } from "../../data/pet";
import { queueSound } from "../presentation/sounds";
import { CLASSIC_BATTLE_TIMINGS, updateClassicBattle } from "./classic";
import { advanceStrategicPlayback } from "./playback";
import { hideBattleBanner } from "./scene";

/** One frame of the battle screen: the intro, then the banner, then the fight. */
export function updateBattleScene(pet: Pet, dt: number): void {
  if (pet.battleBannerActive && pet.battleSubState !== "IDLE") hideBattleBanner(pet);
  if (pet.battleIntroActive) advanceIntro(pet, dt);
  else if (pet.battleBannerActive) advanceBanner(pet, dt);
  else if (pet.battleStrategicResult) advanceStrategicPlayback(pet, dt);
  else updateClassicBattle(pet, dt);
}

function advanceIntro(pet: Pet, dt: number): void {
  pet.battleIntroTimer += dt;
  if (pet.battleIntroTimer < fusionIntroDuration(pet.battleIntroFusions, { withTamers: pet.battleIntroPvp }))
    return;
  // Cleared before endBattleBanner runs, which would otherwise still see an active intro and
  // merely set the pending flag again.
  pet.battleIntroActive = false;
  if (!pet.battleBannerReleasePending) return;
  pet.battleBannerReleasePending = false;
  endBattleBanner(pet);
}

function advanceBanner(pet: Pet, dt: number): void {
  pet.battleBannerTimer += dt;
  // A held banner ignores its time limit; endBattleBanner drops the hold.
  if (!pet.battleBannerHold && pet.battleBannerTimer >= CLASSIC_BATTLE_TIMINGS.BANNER) endBattleBanner(pet);
}

/** Starts the fight, after the intro if one is playing. Returns false if no banner is showing. */
export function endBattleBanner(pet: Pet): boolean {
  pet.battleBannerHold = false;
  if (!pet.battleBannerActive) return false;
  if (pet.battleIntroActive) {
    pet.battleBannerReleasePending = true;
    return true;
  }
  hideBattleBanner(pet);
  pet.battleStateTimer = 0;
  pet.battleStepTimer = 0;
  queueSound(pet, "Battle_Start");
  return true;
}
