/*
 * Runs a battle from two snapshots, a seed and a move authority, all state living in one `Battle`
 * record that the rule modules change in place. Each step moves the clock, lets items act,
 * launches ready moves, resolves due impacts and finally checks the time limit. The attacker is
 * handled before the defender throughout, which fixes the order of random draws. Callers advance
 * the clock, read the state whenever they like and fetch the result after the end.
 */
import type { BattleSnapshot, StrategicBattleResult } from "../data/battle";
import { parkMiller, parkMillerSeed, type Random } from "../shared/random";
import {
  type Battle,
  type BattleState,
  battleResult,
  battleState,
  finishBattle,
  moveFields,
  pushEvent,
} from "./battle";
import { type BattleCombatant, combatantView, createCombatant } from "./combatant";
import { resolvePendingActions } from "./exchange";
import { useAutomaticItem } from "./item-use";
import type { MoveChooser } from "./move-choice";
import type { BattleMove, MoveList } from "./moves";

/** Decides which moves a combatant has and which of them it uses next. */
export interface MoveAuthority {
  /**
   * Handed on without its object, so it must work without `this`.
   */
  getBattleMoves(snapshot: BattleSnapshot): MoveList;
  /**
   * Draws from the battle's shared generator, so a change in the number of draws alters the rest
   * of the battle.
   */
  chooseBattleMove(chooser: MoveChooser, random: Random): BattleMove;
}

export interface BattleOptions {
  attacker: BattleSnapshot;
  defender: BattleSnapshot;
  seed: number;
  moveAuthority: MoveAuthority;
}

export const TIME_LIMIT_MS = 45000;
/**
 * Times are checked once per step: a combatant ready at 350 ms launches at 360.
 */
const STEP_MS = 40;

/**
 * A deterministic battle whose clock runs only in `advance`. Page and server replay each other's battles: the
 * same snapshots and seed must give the same result, so the order and number of random draws must not change.
 */
export class StrategicBattleEngine {
  readonly #battle: Battle;
  readonly #moveAuthority: MoveAuthority;

  constructor({ attacker, defender, seed, moveAuthority }: BattleOptions) {
    if (!attacker || !defender) {
      throw new Error("StrategicBattleEngine requires attacker and defender snapshots");
    }
    if (!moveAuthority?.getBattleMoves || !moveAuthority.chooseBattleMove) {
      throw new Error("StrategicBattleEngine requires a battle move authority");
    }
    this.#moveAuthority = moveAuthority;
    this.#battle = {
      seed: parkMillerSeed(seed),
      random: parkMiller(seed),
      combatants: {
        attacker: createCombatant("attacker", attacker, moveAuthority.getBattleMoves),
        defender: createCombatant("defender", defender, moveAuthority.getBattleMoves),
      },
      elapsedMs: 0,
      outcome: null,
      timeline: [],
      rounds: [],
    };
    const { combatants } = this.#battle;
    // Becomes event 1 at 0 ms and records both sides before anything has changed them.
    pushEvent(this.#battle, {
      type: "battle-start",
      attacker: combatantView(combatants.attacker, 0),
      defender: combatantView(combatants.defender, 0),
    });
  }

  /** Advances the battle in fixed steps, stopping early if it ends. */
  advance(milliseconds = STEP_MS): BattleState {
    // A remainder runs as a shorter step, which shifts the later ones: two calls with 60 stop at
    // 40, 60, 100 and 120, one call with 120 at 40, 80 and 120. Use multiples of 40 where results
    // must match.
    for (let left = milliseconds; left > 0 && !this.#battle.outcome; left -= STEP_MS) {
      this.#step(Math.min(STEP_MS, left));
    }
    return this.getState();
  }

  getState(): BattleState {
    return battleState(this.#battle);
  }

  /** Returns null while the battle is running. */
  getResult(): StrategicBattleResult | null {
    return battleResult(this.#battle);
  }

  #step(milliseconds: number): void {
    const battle = this.#battle;
    const { attacker, defender } = battle.combatants;
    battle.elapsedMs += milliseconds;
    // Before the launches, so a recovery cut short by an item can end in this very step.
    useAutomaticItem(battle, attacker);
    useAutomaticItem(battle, defender);
    this.#launchReadyAction(attacker);
    this.#launchReadyAction(defender);
    resolvePendingActions(battle);
    // Checked last, so a knockout in the final step takes precedence over the timeout.
    if (!battle.outcome && battle.elapsedMs >= TIME_LIMIT_MS) finishByTimeout(battle);
  }

  #launchReadyAction(combatant: BattleCombatant): void {
    const battle = this.#battle;
    const { elapsedMs } = battle;
    if (combatant.pendingAction || elapsedMs < combatant.readyAtMs) return;

    // The chooser receives no clock of its own, so the time must be on the combatant before the
    // call.
    combatant.elapsedMs = elapsedMs;
    const move = this.#moveAuthority.chooseBattleMove(combatant, battle.random);
    // Use and cooldown are charged at launch, so a special that is cancelled later still costs
    // both.
    if (move.special) {
      combatant.specialUses += 1;
      combatant.specialReadyAt = elapsedMs + move.cooldownMs;
    }
    combatant.lastMoveKind = move.kind;
    const impactAt = elapsedMs + move.impactDelayMs;
    combatant.pendingAction = { side: combatant.side, move, launchedAt: elapsedMs, impactAt };
    pushEvent(battle, {
      type: "action",
      ...moveFields(combatant.side, move),
      skill: move.skill ?? null,
      skillId: move.skillId ?? null,
      effectAssetRef: move.effectAssetRef ?? null,
      impactAt,
      phase: "windup",
    });
  }
}

/** The higher health ratio wins; ties go to the faster side, then to the attacker. */
function finishByTimeout(battle: Battle): void {
  const { attacker, defender } = battle.combatants;
  // Compares shares, not points: 120 of 200 beats 150 of 300.
  const lead = attacker.health / attacker.maxHealth - defender.health / defender.maxHealth;
  const attackerWins = lead === 0 ? attacker.stats.speed >= defender.stats.speed : lead > 0;
  finishBattle(battle, attackerWins ? "attacker" : "defender", "timeout");
}
