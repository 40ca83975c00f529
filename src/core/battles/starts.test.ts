/*
 * Checks how quest and event battles start, by pressing the pet's buttons or calling its start
 * methods and then comparing its fields, signals and requests. A pet from questingPet fights
 * locally; signedIn adds a mocked server whose answers each test can replace. Requests run in the
 * background, so a test flushes the pending promises before it looks at the outcome, and playUntil
 * then carries the battle through to its end.
 */
import { describe, expect, it, vi } from "vitest";
import type { BattleAuthorization } from "../../data/battle-scene";
import { CodedError } from "../../shared/errors";
import { startQuestEncounterScene } from "../game-events/quest-scenes";
import { TEST_NOON, type TestPetOptions, testEnvironment } from "../testing";
import { setBattleContext } from "./contexts";
import { decidedBattle, playUntil, questingPet } from "./testing";

const flush = async () => {
  // Each await lets the promise callbacks that are already queued run. Several turns are needed
  // because a request passes through more than one await, and a refused one may send another.
  for (let turn = 0; turn < 5; turn += 1) await Promise.resolve();
};
const authorized = (): BattleAuthorization => ({ attempt: { id: "9" }, ...decidedBattle() });
const refusal = (status?: number, code?: string, details?: object) =>
  new CodedError("Refused", { status, code, details });

/**
 * Installing authorizeQuestBattle is what makes beginQuestBattle ask the server rather than fight
 * at once.
 */
function signedIn(options?: TestPetOptions) {
  const { pet, signals } = questingPet(options);
  const server = vi.fn(
    async (_: { requestKey?: string }): Promise<BattleAuthorization | null> => authorized(),
  );
  pet.authorizeQuestBattle = server;
  // Reads the calls afresh each time and keeps duplicates, so the list shows both how many
  // requests were sent and which key each one had.
  const keys = () => server.mock.calls.map(([{ requestKey }]) => requestKey);
  const press = async () => {
    pet.handleButtonB();
    await flush();
  };
  return { pet, signals, server, keys, press };
}

describe("a local quest battle", () => {
  it("costs one energy, counts and moves the quest on", () => {
    const { pet, signals } = questingPet();
    // No flush is needed: without a server the battle begins within the press itself.
    pet.handleButtonB();
    expect(pet).toMatchObject({ screen: "BATTLE", energy: 4, battleBackground: "bog.png" });
    expect([pet.opponentPreview?.power, pet.battleOpponentSnapshot?.power]).toEqual([1, 1]);
    playUntil(pet);
    expect(pet).toMatchObject({ screen: "ENEMY_SELECT", questEnemyIndex: 1, wins: 1, pathsProgress: [1, 0] });
    expect(pet.pendingQuestBattleReward).toMatchObject({ encounterIndex: 0, encounterName: "Slouch" });
    expect(signals.at(-1)).toMatchObject(["battle.completed", { battleType: "quest", won: true }]);

    // The unclaimed reward of the first win blocks the next battle until it is cleared by hand
    // below.
    expect(pet.startBattle()).toBe(false);
    pet.pendingQuestBattleReward = null;
    pet.startBattle();
    playUntil(pet);
    // The second win completes the area, so the next one is unlocked and selected.
    expect(pet).toMatchObject({ screen: "QUEST_STAGE_SELECT", battleArea: 2, maxPathUnlocked: 2 });

    // The third battle is lost: battles rises to 3, wins stays at 2 and no reward is left.
    pet.pendingQuestBattleReward = null;
    pet.startBattle();
    playUntil(pet);
    expect(pet).toMatchObject({
      screen: "ENEMY_SELECT",
      battles: 3,
      wins: 2,
      pendingQuestBattleReward: null,
    });
  });

  it.each([
    [{ stage: 2 }, "STAGE III"],
    [{ energy: 0 }, "NO_ENERGY"],
  ])("is refused with %j", (state, menuFeedback) => {
    const { pet, signals } = questingPet({ state });
    // A refusal must leave no trace except the feedback: the screen stays and no signal is sent.
    expect(pet.startBattle()).toBe(false);
    expect(pet).toMatchObject({ screen: "ENEMY_SELECT", menuFeedback });
    expect(signals).toEqual([]);
  });

  // Uses the server only because its answer can dictate a loss.
  it("sends a crossover pet back to the start of its area after a loss", async () => {
    const { pet, server, press } = signedIn({ roster: { deviceType: "zurgo" } });
    Object.assign(pet, {
      questAdventureProgress: { meadow: [1, 0] },
      pathsProgress: [1, 0],
      questEnemyIndex: 1,
    });
    server.mockResolvedValue({ attempt: { id: 1 }, ...decidedBattle({ attackerWins: false }) });
    await press();
    playUntil(pet);
    expect(pet).toMatchObject({ pathsProgress: [0, 0], questEnemyIndex: 0 });
  });
});

