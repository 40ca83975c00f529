/*
 * Tests how events get from a signal into the queue and out of it again, through the public
 * runtime of a fixture. Emitting a signal returns the instances that were queued, and a later
 * update runs them, so most tests alternate the two. The clock, the random draws and the pet are
 * set by hand, which makes cooldowns, chances and screen rules repeatable. Reloading a fixture
 * shows what survives in saved state.
 */
import { describe, expect, it } from "vitest";
import type { GameEventDefinition } from "../../data/events";
import { createEventFixture, reloadFixture } from "../testing";

/**
 * Queues an event on each matching signal, so that run limits and cooldowns can be tested without
 * the default rule that a condition must first become true.
 */
const always = { listen: "care.fed", edge: "always" } as const;

/**
 * The rest is spread last, so a test can replace the activation or the commands of this minimal
 * event.
 */
const event = (id: string, rest: Partial<GameEventDefinition> = {}): GameEventDefinition => ({
  id,
  activation: always,
  commands: [{ type: "event.complete" }],
  ...rest,
});

/** Emits "care.fed" `times` times, runs each triggered event to its end and returns how many ran. */
function countRuns(definition: GameEventDefinition, times = 10, draws: number[] = []): number {
  const fixture = createEventFixture({ events: [definition] });
  // Draws are supplied before the first signal, since the chance is decided while it is emitted.
  fixture.draws.push(...draws);
  let runs = 0;
  for (let time = 0; time < times; time += 1) {
    runs += fixture.runtime.emit("care.fed").length;
    // Lets the queued event finish before the next signal, so its completion counts towards the
    // limits.
    fixture.update();
  }
  return runs;
}

