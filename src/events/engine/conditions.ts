/*
 * Evaluates event conditions and checks their definitions. A condition is a tree: `all`, `any` and
 * `not` combine parts, and a leaf compares a fact or the result of a call with an expected value
 * through the operator table. Evaluation and validation walk the tree separately but take its keys
 * in the same order, so a change to one usually needs the same change in the other. Evaluation
 * throws on unknown facts and calls, while validation gathers problems with their paths.
 */
import type { EventConditionContext } from "../../data/event-runtime";
import type { ConditionLeaf, ConditionOperator } from "../../data/events";
import { isRecord } from "../../shared/records";
import { isEventFact, readEventFact } from "./facts";

/** A validation error and its path in the definition. */
export interface DefinitionProblem {
  path: string;
  message: string;
}

export interface ConditionRules {
  /**
   * Just an explicit `false` switches the check off; when the field is left out, unknown facts are
   * reported.
   */
  requireKnownFacts?: boolean;
  requireKnownCalls?: boolean;
  /** Extra names to accept although they are not registered. */
  factNames?: readonly string[];
  conditionCallNames?: readonly string[];
}

/** The condition calls that every pet provides. */
const CONDITION_CALLS = new Set([
  "storage.count",
  "quest.recordCompleted",
  "event.completed",
  "event.counter",
  "device.wendalWorldCleared",
  "device.gameClockCrossedMinute",
]);

type Operator = (current: unknown, expected: unknown, previous: unknown) => boolean;

/**
 * The ordering operators convert both sides with `Number`. An undefined side becomes NaN, which
 * makes the comparison false, while null counts as 0.
 */
const OPERATORS: Record<ConditionOperator, Operator> = {
  eq: Object.is,
  neq: (current, expected) => !Object.is(current, expected),
  gt: (current, expected) => Number(current) > Number(expected),
  gte: (current, expected) => Number(current) >= Number(expected),
  lt: (current, expected) => Number(current) < Number(expected),
  lte: (current, expected) => Number(current) <= Number(expected),
  // Both bounds are included: 5 lies between 1 and 5. An expected value that is not an array gives
  // false.
  between: (current, expected) =>
    Array.isArray(expected) &&
    Number(expected[0]) <= Number(current) &&
    Number(current) <= Number(expected[1]),
  in: (current, expected) => Array.isArray(expected) && includesValue(expected, current),
  // Without an array this is false too, so `in` and `notIn` are not opposites for such a value.
  notIn: (current, expected) => Array.isArray(expected) && !includesValue(expected, current),
  contains: includesValue,
  // An empty list gives true here and false for `containsAny`.
  containsAll: (current, expected) =>
    Array.isArray(expected) && expected.every((value) => includesValue(current, value)),
  containsAny: (current, expected) =>
    Array.isArray(expected) && expected.some((value) => includesValue(current, value)),
  // The expected value sets the direction: `false` asks for an absent value, anything else,
  // including undefined, for a present one. 0 and an empty string count as present.
  exists: (current, expected) => (current !== undefined && current !== null) === (expected !== false),
  // Undefined means that no earlier value is known and so is no change; null is an earlier value
  // like any other.
  changed: (current, _expected, previous) => previous !== undefined && !Object.is(current, previous),
  // The earlier value must lie strictly below the threshold: 4 to 5 crosses 5, but 5 to 6 does
  // not.
  crossedUp: (current, expected, previous) =>
    previous !== undefined && Number(previous) < Number(expected) && Number(current) >= Number(expected),
  crossedDown: (current, expected, previous) =>
    previous !== undefined && Number(previous) > Number(expected) && Number(current) <= Number(expected),
};

/** Throws on an unknown fact or call. */
export function evaluateCondition(condition: unknown, context: EventConditionContext): boolean {
  // No condition means no restriction. Of the other values that are not records, just `true`
  // holds, so the string "yes" is false.
  if (condition === undefined || condition === null) return true;
  if (!isRecord(condition)) return condition === true;
  // The first matching key decides and its siblings are ignored: with `all` present, `any` and
  // `not` have no effect. An empty `all` is true and an empty `any` is false.
  if (Array.isArray(condition.all)) return condition.all.every((part) => evaluateCondition(part, context));
  if (Array.isArray(condition.any)) return condition.any.some((part) => evaluateCondition(part, context));
  if ("not" in condition) return !evaluateCondition(condition.not, context);
  return evaluateLeaf(condition, context);
}

