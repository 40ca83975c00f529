/*
 * Runs short command lists through the interpreter and checks the status, variables and log they
 * leave behind. Most tests use the run helper, which queues an event called main in a fixture and
 * updates once; from there they resolve waits, advance time or reload the fixture and update
 * again. The last table works without the runtime and calls beginRun and continueRun directly. The
 * status returned by an update can differ from the instance's own, since a waiting event is still
 * "running" in its instance.
 */
import { describe, expect, it, vi } from "vitest";
import type { EventCommand, GameEventDefinition, GameEventInstance } from "../../data/events";
import { createEventFixture, type EventFixtureOptions, reloadFixture } from "../testing";
import { createEventInstance } from "./instances";
import { beginRun, continueRun } from "./interpreter";
import { createGameEventRegistry } from "./registry";

/**
 * No scope is given, so the value lands in the instance's locals, where a missing count starts
 * from 0.
 */
const add = (key = "count"): EventCommand => ({ type: "variable.add", key, value: 1 });
const set = (key: string, value: unknown): EventCommand => ({ type: "variable.set", key, value });

/** Starts an event of these commands and lets it run until it first waits or ends. */
function run(commands: EventCommand[], options: EventFixtureOptions & { mode?: "replay" } = {}) {
  const main: GameEventDefinition = { id: "main", occurrence: { scope: "unlimited" }, commands };
  const fixture = createEventFixture({ ...options, events: [main, ...(options.events ?? [])] });
  // The runtime goes on working with this same object, so a test can read the event's later state
  // from it.
  const instance = fixture.runtime.enqueue("main", { mode: options.mode }) as GameEventInstance;
  // This single update both starts the event and runs it to its first stop.
  const status = fixture.update();
  return { ...fixture, instance, status };
}

describe("control flow", () => {
  // Adds 1 and completes before its second add. Completing at the top level of a called event only
  // returns to the caller, so a caller with one add of its own ends at 2.
  const helper: GameEventDefinition = {
    id: "helper",
    commands: [add(), { type: "event.complete" }, add()],
  };
  // Completes from inside an if block, which ends the whole run: neither the add here nor the
  // caller's is reached, and the count stays 0.
  const ender: GameEventDefinition = {
    id: "ender",
    commands: [{ type: "flow.if", condition: true, then: [{ type: "event.complete" }] }, add()],
  };
  const events = [helper, ender];

  // The last number is the expected count. In the break case, the first add gives 1, the break
  // leaves both the if block and the loop, and the add after the loop gives 2. The loop with a
  // false condition still runs once, because the condition is checked only when an iteration ends.
  it.each<[string, EventCommand[], number]>([
    ["repeats a loop the given number of times", [{ type: "flow.loop", times: 3, commands: [add()] }], 3],
    [
      "checks a loop's condition after each iteration",
      [{ type: "flow.loop", times: 3, condition: false, commands: [add()] }],
      1,
    ],
    [
      "breaks out of a loop from a nested block",
      [
        {
          type: "flow.loop",
          times: 5,
          commands: [add(), { type: "flow.if", then: [{ type: "flow.break" }] }, add()],
        },
        add(),
      ],
      2,
    ],
    [
      "takes the else branch",
      [{ type: "flow.if", condition: false, then: [add()], else: [add(), add()] }],
      2,
    ],
    [
      "jumps to a label",
      [{ type: "flow.jump", label: "end" }, add(), { type: "flow.label", label: "end" }, add()],
      1,
    ],
    ["runs common commands", [{ type: "common.event", id: "twice" }], 2],
    ["returns from another event that completes", [{ type: "event.run", eventId: "helper" }, add()], 2],
    [
      "ends when another event completes in an inner block",
      [{ type: "event.run", eventId: "ender" }, add()],
      0,
    ],
  ])("%s", (_what, commands, count) => {
    const { instance, status } = run(commands, {
      events,
      roster: { commonEvents: { twice: [add(), add()] } },
    });
    // The variable does not exist if no add ran, hence the fallback to 0.
    expect([status, instance.locals.count ?? 0]).toEqual(["completed", count]);
  });

  // Each command must end the event with its own message instead of throwing out of the update.
  // "constructor" shows that names inherited from Object are no commands, and the text "0" that a
  // divisor is converted before the zero check. The long loop is stopped by the limit of 100 steps
  // per update.
  it.each<[EventCommand, string]>([
    [{ type: "" }, "Event 'main' contains a command without type"],
    [{ type: "constructor" }, "Unknown event command: constructor"],
    [{ type: "flow.break" }, "flow.break used outside a loop"],
    [{ type: "common.event", id: "none" }, "Unknown common event: none"],
    [{ type: "event.run", eventId: "none" }, "Unknown game event: none"],
    [{ type: "event.run", eventId: "main" }, "Recursive game event call: main"],
    [{ type: "common.event", id: "endless" }, "Event stack exceeded depth 16"],
    [{ type: "flow.loop", times: 1000, commands: [add()] }, "Event exceeded 100 commands in one update"],
    [{ type: "flow.if", condition: { fact: "pet.wings" } }, "Unknown event fact: pet.wings"],
    [{ type: "variable.divide", key: "count", value: "0" }, "variable.divide cannot divide by zero"],
    [{ type: "variable.set", scope: "daily", key: "count" }, "Unknown event variable scope: daily"],
    [
      { type: "variable.set", scope: "account", key: "coins" },
      "Account variable 'coins' requires a mergePolicy",
    ],
    [{ type: "call", name: "none" }, "Unknown event call: none"],
    [
      { type: "call", name: "economy.grantBits", args: { amount: 0 } },
      "Invalid arguments for event call: economy.grantBits",
    ],
    [
      { type: "call", name: "economy.grantBits", args: { amount: 5 } },
      "Event call 'economy.grantBits' requires server authority",
    ],
    [{ type: "event.checkpoint" }, "event.checkpoint requires context.saveCheckpoint"],
  ])("%o fails the event", (command, message) => {
    // A common event is not validated, so it can contain commands that a definition cannot.
    const { instance, status } = run([{ type: "common.event", id: "faulty" }], {
      roster: { commonEvents: { faulty: [command], endless: [{ type: "common.event", id: "endless" }] } },
    });
    // The message is kept in the instance, so the cause of a failure can be read after the update.
    expect([status, instance.error]).toEqual(["error", message]);
  });
});

