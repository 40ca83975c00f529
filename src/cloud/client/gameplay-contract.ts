/*
 * Reads the gameplay version and capabilities from a response's headers and throws when this
 * client can't work with them. The full comparison travels in the error's details, and outages
 * answered by a proxy are let through.
 */
import { GAMEPLAY_API_VERSION, GAMEPLAY_CAPABILITIES } from "../../data/gameplay-contract";
import { toInteger } from "../../shared/numbers";
import { CloudRequestError } from "./request-error";

interface GameplayContract {
  gameplayApiVersion: number;
  capabilities: readonly string[];
}

export interface ContractCheck {
  compatible: boolean;
  expected: GameplayContract;
  advertised: GameplayContract;
  missingCapabilities: string[];
  /**
   * The version takes precedence when both checks fail; null means compatible.
   */
  reason: "gameplay-api-version" | "gameplay-capabilities" | null;
}

const VERSION_HEADER = "X-Zelvo-Gameplay-Api-Version";

/** Compares the server's advertised version and capabilities with what this client needs. */
function checkContract(headers: Headers): ContractCheck {
  const version = Math.max(0, toInteger(headers.get(VERSION_HEADER)));
  // Blank entries are dropped, so "a, ,b" gives "a" and "b". A missing header gives an empty list,
  // which makes every needed capability count as missing.
  const capabilities = (headers.get("X-Zelvo-Gameplay-Capabilities") ?? "")
    .split(",")
    .map((capability) => capability.trim())
    .filter((capability) => capability !== "");
  const missingCapabilities = GAMEPLAY_CAPABILITIES.filter((needed) => !capabilities.includes(needed));
  // Only a lower version fails: a client that needs 3 accepts a server at 4.
  const isOutdated = version < GAMEPLAY_API_VERSION;
  const lacksCapability = missingCapabilities.length > 0;
  return {
    compatible: !isOutdated && !lacksCapability,
    expected: { gameplayApiVersion: GAMEPLAY_API_VERSION, capabilities: GAMEPLAY_CAPABILITIES },
    advertised: { gameplayApiVersion: version, capabilities: capabilities.sort() },
    missingCapabilities,
    reason: isOutdated ? "gameplay-api-version" : lacksCapability ? "gameplay-capabilities" : null,
  };
}

/** Throws if the response comes from an incompatible server. */
export function requireContract({ status, headers }: Response): void {
  const result = checkContract(headers);
  if (result.compatible || isFromProxy({ status, headers })) return;
  throw new CloudRequestError("The game server is still running an incompatible gameplay contract", {
    code: "SERVER_RUNTIME_INCOMPATIBLE",
    status: 503,
    details: result,
  });
}

/** A proxy answers by itself while the game server is down. */
function isFromProxy({ status, headers }: Pick<Response, "status" | "headers">): boolean {
  // A 503 without the version header is left for the caller to handle as an outage. A 500 without
  // it, or a 502 that carries it, still has to pass the contract check.
  return status >= 502 && !headers.has(VERSION_HEADER);
}
