/*
 * Turns the events of a decided battle into what the screen shows: running moves, popups,
 * collisions, special-move portraits, health values and sounds. The playback loop hands over
 * events as they fall due, and applyPresentationEvent picks the handler by type. The handlers
 * write values and fresh timers to the pet; the playback loop then counts the timers down, and the
 * motion code derives offsets and poses from them. Events name a side as attacker or defender, so
 * presentationSide converts it to a screen side before anything is stored per side.
 */
import { cutInRoll } from "../../battle/cut-in-roll";
import type { CollisionOutcome, PresentationEvent, ScreenSide } from "../../data/battle";
import type { BattleDamagePopup, Timed } from "../../data/battle-scene";
import type { Pet } from "../../data/pet";
import { queueSound } from "../presentation/sounds";
import {
  centerX,
  impactX,
  opposite,
  presentationSide,
  SCREEN_SIDES,
  SIDE_FIELDS,
  setCombatantPose,
  showHurtPose,
} from "./combatants";

type EventOf<Type extends PresentationEvent["type"]> = Extract<PresentationEvent, { type: Type }>;

/** Display times in seconds. */
const IMPACT_SECONDS = 0.46;
const LARGE_COLLISION_SECONDS = 0.9;
const MOVE_LABEL_SECONDS = 0.95;
const PORTRAIT_SECONDS = 1;

/** Shows one scheduled event and queues its sound. */
export function applyPresentationEvent(pet: Pet, event: PresentationEvent): void {
  // A type not named in this chain is treated as the end of the battle: it only stores the time at
  // which the result may appear, and the playback loop waits for that time.
  if (event.type === "action") showAction(pet, event);
  else if (event.type === "collision") showCollision(pet, event);
  else if (event.type === "action-cancelled") endMove(pet, event);
  else if (event.type === "miss") showMiss(pet, event);
  else if (event.type === "damage") showDamage(pet, event);
  else if (event.type === "item") showItem(pet, event);
  else pet.battlePendingResultAtMs = event.presentationEndAt;
  queueSound(pet, battleEventSound(event) ?? "");
}

export function battleEventSound(event: PresentationEvent): string | null {
  switch (event.type) {
    case "action":
      return event.moveKind === "projectile" ? "Battle_Projectile" : "Attack";
    case "collision":
      return event.large ? "Battle_Clash" : "Battle_Impact";
    case "damage":
      // The collision has its own sound.
      if (event.collision) return null;
      // Guarding outranks a critical hit here, whereas popupPriority ranks them the other way
      // round. A hit that is both sounds guarded but shows "CRIT".
      if (event.guarded || event.absorbed > 0) return "Battle_Guard";
      return event.critical ? "Battle_Clash" : "Battle_Impact";
    case "item":
      return "Decision";
    default:
      return null;
  }
}

function showAction(pet: Pet, event: EventOf<"action">): void {
  const side = presentationSide(pet, event.side);
  const { special, motionStartsAt: launchedAt, presentationEndAt: resolvedAt } = event;
  const name = event.moveName || event.move || (special ? "Special" : "Attack");
  if (pet.battleActiveActions) {
    // The spread makes a copy, so resolveAction can later move resolvedAt without changing the
    // scheduled event.
    pet.battleActiveActions[side] = { ...event, launchedAt, resolvedAt, presentationMotion: null };
  }
  // The rhythm gauge measures its progress from this time. endMove moves it on to the moment the
  // move ends.
  pet.battleRhythmPhaseAt[side] = event.atMs;
  pet.battleProjectileOwner = side;
  // Special moves get a portrait instead of a label, and physical moves get neither. An unlabelled
  // move also clears the label of the move before it.
  const isLabelled = !special && event.moveKind !== "physical";
  pet.battleMoveLabel = isLabelled ? { side, name, special: false, ...timed(MOVE_LABEL_SECONDS) } : null;
  if (special) queuePortrait(pet, side, name, event.id);
  setCombatantPose(pet, side, special ? "STANDING" : "BATTLE_WALKING");
}

function queuePortrait(pet: Pet, side: ScreenSide, name: string, eventId: number): void {
  const ombrixName =
    side === "PLAYER"
      ? pet.battlePlayerSnapshot?.name || pet.name
      : pet.battleOpponentSnapshot?.name || pet.opponent?.name || "";
  const roll = cutInRoll(pet.battleStrategicResult?.seed ?? 0, eventId, side);
  const portrait = { side, name, ombrixName, cutInRoll: roll, ...timed(PORTRAIT_SECONDS) };
  // One portrait shows at a time. A queued one keeps its full second, because only the shown
  // portrait is counted down.
  if (pet.battleSpecialPortrait) pet.battleSpecialPortraitQueue.push(portrait);
  else pet.battleSpecialPortrait = portrait;
}

