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
  reason: "gameplay-api-version" | "gameplay-capabilities" | null;
}

/** Compares the server's advertised version and capabilities with what this client needs. */
function checkContract(headers: Headers): ContractCheck {
  const version = Math.max(0, toInteger(headers.get("X-Zelvo-Gameplay-Api-Version")));
  const capabilities = (headers.get("X-Zelvo-Gameplay-Capabilities") ?? "")
    .split(",")
    .map((capability) => capability.trim())
    .filter((capability) => capability !== "");
  const missingCapabilities = GAMEPLAY_CAPABILITIES.filter((needed) => !capabilities.includes(needed));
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

export function requireContract(headers: Headers): void {
  const result = checkContract(headers);
  if (result.compatible) return;
  throw new CloudRequestError("The game server is still running an incompatible gameplay contract", {
    code: "SERVER_RUNTIME_INCOMPATIBLE",
    status: 503,
    details: result,
  });
}
