/*
 * These tests fix the values that the page reports about a pet. Most call `canvasState` directly
 * with a prepared pet and a chosen time, and check that fields of a closed screen or popup go back
 * to empty values. The last one goes through the state publisher and reads the attributes on the
 * game canvas, where an open panel or roster selection takes the place of the pet's own screen.
 */
import { describe, expect, it } from "vitest";
import { ensureOnlineBattleState } from "../../core/battles/online-menus";
import { testPet } from "../../core/testing";
import type { PetFields } from "../../data/pet-fields";
import { startEncounterScene } from "../../events/scenes/encounter-scene";
import type { PanelAttributes } from "../../panels/page-attributes";
import {
  createRosterSelectState,
  type RosterSelectState,
} from "../../panels/roster-selection/roster-selection";
import { testRenderer } from "../../render/testing";
import { createPageState } from "../state";
import { canvasState } from "./canvas-state";
import { createStatePublisher } from "./publish-state";

const stateOf = (state: Partial<PetFields>, now = 0) =>
  canvasState(testPet("Brindle", { state }), testRenderer().renderer, now);

describe("the pet's state for the widget", () => {
  it("clamps animation frames to the ranges that the widget expects", () => {
    const pet = testPet("Brindle");
    // Out of range on purpose: x -3 becomes 0, y 4.7 is cut to 4, width 0 becomes 16 and the
    // duration of 10 comes out as 5. The height and the mirrored clip are valid and stay the same.
    const clip = { x: -3, y: 4.7, w: 0, h: 16 };
    const frames = [{ clip, mirroredClip: { x: 16, y: 0, w: 16, h: 16 }, duration: 10 }] as const;
    Object.assign(pet, { currentAnimation: { ...pet.currentAnimation, frames } });
    const { widgetAnimationFrames } = canvasState(pet, testRenderer().renderer, 0);
    // The frames are reported as one JSON string, so they are parsed before the comparison.
    expect(JSON.parse(String(widgetAnimationFrames))).toEqual([
      { x: 0, y: 4, w: 16, h: 16, duration: 5, mx: 16, my: 0, mw: 16, mh: 16 },
    ]);
  });

  it("reports menu feedback only while it is shown", () => {
    const refusal = { menuFeedback: "FOOD_FULL", menuFeedbackUntil: 1000 };
    // The end time is exclusive: the feedback is still reported at 999 and gone at 1000.
    expect([stateOf(refusal, 999).menuFeedback, stateOf(refusal, 1000).menuFeedback]).toEqual([
      "FOOD_FULL",
      "",
    ]);
  });

  it("reports the ladder only while it is open", () => {
    // Both pets get the same ranking of two entries and differ only in their screen, so the empty
    // values of the second come from the screen and not from missing data.
    const [ladder, home] = (["ONLINE_RANKED_LIST", "GAME"] as const).map((screen) => {
      const pet = testPet("Brindle", { state: { screen } });
      ensureOnlineBattleState(pet).rankedState = { ranking: [{ petId: 1 }, { petId: 2 }] };
      return canvasState(pet, testRenderer().renderer, 0);
    });
    const values = {
      onlineVisibleCount: 2,
      onlineRankedPrimaryLabel: "JOIN",
      onlineRankedPrimaryAction: "join",
    };
    expect(ladder).toMatchObject(values);
    expect(home).toMatchObject({ onlineVisibleCount: 0, onlineRankedPrimaryLabel: "" });
  });

  it("reports an invitation only while its popup holds one", () => {
    const pet = testPet("Brindle");
    const shown = () => canvasState(pet, testRenderer().renderer, 0);
    // Without an invitation the fields are present but empty, which gives a reader of the state a
    // value to replace an old one with.
    expect(shown()).toMatchObject({ liveInvite: false, liveInviteId: "" });
    const invitation = { id: 7, requester: { name: "Mira" }, attackerSnapshot: { name: "Tuffip" } };
    Object.assign(pet, { liveInvitePopout: { invitation } });
    expect(shown()).toMatchObject({
      liveInvite: true,
      liveInviteId: 7,
      liveInviteRequester: "Mira",
      liveInviteOmbrix: "Tuffip",
    });
  });

  it.each([
    ["waits for confirmation at the end of the last line", {}, true],
    ["advances automatically when the beat says so", { waitForInput: false }, false],
  ])("reports that a story %s", (_, beat, isWaiting) => {
    const pet = testPet("Brindle");
    // The beat says nothing about input in the first row, and that counts as waiting for it. Only
    // an explicit `waitForInput: false` lets the story go on by itself.
    const scene = { duration: 4, beats: [{ at: 0, dialogue: { text: "HELLO" }, ...beat }] };
    startEncounterScene(pet, { encounter: { name: "Guest", scene } });
    const isReportedWaiting = () => canvasState(pet, testRenderer().renderer, 0).questStoryWaitingForConfirm;
    expect(isReportedWaiting()).toBe(false);
    // Puts the scene just before its end at 4, with all five letters of HELLO shown. Before this,
    // the text is unfinished and neither row reports waiting.
    Object.assign(pet.questEncounterScene ?? {}, { timer: 3.999, dialogueChars: 5 });
    expect(isReportedWaiting()).toBe(isWaiting);
  });
});

it("reports the open panel or roster selection, and clears it on close", () => {
  const { renderer } = testRenderer();
  let panel: { attributes(): PanelAttributes } | null = null;
  let selection: RosterSelectState | null = null;
  const publish = createStatePublisher({
    state: { ...createPageState(), pet: testPet("Brindle", { state: { screen: "STATUS" } }) },
    renderer,
    // The publisher gets functions, so it sees the panel and selection that the test assigns
    // later.
    openPanel: () => panel,
    rosterSelection: () => selection,
    isFusing: () => false,
    hasWidgetBridge: () => false,
  });
  const { dataset } = renderer.gameCanvas;
  const shown = () => {
    publish();
    return [dataset["screen"], dataset["canvasPanel"], dataset["rosterMode"]];
  };
  expect(shown()).toEqual(["STATUS", undefined, undefined]);
  panel = { attributes: () => ({ screen: "WELCOME", canvasPanel: "welcome" }) };
  expect(shown()).toEqual(["WELCOME", "welcome", undefined]);
  // The panel is still open here. The selection takes precedence, and the panel's own attribute
  // has to disappear.
  selection = createRosterSelectState({ rosters: [] });
  expect(shown()).toEqual(["ROSTER_SELECT", undefined, "category"]);
  panel = selection = null;
  // The attributes must be removed, not left behind, and the screen returns to the pet's own.
  expect(shown()).toEqual(["STATUS", undefined, undefined]);
});