function showCollision(pet: Pet, event: EventOf<"collision">): void {
  const { attackerMoveKind, defenderMoveKind, attackerSpecial, defenderSpecial, large } = event;
  // A collision ends the moves of both sides, while a miss or a hit ends just the attacker's.
  for (const side of SCREEN_SIDES) resolveAction(pet, side, event.presentationEndAt);
  const center = centerX(pet);
  // impactX is recalculated from baseImpactX while the sprites sway, so the shifts don't add up
  // from frame to frame. hitTimer runs for 0.46 s even when a large collision lasts 0.9 s.
  pet.battleCollision = {
    outcome: event.outcome.toUpperCase() as Uppercase<CollisionOutcome>,
    winner: event.winner ? presentationSide(pet, event.winner) : null,
    attackerMoveKind,
    defenderMoveKind,
    attackerSpecial,
    defenderSpecial,
    large,
    impactX: center,
    baseImpactX: center,
    ...timed(large ? LARGE_COLLISION_SECONDS : IMPACT_SECONDS),
    hitTimer: IMPACT_SECONDS,
    hitDuration: IMPACT_SECONDS,
    motion: null,
  };
  pet.battleImpactX = center;
  pet.battleProjectileVisible = false;
}

/** Ends the move of the event's side, and returns that side. */
function endMove(pet: Pet, event: EventOf<"action-cancelled" | "miss" | "damage">): ScreenSide {
  const side = presentationSide(pet, event.side);
  resolveAction(pet, side, event.presentationEndAt);
  pet.battleRhythmPhaseAt[side] = event.atMs;
  return side;
}

/**
 * Does nothing if the side has no running move. The action itself stays in place until the clock
 * has passed resolvedAt; updateBattleMotion then removes it.
 */
function resolveAction(pet: Pet, side: ScreenSide, atMs: number): void {
  const action = pet.battleActiveActions?.[side];
  if (action) action.resolvedAt = atMs;
}

function showMiss(pet: Pet, event: EventOf<"miss">): void {
  // The event's side is the one that attacked and missed, so the dodge belongs to the other side.
  const target = opposite(endMove(pet, event));
  pet.dodgeActive = true;
  pet.dodgeTimer = IMPACT_SECONDS;
  pet.battleIsJumping = false;
  offerPopup(pet, { ...emptyPopup(target, event.atMs), label: "MISS" });
}

function showDamage(pet: Pet, event: EventOf<"damage">): void {
  const { damage, absorbed, guarded = false, critical, collision } = event;
  const attacker = endMove(pet, event);
  const target = opposite(attacker);
  // The event carries the health left after the hit, so nothing is subtracted here. The visible
  // bar follows gradually in the playback loop.
  pet[SIDE_FIELDS[target].health] = Math.max(0, event.health);
  // A fully guarded hit with 0 damage counts too, although it causes no hurt pose.
  pet[SIDE_FIELDS[attacker].hits] += 1;
  if (damage > 0) showHurtPose(pet, target);
  pet.battleProjectileOwner = attacker;
  pet.battleImpactX = impactX(pet, target);
  pet.damageActive = true;
  pet.damageTimer = IMPACT_SECONDS;
  const label = critical ? "CRIT" : "";
  offerPopup(pet, {
    ...emptyPopup(target, event.atMs),
    damage,
    absorbed,
    guarded,
    critical,
    collision,
    label,
  });
}

function showItem(pet: Pet, event: EventOf<"item">): void {
  if (event.kind !== "heal") return;
  // Unlike in a damage event, the side here is the one whose health changes.
  const side = presentationSide(pet, event.side);
  pet[SIDE_FIELDS[side].health] = Math.max(0, event.health);
  pet.battleDamagePopup = {
    ...emptyPopup(side, event.atMs),
    healing: true,
    amount: Math.max(0, event.amount),
  };
}

/** Of several outcomes at the same time, the most telling one stays. */
function offerPopup(pet: Pet, popup: BattleDamagePopup): void {
  const shown = pet.battleDamagePopup;
  // A popup with a different time always replaces the shown one, and so does one of equal
  // priority. With a critical hit (3) shown at 0 ms, a miss (0) at 0 ms is dropped, but a miss at
  // 1 ms takes over.
  if (shown?.atMs === popup.atMs && popupPriority(popup) < popupPriority(shown)) return;
  pet.battleDamagePopup = popup;
}

function popupPriority({ critical, guarded, absorbed, healing, damage }: BattleDamagePopup): number {
  if (critical) return 3;
  if (guarded || absorbed > 0) return 2;
  return healing || damage > 0 ? 1 : 0;
}

function emptyPopup(target: ScreenSide, atMs: number): BattleDamagePopup {
  const plain = { damage: 0, absorbed: 0, guarded: false, critical: false, collision: null };
  return { target, ...plain, label: "", atMs, ...timed(IMPACT_SECONDS) };
}

function timed(seconds: number): Timed {
  return { timer: seconds, duration: seconds };
}
