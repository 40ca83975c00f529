import { applyLivePresentation } from "../../core/saving/live-presentation";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { PetAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import {
  type AccountSelection,
  DEVICE_CONTROL,
  type DeviceControl,
  readNewSelection,
} from "../device-events";
import type { PetPage, PlayState } from "../pet-page";
import type { PetLoader } from "../pets/load-game";
import type { PetSession } from "../saving/pet-session";
import type { SetSyncStatus } from "../saving/sync-status";

export interface DeviceControlDeps {
  client: Pick<CloudClient, "activePetRevision" | "getActivePet" | "rememberActivePetSelection">;
  play: PlayState;
  session: Pick<PetSession, "getCurrentPetId" | "end">;
  page: Pick<PetPage, "refreshView" | "resetFrameClock" | "openStorage">;
  loader: Pick<PetLoader, "playPet" | "readControlledPet">;
  window: Pick<EventTarget, "addEventListener">;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/** Follows what is heard about other devices of the player: mirrors them, takes the creature back, changes it. */
export function createDeviceControl(deps: DeviceControlDeps) {
  const { client, play, session, page, loader, setSyncStatus, logger } = deps;

  function onDeviceControl(control: DeviceControl): void {
    const known = { petId: session.getCurrentPetId(), revision: client.activePetRevision };
    const selection = readNewSelection(control, known);
    if (selection) {
      void switchActivePet(selection, control);
    } else if (control.status === "another-device" || control.status === "unlinked") {
      play.isPlayedElsewhere = true;
      if (mirror(control)) page.refreshView();
      setSyncStatus("error", control.status === "unlinked" ? "Mobile unlinked" : "In another device");
    } else if (control.status === "active" && play.isPlayedElsewhere) {
      void resyncControlledPet();
    }
  }

  /** Shows what the other device was showing a moment ago. */
  function mirror({ liveState, session: control }: DeviceControl): boolean {
    const shown = liveState?.livePresentation ?? control?.liveState?.livePresentation;
    return play.pet !== null && applyLivePresentation(play.pet, shown);
  }

  /** The creature is played here again, as the other device has left it. */
  const resyncControlledPet = singleFlight(async () => {
    try {
      await loader.playPet(await loader.readControlledPet(), { force: true });
      play.isPlayedElsewhere = false;
      page.resetFrameClock();
      setSyncStatus("synced", "Synced");
    } catch (error) {
      logger.warn("Mobile control resync failed:", error);
      setSyncStatus("error", "Offline");
    }
  });

  /** Another device has chosen another creature, or none. */
  const switchActivePet = singleFlight(async (selection: AccountSelection, control: DeviceControl) => {
    play.isPlayedElsewhere = true;
    setSyncStatus("saving", "Partner changed");
    try {
      if (selection.activePetId) await follow(await client.getActivePet({ observe: true }), control);
      else leave();
      client.rememberActivePetSelection(selection);
    } catch (error) {
      logger.warn("Account Ombrix sync failed:", error);
      setSyncStatus("error", "Offline");
    }
  });

  async function follow(answer: PetAnswer, control: DeviceControl): Promise<void> {
    await loader.playPet(answer, { force: true });
    if (mirror(control)) page.refreshView();
    play.isPlayedElsewhere = control.session?.accepted === false || control.status === "another-device";
    page.resetFrameClock();
    if (play.isPlayedElsewhere) setSyncStatus("error", "In another device");
    else setSyncStatus("synced", "Synced");
  }

  function leave(): void {
    session.end();
    play.isPlayedElsewhere = false;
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
