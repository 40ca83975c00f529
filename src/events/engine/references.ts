/*
 * Walks nested command lists to answer two questions about a registry: which references lead
 * nowhere, and which calls need the server. Both walks recurse through the inner blocks of a
 * command and pass over values that are not arrays or records. The first checks that a named
 * common event exists without entering it, while the second enters it to collect its calls.
 */
import type { EventCommand } from "../../data/events";
import { isRecord } from "../../shared/records";
import { isBuiltInCommand, namedCommonEvent, namedEvent } from "./commands";
import type { DefinitionProblem } from "./conditions";
import type { GameEventRegistry } from "./contracts";
import { innerBlocks } from "./definitions";

type Command = Record<string, unknown>;

/** Reports references to unregistered scenes, events, calls and commands. */
export function findBrokenReferences(
  registry: GameEventRegistry,
  commands: unknown,
  path: string,
): DefinitionProblem[] {
  if (!Array.isArray(commands)) return [];
  return commands.flatMap((command, index) => {
    if (!isRecord(command)) return [];
    // Nested paths grow from this one, for example "common:ask[0].then[0]" for the first command
    // in a branch of the first command.
    const commandPath = `${path}[${index}]`;
    return [
      ...checkReferences(registry, command, commandPath),
      ...innerBlocks(command, commandPath).flatMap((block) =>
        findBrokenReferences(registry, block.commands, block.path),
      ),
    ];
  });
}

/** The calls with server authority. Follows each common event once, but not "event.run" or "event.enqueue". */
export function serverCallsOf(
  registry: GameEventRegistry,
  commands: unknown,
  visited = new Set<string>(),
): EventCommand[] {
  if (!Array.isArray(commands)) return [];
  return commands.flatMap((command) => {
    if (!isRecord(command)) return [];
    if (command.type === "call") {
      // An unregistered call has no authority, so it is left out here; the reference check is what
      // reports it.
      return registry.getCall(String(command.name))?.authority === "server"
        ? [{ ...command, type: "call" }]
        : [];
    }
    const common = namedCommonEvent(command);
    if (command.type === "common.event" && !visited.has(common)) {
      // Marked before the recursion, so a common event that names itself, directly or through
      // others, ends the walk. The set is shared by all branches, so a second reference adds no
      // duplicates.
      visited.add(common);
      return serverCallsOf(registry, registry.getCommonEvent(common), visited);
    }
    return innerBlocks(command).flatMap((block) => serverCallsOf(registry, block.commands, visited));
  });
}

function checkReferences(registry: GameEventRegistry, command: Command, path: string): DefinitionProblem[] {
  const type = String(command.type ?? "");
  const unknown = (field: string, kind: string, name: unknown) => [
    { path: `${path}.${field}`, message: `unknown ${kind} '${name}'` },
  ];
  switch (type) {
    case "scene.play": {
      const { sceneRef } = command;
      // A scene command without a sceneRef is accepted. A scene made by a factory counts as
      // present, although the factory is not run here.
      return !sceneRef || registry.hasScene(String(sceneRef)) ? [] : unknown("sceneRef", "scene", sceneRef);
    }
    case "common.event": {
      const id = namedCommonEvent(command);
      return registry.getCommonEvent(id) ? [] : unknown("id", "common event", id);
    }
    case "event.run":
    case "event.enqueue": {
      const id = namedEvent(command);
      return registry.getEvent(id) ? [] : unknown("eventId", "event", id);
    }
    case "call":
      return checkCall(registry, command, path);
    default:
      // A missing type has become an empty string by now and is looked up like any other name.
      return isBuiltInCommand(type) ? [] : unknown("type", "command", type);
  }
}

function checkCall(registry: GameEventRegistry, command: Command, path: string): DefinitionProblem[] {
  const { name, id, args } = command;
  const call = registry.getCall(String(name));
  if (!call) return [{ path: `${path}.name`, message: `unknown call '${name}'` }];
  const problems: DefinitionProblem[] = [];
  // Registration makes calls effectful by default, so a call registered without that option needs
  // an id on each command.
  if (call.effectful && !id) {
    const message = `effectful call '${name}' requires a stable command id`;
    problems.push({ path: `${path}.id`, message });
  }
  // Only an exact false is a problem: a call without a validator passes, and so does one whose
  // validator returns undefined. Arguments that are not a record are checked as an empty object.
  if (call.validateArgs?.(isRecord(args) ? args : {}) === false) {
    problems.push({ path: `${path}.args`, message: `invalid arguments for call '${name}'` });
  }
  return problems;
}
