/*
 * Runs whole battles through the engine and checks their outcome, event order and timing. Most
 * cases use `duel`, which gives each side one fixed move, so that a single rule decides what
 * happens. The default strike launches at 360 ms and lands at 760 ms, which is why many tests
 * advance exactly that far and read the last event. Full simulations with pinned seeds guard the
 * replay guarantee.
 */
import { describe, expect, it } from "vitest";
import type { BattleSnapshot, BattleTimelineEvent } from "../data/battle";
import { type BattleOptions, StrategicBattleEngine } from "./engine";
import { chooseBattleMove } from "./move-choice";
import { type BattleMove, getBattleMoves } from "./moves";
import { simulateSnapshotBattle } from "./simulation";

/**
 * Both sides start from the same values, so differences come from the seed, the moves or a test's
 * overrides. "Free" is neutral and keeps attribute edges out of the numbers.
 */
function plain(name: string): BattleSnapshot {
  return {
    name,
    power: 50,
    strength: 0,
    effort: 0,
    minWeight: 10,
    weight: 10,
    attribute: "Free",
    skill: 1,
  };
}

/**
 * With accuracy and clash power at 1 and equal attack stats, `power` alone sets the ratio between
 * two colliding moves.
 */
const STRIKE: BattleMove = {
  id: "strike",
  name: "Strike",
  kind: "physical",
  power: 100,
  accuracy: 1,
  clashPower: 1,
  recoveryMultiplier: 1,
  impactDelayMs: 400,
  cooldownMs: 0,
  special: false,
};
const SHOT: BattleMove = { ...STRIKE, id: "shot", name: "Shot", kind: "projectile" };
/** Never lands before the time limit. */
const ENDLESS: BattleMove = { ...STRIKE, impactDelayMs: 90000 };

/** A battle in which each side knows a single move; both launch it at 360 ms. */
function duel(attack: BattleMove, defence: BattleMove, options: Partial<BattleOptions> = {}) {
  // Overrides are merged into the plain snapshot. They must leave `name` alone, since the move
  // lookup below tells the sides apart by it.
  const attacker = { ...plain("Alpha"), ...options.attacker };
  const defender = { ...plain("Beta"), ...options.defender };
  // The merged snapshots come after the spread of `options`; otherwise the partial overrides would
  // replace them.
  return new StrategicBattleEngine({
    seed: 1,
    ...options,
    attacker,
    defender,
    moveAuthority: {
      getBattleMoves: ({ name }) => [name === "Alpha" ? attack : defence],
      chooseBattleMove: ({ moves }) => moves[0],
    },
  });
}

/** Describes the events at the moment of the first impact. */
function firstLanding(engine: StrategicBattleEngine): string[] {
  // Long enough for any duel to reach its time limit, so a result exists afterwards.
  engine.advance(45000);
  const timeline = engine.getResult()?.timeline ?? [];
  // The first event that is neither the start nor a launch marks the landing. An item used earlier
  // would be taken for it, so these duels carry no items.
  const landing = timeline.find((event) => event.type !== "battle-start" && event.type !== "action");
  // Keeps timeline order, which lets the callers check the sequence of events and not just their
  // presence.
  return timeline.filter((event) => event.atMs === landing?.atMs).map(describeEvent);
}

function describeEvent(event: BattleTimelineEvent): string {
  switch (event.type) {
    case "collision":
      return `${event.outcome} won by ${event.winner}`;
    case "action-cancelled":
      return `${event.side} stopped by ${event.reason}`;
    case "damage":
      // A hit outside any collision prints "(null)".
      return `${event.side} ${event.guarded ? "guarded" : "hits"} (${event.collision})`;
    case "battle-end":
      return `${event.winner} wins by ${event.reason}`;
    default:
      return event.type;
  }
}

/** A seed whose first draw is close to this number. */
function seedDrawing(draw: number): number {
  // Inverts one Park-Miller step, seed * 16807 modulo 2^31 - 1. For 0.999 the seed is 127645,
  // whose product 2145329515 stays below the modulus and gives about 0.998997.
  return Math.round((draw * (2 ** 31 - 1)) / 16807);
}

