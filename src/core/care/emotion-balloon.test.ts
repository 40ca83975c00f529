/*
 * These cases check which feeling wins for a given pet state, when its balloon is drawn, and how
 * long a lost heart stays visible. The mood cases go through `refreshMood` on a test pet, while
 * the blink cases pass hand-made balloons and times straight to `isBalloonVisible`.
 */
import { describe, expect, it } from "vitest";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { isBalloonVisible, neutralBalloon, startNeedBalloon, tickNeedBalloons } from "./emotion-balloon";

describe("the emotion balloon", () => {
  // Rows that combine two conditions pin the precedence, such as sleep over sickness and hunger
  // over a dirty room. Others sit on a boundary: 14.4 rounds to 14 and is below 15, four droppings
  // give 30 + 8 * 4 = 62, and weight 22 is still fine while 23 is too heavy.
  it.each<[string, Partial<VPet>, string, number]>([
    ["fed and sick", { happyEmojiTimer: 1, isSick: true }, "recent_positive_care", 100],
    ["angry in a sleep call", { currentAction: "ANGRY", _callReasons: { sleep: true } }, "angry_action", 90],
    [
      "just gone to sleep",
      { isSleeping: true, lightsOn: false, _sleepBalloonTimer: 5 },
      "recent_sleep_start",
      100,
    ],
    ["asleep and sick", { isSleeping: true, lightsOn: false, isSick: true }, "sleeping", 45],
    ["recovering from an injury", { injuryCount: 1 }, "sickness", 70],
    ["hungry in a dirty room", { hunger: 0, poopCount: 4 }, "hunger", 100],
    ["that just lost a heart", { hunger: 1, _needBalloonTimers: { hunger: 4 } }, "recent_hunger_drop", 80],
    ["with a low care score", { careScore: 14.4 }, "low_care", 95],
    ["tired", { energy: 3 }, "low_energy", 85],
    ["in a room with four droppings", { poopCount: 4 }, "dirty_room", 62],
    ["in a battle", { screen: "BATTLE" }, "battle", 70],
    ["too heavy", { weight: 23 }, "weight", 45],
    ["content", { weight: 22 }, "neutral", 0],
    ["evolving and hungry", { hunger: 0, isEvolving: true }, "neutral", 0],
  ])("%s", (_case, state, source, intensity) => {
    expect(testPet("Brindle", { state }).refreshMood()).toMatchObject({ source, intensity });
  });

  it("only shows periodically unless it is urgent", () => {
    // `low_care` is not a steady source, so the priority alone decides whether this balloon
    // blinks.
    const balloon = { ...neutralBalloon(0), visible: true, source: "low_care" };
    // The times straddle both edges: 2800 is the first hidden millisecond and 14,000 starts the
    // next period.
    const seen = (priority: number) =>
      [0, 2799, 2800, 13_999, 14_000].map((now) => isBalloonVisible({ ...balloon, priority }, now));
    expect(seen(64)).toEqual([true, true, false, false, true]);
    expect(seen(82)).toEqual([true, true, true, true, true]);
    expect(isBalloonVisible(neutralBalloon(0), 0)).toBe(false);
  });

  it("shows a lost heart for four seconds", () => {
    const pet = testPet();
    startNeedBalloon(pet, "strength");
    tickNeedBalloons(pet, 3.9);
    expect(pet.refreshMood().source).toBe("recent_strength_drop");
    // Floating-point subtraction leaves a tiny positive remainder here, which must still count as
    // expired.
    tickNeedBalloons(pet, 0.1);
    expect(pet.refreshMood().source).toBe("neutral");
  });
});
