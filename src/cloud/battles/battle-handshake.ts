import type { VPet } from "../../core/vpet";
import type { BattleHandshake } from "../../data/online-battles";
import { isRetryableFailure } from "../../shared/errors";
import type { CloudClient } from "../client/cloud-client";
import type { Scheduler } from "../scheduler";
import { normalizeOnlineError } from "./online-errors";

const POLL_MS = 2000;
const MIN_HOLD_MS = 1000;
/** The battle is already decided, so a silent opponent must not freeze it. */
const MAX_HOLD_MS = 30_000;

export interface BattleHandshakeDeps {
  cloudClient: Pick<CloudClient, "markBattleInvitationReady">;
  getPet(): VPet | null;
  scheduler: Pick<Scheduler, "after">;
  monotonicNow(): number;
}

/** Holds the banner of a live battle until both players are ready. */
export function createBattleHandshake({ cloudClient, getPet, scheduler, monotonicNow }: BattleHandshakeDeps) {
  function isCurrent(record: BattleHandshake): boolean {
    const pet = getPet();
    return pet?.screen === "BATTLE" && pet.battleBannerHold && pet.onlineBattleHandshake === record;
  }

  function release(record: BattleHandshake): void {
    if (isCurrent(record)) getPet()?.releaseBattleBanner();
  }

  async function pollBattleReady(record: BattleHandshake): Promise<void> {
    if (!isCurrent(record)) return;
    try {
      const { handshake = {} } = await cloudClient.markBattleInvitationReady(record.invitationId);
      const { synced = false, readyCount = 0, battleStartAt, serverNow } = handshake;
      Object.assign(record, { synced, readyCount, status: synced ? "synced" : "waiting", error: undefined });
      if (synced) {
        const untilStart = Date.parse(String(battleStartAt)) - Date.parse(String(serverNow)) || 0;
        const delay = Math.max(0, untilStart, record.startedAtMs + MIN_HOLD_MS - monotonicNow());
        scheduler.after(delay, () => release(record));
        return;
      }
    } catch (error) {
      Object.assign(record, { status: "waiting", error: normalizeOnlineError(error) });
      if (!isRetryableFailure(error)) return release(record);
    }
    scheduler.after(POLL_MS, () => pollBattleReady(record));
  }

  return {
    start(invitationId: string): void {
      const pet = getPet();
      if (!pet) return;
      const startedAtMs = monotonicNow();
      const record: BattleHandshake = {
        invitationId,
        startedAtMs,
        status: "readying",
        synced: false,
        readyCount: 0,
      };
      pet.onlineBattleHandshake = record;
      scheduler.after(MAX_HOLD_MS, () => release(record));
      void pollBattleReady(record);
    },

    cancel(): void {
      const pet = getPet();
      if (pet) pet.onlineBattleHandshake = null;
    },
  };
}
