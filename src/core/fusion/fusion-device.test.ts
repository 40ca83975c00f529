/*
 * These tests play the fusion device through its screens, from choosing a battle form to events,
 * evolutions and the contents of the "wendal" roster. Most build a pet with fusionPet, press its
 * buttons or call the settling functions directly, and then compare the pet's fields. Where luck
 * matters, environment.draw fixes the random draw first.
 */
import { describe, expect, it } from "vitest";
import type { ActiveBattleForm } from "../../data/battle";
import { applyAuthorizedBattleForm, enterForm, findForm, listBattleForms } from "../battles/battle-forms";
import { finishBattleScene } from "../battles/finish";
import { ensureOnlineBattleState, runRankedPrimaryAction } from "../battles/online-menus";
import { decidedBattle, playUntil } from "../battles/testing";
import { listEvolutionCandidates } from "../evolution/choice";
import { speciesEntryOfPet } from "../evolution/clock";
import { selectQuestEncounter } from "../quests/positions";
import { applyTrainingResult } from "../training/gains";
import type { VPet } from "../vpet";
import { promptFusionEvent, settleFusionEvent } from "./device-events";
import { drainPendingAlbumUnlocks } from "./device-state";
import { fusionPet, rosters } from "./testing";

const roster = rosters.find(({ id }) => id === "wendal");
const events = roster?.events ?? [];
/**
 * A Friend appears once for each event that rewards it, so counting Friends requires removing
 * duplicates.
 */
const FRIENDS = events.flatMap(({ rewards }) => rewards?.friends ?? []);
const formNames = (pet: VPet) => listBattleForms(pet).map(({ name }) => name);
/**
 * With these two Friends, Crestel can take the forms Crestel X2 and Crestel X3. The given state is
 * spread last, so a case can take the Friends away or start on another screen.
 */
const recruited = (state: Partial<VPet> = {}) =>
  fusionPet("Crestel", { wendalFriends: ["Drumbler", "Tacklet"], screen: "ENEMY_SELECT", ...state }).pet;

/**
 * Returns the screen reached, which is WENDAL_EVENT when an event steps in and BATTLE_SELECT
 * otherwise.
 */
function openQuestMenu(pet: VPet): string {
  pet.openBattleMenu();
  pet.battleModeSelection = 2;
  pet.handleButtonB();
  return pet.screen;
}

