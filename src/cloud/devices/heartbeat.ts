import { captureLivePresentation } from "../../core/saving/live-presentation";
import { errorStatus } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { HeartbeatAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import type { LiveState } from "../client/endpoints";
import { raiseDeviceControl, readNewSelection } from "../device-events";
import type { PlayState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";

const INTERVAL_MS = 10_000;

export interface HeartbeatDeps {
  client: Pick<
    CloudClient,
    | "isAuthenticated"
    | "deviceType"
    | "activePetRevision"
    | "heartbeatMobilePet"
    | "heartbeatDeviceController"
  >;
  play: Pick<PlayState, "pet">;
  session: Pick<PetSession, "getCurrentPetId">;
  /** The window: its listeners hear who controls the creature, and the Android shell reads when it was asked last. */
  window: Pick<EventTarget, "dispatchEvent"> & { __zelvoLastGameHeartbeatAt?: number };
  logger: Logger;
}

/** Tells the server what the creature is showing, and hears whether this device is still the one that plays it. */
export function createHeartbeat({ client, play, session, window, logger }: HeartbeatDeps) {
  let sentAt = Number.NEGATIVE_INFINITY;
  let isInFlight = false;

  function buildLiveState(): LiveState | null {
    const petId = session.getCurrentPetId();
    if (!play.pet || petId === null) return null;
    return { petId, livePresentation: captureLivePresentation(play.pet) };
  }

  async function send(petId: number): Promise<void> {
    const isPhone = client.deviceType === "mobile";
    try {
      const beat = isPhone ? client.heartbeatMobilePet : client.heartbeatDeviceController;
      report(petId, await beat(petId, buildLiveState()));
    } catch (error) {
      if (errorStatus(error) !== 404) logger.warn("Device live heartbeat failed:", error);
      else if (isPhone) raiseDeviceControl(window, { status: "unlinked", petId });
    }
  }

  function report(petId: number, answer: HeartbeatAnswer): void {
    const current = session.getCurrentPetId();
    const { session: control } = answer;
    const liveState = control?.liveState ?? null;
    const selection = readNewSelection(answer, { petId: current, revision: client.activePetRevision });
    if (selection) {
      raiseDeviceControl(window, { status: "active-pet-changed", ...selection, session: control, liveState });
    } else if (control && current === petId) {
      const isElsewhere = control.accepted === false || control.inAnotherDevice === true;
      raiseDeviceControl(window, { status: isElsewhere ? "another-device" : "active", petId, liveState });
    }
  }

  return {
    buildLiveState,

    /** Called in every frame; most of them are too early. */
    async sendWhenDue(now: number): Promise<void> {
      if (isInFlight || now - sentAt < INTERVAL_MS || !play.pet || !client.isAuthenticated()) return;
      const petId = session.getCurrentPetId();
      if (petId === null) return;
      sentAt = now;
      window.__zelvoLastGameHeartbeatAt = now;
      isInFlight = true;
      await send(petId);
      isInFlight = false;
    },
  };
}
