/*
 * Checks event definitions and the registry that holds them, from single field errors up to a
 * whole built-in roster. The first group calls the validator directly. The second builds
 * registries by hand, or through the fixture, and looks at freezing, scene lookup, server
 * authority and broken references. The last two tests load roster content and read the fixture's
 * log, where skipped content leaves a warning.
 */
import { describe, expect, it } from "vitest";
import { CROSSOVER_ROSTER } from "../../data/built-in/crossover/roster";
import type { EventCommand, GameEventDefinition } from "../../data/events";
import { buildEventRegistry } from "../pet-registry";
import { addCrossoverScenes } from "../stories/crossover-scenes";
import { createEventFixture } from "../testing";
import { validateGameEvent } from "./definitions";
import { createGameEventRegistry } from "./registry";

const finish: EventCommand = { type: "event.complete" };

describe("a definition", () => {
  // Joins each problem into one string, so the cases below fix the path, the wording and the order
  // of the problems together.
  const problemsOf = (definition: unknown) =>
    validateGameEvent(definition).map(({ path, message }) => `${path}: ${message}`);

  // These are edge cases that must pass: a schemaVersion of 0, an id made of a digit, and a jump
  // to a label that comes later in the same block.
  it.each([
    { id: "alien:birth/first-cycle", schemaVersion: 0, commands: [finish] },
    {
      id: "7",
      commands: [
        { type: "flow.jump", label: "end" },
        { type: "flow.label", label: "end" },
      ],
    },
  ])("%o is valid", (definition) => {
    expect(problemsOf(definition)).toEqual([]);
  });

  // Several faults in one definition are all reported, not just the first. The order is part of
  // the expectation: the problem inside the activation's condition comes last, after those of the
  // occurrence and the subject.
  it.each<[unknown, string[]]>([
    [[], ["$: must be an object"]],
    [
      { id: " a", version: 1.5, commands: [] },
      [
        "id: must be a stable non-empty id",
        "version: must be a positive integer",
        "commands: must be a non-empty command array",
      ],
    ],
    [{ id: "a", schemaVersion: -1, commands: [finish] }, ["schemaVersion: must be a positive integer"]],
    [
      {
        id: "a",
        commands: [finish],
        subject: "moon",
        occurrence: { scope: "week" },
        activation: { listen: [], edge: "up", offline: "wait", when: { fact: "pet.wings" } },
      },
      [
        "activation.listen: must contain at least one signal",
        "activation.edge: unknown edge policy 'up'",
        "activation.offline: unknown offline policy 'wait'",
        "occurrence.scope: unknown scope 'week'",
        "subject: unknown subject 'moon'",
        "activation.when.fact: unknown fact 'pet.wings'",
      ],
    ],
  ])("%o is invalid", (definition, problems) => {
    expect(problemsOf(definition)).toEqual(problems);
  });

  // Covers rules that span commands. Ids must be unique across nested blocks, so "finish" inside
  // the branch clashes with the one outside it. Labels are the opposite: a jump inside the loop
  // can't reach "out" in the block around it.
  it.each<[unknown[], string[]]>([
    [
      [null, { id: "?" }],
      [
        "commands[0]: must be an object",
        "commands[1].type: is required",
        "commands[1].id: must be a stable id",
      ],
    ],
    [
      [
        { ...finish, id: "finish" },
        { type: "flow.if", then: [{ ...finish, id: "finish" }] },
      ],
      ["commands[1].then[0].id: duplicate command id 'finish'"],
    ],
    [
      [
        { type: "flow.label", label: "out" },
        { type: "flow.loop", commands: [{ type: "flow.jump", label: "out" }] },
      ],
      [
        "commands[1].maxIterations: must declare a finite iteration limit",
        "commands[1].commands[0].label: unknown label 'out' in this block",
      ],
    ],
    [
      [{ type: "variable.set", scope: "account", key: "coins", mergePolicy: "sum" }],
      ["commands[0].mergePolicy: account variables require latest, max, min or union"],
    ],
    [
      [{ type: "choice.show", options: [{ commands: {} }] }],
      ["commands[0].options[0].commands: must be an array"],
    ],
    [
      [{ type: "choice.show", options: {}, condition: [] }],
      [
        "commands[0].options: must be an array",
        "commands[0].condition: must be a condition object or boolean",
      ],
    ],
  ])("with the commands %o is invalid", (commands, problems) => {
    expect(problemsOf({ id: "a", commands })).toEqual(problems);
  });
});

