import { refusal } from "../refusals";

/** Two heartbeats were missed: the page is asleep or gone. */
const SILENT_AFTER_MS = 25_000;

/** What the device that plays is showing, for others that look on. */
export interface LiveState {
  petId: number;
  livePresentation: unknown;
}

interface Controller {
  deviceId: string;
  heardAt: number;
  liveState: LiveState | null;
}

/** One device of an account plays at a time; the others mirror it. It is the one on which the game was opened last. */
export interface DeviceControl {
  take(accountId: number, deviceId: string): void;
  /** Notes what a device shows, and tells it whether it is the one that plays. */
  heartbeat(accountId: number, deviceId: string, liveState: LiveState | null): object;
  release(accountId: number, deviceId: string): void;
  /** Throws when another device plays. */
  check(accountId: number, deviceId: string): void;
  liveState(accountId: number): LiveState | null;
}

/** Kept in memory: after a restart of the server the first device that is heard goes on. */
export function createDeviceControl(now: () => number): DeviceControl {
  const controllers = new Map<number, Controller>();

  /** The controller, when it is another device and still there. */
  function other(accountId: number, deviceId: string): Controller | null {
    const controller = controllers.get(accountId);
    const isOther = controller !== undefined && controller.deviceId !== deviceId;
    return isOther && now() - controller.heardAt < SILENT_AFTER_MS ? controller : null;
  }

  return {
    take(accountId, deviceId) {
      const liveState = controllers.get(accountId)?.liveState ?? null;
      controllers.set(accountId, { deviceId, heardAt: now(), liveState });
    },
    heartbeat(accountId, deviceId, liveState) {
      const playing = other(accountId, deviceId);
      if (playing) return { accepted: false, inAnotherDevice: true, liveState: playing.liveState };
      controllers.set(accountId, { deviceId, heardAt: now(), liveState });
      return { accepted: true, inAnotherDevice: false, liveState: null };
    },
    release(accountId, deviceId) {
      if (!other(accountId, deviceId)) controllers.delete(accountId);
    },
    check(accountId, deviceId) {
      if (!other(accountId, deviceId)) return;
      throw refusal("DEVICE_CONTROL_CONFLICT", "This Ombrix is played on another device");
    },
    liveState: (accountId) => controllers.get(accountId)?.liveState ?? null,
  };
}
