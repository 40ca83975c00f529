import { createPlayRewards } from "../../account/economy/play-rewards";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Pays the Bits for cleared play levels. */
export function rewards({ client, storage, account, logger }: Game): Feature {
  const playRewards = createPlayRewards({ client, storage, economy: account.economy, now: Date.now, logger });
  return { steps: { playRewards } };
}