describe("a signal", () => {
  it("triggers an event once while its condition stays true", () => {
    // The scope is unlimited, so what stops the repeats is the condition staying true and not a
    // run limit.
    const hungry = event("hungry", {
      activation: { listen: "care.fed", when: { fact: "pet.hunger", value: 0 } },
      occurrence: { scope: "unlimited" },
    });
    const { pet, runtime, update } = createEventFixture({ pet: { hunger: 0 }, events: [hungry] });
    const feed = () => {
      const queued = runtime.emit("care.fed").length;
      update();
      return queued;
    };
    expect(Array.from({ length: 10 }, feed)).toEqual([1, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
    // The condition turns false and a signal is sent while it is false. That arms the event again,
    // so the next signal with hunger at 0 triggers it.
    pet.hunger = 1;
    expect(feed()).toBe(0);
    pet.hunger = 0;
    expect(feed()).toBe(1);
  });

  // Without an occurrence an event runs once for the pet. The unlimited scope ignores its maxRuns
  // of 3 and runs all ten times. In the last case the clock stays within the five seconds, so the
  // cooldown blocks the other nine signals.
  it.each<[string, GameEventDefinition["occurrence"], number]>([
    ["once in a pet's life", undefined, 1],
    ["up to its run limit", { scope: "session", maxRuns: 3 }, 3],
    ["each time without a limit", { scope: "unlimited", maxRuns: 3 }, 10],
    ["not during a cooldown", { scope: "unlimited", cooldownSeconds: 5 }, 1],
  ])("triggers an event %s", (_when, occurrence, runs) => {
    expect(countRuns(event("meal", { occurrence }))).toBe(runs);
  });

  // The draw must be below the chance: 0.12 is not below 0.12 and triggers nothing, while 0.11
  // does.
  it.each([
    [0.12, 0],
    [0.11, 1],
  ])("with the draw %d of a chance of 0.12 triggers %d events", (draw, runs) => {
    const rare = event("rare", { occurrence: { chance: 0.12 } });
    // One draw decides, the other is the suffix of the instance id.
    expect(countRuns(rare, 1, [draw, 0])).toBe(runs);
  });

  it("uses the defaults for null fields of a published event", () => {
    // Parsed JSON gives null where a field would otherwise be undefined, so the defaults have to
    // cover both.
    const empty = JSON.parse(`{
      "activation": { "listen": "care.fed", "edge": null, "when": null },
      "occurrence": { "scope": null, "maxRuns": null, "chance": null, "exclusiveGroup": null },
      "presentation": null
    }`);
    const events = [event("calm", { presentation: { safeScreens: ["STATUS"] } }), event("plain", empty)];
    const { runtime, log, update } = createEventFixture({ events });
    expect(runtime.emit("care.fed")).toHaveLength(2);
    // One update completes "plain", because "calm" waits for a screen that is not open.
    expect([update(), log]).toEqual(["completed", ["completed plain"]]);
    // Neither is queued again: "calm" is still pending, and "plain" has used its single run.
    expect(runtime.emit("care.fed")).toEqual([]);
  });

  it("passes its payload to the event", () => {
    // The pet has both ids, and the instance takes the cloud id 7 as its subject instead of
    // "local".
    const { runtime } = createEventFixture({ pet: { id: "local", cloudPetId: 7 }, events: [event("meal")] });
    // The payload arrives twice, as separate locals and whole under triggerPayload.
    expect(runtime.emit("care.fed", { payload: { foodType: "meat" } })).toMatchObject([
      {
        subjectPetId: 7,
        locals: { foodType: "meat", triggerSignal: "care.fed", triggerPayload: { foodType: "meat" } },
      },
    ]);
  });

  it("skips events that ignore offline signals and events for stored pets", () => {
    // The first event opts out of offline signals and the second is meant for a stored pet. The
    // third listens to everything and sets no offline policy, so it is still queued.
    const events = [
      event("live", { activation: { ...always, offline: "ignore" } }),
      event("stored", { subject: "storedPet" }),
      event("any", { activation: { listen: "*" } }),
    ];
    const { runtime } = createEventFixture({ events });
    expect(runtime.emit("care.fed", { offline: true }).map(({ eventId }) => eventId)).toEqual(["any"]);
  });

  it("survives an invalid condition and warns once", () => {
    const when = { call: "event.counter", args: { id: "care.fed" } };
    const { runtime, log } = createEventFixture({
      events: [event("broken", { activation: { ...always, when } })],
    });
    // The signal is sent twice without an exception reaching the caller, and the log below still
    // holds one warning.
    expect([...runtime.emit("care.fed"), ...runtime.emit("care.fed")]).toEqual([]);
    expect(log).toEqual([
      "Game event 'broken' has an invalid condition: Unknown event condition call: event.counter",
    ]);
  });
});

describe("run limits", () => {
  it("reset each day", () => {
    const daily = event("daily", { occurrence: { scope: "daily", maxRuns: 2 } });
    const { runtime, clock, update } = createEventFixture({ events: [daily] });
    // Three signals against a limit of two, so the last one queues nothing.
    const today = () =>
      [1, 2, 3].map(() => {
        const queued = runtime.emit("care.fed").length;
        update();
        return queued;
      });
    expect(today()).toEqual([1, 1, 0]);
    // Moves the clock by exactly one day. The stored day key no longer matches, so the old runs
    // count as 0.
    clock.now += 86_400_000;
    expect(today()).toEqual([1, 1, 0]);
  });

  it("can be measured in player actions", () => {
    const shy = event("shy", { occurrence: { scope: "unlimited", cooldownActions: 3 } });
    const { runtime, update } = createEventFixture({ events: [shy] });
    // The action is recorded before the signal, as a cooldown must be reduced before it is
    // checked. The first run sets it to 3; the next feeds reduce it to 2, 1 and 0, so the fourth
    // one triggers the event again.
    const feed = () => {
      runtime.recordAction("care.fed");
      const queued = runtime.emit("care.fed").length;
      update();
      return queued;
    };
    expect([feed(), feed(), feed(), feed()]).toEqual([1, 0, 0, 1]);
    // Actions are counted whether or not they trigger an event.
    expect(runtime.state.counters).toEqual({ "care.fed": 4 });
  });

  it("survive a reload, except session limits", () => {
    const events = [event("life"), event("visit", { occurrence: { scope: "session" } })];
    const fixture = createEventFixture({ events });
    fixture.runtime.emit("care.fed");
    // Two updates, because two events are queued and each update finishes one.
    fixture.update();
    fixture.update();
    expect(fixture.runtime.emit("care.fed")).toEqual([]);
    // The run of "life" is kept in saved state and still blocks it. Session completions start
    // empty after a reload, so "visit" may run again.
    expect(
      reloadFixture(fixture)
        .runtime.emit("care.fed")
        .map(({ eventId }) => eventId),
    ).toEqual(["visit"]);
  });
});

describe("the queue", () => {
  it("is ordered by priority, then by age, then by id", () => {
    const events = ["b", "a", "late", "first"].map((id) =>
      event(id, { presentation: { priority: id === "first" ? 1 : 0 } }),
    );
    const { runtime, clock, log, update } = createEventFixture({ events });
    // "b" is queued before "a" at the same time, so the id has to break the tie. The later pair is
    // one millisecond younger, yet "first" still leads because its priority is 1.
    for (const id of ["b", "a"]) runtime.enqueue(id);
    clock.now += 1;
    for (const id of ["late", "first"]) runtime.enqueue(id);
    for (const _event of events) update();
    expect(log).toEqual(["completed first", "completed a", "completed b", "completed late"]);
  });

  it("defers an event until its screen is open and the pet is awake", () => {
    const calm = event("calm", { presentation: { safeScreens: ["STATUS"], deferWhileSleeping: true } });
    const { pet, runtime, update } = createEventFixture({ pet: { isSleeping: true }, events: [calm] });
    runtime.enqueue("calm");
    // Both conditions fail at first, and they are then met one at a time. The event starts only
    // when the screen is right and the pet is awake.
    expect(update()).toBe("idle");
    pet.screen = "STATUS";
    expect(update()).toBe("idle");
    pet.isSleeping = false;
    expect(update()).toBe("completed");
  });

  it("drops an event that has expired", () => {
    // The screen rule keeps the event waiting in the queue, so that it can expire before it
    // starts.
    const brief = event("brief", { presentation: { expiresAfterSeconds: 5, safeScreens: ["STATUS"] } });
    const { runtime, clock, update } = createEventFixture({ events: [brief] });
    runtime.enqueue("brief");
    // At 4999 ms the event is still pending, and at 5000 ms it is dropped, so the limit itself
    // counts as expired.
    clock.now += 4999;
    update();
    expect(runtime.state.pendingInstances).toHaveLength(1);
    clock.now += 1;
    update();
    expect(runtime.state.pendingInstances).toEqual([]);
  });

  it("allows one event per exclusive group, unless its definition is gone", () => {
    const occurrence = { exclusiveGroup: "visitors" };
    const events = [event("guest", { occurrence }), event("friend", { occurrence })];
    const fixture = createEventFixture({ events });
    fixture.runtime.enqueue("guest");
    // The pending "guest" holds the group, so "friend" is refused with null.
    expect(fixture.runtime.enqueue("friend")).toBeNull();

    // The reloaded fixture keeps the pending "guest" but lacks its definition, which is where the
    // group is named. The group therefore counts as free.
    const { runtime, log, update } = reloadFixture(fixture, { events: events.slice(1) });
    expect(runtime.hasExclusiveGroup("visitors")).toBe(false);
    expect(runtime.enqueue("friend")).toMatchObject({ eventId: "friend" });
    update();
    expect(log).toEqual(["completed friend"]);
    // The instance without a definition is passed over, not removed, and does not block the one
    // behind it.
    expect(runtime.state.pendingInstances.map(({ eventId }) => eventId)).toEqual(["guest"]);
  });

  it("adopts a server instance once and rejects an invalid one", () => {
    const { runtime, log, update } = createEventFixture({ events: [event("gift")] });
    const gift = { instanceId: "server:1", eventId: "gift", commandSnapshot: [{ type: "event.complete" }] };
    // The array is evaluated from left to right. The first object lacks an instance id and is
    // refused, the second is accepted, and the third repeats an id that is already known.
    expect([runtime.adopt({ eventId: "gift" }), runtime.adopt(gift), runtime.adopt(gift)]).toEqual([
      false,
      true,
      false,
    ]);
    update();
    expect(log).toEqual(["completed gift"]);
  });

  it("continues after a failed event, which can be queued again", () => {
    // A break outside a loop is found when the command runs, not when the event is registered.
    const events = [event("bad", { commands: [{ type: "flow.break" }] }), event("good")];
    const { runtime, log, update } = createEventFixture({ events });
    runtime.enqueue("bad");
    expect(update()).toBe("error");
    runtime.enqueue("good");
    expect(update()).toBe("completed");
    expect(log).toEqual(["Game event 'bad' failed: flow.break used outside a loop", "completed good"]);
    // Failing is not recorded as a completion, so the single run of the default scope is still
    // available.
    expect(runtime.enqueue("bad")).not.toBeNull();
    expect(runtime.state.completions.pet).not.toHaveProperty("bad");
  });
});

describe("event clocks", () => {
  it("signal each new minute, across midnight too, but not the initial one", () => {
    const minute = event("minute", { activation: { listen: "simulation.minute", edge: "always" } });
    // 1439 * 60 seconds is the start of the last minute of the day, so the next change of minute
    // crosses midnight.
    const { pet, runtime, update } = createEventFixture({ pet: { _ageTimer: 1439 * 60 }, events: [minute] });
    // The first update takes in the current minute and the second sees no change, so neither sends
    // a signal.
    update();
    update();
    expect(runtime.state.pendingInstances).toEqual([]);
    // Five seconds fall in minute 0. It is lower than 1439 but still counts as a new minute.
    pet._ageTimer = 5;
    pet.screen = "STATUS";
    update();
    expect(runtime.state.pendingInstances[0]?.locals).toMatchObject({ minute: 0, previousMinute: 1439 });
  });

  it("track generation age, lifetime and the current sleep", () => {
    const { pet, runtime, update } = createEventFixture({ pet: { isSleeping: true } });
    // Steps of 3 and 2 seconds add up to 5 in all three counters, since the pet sleeps throughout.
    update(3);
    update(2);
    expect(runtime.state).toMatchObject({
      generationAgeSeconds: 5,
      lifetimeSeconds: 5,
      sleepDurationSeconds: 5,
    });
    // Waking resets the sleep duration to 0, while the lifetime goes on to 6.
    pet.isSleeping = false;
    update(1);
    expect(runtime.state).toMatchObject({ lifetimeSeconds: 6, sleepDurationSeconds: 0 });
  });
});