describe("variables and switches", () => {
  it("are stored in their scope", () => {
    const { runtime, instance } = run([
      set("price", 6),
      { type: "variable.divide", key: "price", value: 4 },
      { type: "variable.multiply", scope: "pet", key: "score", value: 3 },
      { type: "variable.set", scope: "account", key: "best", fromLocal: "price", mergePolicy: "max" },
      { type: "switch.set", scope: "generation", key: "met", value: 1 },
    ]);
    // 6 divided by 4; without a scope the result stays in the locals.
    expect(instance.locals.price).toBe(1.5);
    // A missing variable counts as 0, and 0 times 3 is stored as 0.
    expect(runtime.state.variables.pet).toEqual({ score: 0 });
    // The switch was set with 1 but is stored as a boolean.
    expect(runtime.state.switches.generation).toEqual({ met: true });
    // An account variable is stored along with its merge policy and the time of the change, which
    // is the fixture's clock.
    expect(runtime.accountProgress).toMatchObject({
      variables: { best: 1.5 },
      variablePolicies: { best: "max" },
      variableUpdatedAt: { best: 1_000_000 },
    });
  });
});

describe("a choice", () => {
  // Shows the choice, answers it and runs on, so that the chosen option's commands have taken
  // effect when the instance is returned.
  const pick = (options: unknown[], value: unknown) => {
    const { runtime, instance, update } = run([
      { type: "choice.show", id: "ask", storeAs: "answer", options: options as EventCommand["options"] },
    ]);
    // This only ends the wait; the option's commands need the update that follows.
    runtime.resolveWait("choice", value);
    update();
    return instance;
  };
  // Value 1 is deliberately also the index of the second option, so the two ways of matching give
  // different results.
  const one = { value: 1, commands: [set("took", "one")] };
  const two = { value: 2, commands: [set("took", "two")] };
  const named = { id: "third", commands: [set("took", "third")] };

  // Values and ids are tried before positions. In the last row, 1 matches the plain option at
  // index 0; had it been taken as an index, the second option would have set "two".
  it.each([
    ["the value of an option before its index", [one, two], 1, "one"],
    ["an id", [one, two, named], "third", "third"],
    ["the index when no value or id matches", [named, { commands: [set("took", "second")] }], 1, "second"],
    ["a plain option, which has no commands", [1, two], 1, undefined],
  ])("matches %s", (_what, options, value, took) => {
    const instance = pick(options, value);
    // The answer is recorded twice: in the locals under storeAs and in the choices under the
    // command's id.
    expect(instance).toMatchObject({
      status: "completed",
      locals: { answer: value },
      choices: { ask: value },
    });
    expect(instance.locals.took).toBe(took);
  });
});

