/*
 * Runs the clock of a battle that has a timeline and keeps everything on screen in step with it.
 * Each frame applies the events that have fallen due, updates gauges and offsets, counts down the
 * timers and eases the health bars. It then shows the result when its time has come, and a later
 * frame ends the scene.
 */
import type { Timed } from "../../data/battle-scene";
import type { Pet } from "../../data/pet";
import { SCREEN_SIDES, SIDE_FIELDS, showResult } from "./combatants";
import { finishBattleScene } from "./finish";
import { applyPresentationEvent } from "./playback-events";
import { updateBattleMotion, updateBattleRhythms, updateCombatantActions } from "./playback-motion";

/** The clock stops this long after the last event. */
const CLOCK_OVERRUN_MS = 600;
const RESULT_SECONDS = 1.8;
/** The share of the gap that a health bar closes per second. */
const HEALTH_EASING = 7;

/** Plays one frame of a battle that has a timeline. The outcome is fixed; this only shows it. */
export function advanceStrategicPlayback(pet: Pet, seconds: number): void {
  // A negative frame time counts as 0, so the clock never runs backwards.
  const dt = Math.max(0, seconds);
  if (pet.battleSubState !== "RESULT") pet.battleSubState = "STRATEGIC";
  pet.battleStateTimer += dt;
  pet.battleStrategicElapsedMs = Math.min(
    pet.battleStrategicElapsedMs + dt * 1000,
    pet.battlePresentationDurationMs + CLOCK_OVERRUN_MS,
  );

  // Events come first so that a new move already has its motion in this frame. Timers tick after
  // the offsets are computed, so a new popup starts from its full time.
  applyDueEvents(pet);
  updateBattleRhythms(pet);
  updateBattleMotion(pet);
  tickPresentationTimers(pet, dt);
  for (const side of SCREEN_SIDES) {
    const { health, visualHealth } = SIDE_FIELDS[side];
    // A gap of 10 closes by 3.5 in a frame of 0.05 s. The cap of 1 stops long frames from
    // overshooting.
    pet[visualHealth] += (pet[health] - pet[visualHealth]) * Math.min(1, HEALTH_EASING * dt);
  }

  if (pet.battleSubState === "RESULT") {
    if (pet.battleStateTimer >= RESULT_SECONDS) finishBattleScene(pet);
  } else if (
    pet.battleStrategicElapsedMs >= (pet.battlePendingResultAtMs ?? pet.battlePresentationDurationMs)
  ) {
    showStrategicResult(pet);
  }
}

function applyDueEvents(pet: Pet): void {
  for (;;) {
    const event = pet.battlePresentationTimeline?.[pet.battlePresentationTimelineIndex];
    if (!event || event.atMs > pet.battleStrategicElapsedMs) return;
    // Advancing first means that nextActionAt no longer sees the applied event as upcoming. With
    // events at 0, 300 and 900 ms and the clock at 500, two are applied and the index ends at 2.
    pet.battlePresentationTimelineIndex += 1;
    applyPresentationEvent(pet, event);
  }
}

function tickPresentationTimers(pet: Pet, dt: number): void {
  pet.battleMoveLabel = countDown(pet.battleMoveLabel, dt);
  pet.battleDamagePopup = countDown(pet.battleDamagePopup, dt);
  pet.battleCollision = countDown(pet.battleCollision, dt);
  if (pet.battleCollision) pet.battleCollision.hitTimer = Math.max(0, pet.battleCollision.hitTimer - dt);
  // When a portrait runs out, the next in the queue replaces it in the same frame.
  pet.battleSpecialPortrait =
    countDown(pet.battleSpecialPortrait, dt) ?? pet.battleSpecialPortraitQueue.shift() ?? null;
  pet.damageTimer = Math.max(0, pet.damageTimer - dt);
  pet.damageActive = pet.damageTimer > 0;
  pet.dodgeTimer = Math.max(0, pet.dodgeTimer - dt);
  pet.dodgeActive = pet.dodgeTimer > 0;
  if (!pet.dodgeActive) pet.battleIsJumping = false;
  updateCombatantActions(pet);
}

/** Returns null once the time is up. */
function countDown<Shown extends Timed>(shown: Shown | null, dt: number): Shown | null {
  if (!shown) return null;
  shown.timer -= dt;
  return shown.timer > 0 ? shown : null;
}

function showStrategicResult(pet: Pet): void {
  const won = pet.battleStrategicResult?.winner === pet.battlePlayerSide;
  pet.battlePlayerWon = won;
  pet.battleProjectileVisible = false;
  // Drops unfinished moves, so that neither sprite goes on attacking behind the result.
  pet.battleActiveActions = { PLAYER: null, OPPONENT: null };
  showResult(pet, { won, winSound: "Battle_Won" });
}
