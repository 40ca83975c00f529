import type { CloudClient } from "../../cloud/client/cloud-client";
import type { GameServices } from "../../cloud/game-services";
import type { Hydration } from "../../cloud/pets/hydration";
import type { RosterCatalogue } from "../../core/catalogue/current-catalogue";
import { buildInitialSave } from "../../core/saving/initial-save";
import { applyLivePresentation } from "../../core/saving/live-presentation";
import type { PetSound } from "../../data/screens";
import type { PanelController } from "../../panels/overlays/panel-controller";
import { createWelcomePanel } from "../../panels/overlays/welcome";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { Confirmations } from "../../render/page/dialog";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CanvasSearch } from "../input/canvas-search";
import type { LoadingOverlay } from "../startup/loading-overlay";
import type { PageState } from "../state";
import { type EggOfferDeps, readEggOffer } from "./egg-offer";
import type { GameEntry } from "./game-entry";
import { createRosterSelection } from "./roster-selection";

export interface FirstScreenDeps extends Pick<EggOfferDeps, "readAlbums"> {
  client: CloudClient;
  state: Readonly<PageState>;
  catalogue: RosterCatalogue;
  services: Pick<GameServices, "createCloudPet">;
  renderer: CanvasRenderer;
  panels: PanelController;
  search: CanvasSearch;
  dialog: Confirmations;
  entry: GameEntry;
  overlay: Pick<LoadingOverlay, "fail">;
  playSound(sound: PetSound): void;
  /** Monotonic, in milliseconds. */
  now(): number;
  logger: Logger;
}

/** What a player sees first: the creature, or the way to an egg. */
export function createFirstScreen(deps: FirstScreenDeps) {
  const { state, catalogue, panels, dialog, entry, playSound, now, logger } = deps;

  const rosterSelection = createRosterSelection({
    ...deps,
    async hatch({ roster, egg }) {
      const choice = { eggRosterId: egg?.rosterId, eggRouteId: egg?.id, eggSpecies: egg?.species };
      const save = buildInitialSave(catalogue.rosters, roster.id, choice, Date.now());
      await deps.services.createCloudPet(save);
      // The egg is there, whatever happens now: nobody is asked to hatch it again.
      await entry.enterGame().catch(deps.overlay.fail);
    },
    onCancel: () => state.pet ?? openWelcome(),
    onFailure(error) {
      logger.error("Canvas roster hatch failed:", error);
      const message = errorMessage(error) || "The selected roster could not be hatched.";
      return dialog.alert({ title: "Hatch Failed", message, confirmLabel: "Close", tone: "danger" });
    },
    openCommissions: () => location.assign("custom-rosters.html"),
  });

  function openWelcome(): void {
    panels.open(createWelcomePanel({ now, playSound, onFinished: () => void openRosters() }));
    entry.showApp();
  }

  /** Lets the player choose what to hatch. */
  async function openRosters(): Promise<void> {
    rosterSelection.open(await readEggOffer(deps));
    panels.close({ immediate: true });
    entry.showApp();
  }

  return {
    rosterSelection,
    openRosters,

    async show(start: Hydration): Promise<void> {
      // Without a word about the account's creatures, a new one could only take the place of another.
      if (start.source === "unreachable") throw start.error;
      if (!start.pet) return start.source === "none" ? openWelcome() : openRosters();
      await entry.enterGame();
      if (state.pet && "livePresentation" in start.pet) {
        applyLivePresentation(state.pet, start.pet.livePresentation);
      }
    },
  };
}