describe("a registry", () => {
  it("freezes definitions and rejects duplicate or invalid ones", () => {
    const registry = createGameEventRegistry();
    const event = registry.registerEvent({ id: "a", commands: [finish] });
    // The push hits the nested commands array, which shows that freezing reaches below the top
    // level of the definition.
    expect(() => event.commands.push(finish)).toThrow(TypeError);
    expect(() => registry.registerEvent({ id: "a", commands: [finish] })).toThrow(
      "Duplicate game event id: a",
    );
    // Both problems appear in one message, joined by a semicolon.
    expect(() => registry.registerEvent({ id: "", commands: [] })).toThrow(
      "Invalid event '': id: must be a stable non-empty id; commands: must be a non-empty command array",
    );
  });

  it("compiles scenes, including those from a factory", () => {
    const registry = createGameEventRegistry();
    // The entry has no time of its own, and the compiled scene places it in a beat at 0.
    const timeline = [{ type: "message.show", text: "Hello" }];
    registry.registerSceneFactory("sea", () => ({ timeline }));
    // The factory ignores its request, so a matcher object is enough to fill the instance field.
    const request = { pet: createEventFixture().pet, command: finish, instance: expect.anything() };
    // The factory returns no id, so the scene takes the id it was asked for.
    expect(registry.resolveScene("sea", request)).toMatchObject({ id: "sea", beats: [{ at: 0 }] });
    // The id is trimmed to "sea", which already has a factory. That is allowed, and the registered
    // scene then wins over the factory while keeping its own id "own".
    registry.registerScene(" sea ", { id: "own", timeline });
    expect(registry.resolveScene("sea", request)).toMatchObject({ id: "own", beats: [{ at: 0 }] });
    // The reverse order is refused: a factory can't be added under an id that a scene already
    // holds.
    expect(() => registry.registerSceneFactory("sea", () => null)).toThrow("Duplicate scene id: sea");
    // A name that plain objects inherit must not be found as a scene.
    expect(registry.resolveScene("constructor", request)).toBeUndefined();
  });

  it("knows which events can reach a server-only call", () => {
    const pay: EventCommand = { type: "call", id: "pay", name: "economy.grantBits", args: { amount: 5 } };
    // The first event reaches the call through a common event. The second reaches it only by
    // starting the first event, which the walk does not follow.
    const events: GameEventDefinition[] = [
      { id: "asks", commands: [{ type: "common.event", id: "ask" }] },
      { id: "starts", commands: [{ type: "event.run", eventId: "asks" }] },
    ];
    // The common event names itself before the call. The walk has to stop at the repeated name and
    // still go on to find the call next to it.
    const commonEvents = {
      ask: [{ type: "choice.show", options: [{ commands: [{ type: "common.event", id: "ask" }, pay] }] }],
    };
    const { registry } = createEventFixture({ events, roster: { commonEvents } }).runtime;
    // "none" is not registered, and an unknown id gives false instead of an error.
    expect(["asks", "starts", "none"].map((id) => registry.eventRequiresServerAuthority(id))).toEqual([
      true,
      false,
      false,
    ]);
  });

  it("reports broken references", () => {
    const registry = createGameEventRegistry();
    // The options leave out "effectful", so its default of true applies and the command below
    // needs an id. It has no arguments either, so the validator sees an undefined amount and
    // returns false.
    registry.registerCall("pay", () => undefined, { validateArgs: ({ amount }) => amount === 1 });
    // The unknown command sits in a branch, which shows that common events are searched in depth.
    registry.registerCommonEvent("ask", [{ type: "flow.if", then: [{ type: "fly" }] }]);
    registry.registerEvent({
      id: "a",
      commands: [
        { type: "scene.play", sceneRef: "sea" },
        { type: "common.event", id: "ask" },
        { type: "event.enqueue", eventId: "b" },
        { type: "call", name: "pay" },
        { type: "call", name: "sing" },
      ],
    });
    // Problems of events come before those of common events. The command at index 1 is absent
    // because "ask" is registered, and the one at index 3 gives two problems.
    expect(registry.validateReferences().map(({ path, message }) => `${path}: ${message}`)).toEqual([
      "event:a.commands[0].sceneRef: unknown scene 'sea'",
      "event:a.commands[2].eventId: unknown event 'b'",
      "event:a.commands[3].id: effectful call 'pay' requires a stable command id",
      "event:a.commands[3].args: invalid arguments for call 'pay'",
      "event:a.commands[4].name: unknown call 'sing'",
      "common:ask[0].then[0].type: unknown command 'fly'",
    ]);
  });
});

it("finds everything that the crossover roster's events refer to", () => {
  const roster = addCrossoverScenes(CROSSOVER_ROSTER);
  const { pet, log } = createEventFixture({ roster, pet: { rosterId: CROSSOVER_ROSTER.id } });
  // An empty log means that no roster content was skipped. Without this check, a skipped event
  // would also be missing from the reference check below and its broken references would go
  // unnoticed.
  expect(log).toEqual([]);
  expect(buildEventRegistry(pet, expect.anything()).validateReferences()).toEqual([]);
});

it("skips invalid roster content with a warning and keeps the rest", () => {
  // Each kind of content has one bad and one good entry, so a failure in one entry must not stop
  // the loading of the next.
  const { runtime, log } = createEventFixture({
    roster: {
      eventScenes: { bad: { timeline: [{ type: "actor.hide" }] }, good: {} },
      gameEvents: [
        { id: "bad", commands: [] },
        { id: "good", commands: [finish] },
      ],
    },
  });
  // The scene's warning comes before the event's, and each carries the message of the error that
  // was thrown.
  expect(log).toEqual([
    "Skipping invalid roster event content: actor.hide requires actorId",
    "Skipping invalid roster event content: Invalid event 'bad': commands: must be a non-empty command array",
  ]);
  expect([runtime.registry.getEvent("bad"), runtime.registry.getEvent("good")?.id]).toEqual([
    undefined,
    "good",
  ]);
});