describe("the form screen", () => {
  // The album entry is ignored because getCollectionNames drops species with the role of a friend;
  // only wendalFriends proves recruitment. Energy ends at 4 here and at 3 in the next test, the
  // difference being the FORM_ENERGY of 1.
  it("is skipped by a pet with only its normal form, even if its album claims a Friend", () => {
    const pet = recruited({ wendalFriends: [], wendalAlbumUnlocks: ["Drumbler"] });
    pet.handleButtonB();
    expect([pet.screen, pet.energy]).toEqual(["BATTLE", 4]);
  });

  it("fights in the chosen form for two energy, saves the base form meanwhile and returns to it", () => {
    const pet = recruited();
    const { power, asset } = pet;
    pet.handleButtonB();
    // The first press of B only opens the form screen; Back moves the selection to Crestel X3 and
    // the second B confirms it.
    pet.handleButtonBack();
    pet.handleButtonB();
    expect(pet).toMatchObject({
      screen: "BATTLE",
      name: "Crestel X3",
      stage: 4,
      energy: 3,
      battleIntroActive: true,
    });
    // The form's base power of 38 replaces the pet's own 10, and whatever the pet had gained
    // beyond its base carries over. A power of 14, for example, would become 42.
    expect(pet.power).toBe(38 + power - 10);
    // A save made in the middle of the battle must hold the base form, or a reload would leave the
    // pet stuck in a form that was meant to be temporary.
    expect(pet.toState()).toMatchObject({ name: "Crestel", stage: 3, basePower: 10, asset });
    expect(playUntil(pet, () => !pet.battleIntroActive)).toBeCloseTo(7.55, 1);
    playUntil(pet);
    expect(pet).toMatchObject({
      name: "Crestel",
      asset,
      wendalActiveBattleForm: null,
      wendalUsedForms: ["Crestel X3"],
    });
    // The second drain comes back empty because the first one clears the queue, so a name is
    // handed to the account's album once.
    expect([drainPendingAlbumUnlocks(pet), drainPendingAlbumUnlocks(pet)]).toEqual([["Crestel X3"], []]);
  });

  // One energy would pay for a battle in the normal form, but not for the battle and the form
  // together.
  it.each<[string, Partial<VPet>]>([
    ["NO_ENERGY", { energy: 1 }],
    [
      "REWARD PENDING",
      { requiresServerQuestBattleAuthorization: true, pendingQuestBattleReward: {} as never },
    ],
  ])("leaves the pet as it is after %s", (menuFeedback, state) => {
    const pet = recruited({ wendalBattleFormSelection: 1, ...state });
    pet.handleButtonB();
    pet.handleButtonB();
    // A refused fight must not record the form, since used forms open further recipes and
    // evolutions.
    expect(pet).toMatchObject({
      screen: "WENDAL_FORM_SELECT",
      name: "Crestel",
      menuFeedback,
      wendalUsedForms: [],
    });
  });

  it("holds an online action until a form is chosen, and drops it when the screen is left", () => {
    const pet = recruited({ screen: "ONLINE_RANKED_LIST" });
    ensureOnlineBattleState(pet).rankedState = { participating: true, canChallenge: true };
    runRankedPrimaryAction(pet);
    pet.handleButtonC();
    // Leaving the form screen has to discard the waiting challenge, otherwise it could be sent
    // later without a choice having been made.
    expect([pet.screen, pet.pendingCanvasOnlineAction ?? null]).toEqual(["ONLINE_RANKED_LIST", null]);
    runRankedPrimaryAction(pet);
    pet.handleButtonA();
    pet.handleButtonB();
    // The pet is still Crestel at this point: the chosen form only travels with the queued action
    // and isn't entered locally.
    expect(pet).toMatchObject({ screen: "ONLINE_RANKED_LIST", name: "Crestel" });
    expect(pet.pendingCanvasOnlineAction).toEqual({ type: "challenge-ranked", battleForm: "Crestel X2" });
  });
});

// Each rejected row alters a single field of an otherwise valid form, so the base roster, the base
// name and the form's name are each shown to matter.
it.each<[Partial<ActiveBattleForm>, boolean]>([
  [{}, true],
  [{ baseRosterId: "bazok-v1" }, false],
  [{ baseName: "Fifelark" }, false],
  [{ name: "Crestel X3" }, false],
])("checks the server's form with %j against the pet", (changes, isAccepted) => {
  const twin = recruited();
  enterForm(twin, findForm(twin, "crestel x2") ?? expect.unreachable());
  const battleForm = { ...(twin.wendalActiveBattleForm as ActiveBattleForm), ...changes };
  // This pet has recruited no Friends, so the form is accepted without being on the pet's own list
  // of forms.
  const { pet } = fusionPet();
  expect(applyAuthorizedBattleForm(pet, { name: "Crestel X2", battleForm })).toBe(isAccepted);
  expect(pet.name).toBe(isAccepted ? "Crestel X2" : "Crestel");
});

it("leaves the battle and its form when it dies", () => {
  const pet = recruited();
  enterForm(pet, findForm(pet, "crestel x2") ?? expect.unreachable());
  pet.startScriptedBattle(decidedBattle());
  expect(pet).toMatchObject({ name: "Crestel X2", screen: "BATTLE" });
  // Death in mid-battle must undo the form as well as the battle, so that the pet dies as Crestel.
  pet.die();
  expect(pet).toMatchObject({ name: "Crestel", screen: "GAME", currentAction: "DEAD", battleScript: null });
});

