/*
 * Plays small events on a test pet and checks how they start, wait, resume, fail and end. Most
 * tests start an event by id, press buttons or send a signal, and then tick, because a closed
 * scene reaches the event only on the next update. Server hooks are mocked; their promises must
 * settle before the results can be checked.
 */
import { describe, expect, it, vi } from "vitest";
import type { EventCommand, GameEventDefinition } from "../../data/events";
import type { Pet } from "../../data/pet";
import { createEventInstance } from "../../events/engine/instances";
import { settle } from "../../shared/testing";
import { decidedBattle, playUntil } from "../battles/testing";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { startGameEvent } from "./event-engine";

const FINISH: EventCommand = { id: "finish", type: "event.complete" };
/**
 * This call needs the server's authority, so adding it turns an event into a server-authorized
 * one.
 */
const PAY: EventCommand = { id: "pay", type: "call", name: "economy.spendEnergy", args: { amount: 1 } };

/**
 * Builds a pet whose roster holds the single event "visit", with the finishing command added after
 * the given ones.
 */
function petWithEvent(commands: EventCommand[], state: Partial<VPet> = {}): VPet {
  const event: GameEventDefinition = {
    id: "visit",
    activation: { listen: "manual" },
    occurrence: { scope: "unlimited" },
    presentation: { safeScreens: ["GAME", "ENEMY_SELECT"] },
    commands: [...commands, FINISH],
  };
  return testPet("Brindle", { roster: { gameEvents: [event] }, state });
}

/**
 * The id of the event in progress, or null when there is none.
 */
const running = (pet: Pet) => pet.gameEventState.activeInstance?.eventId ?? null;

/** Waits for mocked server responses to resolve. */

