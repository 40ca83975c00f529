import { conflict } from "../errors";
import type { LeaseLock } from "../leases/lease-lock";

/** Two missed heartbeats mean that the page is suspended or closed. */
const CONTROL_TIMEOUT_MS = 25_000;

/** What the controlling device shows, for other devices to mirror. */
export interface LiveState {
  petId: number;
  livePresentation: unknown;
}

interface Controller {
  deviceId: string;
  lastSeenAt: number;
  liveState: LiveState | null;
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
  const controllers = new Map<number, Controller>();

  /** Returns the controller if it is a different device and has not timed out. */
  function other(accountId: number, deviceId: string): Controller | null {
    const controller = controllers.get(accountId);
    const isOther = controller !== undefined && controller.deviceId !== deviceId;
    return isOther && now() - controller.lastSeenAt < CONTROL_TIMEOUT_MS ? controller : null;
  }

  return {
    take(accountId, deviceId) {
      if (leaseLock.isLockedOut(accountId)) return;
      const liveState = controllers.get(accountId)?.liveState ?? null;
      controllers.set(accountId, { deviceId, lastSeenAt: now(), liveState });
    },
    heartbeat(accountId, deviceId, liveState) {
      const playing = other(accountId, deviceId);
      if (playing || leaseLock.isLockedOut(accountId)) {
        return { accepted: false, inAnotherDevice: true, liveState: playing?.liveState ?? null };
      }
      controllers.set(accountId, { deviceId, lastSeenAt: now(), liveState });
      return { accepted: true, inAnotherDevice: false, liveState: null };
    },
    release(accountId, deviceId) {
      if (!other(accountId, deviceId)) controllers.delete(accountId);
    },
    hasControl: (accountId, deviceId) => controllers.get(accountId)?.deviceId === deviceId,
    check(accountId, deviceId) {
      leaseLock.assertMayChange(accountId);
      if (!other(accountId, deviceId)) return;
      throw conflict("DEVICE_CONTROL_CONFLICT", "This Ombrix is being played on another device");
    },
    liveState: (accountId) => controllers.get(accountId)?.liveState ?? null,
  };
}