describe("a battle", () => {
  // The fighters are identical, so the seed alone makes the difference. These numbers change with
  // any shift in the order or count of random draws.
  it.each([
    { seed: 1, winner: "attacker", durationMs: 6720, hits: [4, 4], health: [21, 0] },
    { seed: 2, winner: "defender", durationMs: 6360, hits: [3, 4], health: [0, 83] },
  ])("with seed $seed is won by the $winner", ({ seed, winner, durationMs, hits, health }) => {
    const result = simulateSnapshotBattle({ attacker: plain("Alpha"), defender: plain("Beta"), seed });
    expect(result).toMatchObject({ version: 8, seed, winner, finishReason: "knockout", durationMs });
    expect([result.actualAttackerHits, result.actualDefenderHits]).toEqual(hits);
    expect([result.attackerHealth, result.defenderHealth]).toEqual(health);
    expect(result.timeline).toHaveLength(23);
  });

  it("has the same result whether it runs in one go or step by step", () => {
    const attacker = { ...plain("Alpha"), items: ["overclock", "recovery-patch"] };
    const battle = { attacker, defender: { ...plain("Beta"), items: ["guard-patch"] }, seed: 77 };
    const engine = new StrategicBattleEngine({
      ...battle,
      moveAuthority: { chooseBattleMove, getBattleMoves },
    });
    // Each call runs one 40 ms step. The time limit guarantees that the loop ends.
    while (!engine.getState().finished) engine.advance();

    const result = simulateSnapshotBattle(battle);
    // Comparing the JSON text also catches a changed key order, which `toEqual` would overlook.
    expect(JSON.stringify(engine.getResult())).toBe(JSON.stringify(result));
    expect(result.consumedItems).toEqual({
      attacker: { battle_item_overclock: 1, battle_item_recovery: 1 },
      defender: { battle_item_guard: 1 },
    });
  });

  // Both sides keep full health, so speed decides. In the first row the speeds are equal too and
  // the attacker wins the tie; in the second the lighter defender is faster.
  it.each([
    { defender: {}, winner: "attacker" },
    { defender: { weight: 1 }, winner: "defender" },
  ])(
    "without a hit times out after 45 s and goes to the faster side, the $winner",
    ({ defender, winner }) => {
      const engine = duel(ENDLESS, ENDLESS, { defender });
      // Asks for more than the limit to show that the clock stops at 45000 and does not run on to
      // 60000.
      expect(engine.advance(60000)).toMatchObject({ elapsedMs: 45000, finished: true, winner });
      expect(engine.getResult()?.finishReason).toBe("timeout");
    },
  );

  it("scales hit counts to a three-hit battle", () => {
    // Seed 1 ends with 4 real hits each: the winner is shown with 3 and the loser is capped at 2.
    const result = simulateSnapshotBattle({ attacker: plain("Alpha"), defender: plain("Beta"), seed: 1 });
    expect([result.attackerHits, result.defenderHits]).toEqual([3, 2]);
  });
});

describe("two moves", () => {
  // The attack stats cancel out, so 142 against 100 is a ratio of 1.42 and breaks, while 141 gives
  // 1.41 and clashes. Impacts at 760 and 860 ms are just within the 100 ms window and meet at 760;
  // an impact at 861 is outside it, so the other strike lands alone. The power of 120 in the 100
  // ms row avoids a tie that a random draw would settle.
  it.each([
    {
      of: "one strike far stronger",
      attack: { ...STRIKE, power: 142 },
      defence: STRIKE,
      events: ["break won by attacker", "defender stopped by collision-break", "attacker hits (break)"],
    },
    {
      of: "one strike a little stronger",
      attack: { ...STRIKE, power: 141 },
      defence: STRIKE,
      events: ["clash won by attacker", "defender stopped by collision-clash", "attacker hits (clash)"],
    },
    {
      of: "a shot and a weaker strike",
      attack: STRIKE,
      defence: { ...SHOT, power: 110 },
      events: [
        "intercept won by defender",
        "defender hits (projectile-intercept)",
        "attacker stopped by projectile-intercept",
      ],
    },
    {
      of: "a shot and a stronger strike",
      attack: SHOT,
      defence: { ...STRIKE, power: 110 },
      events: [
        "intercept won by defender",
        "attacker hits (projectile-intercept)",
        "defender hits (physical-through)",
      ],
    },
    {
      of: "a special shot and the strongest strike",
      attack: { ...STRIKE, power: 300 },
      defence: { ...SHOT, special: true },
      events: [
        "overpower won by defender",
        "attacker stopped by projectile-overpower",
        "defender hits (overpower)",
      ],
    },
    {
      of: "strikes 100 ms apart",
      attack: { ...STRIKE, power: 120 },
      defence: { ...STRIKE, impactDelayMs: 500 },
      events: ["clash won by attacker", "defender stopped by collision-clash", "attacker hits (clash)"],
    },
    {
      of: "strikes 101 ms apart",
      attack: { ...STRIKE, impactDelayMs: 501 },
      defence: STRIKE,
      events: ["defender hits (null)"],
    },
  ])("collide: $of", ({ attack, defence, events }) => {
    // Order matters: a collision or an overpowering special cancels the loser before the winner
    // lands, whereas a normal shot lands before the strike is cancelled or goes through.
    expect(firstLanding(duel(attack, defence))).toEqual(events);
  });

  it("deal less damage after a break than after a clash", () => {
    // The attacker wins both times: 100 / 70 is about 1.43 and breaks, 100 / 71 is about 1.41 and
    // clashes. Only the damage multiplier of 0.74 should separate the results.
    const damage = (defencePower: number) => {
      const engine = duel(STRIKE, { ...STRIKE, power: defencePower });
      // Stops at the impact, where the damage event is the last one because the loser's
      // cancellation precedes it.
      engine.advance(760);
      const { lastEvent } = engine.getState();
      return lastEvent?.type === "damage" ? lastEvent.damage : 0;
    };
    // One digit of precision tolerates a difference below 0.05, which leaves room for rounded
    // damage.
    expect(damage(70) / damage(71)).toBeCloseTo(0.74, 1);
  });

  it("end the battle when an intercepting shot knocks out the striker", () => {
    const engine = duel(STRIKE, { ...SHOT, power: 2000 });
    // The reason is "double-knockout" although one side still stands, because an intercept settles
    // single and double knockouts in the same routine.
    expect(firstLanding(engine).at(-1)).toBe("defender wins by double-knockout");
    expect(engine.getResult()).toMatchObject({ durationMs: 760, attackerHealth: 0 });
  });
});

