/*
 * Moves a pet onto the battle screen and back to the home screen. All state lives on the pet:
 * entering resets what the last battle left, assigns the two sides and then, if a decided result
 * with a timeline is given, prepares its playback. Without such a result the classic hit values
 * stay in place. Entering and leaving share the clearing of effects and the waking of the pet, so
 * a change to either helper affects both directions.
 */
import { getFusionIntro, hasFusionIntro } from "../../battle/fusion-intro";
import { scheduleBattleTimeline } from "../../battle/schedule";
import type { OpponentPreview } from "../../data/battle-fields";
import type { BattleSceneOptions } from "../../data/battle-scene";
import type { Pet } from "../../data/pet";
import { queueFieldGuideDiscovery } from "../../events/scenes/discoveries";
import { checkState, playAction } from "../presentation/actions";
import { queueSound } from "../presentation/sounds";
import { AWAKE_SECONDS } from "../sleep/sleep";
import { prepareForUserAction } from "../sleep/sleep-actions";
import { restoreBaseForm } from "./battle-forms";
import { resetOffsets } from "./combatants";
import { clearBattleContexts } from "./contexts";
import { CLASSIC_HITS_TO_WIN, newCombatantFields, newIntroFields, newPlaybackFields } from "./new-fields";

export function enterBattleScreen(
  pet: Pet,
  opponent: OpponentPreview,
  options: BattleSceneOptions = {},
): void {
  // Only the entry replaces a SLEEPING action itself; the exit calls checkState instead.
  interruptSleepForBattle(pet, { refreshSleepingAction: true });
  pet.screen = "BATTLE";
  // A fade that is under way would otherwise leave the battle when it ends.
  pet.transitionDirection = 0;
  pet.transitionAlpha = 0;
  pet.transitionTarget = null;
  pet._battleStartedAtMs = pet.environment.now();
  pet.flip = false;
  pet.opponent = opponent;
  queueFieldGuideDiscovery(pet, opponent.name, opponent.rosterId);

  // Has to run before the banner and intro fields are filled in below, because it hides the banner
  // and resets the intro and playback.
  clearEffects(pet);
  resetOffsets(pet);
  pet.battleHits = 0;
  pet.opponentHits = 0;
  pet.battleRound = 1;
  // A background of nothing but spaces counts as none.
  pet.battleBackground = options.battleBackground?.trim() || null;
  pet.battleSubState = "IDLE";
  pet.battleStateTimer = 0;
  pet.battleStepTimer = 0;
  pet.battleBannerActive = true;
  pet.battleBannerHold = options.holdBannerUntilReady ?? false;
  pet.battleProjectileOwner = options.initialProjectileOwner ?? "PLAYER";
  pet.battleImpactX = null;
  pet.opponentBattleAction = "WALKING";
  // Classic values, which setupStrategicPlayback replaces with real health when there is a
  // timeline to play.
  pet.playerVisualHP = CLASSIC_HITS_TO_WIN;
  pet.opponentVisualHP = CLASSIC_HITS_TO_WIN;

  // The sides come first, because the playback reads the player's side and both snapshots from the
  // pet. The sound comes last, because it depends on the fusions that the playback finds.
  assignSides(pet, options);
  setupStrategicPlayback(pet, options);
  queueSound(pet, hasFusionIntro(pet.battleIntroFusions) ? "Evolution" : "Battle_Awaiting_Start");
}

/** Replaces everything that is known about the combatants of the previous battle. */
function assignSides(pet: Pet, options: BattleSceneOptions): void {
  const { playerSide = "attacker", attackerSnapshot = null, defenderSnapshot = null } = options;
  // Snapshots arrive by role and are stored by owner. If the player defends, the defender's
  // snapshot becomes the player's and the attacker's becomes the opponent's.
  const attacks = playerSide === "attacker";
  Object.assign(pet, newCombatantFields());
  pet.battlePlayerSide = playerSide;
  pet.battlePlayerSnapshot = attacks ? attackerSnapshot : defenderSnapshot;
  pet.battleOpponentSnapshot = attacks ? defenderSnapshot : attackerSnapshot;
}