describe("a wait", () => {
  // Each row holds the wait type, the command that causes it and the line the fixture logs when it
  // is shown.
  const waits: [string, EventCommand, string][] = [
    ["scene", { type: "scene.play", id: "ask", sceneRef: "sea" }, "scene ask"],
    ["message", { type: "message.show", id: "ask", text: "Hello" }, "message ask"],
    ["choice", { type: "choice.show", id: "ask", options: [{ value: 7 }] }, "choice ask"],
    ["number", { type: "input.number", id: "ask" }, "number ask"],
    ["petSelect", { type: "pet.select", id: "ask" }, "pets ask"],
    ["storageSelect", { type: "storage.select", id: "ask" }, "storage ask"],
    ["battle", { type: "battle.start", id: "ask" }, "battle ask"],
  ];

  it.each(waits)("for a %s is shown again after a reload", (type, command, shown) => {
    // The second command copies the answer into the pet's variables, where it can be read from the
    // runtime after the event has ended.
    const before = run([
      { ...command, storeAs: "answer" },
      { type: "variable.set", scope: "pet", key: "got", fromLocal: "answer" },
    ]);
    expect([before.status, before.log]).toEqual(["waiting", [shown]]);

    const after = reloadFixture(before);
    expect(after.update()).toBe("waiting");
    // A further update must not show it once more; the log below contains a single "again".
    after.update();
    // A wait ends only for its own type, and time waits cannot be resolved from outside at all.
    expect(after.runtime.resolveWait("time", 7)).toBe(false);
    expect(after.runtime.resolveWait(type, 7)).toBe(true);
    expect(after.update()).toBe("completed");
    expect(after.log).toEqual([`${shown} again`, "completed main"]);
    expect(after.runtime.state.variables.pet.got).toBe(7);
  });

  it("for a duration resumes after a reload, and yields once even for zero seconds", () => {
    // The wait of 2 seconds has 0.5 left after the update below, and 0.1 after the first one
    // following the reload. The next update ends it but stops at the wait of zero seconds, which
    // takes one more update to pass.
    const before = run([{ type: "wait.seconds", seconds: 2 }, { type: "wait.seconds", seconds: 0 }, add()]);
    expect(before.update(1.5)).toBe("waiting");
    const after = reloadFixture(before);
    expect(after.update(0.4)).toBe("waiting");
    expect(after.update(0.2)).toBe("waiting");
    expect(after.update(0)).toBe("completed");
  });

  it("fails the event when the pet has nothing to show", () => {
    // A false result from showMessage means that nothing was shown, so waiting for an answer would
    // never end.
    const { instance } = run([{ type: "message.show" }], { context: { showMessage: () => false } });
    expect(instance.error).toBe("message.show was rejected by showMessage");
  });

  it("ends with the event when the player leaves the scene", () => {
    const { runtime, instance, log, update } = run([{ type: "message.show", text: "Hello" }]);
    expect(runtime.cancel("scene-cancelled")).toBe(true);
    expect(log.at(-1)).toBe("cancelled main: scene-cancelled");
    // The entries are evaluated in order: the instance is cancelled, the next update finds nothing
    // to run, and a second cancel has nothing left to end.
    expect([instance.status, update(), runtime.cancel()]).toEqual(["cancelled", "idle", false]);
  });
});