describe("a single move", () => {
  it("that misses is guarded if it is a strike and a plain miss if it is a shot", () => {
    // The draw must exceed the hit chance of 0.99 that the miss event reports below.
    const seed = seedDrawing(0.999);
    const strike = duel(STRIKE, ENDLESS, { seed });
    strike.advance(760);
    expect(strike.getState().lastEvent).toMatchObject({
      type: "damage",
      damage: 0,
      guarded: true,
      guardedAmount: 27,
      health: 310,
    });

    const shot = duel(SHOT, ENDLESS, { seed });
    shot.advance(760);
    expect(shot.getState().lastEvent).toMatchObject({ type: "miss", hitChance: 0.99 });
  });

  // On gilov the edge is 32 points either way, but the losing side deals about 0.75 of the damage.
  // A plain 1 - 0.32 = 0.68 would fall outside the tolerance.
  it.each([
    { attribute: "Vaccine", factor: 1.32 },
    { attribute: "Data", factor: 0.75 },
  ])("from $attribute deals $factor times the damage to a Virus", ({ attribute, factor }) => {
    // Measures the health lost at the first impact. The empty override leaves the attacker "Free",
    // which gives the neutral damage to divide by.
    const damageFrom = (attacker: BattleSnapshot) => {
      const engine = duel(STRIKE, ENDLESS, { attacker, defender: { attribute: "Virus" } });
      const { defender } = engine.advance(760);
      return defender.maxHealth - defender.health;
    };
    expect(damageFrom({ attribute, deviceType: "gilov" }) / damageFrom({})).toBeCloseTo(factor, 1);
  });

  it("that ends the battle cancels the loser's move", () => {
    // The defender is still winding up its endless move when it is knocked out, so there is
    // something to cancel.
    const engine = duel({ ...SHOT, power: 2000 }, ENDLESS);
    expect(firstLanding(engine)).toEqual([
      "attacker hits (null)",
      "defender stopped by battle-ended",
      "attacker wins by knockout",
    ]);
  });
});

describe("items in a battle", () => {
  it("heal automatically at a third of max health, at most every 4.5 s", () => {
    const items = ["recovery-patch", "recovery-patch"];
    // Stretches the pauses between strikes, while the defender stays in its endless windup and
    // never hits back.
    const slow = { ...STRIKE, recoveryMultiplier: 4 };
    const engine = duel(slow, ENDLESS, { defender: { items } });
    engine.advance(45000);
    const heals = engine.getResult()?.timeline.filter((event) => event.type === "item") ?? [];
    // `health` is the value after healing, so subtracting the amount gives the health that
    // triggered it, at most 105.4 of 310.
    expect(heals.map(({ amount, health }) => [amount, health - amount <= 310 * 0.34])).toEqual([
      [87, true],
      [87, true],
    ]);
    const [first, second] = heals.map(({ atMs }) => atMs);
    expect((second ?? 0) - (first ?? 0)).toBeGreaterThanOrEqual(4500);
  });

  it("cut a long recovery, but not the short wait for the first move", () => {
    const engine = duel(STRIKE, ENDLESS, { attacker: { items: ["overclock"] } });
    // At 760 ms the first strike lands and its recovery begins. The item is still there, so the
    // opening wait did not trigger it.
    const { attacker } = engine.advance(760);
    expect(attacker.items).toEqual(["overclock"]);
    // Items are handled at the start of a step, before impacts, so the new recovery is first seen
    // at 800 ms. The cut is 42% of what remains then.
    const amount = Math.round((attacker.rhythm.readyAtMs - 800) * 0.42);
    expect(engine.advance(40)).toMatchObject({
      lastEvent: { type: "item", amount, readyAtMs: attacker.rhythm.readyAtMs - amount },
      attacker: { items: [] },
    });
  });

  it("add a barrier that absorbs damage first", () => {
    const engine = duel(STRIKE, ENDLESS, { defender: { items: ["guard-patch"] } });
    engine.advance(45000);
    const hits = engine.getResult()?.timeline.filter((event) => event.type === "damage") ?? [];
    // Earlier hits absorb nothing, because the barrier is added once health has dropped to 58% of
    // the maximum, 179.8 of 310.
    const hit = hits.find(({ absorbed }) => absorbed > 0);
    expect(hit).toMatchObject({ barrierBefore: 62, absorbed: 62, barrier: 0 });
    expect(hit?.healthBefore).toBeLessThanOrEqual(310 * 0.58);
    // `damage` counts lost health alone; the 62 points taken by the barrier are reported
    // separately.
    expect(hit?.damage).toBe((hit?.healthBefore ?? 0) - (hit?.health ?? 0));
  });
});