/** Prepares the playback and the intro. A result without a timeline or statistics leaves the battle classic. */
function setupStrategicPlayback(pet: Pet, options: BattleSceneOptions): void {
  const { strategicResult: result, pvpIntro = false, playerTamer = null, opponentTamer = null } = options;
  // Returning here also ignores the PvP intro and the tamers.
  if (!result?.timeline?.length || !result.stats?.attacker || !result.stats.defender) return;

  const schedule = scheduleBattleTimeline(result.timeline);
  pet.battleStrategicResult = result;
  pet.battlePresentationTimeline = schedule;
  // Takes the latest end of all events, since the last event in the list need not be the last to
  // finish.
  pet.battlePresentationDurationMs = Math.max(0, ...schedule.map((event) => event.presentationEndAt));
  pet.battleActiveActions = { PLAYER: null, OPPONENT: null };

  const own = pet.battlePlayerSide;
  const other = own === "attacker" ? "defender" : "attacker";
  pet.playerBattleStats = result.stats[own];
  pet.opponentBattleStats = result.stats[other];
  // A maximum of 0 or a missing one falls back to the health in the statistics, and the result is
  // at least 1. A maximum of 0 with a health of 30 gives 30; if both are 0, it gives 1.
  pet.playerMaxHP = Math.max(1, result[`${own}MaxHealth`] || result.stats[own].health);
  pet.opponentMaxHP = Math.max(1, result[`${other}MaxHealth`] || result.stats[other].health);
  pet.playerBattleHP = pet.playerMaxHP;
  pet.playerVisualHP = pet.playerMaxHP;
  pet.opponentBattleHP = pet.opponentMaxHP;
  pet.opponentVisualHP = pet.opponentMaxHP;

  pet.battleIntroFusions = {
    player: getFusionIntro(pet.battlePlayerSnapshot),
    opponent: getFusionIntro(pet.battleOpponentSnapshot),
  };
  pet.battleIntroPvp = pvpIntro;
  // A PvP battle has an intro even if neither side is a fusion.
  pet.battleIntroActive = pvpIntro || hasFusionIntro(pet.battleIntroFusions);
  pet.battleTamerProfiles = { player: playerTamer, opponent: opponentTamer };
}

/** Returns to the home screen. The hit counters, the outcome and the combatants' records stay readable. */
export function exitBattleScreen(pet: Pet): void {
  pet._lastBattleEndedAtMs = pet.environment.now();
  pet.screen = "GAME";
  pet.opponent = null;
  pet.battleScript = null;
  pet.battleBackground = null;
  pet.onlineBattleHandshake = null;
  pet.onlineBattleState = null;
  clearEffects(pet);
  restoreBaseForm(pet);
  clearBattleContexts(pet);
  interruptSleepForBattle(pet);
  // Runs last, when the pet is awake, in its base form and back on the home screen.
  checkState(pet);
}

/**
 * Leaves the hit counters alone: the entry resets them itself, so they outlast the exit.
 */
function clearEffects(pet: Pet): void {
  Object.assign(pet, newPlaybackFields(), newIntroFields());
  hideBattleBanner(pet);
  pet.battleResultEmoji = null;
  pet.happyEmojiTimer = 0;
  pet.happyBounceTimer = 0;
  pet.battleProjectileVisible = false;
  pet.damageActive = false;
  pet.damageTimer = 0;
  pet.dodgeActive = false;
  pet.dodgeTimer = 0;
  pet.battleIsJumping = false;
}

export function hideBattleBanner(pet: Pet): void {
  pet.battleBannerActive = false;
  pet.battleBannerTimer = 0;
  pet.battleBannerHold = false;
}

/** Wakes the pet and keeps it up for an hour. */
function interruptSleepForBattle(pet: Pet, { refreshSleepingAction = false } = {}): void {
  // Noted before prepareForUserAction runs, so that it describes the pet as it was found.
  const looksAsleep = pet.currentAction === "SLEEPING";
  if (pet.isSleeping || !pet.lightsOn || pet._sleepPendingTimer > 0) prepareForUserAction(pet);
  pet.isSleeping = false;
  pet.lightsOn = true;
  pet._sleepPendingTimer = 0;
  pet._sleepPendingManualOverride = false;
  pet._manualSleepOverride = false;
  pet._sleepBalloonTimer = 0;
  // The maximum keeps a longer waking time that is already running.
  pet.wakeUpTimer = Math.max(pet.wakeUpTimer, AWAKE_SECONDS);
  if (refreshSleepingAction && looksAsleep) playAction(pet, "WALKING");
}
