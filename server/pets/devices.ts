import { createRecentMap } from "../data/recent-map";
import { conflict } from "../errors";
import type { LeaseLock } from "../leases/lease-lock";

/** Two missed heartbeats mean that the page is suspended or closed. */
const CONTROL_TIMEOUT_MS = 25_000;
/** For all accounts together, in characters of JSON. Enough for some 30,000 players at once. */
const MAX_LIVE_STATES_LENGTH = 32 * 1024 * 1024;

/** What the controlling device shows, for other devices to mirror. */
export interface LiveState {
  petId: number;
  livePresentation: unknown;
}

/**
 * One device per account has control, the one in Offline Play or else the one that opened the game last. The others
 * mirror it.
 */
export interface DeviceControl {
  take(accountId: number, deviceId: string): void;
  /** Records a device's live state and returns whether it has control. */
  heartbeat(accountId: number, deviceId: string, liveState: LiveState | null): object;
  release(accountId: number, deviceId: string): void;
  hasControl(accountId: number, deviceId: string): boolean;
  /** Throws if another device has control. */
  check(accountId: number, deviceId: string): void;
  liveState(accountId: number): LiveState | null;
}

/** Held in memory only: after a restart, the first device to report gets control. */
export function createDeviceControl(
  now: () => number,
  leaseLock: Pick<LeaseLock, "isLockedOut" | "assertMayChange">,
): DeviceControl {
  /** The id of each account's controlling device. */
  const controllers = createRecentMap<number, string>({ now, lifetimeMs: CONTROL_TIMEOUT_MS });
  /** As JSON, which takes a small part of the memory of the parsed objects. */
  const liveStates = createRecentMap<number, string>({
    now,
    lifetimeMs: CONTROL_TIMEOUT_MS,
    maxSize: MAX_LIVE_STATES_LENGTH,
    sizeOf: (json) => json.length,
  });

  const isOther = (accountId: number, deviceId: string) =>
    (controllers.get(accountId) ?? deviceId) !== deviceId;
  const liveStateOf = (accountId: number) => JSON.parse(liveStates.get(accountId) ?? "null");

  return {
    take(accountId, deviceId) {
      if (!leaseLock.isLockedOut(accountId)) controllers.set(accountId, deviceId);
    },
    heartbeat(accountId, deviceId, liveState) {
      const isPlayedElsewhere = isOther(accountId, deviceId);
      if (isPlayedElsewhere || leaseLock.isLockedOut(accountId)) {
        const shown = isPlayedElsewhere ? liveStateOf(accountId) : null;
        return { accepted: false, inAnotherDevice: true, liveState: shown };
      }
      controllers.set(accountId, deviceId);
      liveStates.set(accountId, JSON.stringify(liveState));
      return { accepted: true, inAnotherDevice: false, liveState: null };
    },
    release(accountId, deviceId) {
      if (isOther(accountId, deviceId)) return;
      controllers.delete(accountId);
      liveStates.delete(accountId);
    },
    hasControl: (accountId, deviceId) => controllers.get(accountId) === deviceId,
    check(accountId, deviceId) {
      leaseLock.assertMayChange(accountId);
      if (!isOther(accountId, deviceId)) return;
      throw conflict("DEVICE_CONTROL_CONFLICT", "This Ombrix is being played on another device");
    },
    liveState: liveStateOf,
  };
}
