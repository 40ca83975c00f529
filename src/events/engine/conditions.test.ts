/*
 * Pins down how conditions are evaluated and validated, mostly with tables of input and outcome.
 * The first groups call the operators directly, then whole conditions run against one small
 * context, and the last tests compare the reported problems with their exact paths. Evaluation
 * throws on an unknown fact or call, whereas validation returns it as a problem, and both
 * behaviours are covered.
 */
import { describe, expect, it } from "vitest";
import { applyConditionOperator, evaluateCondition, validateCondition } from "./conditions";

describe("operators", () => {
  // Columns are operator, current value, expected value and result. Equality does not convert, so
  // 3 and "3" differ, while the ordering operators do, so 3 is at least "3". An `undefined`
  // becomes NaN and fails `lte`. The last rows show that an unknown operator is false, even one
  // named like an inherited object property.
  it.each([
    ["eq", 3, "3", false],
    ["eq", Number.NaN, Number.NaN, true],
    ["neq", 3, 4, true],
    ["gt", 3, 3, false],
    ["gte", 3, "3", true],
    ["lt", 2, 3, true],
    ["lte", undefined, 3, false],
    ["between", 5, [1, 5], true],
    ["between", 5, 5, false],
    ["in", "a", ["a", "b"], true],
    ["notIn", "c", ["a", "b"], true],
    ["notIn", "c", "ab", false],
    ["contains", ["x"], "x", true],
    ["contains", new Set(["x"]), "x", true],
    ["contains", "first light", "light", true],
    ["contains", { roster: [] }, "roster", true],
    ["contains", { roster: [] }, "constructor", false],
    ["contains", 12, 1, false],
    ["containsAll", ["x", "y"], ["x", "z"], false],
    ["containsAny", ["x", "y"], ["x", "z"], true],
    ["exists", 0, undefined, true],
    ["exists", null, undefined, false],
    ["exists", null, false, true],
    ["unheard", 1, 1, false],
    ["constructor", 1, 1, false],
  ])("%s of %o and %o is %s", (operator, current, expected, result) => {
    expect(applyConditionOperator(operator, current, expected)).toBe(result);
  });

  // The fourth column is the previous value. Going from 4 to 5 crosses 5, but going from 5 to 6
  // does not, since 5 had already been reached. An undefined previous value means that nothing can
  // have changed or crossed.
  it.each([
    ["changed", 2, undefined, null, true],
    ["changed", 2, undefined, undefined, false],
    ["crossedUp", 5, 5, 4, true],
    ["crossedUp", 6, 5, 5, false],
    ["crossedDown", 5, 5, 6, true],
    ["crossedDown", 5, 5, undefined, false],
  ])("%s to %o over %o from %o is %s", (operator, current, expected, previous, result) => {
    expect(applyConditionOperator(operator, current, expected, previous)).toBe(result);
  });
});

describe("a condition", () => {
  // The stage goes from 2 to 3, which is what makes `crossedUp` with the value 3 hold.
  const context = {
    pet: { stage: 3, gilovPendingEventId: null },
    conditionCalls: {
      "storage.count": ({ species }: Record<string, unknown>) => (species === "Pip" ? 2 : 0),
    },
    previousFacts: { "pet.stage": 2 },
  };
  const isStage = (value: number) => ({ fact: "pet.stage", value });

  // The row with both `all` and `any` is true because `all` decides alone. A call has no previous
  // value, so `changed` is false for it.
  it.each<[unknown, boolean]>([
    [null, true],
    [false, false],
    ["yes", false],
    [{ all: [] }, true],
    [{ any: [] }, false],
    [{ all: [isStage(3), { not: isStage(4) }], any: [false] }, true],
    [{ any: [isStage(4), isStage(3)] }, true],
    [{ fact: "pet.stage", op: "gte", valueFact: "pet.hunger" }, true],
    [{ fact: "pet.stage", op: "crossedUp", value: 3 }, true],
    [{ fact: "gilov.pendingEventId", op: "exists", value: false }, true],
    [{ call: "storage.count", args: { species: "Pip" }, op: "gt", value: 1 }, true],
    [{ call: "storage.count", op: "changed" }, false],
  ])("%o is %s", (condition, result) => {
    expect(evaluateCondition(condition, context)).toBe(result);
  });

  // "constructor" exists on any plain object by inheritance, so this row fails if the lookup stops
  // checking for own properties.
  it.each([
    [{ fact: "pet.wings" }, "Unknown event fact: pet.wings"],
    [{ call: "constructor" }, "Unknown event condition call: constructor"],
  ])("%o throws on an unknown name", (condition, message) => {
    expect(() => evaluateCondition(condition, context)).toThrow(message);
  });
});

// The third argument of `validateCondition` is the root of the reported path. `toEqual` with one
// entry also proves that no second problem is reported.
it.each<[unknown, string, string]>([
  [[], "when", "must be a condition object or boolean"],
  [{ any: [] }, "when.any", "must be a non-empty array"],
  [{ all: [true, { not: {} }] }, "when.all[1].not", "requires fact or call"],
  [{ fact: "pet.wings" }, "when.fact", "unknown fact 'pet.wings'"],
  [{ fact: "pet.stage", valueFact: "pet.wings" }, "when.valueFact", "unknown fact 'pet.wings'"],
  [{ call: "pet.fly" }, "when.call", "unknown condition call 'pet.fly'"],
  [{ fact: "pet.stage", op: "near" }, "when.op", "unknown operator 'near'"],
])("reports the problem in %o", (condition, path, message) => {
  expect(validateCondition(condition, {}, "when")).toEqual([{ path, message }]);
});

it("accepts extra names from the caller", () => {
  const condition = { all: [{ fact: "pet.wings" }, { call: "pet.fly" }] };
  expect(validateCondition(condition, { factNames: ["pet.wings"], conditionCallNames: ["pet.fly"] })).toEqual(
    [],
  );
});
