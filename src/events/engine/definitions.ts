/*
 * Checks event definitions before use and returns what is wrong as a list of paths and messages.
 * `validateGameEvent` looks at the top-level fields, then descends through the command lists,
 * where `innerBlocks` finds the nested ones and each list is checked in the same way. One set of
 * seen command ids is shared by the whole descent, while labels belong to a single list.
 * Conditions are left to `validateCondition`, which receives the same rules.
 */
import type { EventSubject } from "../../data/events";
import { numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { type ConditionRules, type DefinitionProblem, validateCondition } from "./conditions";
import { OCCURRENCE_SCOPES } from "./instances";
import { VARIABLE_POLICIES } from "./state";

const EVENT_SUBJECTS: readonly EventSubject[] = ["activePet", "storedPet", "account"];
const EDGE_POLICIES = ["false-to-true", "always"];
const OFFLINE_POLICIES = ["enqueue", "ignore", "apply"];
/**
 * An id starts with a letter or digit, in either case, followed by letters, digits or the listed
 * signs. So "quest:day-1" passes, while "_intro" and "a b" do not.
 */
const EVENT_ID_PATTERN = /^[a-z0-9][a-z0-9:._/-]*$/i;
const BLOCK_FIELDS = ["then", "else", "commands"];

export interface DefinitionRules extends ConditionRules {
  /** If set, only these command types are allowed. */
  commandTypes?: readonly string[];
}

/** A nested command list and its path. In an invalid definition, `commands` may be anything. */
interface InnerBlock {
  path: string;
  commands: unknown;
}

function isValidEventId(id: unknown): id is string {
  return typeof id === "string" && EVENT_ID_PATTERN.test(id);
}

/** Returns the problems in an event definition; never throws. */
export function validateGameEvent(definition: unknown, rules: DefinitionRules = {}): DefinitionProblem[] {
  if (!isRecord(definition)) return [{ path: "$", message: "must be an object" }];
  const { id, commands, activation, occurrence, subject } = definition;
  const problems: DefinitionProblem[] = [];
  // Records a problem and carries on, so that one pass reports everything found.
  const expect = (isValid: boolean, path: string, message: string) => {
    if (!isValid) problems.push({ path, message });
  };

  expect(isValidEventId(id), "id", "must be a stable non-empty id");
  for (const field of ["schemaVersion", "version"]) {
    // A missing version counts as 1.
    const version = definition[field] || 1;
    expect(Number.isInteger(version) && numberOrZero(version) >= 1, field, "must be a positive integer");
  }
  if (Array.isArray(commands) && commands.length > 0) {
    // The fresh set is handed down to all nested lists, which makes command ids unique across the
    // event. `runCall` builds its effect key from the command id, so with a repeated id the second
    // call would be taken as already applied and skipped.
    problems.push(...validateCommands(commands, "commands", new Set(), rules));
  } else {
    expect(false, "commands", "must be a non-empty command array");
  }
  if (activation !== undefined) problems.push(...validateActivation(activation));
  const scope = isRecord(occurrence) ? occurrence.scope : undefined;
  expect(isOneOf(OCCURRENCE_SCOPES, scope), "occurrence.scope", `unknown scope '${scope}'`);
  expect(isOneOf(EVENT_SUBJECTS, subject), "subject", `unknown subject '${subject}'`);
  // An activation that is not an object has been reported above, so here its condition just counts
  // as absent.
  const when = isRecord(activation) ? activation.when : undefined;
  return [...problems, ...validateCondition(when, rules, "activation.when")];
}

/** The command lists nested in a command, in order. */
export function innerBlocks(command: Record<string, unknown>, path = ""): InnerBlock[] {
  // The contents are passed on unchecked, so the caller must test whether `commands` is an array.
  // An absent field gives no block.
  const blocks = BLOCK_FIELDS.filter((field) => command[field] !== undefined).map((field) => ({
    path: `${path}.${field}`,
    commands: command[field],
  }));
  const { options = [] } = command;
  // Options that are not a list are returned as a block of their own, which lets
  // `validateCommands` report them at this path.
  if (!Array.isArray(options)) return [...blocks, { path: `${path}.options`, commands: options }];
  for (const [index, option] of options.entries()) {
    // An option without commands is valid and gives no block. The index still counts it, so the
    // paths match the positions in the definition.
    if (!isRecord(option) || option.commands === undefined) continue;
    blocks.push({ path: `${path}.options[${index}].commands`, commands: option.commands });
  }
  return blocks;
}

function validateActivation(activation: unknown): DefinitionProblem[] {
  if (!isRecord(activation)) return [{ path: "activation", message: "must be an object" }];
  const { listen, edge, offline } = activation;
  // A single signal may be written without a list.
  const signals = Array.isArray(listen) ? listen : [listen];
  const problems: DefinitionProblem[] = [];
  // `every` is true for an empty list, hence the separate check of the length. A signal of nothing
  // but spaces is rejected by `trim`.
  if (signals.length === 0 || !signals.every((signal) => typeof signal === "string" && signal.trim())) {
    problems.push({ path: "activation.listen", message: "must contain at least one signal" });
  }
  if (!isOneOf(EDGE_POLICIES, edge)) {
    problems.push({ path: "activation.edge", message: `unknown edge policy '${edge}'` });
  }
  if (!isOneOf(OFFLINE_POLICIES, offline)) {
    problems.push({ path: "activation.offline", message: `unknown offline policy '${offline}'` });
  }
  return problems;
}

function validateCommands(
  commands: unknown[],
  path: string,
  seenIds: Set<unknown>,
  rules: DefinitionRules,
): DefinitionProblem[] {
  // Labels are gathered before any command is checked, so a jump may point forward. They are not
  // passed to nested lists, because `flow.jump` searches just the innermost block when it runs.
  // Commands of other types put undefined in the set, which is why the jump check also tests the
  // label itself.
  const labels = new Set(
    commands.filter(isRecord).map(({ type, label }) => (type === "flow.label" ? label : undefined)),
  );
  return commands.flatMap((command, index) => {
    const commandPath = `${path}[${index}]`;
    if (!isRecord(command)) return [{ path: commandPath, message: "must be an object" }];
    // Problems come in reading order: the command's own fields, its nested blocks, then its
    // condition.
    return [
      ...validateCommand(command, commandPath, seenIds, labels, rules),
      ...innerBlocks(command, commandPath).flatMap((block) =>
        Array.isArray(block.commands)
          ? validateCommands(block.commands, block.path, seenIds, rules)
          : [{ path: block.path, message: "must be an array" }],
      ),
      ...validateCondition(command.condition, rules, `${commandPath}.condition`),
    ];
  });
}

function validateCommand(
  command: Record<string, unknown>,
  path: string,
  seenIds: Set<unknown>,
  labels: Set<unknown>,
  rules: DefinitionRules,
): DefinitionProblem[] {
  const { type, id, label, scope, mergePolicy } = command;
  const problems: DefinitionProblem[] = [];
  const report = (field: string, message: string) => problems.push({ path: `${path}.${field}`, message });

  if (!type || typeof type !== "string") report("type", "is required");
  if (id !== undefined) {
    if (!isValidEventId(id)) report("id", "must be a stable id");
    if (seenIds.has(id)) report("id", `duplicate command id '${id}'`);
    // Added after the test, or each id would count as its own duplicate.
    seenIds.add(id);
  }
  if (type === "flow.jump" && (!label || !labels.has(label))) {
    report("label", `unknown label '${label ?? ""}' in this block`);
  }
  // A definition must state its limit, although the loop command falls back to a cap at run time.
  // `Number.isFinite` does not convert, so the string "5" is reported.
  if (type === "flow.loop" && !Number.isFinite(command.maxIterations ?? command.times)) {
    report("maxIterations", "must declare a finite iteration limit");
  }
  // The merge policy is required for account variables alone; in other scopes it is not checked.
  if (
    String(type).startsWith("variable.") &&
    scope === "account" &&
    !VARIABLE_POLICIES.some((policy) => policy === mergePolicy)
  ) {
    report("mergePolicy", "account variables require latest, max, min or union");
  }
  if (rules.commandTypes && !rules.commandTypes.includes(String(type))) {
    report("type", `unknown command '${type}'`);
  }
  return problems;
}

/** An absent value is valid, because it means the default. */
function isOneOf(known: readonly string[], value: unknown): boolean {
  // Absence therefore has to be reported elsewhere if a field is ever to become mandatory.
  return value === undefined || value === null || known.some((name) => name === value);
}
