import { captureLivePresentation } from "../../core/saving/live-presentation";
import { errorStatus, isSignedOutError } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { LiveState } from "../client/endpoints";
import type { HeartbeatResponse } from "../client/responses";
import { dispatchDeviceControl, readNewSelection } from "../device-events";
import type { PetPage, SessionState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";

const INTERVAL_MS = 10_000;

export interface HeartbeatDeps {
  cloudClient: Pick<
    CloudClient,
    | "isAuthenticated"
    | "deviceType"
    | "activePetRevision"
    | "serverAheadMs"
    | "heartbeatMobilePet"
    | "heartbeatDeviceController"
  >;
  state: Pick<SessionState, "pet">;
  session: Pick<PetSession, "getCurrentPetId">;
  page: Pick<PetPage, "requireSignIn">;
  /**
   * Device-control events are dispatched here, and the Android shell reads the last heartbeat time from it.
   */
  window: Pick<EventTarget, "dispatchEvent"> & { __zelvoLastGameHeartbeatAt?: number };
  now(): number;
  logger: Logger;
}

/** Sends the pet's live state to the server and learns whether this device still has control. */
export function createHeartbeat({ cloudClient, state, session, page, window, now, logger }: HeartbeatDeps) {
  let sentAt = Number.NEGATIVE_INFINITY;
  let isInFlight = false;

  function buildLiveState(): LiveState | null {
    const petId = session.getCurrentPetId();
    if (!state.pet || petId === null) return null;
    return { petId, livePresentation: captureLivePresentation(state.pet) };
  }

  async function send(petId: number): Promise<void> {
    const isPhone = cloudClient.deviceType === "mobile";
    try {
      const beat = isPhone ? cloudClient.heartbeatMobilePet : cloudClient.heartbeatDeviceController;
      const response = await beat(petId, buildLiveState());
      followServerClock();
      report(petId, response);
    } catch (error) {
      // A page that only watches the pet, or syncs it rarely, learns here that its session has ended.
      if (isSignedOutError(error)) page.requireSignIn();
      if (errorStatus(error) !== 404) logger.warn("Device live heartbeat failed:", error);
      else if (isPhone && session.getCurrentPetId() === petId) {
        dispatchDeviceControl(window, { status: "unlinked", petId });
      }
    }
  }

  /** Either clock may have been changed while the page is open. */
  function followServerClock(): void {
    const aheadMs = cloudClient.serverAheadMs();
    if (state.pet && aheadMs !== null) state.pet._progressionClockOffsetMs = aheadMs;
  }

  function report(petId: number, response: HeartbeatResponse): void {
    const current = session.getCurrentPetId();
    const { session: control } = response;
    const liveState = control?.liveState ?? null;
    const selection = readNewSelection(response, { petId: current, revision: cloudClient.activePetRevision });
    if (selection) {
      dispatchDeviceControl(window, {
        status: "active-pet-changed",
        ...selection,
        session: control,
        liveState,
      });
    } else if (control && current === petId) {
      const isElsewhere = control.accepted === false || control.inAnotherDevice === true;
      dispatchDeviceControl(window, { status: isElsewhere ? "another-device" : "active", petId, liveState });
    }
  }

  return {
    buildLiveState,

    /** Safe to call every frame: sends at most once per interval, which a changed wall clock must not prolong. */
    async sendDeviceHeartbeat(monotonicNow: number): Promise<void> {
      if (isInFlight || monotonicNow - sentAt < INTERVAL_MS || !state.pet || !cloudClient.isAuthenticated())
        return;
      const petId = session.getCurrentPetId();
      if (petId === null) return;
      sentAt = monotonicNow;
      window.__zelvoLastGameHeartbeatAt = now();
      isInFlight = true;
      await send(petId);
      isInFlight = false;
    },
  };
}
