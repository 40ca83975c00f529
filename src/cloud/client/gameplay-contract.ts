import { GAMEPLAY_API_VERSION, GAMEPLAY_CAPABILITIES } from "../../data/gameplay-contract";
import { wholePart } from "../../shared/numbers";
import { CloudRequestError } from "./request-error";

interface GameplayInterface {
  gameplayApiVersion: number;
  capabilities: readonly string[];
}

export interface ContractVerdict {
  compatible: boolean;
  expected: GameplayInterface;
  advertised: GameplayInterface;
  missingCapabilities: string[];
  reason: "gameplay-api-version" | "gameplay-capabilities" | null;
}

/** Compares what a server says it can do with what this page needs. */
function judgeContract(headers: Headers): ContractVerdict {
  const version = Math.max(0, wholePart(headers.get("X-Zelvo-Gameplay-Api-Version")));
  const capabilities = (headers.get("X-Zelvo-Gameplay-Capabilities") ?? "")
    .split(",")
    .map((capability) => capability.trim())
    .filter((capability) => capability !== "");
  const missingCapabilities = GAMEPLAY_CAPABILITIES.filter((needed) => !capabilities.includes(needed));
  const isOutdated = version < GAMEPLAY_API_VERSION;
  const lacksAbility = missingCapabilities.length > 0;
  return {
    compatible: !isOutdated && !lacksAbility,
    expected: { gameplayApiVersion: GAMEPLAY_API_VERSION, capabilities: GAMEPLAY_CAPABILITIES },
    advertised: { gameplayApiVersion: version, capabilities: capabilities.sort() },
    missingCapabilities,
    reason: isOutdated ? "gameplay-api-version" : lacksAbility ? "gameplay-capabilities" : null,
  };
}

export function requireContract(headers: Headers): void {
  const verdict = judgeContract(headers);
  if (verdict.compatible) return;
  throw new CloudRequestError("The game server is still running an incompatible gameplay contract", {
    code: "SERVER_RUNTIME_INCOMPATIBLE",
    status: 503,
    details: verdict,
  });
}
