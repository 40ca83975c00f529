import { describe, expect, it } from "vitest";
import type { GameEventDefinition } from "../../data/events";
import { reloadStage, setEventStage } from "../testing";

const always = { listen: "care.fed", edge: "always" } as const;

const event = (id: string, rest: Partial<GameEventDefinition> = {}): GameEventDefinition => ({
  id,
  activation: always,
  commands: [{ type: "event.complete" }],
  ...rest,
});

/** Feeds the creature so many times and lets each event that this sets off run to its end. */
function countRuns(definition: GameEventDefinition, times = 10, draws: number[] = []): number {
  const stage = setEventStage({ events: [definition] });
  stage.draws.push(...draws);
  let runs = 0;
  for (let time = 0; time < times; time += 1) {
    runs += stage.runtime.emit("care.fed").length;
    stage.update();
  }
  return runs;
}

describe("a signal", () => {
  it("sets an event off once while its condition holds on", () => {
    const hungry = event("hungry", {
      activation: { listen: "care.fed", when: { fact: "pet.hunger", value: 0 } },
      occurrence: { scope: "unlimited" },
    });
    const { pet, runtime, update } = setEventStage({ pet: { hunger: 0 }, events: [hungry] });
    const feed = () => {
      const queued = runtime.emit("care.fed").length;
      update();
      return queued;
    };
    expect(Array.from({ length: 10 }, feed)).toEqual([1, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
    pet.hunger = 1;
    expect(feed()).toBe(0);
    pet.hunger = 0;
    expect(feed()).toBe(1);
  });

  it.each<[string, GameEventDefinition["occurrence"], number]>([
    ["once in a creature's life", undefined, 1],
    ["as often as the limit says", { scope: "session", maxRuns: 3 }, 3],
    ["each time without a limit", { scope: "unlimited", maxRuns: 3 }, 10],
    ["not during a cooldown", { scope: "unlimited", cooldownSeconds: 5 }, 1],
  ])("sets an event off %s", (_when, occurrence, runs) => {
    expect(countRuns(event("meal", { occurrence }))).toBe(runs);
  });

  it.each([
    [0.12, 0],
    [0.11, 1],
  ])("with the draw %d of a chance of 0.12 sets off %d events", (draw, runs) => {
    const rare = event("rare", { occurrence: { chance: 0.12 } });
    // One draw decides, the other ends the new instance's id.
    expect(countRuns(rare, 1, [draw, 0])).toBe(runs);
  });

  it("goes by the usual rules where a published event leaves them empty", () => {
    const empty = JSON.parse(`{
      "activation": { "listen": "care.fed", "edge": null, "when": null },
      "occurrence": { "scope": null, "maxRuns": null, "chance": null, "exclusiveGroup": null },
      "presentation": null
    }`);
    const events = [event("calm", { presentation: { safeScreens: ["STATUS"] } }), event("plain", empty)];
    const { runtime, heard, update } = setEventStage({ events });
    expect(runtime.emit("care.fed")).toHaveLength(2);
    expect([update(), heard]).toEqual(["completed", ["completed plain"]]);
    expect(runtime.emit("care.fed")).toEqual([]);
  });

  it("carries what it reports into the event", () => {
    const { runtime } = setEventStage({ pet: { id: "local", cloudPetId: 7 }, events: [event("meal")] });
    expect(runtime.emit("care.fed", { payload: { foodType: "meat" } })).toMatchObject([
      {
        subjectPetId: 7,
        locals: { foodType: "meat", triggerSignal: "care.fed", triggerPayload: { foodType: "meat" } },
      },
    ]);
  });

  it("is not heard by an event that ignores what happened offline, nor by one for stored creatures", () => {
    const events = [
      event("live", { activation: { ...always, offline: "ignore" } }),
      event("stored", { subject: "storedPet" }),
      event("any", { activation: { listen: "*" } }),
    ];
    const { runtime } = setEventStage({ events });
    expect(runtime.emit("care.fed", { offline: true }).map(({ eventId }) => eventId)).toEqual(["any"]);
  });

  it("never fails because of a condition that cannot be judged, and says so once", () => {
    const when = { call: "event.counter", args: { id: "care.fed" } };
    const { runtime, heard } = setEventStage({
      events: [event("broken", { activation: { ...always, when } })],
    });
    expect([...runtime.emit("care.fed"), ...runtime.emit("care.fed")]).toEqual([]);
    expect(heard).toEqual([
      "Game event 'broken' cannot be judged: Unknown event condition call: event.counter",
    ]);
  });
});

describe("limits in time", () => {
  it("begin anew each day", () => {
    const daily = event("daily", { occurrence: { scope: "daily", maxRuns: 2 } });
    const { runtime, clock, update } = setEventStage({ events: [daily] });
    const today = () =>
      [1, 2, 3].map(() => {
        const queued = runtime.emit("care.fed").length;
        update();
        return queued;
      });
    expect(today()).toEqual([1, 1, 0]);
    clock.now += 86_400_000;
    expect(today()).toEqual([1, 1, 0]);
  });

  it("can be measured in what the player does", () => {
    const shy = event("shy", { occurrence: { scope: "unlimited", cooldownActions: 3 } });
    const { runtime, update } = setEventStage({ events: [shy] });
    const feed = () => {
      runtime.recordAction("care.fed");
      const queued = runtime.emit("care.fed").length;
      update();
      return queued;
    };
    expect([feed(), feed(), feed(), feed()]).toEqual([1, 0, 0, 1]);
    expect(runtime.state.counters).toEqual({ "care.fed": 4 });
  });

  it("hold over a reload, but those of a session do not", () => {
    const events = [event("life"), event("visit", { occurrence: { scope: "session" } })];
    const stage = setEventStage({ events });
    stage.runtime.emit("care.fed");
    stage.update();
    stage.update();
    expect(stage.runtime.emit("care.fed")).toEqual([]);
    expect(
      reloadStage(stage)
        .runtime.emit("care.fed")
        .map(({ eventId }) => eventId),
    ).toEqual(["visit"]);
  });
});

describe("the queue", () => {
  it("goes by priority, then by age, then by id", () => {
    const events = ["b", "a", "late", "first"].map((id) =>
      event(id, { presentation: { priority: id === "first" ? 1 : 0 } }),
    );
    const { runtime, clock, heard, update } = setEventStage({ events });
    for (const id of ["b", "a"]) runtime.enqueue(id);
    clock.now += 1;
    for (const id of ["late", "first"]) runtime.enqueue(id);
    for (const _event of events) update();
    expect(heard).toEqual(["completed first", "completed a", "completed b", "completed late"]);
  });

  it("holds an event back until its screen is open and the creature is awake", () => {
    const calm = event("calm", { presentation: { safeScreens: ["STATUS"], deferWhileSleeping: true } });
    const { pet, runtime, update } = setEventStage({ pet: { isSleeping: true }, events: [calm] });
    runtime.enqueue("calm");
    expect(update()).toBe("idle");
    pet.screen = "STATUS";
    expect(update()).toBe("idle");
    pet.isSleeping = false;
    expect(update()).toBe("completed");
  });

  it("drops an event that has waited too long", () => {
    const brief = event("brief", { presentation: { expiresAfterSeconds: 5, safeScreens: ["STATUS"] } });
    const { runtime, clock, update } = setEventStage({ events: [brief] });
    runtime.enqueue("brief");
    clock.now += 4999;
    update();
    expect(runtime.state.pendingInstances).toHaveLength(1);
    clock.now += 1;
    update();
    expect(runtime.state.pendingInstances).toEqual([]);
  });

  it("holds one event of an exclusive group, unless its definition has gone", () => {
    const occurrence = { exclusiveGroup: "visitors" };
    const events = [event("guest", { occurrence }), event("friend", { occurrence })];
    const stage = setEventStage({ events });
    stage.runtime.enqueue("guest");
    expect(stage.runtime.enqueue("friend")).toBeNull();

    const { runtime, heard, update } = reloadStage(stage, { events: events.slice(1) });
    expect(runtime.hasExclusiveGroup("visitors")).toBe(false);
    expect(runtime.enqueue("friend")).toMatchObject({ eventId: "friend" });
    update();
    expect(heard).toEqual(["completed friend"]);
    expect(runtime.state.pendingInstances.map(({ eventId }) => eventId)).toEqual(["guest"]);
  });

  it("takes an event from the server once, and nothing that is none", () => {
    const { runtime, heard, update } = setEventStage({ events: [event("gift")] });
    const gift = { instanceId: "server:1", eventId: "gift", commandSnapshot: [{ type: "event.complete" }] };
    expect([runtime.adopt({ eventId: "gift" }), runtime.adopt(gift), runtime.adopt(gift)]).toEqual([
      false,
      true,
      false,
    ]);
    update();
    expect(heard).toEqual(["completed gift"]);
  });

  it("goes on with the next event after one has failed, which may come again", () => {
    const events = [event("bad", { commands: [{ type: "flow.break" }] }), event("good")];
    const { runtime, heard, update } = setEventStage({ events });
    runtime.enqueue("bad");
    expect(update()).toBe("error");
    runtime.enqueue("good");
    expect(update()).toBe("completed");
    expect(heard).toEqual(["Game event 'bad' failed: flow.break used outside a loop", "completed good"]);
    expect(runtime.enqueue("bad")).not.toBeNull();
    expect(runtime.state.completions.pet).not.toHaveProperty("bad");
  });
});

describe("the clocks of events", () => {
  it("tell of each new minute, across midnight too, but not of the first they see", () => {
    const minute = event("minute", { activation: { listen: "simulation.minute", edge: "always" } });
    const { pet, runtime, update } = setEventStage({ pet: { _ageTimer: 1439 * 60 }, events: [minute] });
    update();
    update();
    expect(runtime.state.pendingInstances).toEqual([]);
    pet._ageTimer = 5;
    pet.screen = "STATUS";
    update();
    expect(runtime.state.pendingInstances[0]?.locals).toMatchObject({ minute: 0, previousMinute: 1439 });
  });

  it("count a life, all lives and the sleep that is going on", () => {
    const { pet, runtime, update } = setEventStage({ pet: { isSleeping: true } });
    update(3);
    update(2);
    expect(runtime.state).toMatchObject({
      generationAgeSeconds: 5,
      lifetimeSeconds: 5,
      sleepDurationSeconds: 5,
    });
    pet.isSleeping = false;
    update(1);
    expect(runtime.state).toMatchObject({ lifetimeSeconds: 6, sleepDurationSeconds: 0 });
  });
});