// Strength 3 falls short of what the mode changes require. At strength 4 the area decides, because
// the world conditions in canChangeMode swap one mode for the other.
it.each([
  [3, 0, []],
  [4, 0, ["Clarionel: Superior Mode"]],
  [4, 5, ["Clarionel: Final Superior Mode"]],
])("offers mode changes at strength %i in area %i of the last map", (strength, areaIndex, modes) => {
  const { pet } = fusionPet("Clarionel", { strength });
  // Area 0 selects nothing and leaves the pet at the encounter it starts with.
  if (areaIndex)
    selectQuestEncounter(pet, { adventureId: "quorl-loader-map-4", areaIndex, encounterIndex: 0 });
  expect(formNames(pet)).toEqual(["Clarionel", ...modes]);
});

describe("events", () => {
  it("offers an event instead of the quest menu, and again three actions after a refusal", () => {
    const { pet } = fusionPet();
    expect([openQuestMenu(pet), pet.wendalPendingEventId]).toEqual(["WENDAL_EVENT", "drumbler"]);
    // Opening the menu again without answering shows the same offer and doesn't count as a
    // refusal.
    expect(openQuestMenu(pet)).toBe("WENDAL_EVENT");
    pet.handleButtonC();
    // The refusal sets a wait of three actions. Each training takes one off, even a failed one, so
    // the wait goes 3, 2, 1, 0 and the event returns on the next visit.
    for (let action = 0; action < 3; action += 1) {
      expect(openQuestMenu(pet)).toBe("BATTLE_SELECT");
      applyTrainingResult(pet, "failure", Math.random);
    }
    expect(openQuestMenu(pet)).toBe("WENDAL_EVENT");
  });

  // The hits are set against the result on purpose: a win with 1 hit and a loss with 5. Only the
  // loss starts the wait of three actions, while both count as a battle and clear the pending
  // event.
  it.each([
    [true, 1, { wins: 1, wendalFriends: ["Drumbler"], wendalEventCooldownActions: 0 }],
    [false, 5, { wins: 0, wendalFriends: [], wendalEventCooldownActions: 3 }],
  ])("goes by the battle's winner (%s), not by its %i hits", (battlePlayerWon, battleHits, expected) => {
    const { pet } = fusionPet();
    openQuestMenu(pet);
    pet.handleButtonB();
    // Winner and hits are written straight onto the pet, so the scene can be settled without
    // playing it.
    finishBattleScene(Object.assign(pet, { battlePlayerWon, battleHits }));
    expect(pet).toMatchObject({ battles: 1, energy: 4, wendalPendingEventId: null, ...expected });
  });

  // A draw of 0.3 misses the chance of 0.25, so the plain event stays open and starts the wait. An
  // evolution reward completes the event regardless and records the pet's species as a winner. The
  // repeatable event grants its egg even at a chance of 0 but is never marked as completed; the
  // egg is stored as "vantor", in the normal form of its name.
  it.each([
    [{}, { wendalCompletedEvents: [], wendalEventCooldownActions: 3 }],
    [{ evolutionReward: true }, { wendalCompletedEvents: ["x"], wendalEventEvolutionWins: ["Crestel"] }],
    [
      { successChance: 0, repeatable: true },
      { wendalCompletedEvents: [], wendalUnlockedEggs: ["quorl-heart", "vantor"] },
    ],
  ])("settles a win after an unlucky draw with %j", (fields, expected) => {
    const { pet, environment } = fusionPet();
    environment.draw(0.3);
    settleFusionEvent(pet, { id: "x", successChance: 0.25, rewards: { eggs: ["Vantor"] }, ...fields }, true);
    expect(pet).toMatchObject(expected);
  });

  // The pending offer names an event that is already completed, so it must be dropped. Progress of
  // 2 in the first area isn't enough for the next event, and progress of 3 opens it.
  it("opens an event as soon as the quest has passed its world, in place of a stale offer", () => {
    const { pet } = fusionPet("Crestel", {
      wendalCompletedEvents: ["drumbler"],
      wendalPendingEventId: "drumbler",
    });
    pet.questAdventureProgress["quorl-loader-map-1"] = [2];
    expect(promptFusionEvent(pet)).toBeNull();
    pet.questAdventureProgress["quorl-loader-map-1"] = [3];
    expect(promptFusionEvent(pet)?.id).toBe("plowhog");
  });
});

