/*
 * Pins down how an encounter's type becomes a label and a battle or scene, and how many encounters
 * an area needs before it counts as cleared.
 */
import { describe, expect, it } from "vitest";
import type { QuestEncounter } from "../../data/quests";
import { areaEncounters, encounterKind, isNonBattleEncounter, requiredEncounterCount } from "./encounters";

describe("an encounter", () => {
  // Types are trimmed and compared without case. An event is a scene only if another field marks
  // it as one; a bare event stays a battle.
  it.each<[Partial<QuestEncounter>, string, boolean]>([
    [{}, "BATTLE", false],
    [{ type: " boss " }, "BOSS", false],
    [{ type: "Secret" }, "SECRET", false],
    [{ type: "dravik" }, "BATTLE", false],
    [{ type: "event" }, "BATTLE", false],
    [{ type: "event", eventRef: "farm" }, "EVENT", true],
    [{ type: "Event", nonBattle: true }, "EVENT", true],
    [{ type: "Friend" }, "FRIEND", true],
    [{ type: "story" }, "STORY", true],
  ])("%o has the kind %s", (fields, kind, isNonBattle) => {
    const encounter = { name: "Fenwick", ...fields };
    expect([encounterKind(encounter), isNonBattleEncounter(encounter)]).toEqual([kind, isNonBattle]);
  });
});

describe("an area", () => {
  // With boss, battle, boss, battle the last boss is at index 2, so 3 are needed. An area of only
  // secret encounters needs them all.
  it.each([
    [[], 0],
    [["battle", "boss", "secret"], 2],
    [["boss", "battle", "boss", "battle"], 3],
    [["battle", "secret", "battle", "secret"], 3],
    [["secret", "secret"], 2],
  ])("with %j is cleared after %i", (types, count) => {
    expect(requiredEncounterCount({ encounters: types.map((type) => ({ name: "Slouch", type })) })).toBe(
      count,
    );
  });

  it("reads the legacy enemies list and drops entries without a name", () => {
    const enemies = ["Slouch", { name: "" }, { name: "Fenwick", power: 3 }];
    expect(areaEncounters({ enemies })).toEqual([{ name: "Slouch" }, { name: "Fenwick", power: 3 }]);
  });
});
