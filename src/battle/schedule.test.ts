/*
 * Checks the display times that scheduleBattleTimeline works out, first for a whole simulated
 * battle and then for short hand-built timelines. The expected numbers are sums of the timing
 * constants, such as 100 ms of opening, 80 ms between exchanges and 420 ms of settling, so
 * changing a constant changes the numbers here. The helper functions fill in complete events, and
 * each test varies only time, side and move. A separate test at the end pins cutInRoll to an exact
 * value.
 */
import { describe, expect, it } from "vitest";
import type {
  BattleActionEvent,
  BattleCollisionEvent,
  BattleDamageEvent,
  BattleItemEvent,
  BattleMissEvent,
  BattleSide,
  BattleTimelineEvent,
} from "../data/battle";
import { cutInRoll } from "./cut-in-roll";
import { scheduleBattleTimeline } from "./schedule";
import { simulateSnapshotBattle } from "./simulation";

const STRIKE = { move: "strike", moveName: "Strike", moveKind: "physical", special: false } as const;
const SHOT = { move: "shot", moveName: "Shot", moveKind: "projectile", special: false } as const;
const BLAST = { move: "blast", moveName: "Blast", moveKind: "projectile", special: true } as const;
type Move = typeof STRIKE | typeof SHOT | typeof BLAST;

/**
 * The scheduler copies these fields through without reading them, so their values don't affect the
 * expected times.
 */
const RECOVERY = { phase: "recovery", recoveryMs: 900, readyAtMs: 2000 } as const;
/**
 * Never reset between tests. Only the relative order of ids matters, because the scheduler uses
 * them to settle ties between events of equal time and rank.
 */
let lastId = 0;

function sides(side: BattleSide) {
  lastId += 1;
  return { id: lastId, side, target: side === "attacker" ? "defender" : "attacker" } as const;
}

function action(atMs: number, side: BattleSide, move: Move): BattleActionEvent {
  // The scheduler replaces this impactAt with its own: the shot launched at 360 carries 860 here
  // but is expected to show 1000.
  const effect = { skill: null, skillId: null, effectAssetRef: null };
  return { ...sides(side), type: "action", atMs, ...move, ...effect, impactAt: atMs + 500, phase: "windup" };
}

function damage(atMs: number, side: BattleSide, move: Move): BattleDamageEvent {
  const health = { barrierBefore: 0, barrier: 0, healthBefore: 100, health: 60, maxHealth: 100 };
  const hit = { damage: 40, absorbed: 0, critical: false, collision: null };
  return { ...sides(side), type: "damage", atMs, ...move, ...hit, ...health, ...RECOVERY };
}

function miss(atMs: number, side: BattleSide, move: Move): BattleMissEvent {
  return { ...sides(side), type: "miss", atMs, ...move, hitChance: 0.8, ...RECOVERY };
}

function largeCollision(atMs: number): BattleCollisionEvent {
  const moves = { attackerMove: "blast", attackerMoveName: "Blast", attackerMoveKind: "projectile" } as const;
  const others = {
    defenderMove: "blast",
    defenderMoveName: "Blast",
    defenderMoveKind: "projectile",
  } as const;
  const specials = { attackerSpecial: true, defenderSpecial: true };
  // `large` is what selects the long struggle and the long hold; winner and ratio don't influence
  // the timing.
  const outcome = { outcome: "clash", winner: "attacker", large: true, impactRatio: 1.1 } as const;
  return { id: 90, type: "collision", atMs, ...outcome, ...moves, ...others, ...specials };
}

function item(atMs: number): BattleItemEvent {
  const use = { item: "overclock", itemName: "Overclock", kind: "tempo", amount: 200 } as const;
  const state = { health: 60, maxHealth: 100, barrier: 0, readyAtMs: 1500 };
  return { id: 91, type: "item", atMs, side: "attacker", ...use, ...state };
}

/**
 * Reduces each scheduled event to its type, display start and display end, so a whole schedule can
 * be compared in order.
 */