describe("the roster", () => {
  it("has its species, recipes, mode changes, events and Friends", () => {
    const lists = [
      roster?.ombrixData,
      roster?.ombriquorl,
      roster?.modeChanges,
      events,
      [...new Set(FRIENDS)],
    ];
    expect(lists.map((list) => list?.length)).toEqual([52, 17, 4, 16, 14]);
  });

  // Events are settled in roster order, and each must be the one offered next, so a condition that
  // blocks one event would fail the test at that event. The rewards gathered on the way then leave
  // Heraldrake as the only evolution.
  it("offers every event in turn to a pet that has cleared the four maps", () => {
    const { pet, environment } = fusionPet("Vantorvane", { wendalEggRoute: "vantor", trainingCount: 10 });
    for (const map of [1, 2, 3, 4]) pet.questAdventureProgress[`quorl-loader-map-${map}`] = [3, 3, 3, 3, 3];
    for (const event of events) {
      expect([openQuestMenu(pet), pet.wendalPendingEventId]).toEqual(["WENDAL_EVENT", event.id]);
      // A draw of 0 is the luckiest possible, which keeps chance from leaving an event open.
      environment.draw(0);
      settleFusionEvent(pet, event, true);
    }
    expect(listEvolutionCandidates(pet, speciesEntryOfPet(pet))).toEqual(["Heraldrake"]);
  });

  // The set "had" starts with what can be raised or recruited and grows with every form found,
  // until no species of the roster should be left over.
  it("lets every species be raised, recruited or fought as", () => {
    const all = roster?.ombrixData ?? [];
    const raised = all.filter(({ raiseable }) => raiseable !== false).map(({ name }) => name);
    const had = new Set([...raised, ...FRIENDS]);
    const ombriQuorlStorageMaterials = raised.map((name, petId) => ({ petId, name }));
    // A second round, for the recipes that need a form.
    for (const name of [...raised, ...raised]) {
      // Passing a copy of "had" as the used forms lets a form found by one pet serve as a
      // component for the pets after it. Strength 4 keeps the mode changes within reach.
      const { pet } = fusionPet(name, {
        strength: 4,
        wendalFriends: FRIENDS,
        wendalUsedForms: [...had],
        ombriQuorlStorageMaterials,
      });
      for (const form of formNames(pet)) had.add(form);
      // The forms are read both before and after this move, because some mode changes exist only
      // in one world and others are excluded from it.
      selectQuestEncounter(pet, { adventureId: "quorl-loader-map-4", areaIndex: 5, encounterIndex: 0 });
      for (const form of formNames(pet)) had.add(form);
    }
    expect(all.filter(({ name }) => !had.has(name))).toEqual([]);
  });

  // The rows come in contrasts: the egg route decides between Pennik and Vantik, and a used form
  // of Crestel X7 turns 15 trainings into a way to Fifelark, while 25 trainings lead to Crestel.
  it.each<[string, Partial<VPet>, string[]]>([
    ["Quorlet", { wendalEggRoute: null }, ["Pennik"]],
    ["Quorlet", { wendalEggRoute: "vantor" }, ["Vantik"]],
    ["Pennik", { trainingCount: 25 }, ["Crestel"]],
    ["Pennik", { trainingCount: 15, wendalUsedForms: ["Crestel X7"] }, ["Fifelark"]],
    ["Crestel", { trainingCount: 15 }, []],
    ["Blazonel", {}, []],
  ])("evolves %s with %j into %j", (name, state, targets) => {
    const { pet } = fusionPet(name, state);
    expect(listEvolutionCandidates(pet, speciesEntryOfPet(pet))).toEqual(targets);
  });
});