describe("a game event", () => {
  it("takes button input and resumes after a reload", () => {
    const choose: EventCommand = {
      type: "choice.show",
      id: "gift",
      options: [
        { label: "FOOD", value: 1 },
        { label: "TOY", value: 2 },
      ],
    };
    const pet = petWithEvent([{ type: "message.show", text: "HELLO" }, choose]);
    expect(startGameEvent(pet, "visit")).toBe(true);
    // A second start is refused while the first is still active.
    expect(startGameEvent(pet, "visit")).toBe(false);
    pet.handleButtonB();
    pet.handleButtonB();
    pet.update(0.1);
    expect(pet.questEncounterScene?.eventChoice?.options).toHaveLength(2);
    // Moves the selection from the first option to the second, which the loaded pet must still
    // show.
    pet.handleButtonA();
    pet.update(0.1);

    // Reload in the middle of the choice.
    const loaded = petWithEvent([{ type: "message.show", text: "HELLO" }, choose]);
    // The JSON round trip proves that the state survives as plain data, as it must in a stored
    // save.
    loaded.fromState(JSON.parse(JSON.stringify(pet.toState())));
    loaded.update(0.1);
    expect(loaded.questEncounterScene?.eventChoice?.selectedIndex).toBe(1);
    loaded.handleButtonB();
    // The press only closes the scene with a result. The choice is not handed to the event until
    // the following tick, which also finishes it.
    expect(loaded.gameEventState.activeInstance?.choices).toEqual({});
    loaded.update(0.1);
    expect([running(loaded), loaded.screen]).toEqual([null, "GAME"]);
  });

  it("is cancelled when the player leaves its scene, and reports that to the server", async () => {
    const completeGameEventAuthorization = vi.fn(async () => ({
      eventProgress: { switches: { left: true } },
    }));
    const pet = petWithEvent([{ type: "choice.show", options: [{ label: "STAY" }] }, PAY], {
      completeGameEventAuthorization,
    });
    // Only the instance's frame comes from here; the mock below replaces its commands with those
    // registered for the event, as the pet is to run them.
    const instance = createEventInstance({ id: "visit", commands: [] }, { random: Math.random });
    pet.authorizeGameEvent = vi.fn(async () => ({
      instance: {
        ...instance,
        commandSnapshot: pet.gameEventRuntime?.registry.getEvent("visit")?.commands ?? [],
      },
    }));
    // Both calls return true, but the second finds the request in flight and sends no other.
    expect([startGameEvent(pet, "visit"), startGameEvent(pet, "visit")]).toEqual([true, true]);
    await settle();
    expect(pet.authorizeGameEvent).toHaveBeenCalledTimes(1);
    expect(pet.screen).toBe("QUEST_ENCOUNTER");

    // Leaves the scene; the tick then cancels the event, which triggers the report to the server.
    pet.handleButtonC();
    pet.update(0.1);
    expect(completeGameEventAuthorization).toHaveBeenCalledWith(
      expect.objectContaining({ eventId: "visit", status: "cancelled" }),
      "cancelled",
    );
    // The progress in the server's reply is applied only once its promise has resolved.
    await settle();
    expect([running(pet), pet.accountEventProgress.switches]).toEqual([null, { left: true }]);
  });

  it("logs a refusal by the server, and can be requested again", async () => {
    const authorizeGameEvent = vi.fn(() => Promise.reject(new Error("Not today")));
    const pet = petWithEvent([PAY], { authorizeGameEvent });
    const warn = vi.spyOn(pet.environment.logger, "warn");
    startGameEvent(pet, "visit");
    await settle();
    // The refusal ends up as a warning, not as an exception, and leaves no event running.
    expect([running(pet), warn.mock.calls]).toEqual([null, [["Game event request failed: Not today"]]]);
    // The id was released when the first request failed, so this start reaches the server again.
    startGameEvent(pet, "visit");
    expect(authorizeGameEvent).toHaveBeenCalledTimes(2);
  });

  it("ends when the pet dies", () => {
    const pet = petWithEvent([{ type: "message.show", text: "HELLO" }]);
    startGameEvent(pet, "visit");
    pet.die();
    pet.update(0.1);
    expect([running(pet), pet.questEncounterScene, pet.screen]).toEqual([null, null, "GAME"]);
  });

  it("does not start without the server if it has server-only commands", () => {
    // The pet has no authorization hook, so the start is refused outright.
    expect(startGameEvent(petWithEvent([PAY]), "visit")).toBe(false);
  });

  it("continues after its battle, with the result", () => {
    const battle: EventCommand = {
      type: "battle.start",
      opponent: { name: "Slouch" },
      storeAs: "battleResult",
    };
    // Unlocks the discovery only if the runtime recorded a win, which makes the unlocks show which
    // result arrived.
    const reward: EventCommand = {
      type: "flow.if",
      condition: { fact: "runtime.battleWon", op: "eq", value: true },
      then: [{ type: "call", name: "event.unlockDiscovery", args: { id: "victory" } }],
    };
    for (const won of [true, false]) {
      // The stub claims that the battle began without playing it, so the test decides the result
      // itself.
      const pet = petWithEvent([battle, reward], { startDeviceEventBattle: () => true });
      startGameEvent(pet, "visit");
      expect(pet.opponentPreview?.name).toBe("Slouch");
      // Stands for the end of the battle: this signal resolves the event's battle wait with its
      // payload.
      pet.emitGameEvent("battle.completed", { won });
      pet.update(0.1);
      expect([running(pet), Object.values(pet.questStoryUnlocks).flat()]).toEqual([
        null,
        won ? ["victory"] : [],
      ]);
    }
  });

  it("does not open a restored scene over a battle", () => {
    const pet = petWithEvent([{ type: "message.show", text: "HELLO" }]);
    startGameEvent(pet, "visit");
    // Restoring leaves the event waiting to show its message again. The battle starts before the
    // first tick could do so.
    pet.fromState(pet.toState());
    pet.startScriptedBattle(decidedBattle());
    pet.update(0.1);
    expect(pet.screen).toBe("BATTLE");
    expect(playUntil(pet)).toBeGreaterThan(3);
    // The message was postponed, not lost: it returns once the battle has left the screen.
    expect(pet.screen).toBe("QUEST_ENCOUNTER");
  });

  // The empty response fails the check for a complete battle, whereas the rejected request passes
  // on its own message.
  it.each([
    ["an empty response", async () => null, "Quest story battle authorization is incomplete"],
    ["no connection", () => Promise.reject(new Error("offline")), "offline"],
  ])("fails when its story battle request gets %s", async (_case, authorize, message) => {
    const pet = petWithEvent([{ type: "battle.start", opponent: { name: "Slouch" } }], {
      authorizeQuestStoryBattle: authorize,
    });
    // The event reference in the locals is what sends this battle to the server instead of the
    // device.
    startGameEvent(pet, "visit", { locals: { encounter: { name: "Slouch", eventRef: "visit" } } });
    await settle();
    expect(pet.menuFeedback).toBe(message);
    pet.update(0.1);
    // The failed event no longer occupies the pet, so the same event can start again.
    expect([running(pet), startGameEvent(pet, "visit")]).toEqual([null, true]);
  });
});

it("does not queue onSignal that the server has already applied", () => {
  const pet = testPet("Brindle");
  const onSignal = vi.fn();
  pet.onTutorialSignal = onSignal;
  // Turning authority off skips the care queue, yet the tutorial still hears the signal.
  pet.emitGameEvent("training.completed", { success: true }, { recordAuthority: false });
  expect([onSignal.mock.calls.length, pet._pendingCareActions.length]).toEqual([1, 0]);
  pet.emitGameEvent("training.completed", { success: true });
  expect([onSignal.mock.calls.length, pet._pendingCareActions.length]).toEqual([2, 1]);
});
