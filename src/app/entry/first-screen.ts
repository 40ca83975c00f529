/*
 * Decides what the player sees first and carries out a hatch. `show` takes the hydration result
 * and either rejects, opens the welcome panel or the storage, or enters the game through `entry`.
 * `openRosters` loads the egg offer and opens the roster selection, whose choice comes back
 * through `hatch`: that builds a save, creates the cloud pet from it and then enters the game. A
 * cancelled selection returns to the place remembered in `opener`.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { GameServices } from "../../cloud/game-services";
import type { CloudSaveHydration } from "../../cloud/pets/hydration";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import { buildInitialSave } from "../../core/saving/initial-save";
import { applyLivePresentation } from "../../core/saving/live-presentation";
import type { PetSound } from "../../data/screens";
import { COMMISSIONS_PATH } from "../../data/site";
import type { PanelController } from "../../panels/overlays/panel-controller";
import { createWelcomePanel } from "../../panels/overlays/welcome";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Confirmations } from "../../render/page/dialog";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CanvasSearch } from "../input/canvas-search";
import type { LoadingOverlay } from "../startup/loading-overlay";
import type { PageState } from "../state";
import { type EggOfferDeps, loadEggOffer } from "./egg-offer";
import type { GameEntry } from "./game-entry";
import { createRosterSelection } from "./roster-selection";

export interface FirstScreenDeps extends Pick<EggOfferDeps, "readAlbums"> {
  cloudClient: CloudClient;
  state: Readonly<PageState>;
  catalogue: RosterCatalogue;
  services: Pick<GameServices, "createCloudPetFromState">;
  renderer: CanvasRenderer;
  panels: PanelController;
  search: CanvasSearch;
  dialog: Confirmations;
  entry: GameEntry;
  overlay: Pick<LoadingOverlay, "fail">;
  openStorage(): unknown;
  openDock(): unknown;
  playSound(sound: PetSound): void;
  monotonicNow(): number;
  logger: Logger;
}

/** Shows the pet, the storage if none is active, or the welcome panel if the player has none at all. */
export function createFirstScreen(deps: FirstScreenDeps) {
  const { state, catalogue, panels, dialog, entry, playSound, monotonicNow, logger } = deps;
  // Written by `openRosters` and read by `onCancel`, so it has to outlive the call that opened the
  // selection.
  let opener: "storage" | "dock" = "storage";

  async function hatch(rosterId: string, choice: Parameters<typeof buildInitialSave>[2] = {}): Promise<void> {
    const save = buildInitialSave(catalogue.rosters, rosterId, choice, Date.now());
    // A rejection here goes to the caller. For a choice made in the roster selection it ends in
    // `onFailure`, and the selection stays open for another try.
    await deps.services.createCloudPetFromState(save);
    // The egg already exists, so a failure here must not be reported as a failed hatch.
    await entry.enterGame(rosterSelection.close).catch(deps.overlay.fail);
  }

  const rosterSelection = createRosterSelection({
    ...deps,
    // Without an `egg` the three choice fields are undefined, and the roster id alone decides what
    // is built.
    hatch: ({ roster, egg }) =>
      hatch(roster.id, { eggRosterId: egg?.rosterId, eggRouteId: egg?.id, eggSpecies: egg?.species }),
    onCancel: () => (opener === "dock" ? deps.openDock() : deps.openStorage()),
    onFailure(error) {
      logger.error("Canvas roster hatch failed:", error);
      const message = errorMessage(error) || "The selected roster could not be hatched.";
      return dialog.alert({ title: "Hatch Failed", message, confirmLabel: "Close", tone: "danger" });
    },
    openCommissions: () => location.assign(COMMISSIONS_PATH),
  });

  function openWelcome(): void {
    panels.open(createWelcomePanel({ monotonicNow, playSound, onFinished: deps.openStorage }));
    entry.showApp();
  }

  /** Closing the selection without a choice leads back to its opener. */
  async function openRosters(from: typeof opener = "storage"): Promise<void> {
    // Awaited before anything on the screen changes, so if the offer cannot be loaded the current
    // panel and `opener` stay as they were.
    rosterSelection.open(await loadEggOffer(deps));
    opener = from;
    panels.close({ immediate: true });
    entry.showApp();
  }

  return {
    rosterSelection,
    openRosters,
    hatch,

    async show(start: CloudSaveHydration): Promise<void> {
      // The account's pets are unknown, so hatching a new one could replace an existing one.
      if (start.source === "unreachable") throw start.error;
      if (!start.pet) {
        // Without an active pet, only the source "none" leads to the welcome panel; for the others
        // the storage opens, where a pet can be picked.
        await (start.source === "none" ? openWelcome() : deps.openStorage());
        return;
      }
      await entry.enterGame();
      // Has to come after `enterGame`, which loads the pet that is changed here. Both checks are
      // needed: loading may leave no pet, and not every hydrated pet carries a `livePresentation`.
      if (state.pet && "livePresentation" in start.pet) {
        applyLivePresentation(state.pet, start.pet.livePresentation);
      }
    },
  };
}