export function applyConditionOperator(
  operator: string,
  current: unknown,
  expected: unknown,
  previous?: unknown,
): boolean {
  // An unknown operator makes the comparison false rather than throwing, unlike an unknown fact or
  // call.
  return isOperator(operator) && OPERATORS[operator](current, expected, previous);
}

/** Returns the problems in a condition without evaluating it. */
export function validateCondition(
  condition: unknown,
  rules: ConditionRules = {},
  path = "condition",
): DefinitionProblem[] {
  if (condition === undefined || condition === null || typeof condition === "boolean") return [];
  if (!isRecord(condition)) return [{ path, message: "must be a condition object or boolean" }];
  // `all` is looked at before `any`, and the first one present returns, as in evaluation. An empty
  // list is reported here although evaluation would accept it.
  for (const key of ["all", "any"]) {
    const parts = condition[key];
    if (parts === undefined) continue;
    const partsPath = `${path}.${key}`;
    if (!Array.isArray(parts) || parts.length === 0) {
      return [{ path: partsPath, message: "must be a non-empty array" }];
    }
    return parts.flatMap((part, index) => validateCondition(part, rules, `${partsPath}[${index}]`));
  }
  if ("not" in condition) return validateCondition(condition.not, rules, `${path}.not`);
  return validateLeaf(condition, rules, path);
}

function evaluateLeaf(leaf: ConditionLeaf, context: EventConditionContext): boolean {
  const { fact, op = "eq", valueFact } = leaf;
  // A fact takes precedence over a call when a leaf names both.
  const current = fact
    ? readEventFact(fact, context)
    : leaf.call
      ? invokeCall(leaf.call, leaf, context)
      : undefined;
  const expected = valueFact ? readEventFact(valueFact, context) : leaf.value;
  // Previous values exist for facts alone, so `changed` and the crossing operators are false for a
  // call.
  return applyConditionOperator(op, current, expected, fact ? previousValue(fact, context) : undefined);
}

function invokeCall(call: string, { args = {} }: ConditionLeaf, context: EventConditionContext): unknown {
  const { conditionCalls = {} } = context;
  const handler = Object.hasOwn(conditionCalls, call) ? conditionCalls[call] : undefined;
  if (!handler) throw new Error(`Unknown event condition call: ${call}`);
  return handler(args, context);
}

function previousValue(fact: string, { previousFacts, previousContext }: EventConditionContext): unknown {
  // A recorded value wins over reading the fact from the previous context. With neither, the
  // result is undefined, which the operators take as no earlier value.
  if (previousFacts && Object.hasOwn(previousFacts, fact)) return previousFacts[fact];
  return previousContext && readEventFact(fact, previousContext);
}

function validateLeaf(leaf: ConditionLeaf, rules: ConditionRules, path: string): DefinitionProblem[] {
  const { fact, call, op, valueFact } = leaf;
  const problems: DefinitionProblem[] = [];
  const knowsFact = (name: string) =>
    rules.requireKnownFacts === false || isEventFact(name) || rules.factNames?.includes(name);
  const knowsCall = (name: string) =>
    rules.requireKnownCalls === false ||
    CONDITION_CALLS.has(name) ||
    rules.conditionCallNames?.includes(name);

  // The checks do not stop at the first finding, so one leaf can yield several problems.
  if (!fact && !call) problems.push({ path, message: "requires fact or call" });
  if (fact && !knowsFact(fact)) problems.push({ path: `${path}.fact`, message: `unknown fact '${fact}'` });
  if (valueFact && !knowsFact(valueFact)) {
    problems.push({ path: `${path}.valueFact`, message: `unknown fact '${valueFact}'` });
  }
  if (call && !knowsCall(call)) {
    problems.push({ path: `${path}.call`, message: `unknown condition call '${call}'` });
  }
  if (op !== undefined && !isOperator(op)) {
    problems.push({ path: `${path}.op`, message: `unknown operator '${op}'` });
  }
  return problems;
}

function isOperator(name: string): name is ConditionOperator {
  return Object.hasOwn(OPERATORS, name);
}

/**
 * Arrays and sets look for the value itself, strings for its text as a substring, and other
 * records for an own key of that name. Any other container, such as a number, contains nothing.
 */
function includesValue(container: unknown, value: unknown): boolean {
  if (Array.isArray(container)) return container.some((entry) => Object.is(entry, value));
  if (container instanceof Set) return container.has(value);
  if (typeof container === "string") return container.includes(String(value));
  return isRecord(container) && Object.hasOwn(container, String(value));
}