describe("a call to the server", () => {
  // The id matters: together with the instance id it forms the key under which the effect is
  // recorded.
  const pay: EventCommand = {
    type: "call",
    id: "pay",
    name: "economy.grantBits",
    args: { amount: 5 },
    storeAs: "paid",
  };

  /** A fake server whose requests the test settles by hand. */
  function fakeServer() {
    const requests: {
      key: string | null;
      resolve: (value: unknown) => void;
      reject: (error: Error) => void;
    }[] = [];
    // Each request stays open until a test calls its resolve or reject, so the order of events is
    // under the test's control.
    const invokeServerCall = (_args: object, { effectKey }: { effectKey: string | null }) =>
      new Promise((resolve, reject) => requests.push({ key: effectKey, resolve, reject }));
    return { requests, context: { invokeServerCall } };
  }

  it("pauses the event until the response and stores it", async () => {
    const { requests, context } = fakeServer();
    const { instance, status, update } = run([pay], { context });
    expect([status, update()]).toEqual(["waiting", "waiting"]);
    requests[0]?.resolve(5);
    // Promise handlers run as microtasks; yielding once lets the response reach the event before
    // the next update.
    await Promise.resolve();
    expect(update()).toBe("completed");
    // The effect key joins the applied effects, which marks the call as done.
    expect(instance).toMatchObject({ locals: { paid: 5 }, appliedEffects: [`${instance.instanceId}:pay`] });
  });

  it("is retried with the same key after a reload", () => {
    const { requests, context } = fakeServer();
    // Both fixtures share the context, so the request made before the reload and the one made
    // after it end up in the same list.
    reloadFixture(run([pay], { context }), { context }).update();
    expect(requests).toHaveLength(2);
    // An equal key identifies the second request as a repeat of the first and not as a new
    // payment.
    expect(requests[1]?.key).toBe(requests[0]?.key);
  });

  it("fails the event with the server's error message", async () => {
    const { requests, context } = fakeServer();
    const { instance } = run([pay], { context });
    requests[0]?.reject(new Error("NOT ENOUGH"));
    await Promise.resolve();
    // No update is needed here: the rejection itself fails the event.
    expect(instance).toMatchObject({ status: "error", error: "NOT ENOUGH" });
  });

  it("that responds late changes neither a cancelled event nor the next one", async () => {
    const { requests, context } = fakeServer();
    const next: GameEventDefinition = { id: "next", commands: [{ ...pay, id: "buy" }] };
    const fixture = run([pay], { context, events: [next] });
    fixture.runtime.enqueue("next");
    fixture.runtime.cancel();
    // Main is cancelled, so this update starts the next event, which sends its own request and
    // waits.
    expect(fixture.update()).toBe("waiting");
    requests[0]?.reject(new Error("TOO LATE"));
    await Promise.resolve();
    expect(fixture.instance.status).toBe("cancelled");
    // The late error belongs to the first request and must not fail whichever event happens to be
    // active.
    expect(fixture.runtime.state.activeInstance).toMatchObject({ eventId: "next", status: "running" });
  });

  it("is skipped in a replay, as is a battle", () => {
    // No server function is supplied. Outside a replay the same call would fail for lack of server
    // authority, and the battle would make the event wait.
    const { status, log } = run([pay, { type: "battle.start" }], { mode: "replay" });
    expect([status, log]).toEqual(["completed", ["completed main"]]);
  });
});

// With an id, the first call is recorded as applied and the second iteration skips it. Without one
// there is nothing to recognise it by, so it runs in both iterations.
it.each([
  ["with an id once", { id: "pick" }, 1],
  ["without an id each time", {}, 2],
])("runs a repeated call %s", (_what, id, times) => {
  const pickRandomEncounterEvent = vi.fn(() => true);
  const pick: EventCommand = { ...id, type: "call", name: "device.selectGilovEvent" };
  expect(
    run([{ type: "flow.loop", times: 2, commands: [pick] }], { rules: { pickRandomEncounterEvent } }).status,
  ).toBe("completed");
  expect(pickRandomEncounterEvent).toHaveBeenCalledTimes(times);
});

it("resumes a rescheduled event after its delay", () => {
  const { runtime, clock, instance, status, update } = run([
    { type: "event.reschedule", delaySeconds: 60 },
    add(),
  ]);
  // The event goes back to the queue as pending, and an update before its time does nothing.
  expect([status, update()]).toEqual(["pending", "idle"]);
  // The clock counts milliseconds, so this is exactly the delay of 60 seconds.
  clock.now += 60_000;
  expect(update()).toBe("completed");
  // The position moves past a command before it runs, so the event continues with the add and is
  // not rescheduled again.
  expect(instance.locals.count).toBe(1);
  expect(runtime.state.pendingInstances).toEqual([]);
});

// The returned value steers the event: it can end it, pause it or insert commands, while a plain
// true just lets it continue. A returned wait is given the id of the command that caused it, here
// "look".
it.each<[string, unknown, object]>([
  ["complete", { complete: true }, { status: "completed" }],
  ["cancel", { cancel: true, reason: "rain" }, { status: "cancelled", error: "rain" }],
  ["wait", { wait: { type: "tide" } }, { status: "running", waitMode: { type: "tide", commandId: "look" } }],
  ["run commands", { commands: [set("seen", true)] }, { status: "completed", locals: { seen: true } }],
  ["continue", true, { status: "completed" }],
])("lets the result of a call %s", (_what, result, expected) => {
  const registry = createGameEventRegistry();
  registry.registerCall("sea.look", () => result);
  const instance = createEventInstance({
    id: "main",
    commands: [{ type: "call", name: "sea.look", id: "look" }],
  });
  const eventRun = { registry, instance, context: {} };
  // Has to come first: it sets the status to "running" and puts the commands on the stack, and
  // continueRun takes no step in any other status.
  beginRun(eventRun);
  continueRun(eventRun, 0);
  expect(instance).toMatchObject(expected);
});
