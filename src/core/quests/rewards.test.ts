/*
 * Checks the estimated reward of an encounter against a fixed player, and the form of encounter
 * keys. Expected values are exact, so a change to the reward formula shows up here.
 */
import { expect, it } from "vitest";
import type { QuestEncounter } from "../../data/quests";
import { estimateQuestEncounterReward, questEncounterKey } from "./rewards";

const player = { stage: 3, basePower: 40 };
/**
 * Matches the player's stage and power, so it serves as the even opponent.
 */
const peer = { name: "Peer", stage: 3, power: 40 };
/**
 * Areas are counted from 1 and encounters from 0: (areas, 1, 2) is the third encounter of the
 * first area.
 */
const rewardOf = (areas: QuestEncounter[][], areaIndex: number, encounterIndex: number) =>
  estimateQuestEncounterReward({
    adventure: { areas: areas.map((encounters) => ({ encounters })) },
    areaIndex,
    encounterIndex,
    player,
  });

it("pays more for later battles and stronger opponents, and a battery for a boss", () => {
  const areas = [
    [{ name: "Runt", stage: 1, power: 5 }, peer, { name: "Brute", stage: 4, power: 50 }],
    [peer, { name: "Chief", type: "Boss", stage: 4, power: 60 }],
  ];
  expect(rewardOf(areas, 1, 0)).toMatchObject({ bits: 50, batteries: 0, progression: 0 });
  expect(rewardOf(areas, 1, 2)).toMatchObject({ bits: 200, batteries: 0, encounterName: "Brute" });
  expect(rewardOf(areas, 2, 1)).toMatchObject({ bits: 450, batteries: 1, progression: 1 });
});

it.each([
  ["boss", 500],
  ["secret", 450],
])("caps the reward of a %s at %i Bits", (type, bits) => {
  expect(rewardOf([[peer, { name: "Titan", type, stage: 6, power: 200 }]], 1, 1).bits).toBe(bits);
});

it("leaves scenes out of the campaign's battles", () => {
  const areas = [[{ name: "Camp", type: "event", eventRef: "camp" }, peer, peer, peer]];
  // Without Camp there are three battles, and index 2 is the middle one, hence halfway.
  expect(rewardOf(areas, 1, 2).progression).toBe(0.5);
});

it("normalizes an encounter's key", () => {
  // Fractions are cut off, an unreadable area becomes 1 and a negative index 0.
  expect(questEncounterKey(" quest-a ", "2", 3.7)).toBe("quest-a:2:3");
  expect(questEncounterKey("quest-a", "x", -1)).toBe("quest-a:1:0");
});
