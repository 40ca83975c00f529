/*
 * Checks that saved battle requests are cleaned field by field. A bad required field rejects the
 * whole request, while a bad optional one is merely dropped.
 */
import { describe, expect, it } from "vitest";
import { normalizePendingEventBattleStart, normalizePendingQuestBattleStart } from "./pending-starts";

describe("a pending battle start", () => {
  it.each([
    [
      { adventureId: " vale ", areaIndex: "2", encounterIndex: 0, requestKey: "battle:quest:1", other: 1 },
      { adventureId: "vale", areaIndex: 2, encounterIndex: 0, requestKey: "battle:quest:1" },
    ],
    [
      {
        adventureId: "vale",
        areaIndex: 1,
        encounterIndex: 3,
        requestKey: "quest:1",
        battleForm: "x".repeat(101),
      },
      { adventureId: "vale", areaIndex: 1, encounterIndex: 3 },
    ],
    [{ adventureId: " ", areaIndex: 1, encounterIndex: 0 }, null],
    [{ adventureId: "vale", areaIndex: 0, encounterIndex: 0 }, null],
    [{ adventureId: "vale", areaIndex: 1 }, null],
    [["vale"], null],
  ])("reads the quest %j", (stored, expected) => {
    // The second row loses a key without the "battle:" prefix and a form one character too long,
    // yet remains valid.
    expect(normalizePendingQuestBattleStart(stored)).toEqual(expected);
  });

  it.each([
    [
      { kind: "WENDAL", eventId: "Fog-1", battleForm: "Duomane", requestKey: "battle:quest:1" },
      { kind: "wendal", eventId: "Fog-1", battleForm: "Duomane" },
    ],
    [{ kind: "w", eventId: "fog" }, null],
    [{ kind: "wendal", eventId: "../fog" }, null],
  ])("reads the event %j", (stored, expected) => {
    // The quest key is dropped here because event keys need the prefix "battle:event:".
    expect(normalizePendingEventBattleStart(stored)).toEqual(expected);
  });
});
