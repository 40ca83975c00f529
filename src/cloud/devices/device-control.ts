/*
 * Keeps the page in step with which device controls the pet and which pet is active on the
 * account. Events arrive through the listener that `install` adds, and each takes at most one
 * path: switch pets, mirror the other device, or regain control. The two asynchronous paths are
 * single-flight and catch their own errors, so the listener can start them without awaiting. They
 * share `state.isPlayedElsewhere`, which stays set until a load or a switch has settled who has
 * control.
 */
import { applyLivePresentation, showHomeScreen } from "../../core/saving/live-presentation";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { PetResponse } from "../client/responses";
import {
  type AccountSelection,
  DEVICE_CONTROL,
  type DeviceControlEvent,
  readNewSelection,
} from "../device-events";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import type { PetLoader } from "../pets/load-game";
import type { PetSession } from "../saving/pet-session";
import type { SetSyncStatus } from "../saving/sync-status";

export interface DeviceControlDeps {
  cloudClient: Pick<CloudClient, "activePetRevision" | "getActivePet" | "rememberActivePetSelection">;
  state: SessionState;
  session: Pick<PetSession, "getCurrentPetId" | "end">;
  page: Pick<PetPage, "refreshView" | "openStorage">;
  loader: Pick<PetLoader, "loadServerPet" | "readControlledPet">;
  offline: Pick<OfflinePlay, "lease">;
  window: Pick<EventTarget, "addEventListener">;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/** Handles device-control events: mirrors another device, regains control or switches the active pet. */
export function createDeviceControl(deps: DeviceControlDeps) {
  const { cloudClient, state, session, page, loader, setSyncStatus, logger } = deps;

  function onDeviceControl(control: DeviceControlEvent): void {
    // Loading the server's copy would overwrite unsent progress. The next sync finds out if the lease is gone.
    if (deps.offline.lease) return;
    const known = { petId: session.getCurrentPetId(), revision: cloudClient.activePetRevision };
    // Checked before the status, because a new selection makes the event concern a different pet
    // than the one on the page; `follow` then works out who controls it.
    const selection = readNewSelection(control, known);
    if (selection) {
      void switchActivePet(selection, control);
    } else if (control.status === "another-device" || control.status === "unlinked") {
      // Nothing moves here from now on, and a battle or game would freeze.
      if (state.pet && !state.isPlayedElsewhere) showHomeScreen(state.pet);
      // Set after the check above, so that the home screen is forced only when control is first
      // lost. Later events just mirror the other device.
      state.isPlayedElsewhere = true;
      if (mirror(control)) page.refreshView();
      setSyncStatus("error", control.status === "unlinked" ? "Mobile unlinked" : "In another device");
    } else if (control.status === "active" && state.isPlayedElsewhere) {
      // Every accepted heartbeat reports "active", so the reload is tied to the flag and does not
      // happen on each beat.
      void resyncControlledPet();
    }
  }

  /** Applies the other device's latest live presentation. */
  function mirror({ liveState, session: control }: DeviceControlEvent): boolean {
    // The event's own live state comes first; the one inside its session is used when the event
    // carries none.
    const shown = liveState?.livePresentation ?? control?.liveState?.livePresentation;
    return state.pet !== null && applyLivePresentation(state.pet, shown);
  }

  /** Regains control and loads the pet as the other device left it. */
  const resyncControlledPet = singleFlight(async () => {
    try {
      await loader.loadServerPet(await loader.readControlledPet(), { force: true });
      // Cleared only after the load has succeeded. If it fails, the flag stays set and the next
      // "active" event tries again.
      state.isPlayedElsewhere = false;
      setSyncStatus("synced", "Synced");
    } catch (error) {
      logger.warn("Mobile control resync failed:", error);
      setSyncStatus("error", "Offline");
    }
  });

  /** Another device has activated a different pet, or none. */
  const switchActivePet = singleFlight(async (selection: AccountSelection, control: DeviceControlEvent) => {
    // Holds the old pet as not controlled here while the new one is fetched. `follow` or `leave`
    // sets the final value; a failed request leaves it set.
    state.isPlayedElsewhere = true;
    setSyncStatus("saving", "Partner changed");
    try {
      if (selection.activePetId) await follow(await cloudClient.getActivePet({ observe: true }), control);
      else leave();
      // Comes last, so that a failed switch is not remembered. If the request fails, the session
      // still has the old pet's id, so the same selection counts as new in a later event.
      cloudClient.rememberActivePetSelection(selection);
    } catch (error) {
      logger.warn("Account Ombrix sync failed:", error);
      setSyncStatus("error", "Offline");
    }
  });

  async function follow(response: PetResponse, control: DeviceControlEvent): Promise<void> {
    await loader.loadServerPet(response, { force: true });
    if (mirror(control)) page.refreshView();
    // An "active-pet-changed" status does not say who has control, so the session decides. Without
    // a session, the pet counts as controlled here unless the status is "another-device".
    state.isPlayedElsewhere = control.session?.accepted === false || control.status === "another-device";
    if (state.isPlayedElsewhere) setSyncStatus("error", "In another device");
    else setSyncStatus("synced", "Synced");
  }

  function leave(): void {
    session.end();
    state.isPlayedElsewhere = false;
    page.openStorage();
    setSyncStatus("synced", "Storage");
  }

  return {
    resyncControlledPet,
    switchActivePet,
    install(): void {
      deps.window.addEventListener(DEVICE_CONTROL, (event) => {
        if (event instanceof CustomEvent) onDeviceControl(event.detail);
      });
    },
  };
}
