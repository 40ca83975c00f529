/*
 * Plays battles frame by frame through the pet's own update and checks the state, sounds and
 * signals they leave behind. The first group runs a prepared battle with a timeline from start to
 * finish, and the second swaps in short hand-written schedules to examine single events. The third
 * empties the timeline and the rounds to reach the classic, script-driven battle. A final table
 * checks which pose a combatant uses when hurt.
 */
import { describe, expect, it } from "vitest";
import type { BattleTimelineEvent, PresentationEvent, StrategicBattleResult } from "../../data/battle";
import type { ScriptedBattleOptions } from "../../data/battle-scene";
import type { VPet } from "../vpet";
import { hurtPoseOf } from "./combatants";
import { decidedBattle, playUntil, questingPet } from "./testing";

function started(options: ScriptedBattleOptions = {}, battle = decidedBattle()) {
  const { pet, signals } = questingPet();
  pet.startScriptedBattle(battle, options);
  return { pet, signals, result: battle.result };
}

const untilResult = (pet: VPet) => playUntil(pet, () => pet.battleSubState === "RESULT");

describe("a battle with a timeline", () => {
  // The same battle is won by the attacker, so seeing it from the defender's side must show a
  // defeat.
  it.each([
    ["attacker", true, "Happy", "Battle_Won"],
    ["defender", false, "Mad", "Defeat"],
  ] as const)("shows the result from the %s's side", (playerSide, won, emoji, sound) => {
    const { pet, signals, result } = started({ playerSide, battleType: "casual" });
    expect(pet.playerMaxHP).toBe(result[`${playerSide}MaxHealth`]);
    // B has no effect before the result is shown.
    expect(pet.handleButtonB()).toBe(false);
    untilResult(pet);
    expect(pet).toMatchObject({ playerBattleHP: result[`${playerSide}Health`], battleResultEmoji: emoji });
    const sounds = pet.drainSoundQueue();
    // Only the first two sounds and the last are compared, so the test doesn't depend on the
    // sounds of the hits in between.
    expect([...sounds.slice(0, 2), sounds.at(-1)]).toEqual(["Battle_Awaiting_Start", "Battle_Start", sound]);

    expect(playUntil(pet)).toBeCloseTo(1.8, 1);
    expect(pet).toMatchObject({ screen: "GAME", battles: 0, opponent: null, battleScript: null });
    expect(pet.currentAction).not.toBe("SICK");
    // Matching against an array also checks its length, so a further signal would fail the test.
    expect(signals).toMatchObject([
      ["battle.started", { battleType: "casual", opponent: "Slouch" }],
      ["battle.completed", { battleType: "scripted", won }],
    ]);
  });

  it("ends once when B is pressed on the result", () => {
    const { pet, signals } = started();
    untilResult(pet);
    pet.handleButtonB();
    // Five seconds exceed the 1.8 s of the result display, so a second ending would show up here.
    pet.update(5);
    expect(signals.map(([name]) => name)).toEqual(["battle.started", "battle.completed"]);
  });

  it("catches up after one long frame", () => {
    const { pet, result } = started();
    pet.update(2);
    // All remaining events fall due in this one frame. The health bar lands exactly on its target
    // because its easing step is capped at the whole gap.
    pet.update(200);
    expect(pet).toMatchObject({ battleSubState: "RESULT", opponentVisualHP: result.defenderHealth });
  });

  it("holds the banner until it is released, and then until the intro is over", () => {
    const { pet } = started({ holdBannerUntilReady: true });
    pet.update(30);
    expect(pet.battleBannerActive).toBe(true);
    expect(pet.releaseBattleBanner()).toBe(true);
    expect(pet.releaseBattleBanner()).toBe(false);

    // An early release doesn't cut the intro short: the banner still stays for about 1.65 s.
    const { pet: introduced } = started({ holdBannerUntilReady: true, pvpIntro: true });
    introduced.releaseBattleBanner();
    expect(playUntil(introduced, () => !introduced.battleBannerActive)).toBeCloseTo(1.65, 1);
  });

  it("wakes the pet, cancels a fade and lets a sick pet stand up", () => {
    const { pet } = questingPet({ state: { isSleeping: true, lightsOn: false, isSick: true } });
    // Sets up a sleeping pose and a running fade, both of which the battle has to override.
    pet.playAction("SLEEPING");
    pet.startTransition("GAME");
    pet.startScriptedBattle(decidedBattle());
    pet.update(1);
    expect(pet).toMatchObject({ screen: "BATTLE", isSleeping: false, lightsOn: true });
    expect(pet.currentAction).toBe("WALKING");
  });
});

