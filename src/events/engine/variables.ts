/*
 * Carries out the event commands that change variables and switches. The scope decides where a
 * value lives: "local" values sit on the event instance, others in containers supplied by the
 * context. Account variables also need a merge policy, which is checked before anything is stored.
 * The context is told of a change only after the write.
 */
import { numberOrZero } from "../../shared/numbers";
import type { CommandRun } from "./contracts";
import { VARIABLE_POLICIES } from "./state";

/** Sets a variable to `combine(old value, the command's operand)`. */
export function changeVariable(run: CommandRun, combine: (old: unknown, operand: unknown) => unknown): void {
  const { instance, context, command } = run;
  const { scope = "local" } = command;
  const key = keyOf(run, "variable");
  const store = scope === "local" ? instance.locals : context.getVariableContainer?.(scope);
  if (!store) throw new Error(`Variable scope '${scope}' is not available`);
  // Computed before any write, so a failing operation such as a division by zero leaves the old
  // value in place.
  const value = combine(store[key], operandOf(run));
  // Must come before the write: it throws without a valid policy, and the variable must then stay
  // unchanged.
  if (scope === "account") noteAccountVariable(run, key);
  store[key] = value;
  context.onVariableChanged?.(scope, key, value, instance);
}

/**
 * Local switches share `instance.locals` with local variables, so the same key overwrites either.
 * A command without a value switches off.
 */
export function setSwitch(run: CommandRun): void {
  const { instance, context, command } = run;
  const { scope = "local" } = command;
  const key = keyOf(run, "switch");
  const store = scope === "local" ? instance.locals : context.getSwitchContainer?.(scope);
  if (!store) throw new Error(`Switch scope '${scope}' is not available`);
  const value = Boolean(command.value);
  store[key] = value;
  context.onSwitchChanged?.(scope, key, value, instance);
}

/**
 * A missing or non-numeric operand counts as 0 and is therefore refused too, while such an old
 * value just gives 0.
 */
export function divide(old: unknown, operand: unknown): number {
  const divisor = numberOrZero(operand);
  if (divisor === 0) throw new Error("variable.divide cannot divide by zero");
  return numberOrZero(old) / divisor;
}

function keyOf({ command }: CommandRun, kind: string): string {
  const key = command.key || command.name;
  if (!key) throw new Error(`${command.type} requires a ${kind} key`);
  return key;
}

/**
 * `fromLocal` wins over `fromContext`, which wins over the literal. Without a resolver in the
 * context, the literal `value` is used.
 */
function operandOf({ instance, context, command }: CommandRun): unknown {
  const { fromLocal, fromContext, value } = command;
  if (fromLocal) return instance.locals[fromLocal];
  return fromContext && context.resolveValue ? context.resolveValue(fromContext, instance) : value;
}

/** Records the merge policy and update time, which the server needs to merge values from several pets. */
function noteAccountVariable({ context, command }: CommandRun, key: string): void {
  const { accountEventProgress: progress, nowMs = Date.now() } = context;
  // The command's own policy replaces the stored one. Without progress there is nothing to fall
  // back on, so the command has to name it.
  const policy = command.mergePolicy ?? progress?.variablePolicies[key];
  if (!policy || !VARIABLE_POLICIES.includes(policy)) {
    throw new Error(`Account variable '${key}' requires a mergePolicy`);
  }
  if (!progress) return;
  progress.variablePolicies[key] = policy;
  progress.variableUpdatedAt[key] = nowMs;
}