describe("a quest battle of the server", () => {
  it("sends one request for two presses, and plays the encounter that was asked for", async () => {
    const { pet, server } = signedIn();
    pet.handleButtonB();
    // The second press finds the authorization pending and sends nothing.
    pet.handleButtonB();
    // Another button is pressed while the answer is outstanding. The reward still belongs to
    // encounter 0, because requestQuestBattle selects the encounter of its request again.
    pet.handleButtonA();
    await flush();
    expect(server).toHaveBeenCalledOnce();
    playUntil(pet);
    // Energy stays at 5, whereas the local battle above brings it down to 4.
    expect(pet).toMatchObject({ energy: 5, pathsProgress: [1, 0], pendingQuestBattleStart: null });
    expect(pet.pendingQuestBattleReward).toMatchObject({ attemptId: "9", encounterIndex: 0 });
  });

  // Failures that may pass keep the pending request, so the next press repeats its key and the
  // server can recognise the same battle. A 409 or an idempotency conflict is final: the request
  // is dropped and the next press creates a new key.
  it.each([
    [refusal(), true],
    [refusal(401), true],
    [refusal(408), true],
    [refusal(429), true],
    [refusal(503), true],
    [refusal(409), false],
    [refusal(undefined, "IDEMPOTENCY_CONFLICT"), false],
  ])("after failure %#, keeps the request's key: %s", async (error, isKept) => {
    const { pet, server, keys, press } = signedIn();
    server.mockRejectedValueOnce(error);
    await press();
    expect(pet).toMatchObject({ screen: "ENEMY_SELECT", menuFeedback: "Refused" });
    await press();
    // One distinct key over two requests means that the key was reused.
    expect(new Set(keys()).size).toBe(isKept ? 1 : 2);
  });

  it("drops the request when the response cannot be played", async () => {
    const { pet, server, press } = signedIn();
    // An attempt without a result and a defender's snapshot is incomplete. Accepting it throws an
    // error with a final code, which drops the request.
    server.mockResolvedValue({ attempt: { id: 1 } });
    await press();
    const menuFeedback = "Quest battle authorization is invalid";
    expect(pet).toMatchObject({ screen: "ENEMY_SELECT", pendingQuestBattleStart: null, menuFeedback });
  });

  it("fights locally when nobody is signed in", async () => {
    const { pet, server, press } = signedIn();
    // A null answer is not a failure: it drops the request and starts the local battle, which
    // costs energy.
    server.mockResolvedValue(null);
    await press();
    expect(pet).toMatchObject({ screen: "BATTLE", energy: 4, pendingQuestBattleStart: null });
  });

  it("uses a pending start's form and encounter only when resuming it", async () => {
    const pending = {
      adventureId: "meadow",
      areaIndex: 1,
      encounterIndex: 0,
      battleForm: "Duo",
      requestKey: "battle:1",
    };
    // The press comes from a pet without an active battle form. That differs from the pending
    // "Duo", so the request gets a new key and no form.
    const fresh = signedIn({ state: { pendingQuestBattleStart: pending } });
    await fresh.press();
    expect(fresh.server.mock.lastCall?.[0]).toEqual({
      ...pending,
      battleForm: undefined,
      requestKey: "battle:quest:id-1",
      askedAt: TEST_NOON,
    });

    const { pet, server } = signedIn();
    // A reload with area 2 selected makes the pending start due, and the next update sends it.
    pet.fromState({ ...pet.toState(), battleArea: 2, pendingQuestBattleStart: pending });
    pet.update(0);
    await flush();
    // The stored form and key go out unchanged. The askedAt of 0 is the default for a stored
    // request without a time, so it does not pass for a fresh press.
    expect(server).toHaveBeenCalledExactlyOnceWith({ ...pending, askedAt: 0 });
    expect(pet).toMatchObject({ screen: "BATTLE", battleArea: 1 });
  });

  it("falls back to the server's progress and asks again, once", async () => {
    const { pet, server, press } = signedIn();
    // Puts the pet ahead of the server, which will name area 1 and encounter 1 as the next battle.
    Object.assign(pet, {
      questAdventureProgress: { meadow: [2, 0] },
      questAreaUnlocks: { meadow: 2 },
      battleArea: 2,
    });
    // Every request is refused with the same place. The first refusal moves the pet there and asks
    // again; the second yields the same recovery key, which ends the retries and shows the
    // message.
    server.mockRejectedValue(
      refusal(409, "BAD_QUEST_BATTLE_REWARD", { nextAreaIndex: 1, nextEncounterIndex: 1 }),
    );
    await press();
    expect(server.mock.calls).toMatchObject([[{ areaIndex: 2 }], [{ areaIndex: 1, encounterIndex: 1 }]]);
    expect(pet).toMatchObject({ pathsProgress: [1, 0], maxPathUnlocked: 1, menuFeedback: "Refused" });
  });

  it("waits for another battle to end, then asks again with the same key", async () => {
    const { pet, signals, keys } = signedIn();
    pet.handleButtonB();
    // This battle begins before the answer arrives. The answer finds the pet busy, so it is put
    // off and the request stays pending.
    pet.startScriptedBattle(decidedBattle({ attackerWins: false }));
    await flush();
    playUntil(pet);
    expect(signals).toContainEqual([
      "battle.completed",
      expect.objectContaining({ battleType: "scripted", won: false }),
    ]);
    // The updates after the scripted battle have sent the request again, and its answer is let in
    // here.
    await flush();
    playUntil(pet);
    expect(keys()).toEqual(["battle:quest:id-1", "battle:quest:id-1"]);
    // Only the quest battle is counted; the scripted loss leaves the record unchanged.
    expect(pet).toMatchObject({ battles: 1, wins: 1 });
  });

  it("waits under an open panel until it can be seen", async () => {
    const { pet, keys } = signedIn();
    pet.handleButtonB();
    pet.isCovered = true;
    await flush();
    // An update under the panel sends nothing, so there is still only one key below.
    pet.update(1);
    await flush();
    expect([pet.screen, keys()]).toEqual(["ENEMY_SELECT", ["battle:quest:id-1"]]);
    pet.isCovered = false;
    pet.update(1);
    await flush();
    expect([pet.screen, keys()]).toEqual(["BATTLE", ["battle:quest:id-1", "battle:quest:id-1"]]);
  });

  it("returns to a scene that it interrupted", async () => {
    const { pet } = signedIn();
    pet.handleButtonB();
    const scene = { id: "camp", duration: 9, background: "camp.png", beats: [{ at: 0, actors: [] }] };
    // A quest scene does not count as busy, so the answer opens the battle over it.
    startQuestEncounterScene(pet, { encounter: { name: "Camp", scene }, returnScreen: "ENEMY_SELECT" });
    await flush();
    expect(pet.screen).toBe("BATTLE");
    playUntil(pet);
    // Leaving a battle clears its background, so the scene's own has to be put back.
    expect(pet).toMatchObject({ screen: "QUEST_ENCOUNTER", battleBackground: "camp.png" });
  });
});

