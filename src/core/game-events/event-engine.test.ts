import { describe, expect, it, vi } from "vitest";
import type { EventCommand, GameEventDefinition } from "../../data/events";
import type { Pet } from "../../data/pet";
import { createEventInstance } from "../../events/engine/instances";
import { testPet } from "../testing";
import type { VPet } from "../vpet";

const FINISH: EventCommand = { id: "finish", type: "event.complete" };
const PAY: EventCommand = { id: "pay", type: "call", name: "economy.spendEnergy", args: { amount: 1 } };

function eventful(commands: EventCommand[], state: Partial<VPet> = {}): VPet {
  const event: GameEventDefinition = {
    id: "visit",
    activation: { listen: "manual" },
    occurrence: { scope: "unlimited" },
    presentation: { safeScreens: ["GAME", "ENEMY_SELECT"] },
    commands: [...commands, FINISH],
  };
  return testPet("Brindle", { roster: { gameEvents: [event] }, state });
}

const running = (pet: Pet) => pet.gameEventState.activeInstance?.eventId ?? null;

/** Lets answers of the server arrive. */
const settle = () => new Promise((resolve) => setTimeout(resolve));

describe("an event on the creature", () => {
  it("is seen, answered with the buttons and remembered", () => {
    const choose: EventCommand = {
      type: "choice.show",
      id: "gift",
      options: [
        { label: "FOOD", value: 1 },
        { label: "TOY", value: 2 },
      ],
    };
    const pet = eventful([{ type: "message.show", text: "HELLO" }, choose]);
    expect(pet.startGameEvent("visit")).toBe(true);
    expect(pet.startGameEvent("visit")).toBe(false);
    pet.handleButtonB();
    pet.handleButtonB();
    pet.update(0.1);
    expect(pet.questEncounterScene?.eventChoice?.options).toHaveLength(2);
    pet.handleButtonA();
    pet.update(0.1);

    // The page is left in the middle of the choice.
    const loaded = eventful([{ type: "message.show", text: "HELLO" }, choose]);
    loaded.fromState(JSON.parse(JSON.stringify(pet.toState())));
    loaded.update(0.1);
    expect(loaded.questEncounterScene?.eventChoice?.selectedIndex).toBe(1);
    loaded.handleButtonB();
    expect(loaded.gameEventState.activeInstance?.choices).toEqual({});
    loaded.update(0.1);
    expect([running(loaded), loaded.screen]).toEqual([null, "GAME"]);
  });

  it("ends when the player leaves its scene, and the server hears of it", async () => {
    const completeGameEventAuthorization = vi.fn(async () => ({
      eventProgress: { switches: { left: true } },
    }));
    const pet = eventful([{ type: "choice.show", options: [{ label: "STAY" }] }, PAY], {
      completeGameEventAuthorization,
    });
    const instance = createEventInstance({ id: "visit", commands: [] }, { random: Math.random });
    pet.authorizeGameEvent = vi.fn(async () => ({
      instance: {
        ...instance,
        commandSnapshot: pet.gameEventRuntime?.registry.getEvent("visit")?.commands ?? [],
      },
    }));
    expect([pet.startGameEvent("visit"), pet.startGameEvent("visit")]).toEqual([true, true]);
    await settle();
    expect(pet.authorizeGameEvent).toHaveBeenCalledTimes(1);
    expect(pet.screen).toBe("QUEST_ENCOUNTER");

    pet.handleButtonC();
    pet.update(0.1);
    expect(completeGameEventAuthorization).toHaveBeenCalledWith(
      expect.objectContaining({ eventId: "visit", status: "cancelled" }),
      "cancelled",
    );
    await settle();
    expect([running(pet), pet.accountEventProgress.switches]).toEqual([null, { left: true }]);
  });

  it("ends with the creature's life", () => {
    const pet = eventful([{ type: "message.show", text: "HELLO" }]);
    pet.startGameEvent("visit");
    pet.die();
    pet.update(0.1);
    expect([running(pet), pet.questEncounterScene, pet.screen]).toEqual([null, null, "GAME"]);
  });

  it("needs the server for what only the server does", () => {
    expect(eventful([PAY]).startGameEvent("visit")).toBe(false);
  });

  it("goes on after its battle with what came of it", () => {
    const battle: EventCommand = {
      type: "battle.start",
      opponent: { name: "Slouch" },
      storeAs: "battleResult",
    };
    const reward: EventCommand = {
      type: "flow.if",
      condition: { fact: "runtime.battleWon", op: "eq", value: true },
      then: [{ type: "call", name: "event.unlockDiscovery", args: { id: "victory" } }],
    };
    for (const won of [true, false]) {
      const pet = eventful([battle, reward], { startDeviceEventBattle: () => true });
      pet.startGameEvent("visit");
      expect(pet.opponentPreview?.name).toBe("Slouch");
      pet.emitGameEvent("battle.completed", { won });
      pet.update(0.1);
      expect([running(pet), Object.values(pet.questStoryUnlocks).flat()]).toEqual([
        null,
        won ? ["victory"] : [],
      ]);
    }
  });

  it.each([
    ["nothing", async () => null, "Quest story battle authorization is incomplete"],
    ["no connection", () => Promise.reject(new Error("offline")), "offline"],
  ])("fails when the server answers its story battle with %s", async (_case, answer, message) => {
    const pet = eventful([{ type: "battle.start", opponent: { name: "Slouch" } }], {
      authorizeQuestStoryBattle: answer,
    });
    pet.startGameEvent("visit", { locals: { encounter: { name: "Slouch", eventRef: "visit" } } });
    await settle();
    expect(pet.menuFeedback).toBe(message);
    pet.update(0.1);
    expect([running(pet), pet.startGameEvent("visit")]).toEqual([null, true]);
  });
});

it("keeps from the server's queues what the server has decided itself", () => {
  const pet = testPet("Brindle");
  const heard = vi.fn();
  pet.onTutorialSignal = heard;
  pet.emitGameEvent("training.completed", { success: true }, { recordAuthority: false });
  expect([heard.mock.calls.length, pet._pendingCareActions.length]).toEqual([1, 0]);
  pet.emitGameEvent("training.completed", { success: true });
  expect([heard.mock.calls.length, pet._pendingCareActions.length]).toEqual([2, 1]);
});