describe("scheduled events", () => {
  /** Plays a hand-written schedule. */
  function playing(...events: object[]): VPet {
    // Each event needs only the fields that matter to its test; the rest default to an attacker's
    // event at 0 ms that ends at 900 ms, and the position in the list becomes the id.
    const { pet } = started();
    pet.releaseBattleBanner();
    pet.battlePresentationTimeline = events.map(
      (event, id) =>
        ({ id, side: "attacker", atMs: 0, presentationEndAt: 900, ...event }) as PresentationEvent,
    );
    // Moves the clock by 1 ms, just enough to apply events at 0 ms and at 1 ms while their timers
    // have hardly run.
    pet.update(0.001);
    return pet;
  }
  const hit = { type: "damage", damage: 5, absorbed: 0, health: 3, critical: false, collision: null };
  const miss = { type: "miss", side: "defender" };
  const critical = { ...hit, critical: true };

  it.each([
    [[miss, critical], "CRIT"],
    [[critical, miss], "CRIT"],
    [[critical, { ...miss, atMs: 1 }], "MISS"],
  ])("keeps the most telling of simultaneous popups", (events, label) => {
    expect(playing(...events).battleDamagePopup?.label).toBe(label);
  });

  // The overpowering hit leaves "Battle_Start" as the last sound because a hit from a collision is
  // silent itself. The guarded hit does no damage, so the target neither moves nor looks hurt.
  it.each([
    [hit, "SICK", 6, "Battle_Impact"],
    [{ ...hit, collision: "overpower" }, "SICK", 12, "Battle_Start"],
    [{ ...hit, damage: 0, guarded: true }, "WALKING", 0, "Battle_Guard"],
  ])("a hit %j", (event, pose, knockback, lastSound) => {
    const pet = playing(event);
    // 0.23 s is half of the popup's 0.46 s, where the knockback peaks. Offsets are computed before
    // the timers tick, so a second update of 0 s is needed to see the new timer's effect.
    pet.update(0.23);
    pet.update(0);
    expect(pet).toMatchObject({
      battleHits: 1,
      opponentBattleAction: pose,
      opponentBattleXOffset: knockback,
    });
    expect(pet.soundToPlay).toBe(lastSound);
  });

  it("lets the winner of a large clash push both sprites", () => {
    const kinds = { attackerMoveKind: "physical", defenderMoveKind: "physical" };
    const pet = playing({ type: "collision", outcome: "clash", winner: "attacker", large: true, ...kinds });
    // Stops just before the 0.9 s of a large collision are over; afterwards the collision and its
    // push would be gone.
    pet.update(0.89);
    pet.update(0);
    expect(pet).toMatchObject({ playerBattleXOffset: 20, opponentBattleXOffset: 20, battleImpactX: 68 });
  });

  it("shows two special moves for a second each", () => {
    const special = { type: "action", special: true, motionStartsAt: 2000, impactAt: 2800 };
    const pet = playing({ ...special, moveName: "Ember" }, { ...special, side: "defender", moveName: "Mud" });
    expect(pet.battleSpecialPortrait).toMatchObject({ name: "Ember", ombrixName: "Brindle" });
    // The first portrait runs out in this frame, and the second starts with its full second,
    // without losing the excess time.
    pet.update(1);
    expect(pet.battleSpecialPortrait).toMatchObject({ name: "Mud", ombrixName: "Slouch", timer: 1 });
  });
});

describe("a classic battle", () => {
  const classic = (changes: Partial<StrategicBattleResult>) => {
    const battle = decidedBattle();
    const timeline: BattleTimelineEvent[] = [];
    return { ...battle, result: { ...battle.result, timeline, rounds: [], ...changes } };
  };

  it("follows its script, and clears the previous battle's state", () => {
    // Plays a complete battle first, so that there is old state for the next one to clear.
    const { pet, signals } = started();
    playUntil(pet);
    pet.startScriptedBattle({ result: classic({ attackerHits: 2, defenderHits: 3 }).result });
    expect(pet).toMatchObject({ battlePlayerWon: null, battlePlayerSnapshot: null, playerVisualHP: 3 });
    untilResult(pet);
    expect(pet).toMatchObject({
      battleRound: 7,
      playerVisualHP: expect.closeTo(0, 1),
      soundToPlay: "Defeat",
    });
    expect(playUntil(pet)).toBeCloseTo(3, 1);
    expect(signals.at(-1)?.[1]).toMatchObject({ won: false, playerHits: 2, opponentHits: 3 });
  });

  it("rolls its shots once the script is used up", () => {
    const { pet } = started({}, classic({ attackerHits: 1, defenderHits: 0 }));
    // A fixed random value makes the shots after the scripted ones repeatable.
    pet.environment.random = () => 0;
    untilResult(pet);
    expect(pet).toMatchObject({ battleHits: 3, opponentHits: 2, soundToPlay: "Happy" });
  });
});

// Action names match despite spaces and lower case, an action without frames counts as missing,
// and a static image uses "SLEEPING". A combatant without a sprite profile gets "SICK".
it.each([
  [{ spriteProfile: { actions: { " sick": [4] } } }, "SICK"],
  [{ spriteProfile: { actions: { SICK: [], WALKING: [0] } } }, "SLEEPING"],
  [{ spriteProfile: { format: "StaticImage" as const } }, "SLEEPING"],
  [{}, "SICK"],
])("the hurt pose of %j is %s", (combatant, pose) => {
  expect(hurtPoseOf(combatant)).toBe(pose);
});