describe("an event battle", () => {
  const eventBattleContext = { kind: "event", eventId: "ambush" };

  it("leaves no context behind when it is refused", () => {
    const { pet } = questingPet();
    setBattleContext(pet, { eventBattleContext });
    // The refusal has to clear the context that was set before the call, or it would linger for a
    // later battle.
    expect(pet.startDeviceEventBattle()).toBe(false);
    expect(pet).toMatchObject({ menuFeedback: "EVENT_UNAVAILABLE", eventBattleContext: null });
  });

  it("does not lend its context to a quest battle", () => {
    // The context is left over in the saved state, and starting a quest battle has to replace it.
    const { pet, signals } = questingPet({ state: { eventBattleContext } });
    pet.startBattle();
    playUntil(pet);
    expect(signals.at(-1)?.[1].battleType).toBe("quest");
  });

  it("of the crossover line is fought and settled on the device", () => {
    const zurgoPendingEncounter = { id: "e1", opponent: "Slouch", power: 1 };
    const environment = testEnvironment();
    const { pet, signals } = questingPet({
      environment,
      roster: { deviceType: "zurgo" },
      state: { screen: "ZURGO_EVENT", zurgoPendingEncounter },
    });
    pet.handleButtonB();
    const { battleStrategicResult } = pet;
    // Moves the clock on, so that an equal result below cannot come from an equal time.
    environment.pass(60);
    // A reload cuts the battle short. It is fought again without another charge, and with the same result.
    pet.fromState({ ...pet.toState(), energy: 0 });
    pet.screen = "ZURGO_EVENT";
    pet.handleButtonB();
    expect(pet.battleStrategicResult).toEqual(battleStrategicResult);
    playUntil(pet);
    // Once settled, the encounter and the paid seed are cleared, so the battle cannot be repeated
    // for free. Quest progress is untouched.
    expect(pet).toMatchObject({
      screen: "GAME",
      energy: 0,
      wins: 1,
      zurgoPendingEncounter: null,
      _paidEventBattleSeed: 0,
      pathsProgress: [0, 0],
    });
    expect(signals.at(-1)?.[1].battleType).toBe("zurgo-event");
  });

  it("of the fusion line is asked of the server, and its offer closes when the server withdraws it", async () => {
    const { pet, signals } = questingPet({ state: { screen: "WENDAL_EVENT", wendalPendingEventId: "raid" } });
    const server = vi.fn(async () => authorized());
    pet.authorizeEventBattle = server;
    // Sets the context on every start, because a refusal clears it.
    const start = async () => {
      setBattleContext(pet, { wendalBattleContext: { kind: "event", eventId: "raid" } });
      pet.startDeviceEventBattle();
      await flush();
    };
    // The offer closes only if the refusal has this code and its details hold a projection; an
    // empty object is enough.
    server.mockRejectedValueOnce(refusal(409, "BAD_EVENT_BATTLE", { projection: {} }));
    await start();
    expect(pet).toMatchObject({
      screen: "BATTLE_SELECT",
      wendalPendingEventId: null,
      wendalBattleContext: null,
    });

    await start();
    // The 409 dropped the first request, so this start carries a second key.
    expect(server).toHaveBeenLastCalledWith({
      kind: "wendal",
      eventId: "raid",
      requestKey: "battle:event:id-2",
      askedAt: TEST_NOON,
    });
    playUntil(pet);
    // The battle is not added to the pet's own count.
    expect(pet).toMatchObject({ battles: 0, pendingEventBattleStart: null });
    expect(signals.at(-1)?.[1].battleType).toBe("wendal-event");
  });
});