function shown(...events: BattleTimelineEvent[]): string[] {
  return scheduleBattleTimeline(events).map(
    (event) => `${event.type} ${event.atMs}–${event.presentationEndAt}`,
  );
}

describe("the schedule of a battle", () => {
  it("shows the whole battle of seed 1", () => {
    const fighter = { power: 50, minWeight: 10, weight: 10, attribute: "Free", skill: 1 };
    const { timeline } = simulateSnapshotBattle({
      attacker: { ...fighter, name: "Alpha" },
      defender: { ...fighter, name: "Beta" },
      seed: 1,
    });
    const schedule = scheduleBattleTimeline(timeline);
    // The end appears at 13536 although the battle itself ended at 6720, because exchanges that
    // overlap in the battle are played in sequence.
    expect(schedule).toHaveLength(22);
    expect(schedule.at(-1)).toMatchObject({
      type: "battle-end",
      atMs: 13536,
      authoritativeAtMs: 6720,
      presentationEndAt: 13786,
    });
  });

  it("shows one exchange after the other, and an item between them without delay", () => {
    // The strike starts at 100, lands 700 ms later and settles by 1220. After the 80 ms gap the
    // item and the shot both start at 1300: the item takes no time, and it is listed after the
    // action because of its type's rank.
    expect(
      shown(
        action(360, "attacker", STRIKE),
        action(400, "defender", SHOT),
        damage(840, "attacker", STRIKE),
        item(880),
        damage(960, "defender", SHOT),
      ),
    ).toEqual([
      "action 100–1220",
      "damage 800–1220",
      "action 1300–2440",
      "item 1300–1300",
      "damage 2020–2440",
    ]);
  });

  it("lets a missed shot leave the screen", () => {
    // The shot arrives at 100 + 720 = 820, when the miss is shown, then flies on for 180 ms until
    // 1000 and settles by 1420.
    const schedule = scheduleBattleTimeline([action(360, "attacker", SHOT), miss(920, "attacker", SHOT)]);
    expect(schedule).toMatchObject([
      { type: "action", impactAt: 1000, missesScreen: true, collisionAt: null, presentationEndAt: 1420 },
      { type: "miss", atMs: 820 },
    ]);
  });

  it("prepares two specials, lets them meet halfway and struggle", () => {
    // Each special adds 1000 ms of preparation, so motion starts at 2100. The projectiles meet 616
    // ms later and struggle for 900 ms. The defender has no outcome of its own; its action is
    // included because a collision involves both sides.
    const schedule = scheduleBattleTimeline([
      action(360, "attacker", BLAST),
      action(360, "defender", BLAST),
      largeCollision(1080),
      damage(1080, "attacker", BLAST),
    ]);
    const motion = { atMs: 100, motionStartsAt: 2100, collisionAt: 2716, collisionHoldMs: 700 };
    expect(schedule).toMatchObject([
      { type: "action", side: "attacker", ...motion },
      { type: "action", side: "defender", ...motion },
      { type: "collision", atMs: 2716, presentationEndAt: 3616 },
      { type: "damage", atMs: 2716, presentationEndAt: 3616 },
    ]);
  });

  it("pairs each outcome with its own side's latest matching move only", () => {
    // The attacker's later shot is a different move and the defender's strike is on the other
    // side, so neither matches the damage. Without an outcome they are left out of the schedule
    // altogether.
    const schedule = scheduleBattleTimeline([
      action(360, "attacker", STRIKE),
      action(400, "attacker", SHOT),
      action(400, "defender", STRIKE),
      damage(900, "attacker", STRIKE),
    ]);
    expect(schedule).toMatchObject([{ type: "action", authoritativeAtMs: 360 }, { type: "damage" }]);
  });
});

it("picks the same cut-in in every replay", () => {
  // The exact fraction guards replays: any change to how the roll is computed from its three
  // inputs fails here.
  expect(cutInRoll(1, 5, "PLAYER")).toBe(0.3047032686881721);
  expect(cutInRoll(1, 5, "OPPONENT")).not.toBe(cutInRoll(1, 5, "PLAYER"));
});
