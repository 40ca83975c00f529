/*
 * Shows the same guide in two places, as a page of the status window on the device and as a
 * dialog, and opens single species in a second dialog. All of them load their code on first use.
 * The page and the guide's dialog draw their data from one source function, which reads the
 * current state at each call. After each drawing the open views are brought up to date, and the
 * canvas attributes follow the page.
 */
import type { FieldGuideModal } from "../../album/field-guide/guide-modal";
import type { GuidePage } from "../../album/field-guide/guide-page";
import { listViewerRosters } from "../../cloud/content/content-availability";
import type { VPet } from "../../core/vpet";
import type { RosterRecord } from "../../data/rosters";
import { FIELD_GUIDE_PAGE } from "../../data/status-pages";
import { createCanvasAttributes } from "../../panels/page-attributes";
import { lazyDrawing } from "../../render/lazy-drawing";
import { errorMessage } from "../../shared/errors";
import { lazy } from "../../shared/lazy";
import { memoLatest } from "../../shared/memo";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { canLeaveScreen } from "../pet/interruptions";
import { playedPet } from "../state";

/**
 * Written at creation, so that the canvas has these attributes even before the guide's code is
 * loaded.
 */
const UNOPENED_ATTRIBUTES = {
  fieldGuideRoster: "all",
  fieldGuideProfile: "",
  fieldGuideFound: "",
  fieldGuideTotal: "",
  fieldGuideTiles: "[]",
};

/** The species that the player has raised or met: a tab of the status window, a dialog and each species' page. */
export function fieldGuide(game: Game): Feature {
  const { state, catalogue, renderer, account, playSound, logger } = game;
  const host = document.body;
  // Keeps the filtered list while state.content stays the same, so that calling source repeatedly
  // does not filter the rosters anew.
  const cachedRosters = memoLatest<RosterRecord[]>();
  const canvas = createCanvasAttributes(renderer.gameCanvas.dataset);
  canvas.write(UNOPENED_ATTRIBUTES);
  /** Each is set once it has been opened. */
  let page: GuidePage | undefined;
  let modal: FieldGuideModal | undefined;
  // Remembers the last drawing, because leaving the page needs one final update.
  let wasShowing = false;

  const source = () => ({
    rosters: cachedRosters([state.content], () => listViewerRosters(catalogue.rosters, state.content)),
    ownedRosterIds: state.content.ownedRosterIds,
    unlocksByRoster: renderer.albumUnlocksByRoster,
    viewerUserId: state.player.userId,
    currentVPet: state.pet,
  });

  const guidePage = lazyDrawing(async () => {
    const { createGuidePage } = await import("../../album/field-guide/guide-page");
    page = createGuidePage({ renderer, source, fetch: game.fetch });
    return page;
  });

  const loadModal = lazy(async () => {
    const { createFieldGuideModal } = await import("../../album/field-guide/guide-modal");
    // Handed over as a function, so the albums are fetched when the dialog asks for them and not
    // when it is built.
    const loadServerAlbums = account.discoveries.refreshAlbumAccountSnapshot;
    modal = createFieldGuideModal({ host, source, loadServerAlbums, playSound });
    return modal;
  });

  const loadSpeciesModal = lazy(async () => {
    const { createEvolutionFieldGuideModal } = await import("../../album/field-guide/evolution-modal");
    return createEvolutionFieldGuideModal({ host, playSound });
  });

  function reportFailure(error: unknown): void {
    logger.warn("The field guide could not be opened:", error);
    void game.dialog.alert({ title: "Field Guide", message: errorMessage(error) });
  }

  /** Whether the status window can open on the device, on top of everything, and be closed again. */
  function canOpenOnDevice(pet: VPet): boolean {
    // An open popup would lie over the status window, and so would the roster selection checked
    // below.
    const isCovered = game.features.popups.some((popup) => popup.isOpen(pet));
    return canLeaveScreen(pet) && !pet.isPaused && !isCovered && !game.firstScreen.rosterSelection.state();
  }

  // Prefers the device. Without a played pet, or when its screen cannot be left or is covered, the
  // dialog takes over, and a failure to load or show it is reported to the player.
  async function openFieldGuide(): Promise<void> {
    const pet = playedPet(state);
    if (!pet || !canOpenOnDevice(pet)) {
      await loadModal()
        .then(({ show }) => show())
        .catch(reportFailure);
      return;
    }
    // Screen and page are set together, since afterDraw takes the guide as showing only when both
    // match.
    Object.assign(pet, { screen: "STATUS", menuPage: FIELD_GUIDE_PAGE });
    playSound("Decision");
    game.showDevice();
  }

  return {
    statusPages: { fieldGuide: guidePage },
    commands: {
      openSpeciesProfile: (species) => loadSpeciesModal().then(({ show }) => show(species), reportFailure),
    },
    menuEntries: { "field-guide": openFieldGuide },
    afterDraw() {
      modal?.refresh();
      const { pet } = state;
      const isShowing = pet?.screen === "STATUS" && pet.menuPage === FIELD_GUIDE_PAGE;
      // Works while the page shows and once more after it is left. With showing, showing, left,
      // left, the first three drawings write attributes, the third with null for the pet after a
      // blur, and the fourth returns here.
      if (!page || !(isShowing || wasShowing)) return;
      if (!isShowing) page.blur();
      canvas.write(page.attributes(isShowing ? pet : null));
      wasShowing = isShowing;
    },
  };
}
