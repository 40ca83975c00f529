/*
 * Connects the account's stored pets to three views, each loaded on first use: a canvas panel, a
 * dialog and the dock. The menu entry prefers the dialog and falls back to the panel. Waking a pet
 * when none was being played also triggers the greeting, so each path notes beforehand whether
 * this is the first entry. Whenever the stored pets are listed, the played pet gets a fresh set of
 * fusion materials.
 */
import { ensureContentAvailability, listSelectableRosters } from "../../cloud/content/content-availability";
import { installEventHooks } from "../../cloud/pets/event-hooks";
import { isKeepsake } from "../../core/saving/keepsakes";
import type { VPet } from "../../core/vpet";
import { runFrameChangeFade } from "../../panels/frames/frame-fade";
import type { StoragePanel } from "../../panels/storage/storage-panel";
import { errorMessage } from "../../shared/errors";
import { lazy } from "../../shared/lazy";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** The storage box and the dock, and what a pet's events know about the account's other pets. */
export function storage(game: Game): Feature {
  const { cloudClient, state, services, panels, firstScreen, entry, commands, catalogue, playSound, logger } =
    game;
  const { petStorage, saveGame } = services;
  const { economy } = game.account;
  let panel: StoragePanel | null = null;
  // The pet id for which the stored pets were last requested, so loading the same pet again does
  // not repeat the request.
  let listedForPetId: number | null = null;

  // `panel` keeps its last value after closing, so only the comparison with the current panel
  // tells whether it is open.
  const isOpen = () => panel !== null && panels.current() === panel;
  const loadPanel = lazy(() => import("../../panels/storage/storage-panel"));
  const loadDock = lazy(async () => {
    const { createPetDockController } = await import("../../account/dock/dock");
    return createPetDockController({
      host: document.body,
      rosters: catalogue.rosters,
      listPets: petStorage.list,
      async onSelectPet({ id }) {
        await petStorage.wake(id);
        entry.showApp();
        void game.features.greet();
      },
      onCreatePet: () => firstScreen.openRosters("dock"),
      logger,
    });
  });

  const loadModal = lazy(async () => {
    const { createStorageModal } = await import("../../account/hub/storage-modal");
    const showPet = () => {
      firstScreen.rosterSelection.close();
      game.showDevice();
    };
    return createStorageModal({
      host: document.body,
      petStorage,
      hasPet: () => state.pet !== null,
      listRosters: () => listSelectableRosters(catalogue.rosters, state.content),
      async wake(petId) {
        // Must be read before waking, which may set the pet; afterwards a first entry could no
        // longer be recognised.
        const isFirstEntry = state.pet === null;
        await petStorage.wake(petId);
        showPet();
        if (isFirstEntry) void game.features.greet();
      },
      hatch: ({ id }) => firstScreen.hatch(id).then(showPet),
      openRosters: firstScreen.openRosters,
      fusionTarget: commands.storageFusionPreview,
      fuse: commands.fuseWithStoredPet,
      // The panel behind the dialog shows the old list; without a pet it reopens by itself.
      onChanged: () => isOpen() && panels.close({ immediate: true }),
      dialog: game.dialog,
      playSound,
    });
  });

  async function openStorage(): Promise<void> {
    const { createStoragePanel } = await loadPanel();
    // Checked after the import, because two quick calls can both wait for it and the second must
    // not replace the panel of the first.
    if (isOpen()) return;
    const isFirstEntry = state.pet === null;
    panel = createStoragePanel({
      petStorage,
      mobileApp: cloudClient.deviceType === "mobile",
      screen: game.renderer.bufferCanvas,
      getPet: () => state.pet,
      economy: economy.economy,
      loadEconomy: economy.loadEconomy,
      purchaseStorageSlots: game.purchases.purchaseStorageSlots,
      storageFusionPreview: commands.storageFusionPreview,
      transferHost: commands.transferHostPet,
      fuse: commands.fuseWithStoredPet,
      openRosters: firstScreen.openRosters,
      async enterGame(load) {
        await runFrameChangeFade(document.body, async () => {
          await load();
          // The panel may have been closed while the pet was loading; then the screen is left as
          // it is.
          if (isOpen()) game.showDevice();
        });
        if (isFirstEntry) void game.features.greet();
      },
      close: panels.close,
      playSound,
      monotonicNow: game.monotonicNow,
      logger,
    });
    firstScreen.rosterSelection.close();
    panels.open(panel);
    state.careMenuIndex = -1;
    playSound("Decision");
    if (isFirstEntry) entry.showApp();
  }

  /** Without a pet there is nothing else to show, so the player gets the retry screen. */
  function reportFailure(error: unknown): void {
    logger.warn("Canvas storage failed:", error);
    if (state.pet) void game.dialog.alert({ title: "Storage", message: errorMessage(error) });
    else game.overlay.fail(error);
  }
  // Handles its own failures, so callers can ignore the promise, and it can serve as a rejection
  // handler itself.
  const open = () => openStorage().catch(reportFailure);

  function shareFusionMaterials(pet: VPet): void {
    pet.ombriQuorlRosters = catalogue.rosters;
    // Leaves out keepsakes, dead pets and pets without a summary. Of four stored pets where one is
    // a keepsake and one is dead, two remain, each as its summary plus `petId`.
    pet.ombriQuorlStorageMaterials = petStorage
      .storedPets()
      .filter(({ state = {} }) => !isKeepsake(state))
      .flatMap(({ id, summary }) => (summary && !summary.isDead ? [{ ...summary, petId: id }] : []));
  }

  petStorage.onListed(() => state.pet && shareFusionMaterials(state.pet));
  // Another panel, such as the settings, may have replaced the storage while there was no pet to return to.
  panels.onClosed(() => {
    // Reopens the storage only for a signed-in player with neither a pet nor the roster selection
    // in view.
    if (!state.pet && !firstScreen.rosterSelection.state() && cloudClient.isAuthenticated()) void open();
  });

  return {
    commands: { openStorage: open, openDock: () => loadDock().then((dock) => dock.show(), reportFailure) },
    menuEntries: {
      // Both promises must succeed before the dialog shows. `open` covers only their failure, not
      // an error thrown by `show`.
      storage: () =>
        Promise.all([loadModal(), ensureContentAvailability(cloudClient, state)]).then(
          ([show]) => show(),
          open,
        ),
    },
    onFrame: () => void (isOpen() && panel?.update()),
    onPetCreated(pet) {
      // Uses the list known so far; `onListed` replaces it once a newer one arrives.
      shareFusionMaterials(pet);
      installEventHooks(pet, {
        cloudClient,
        getCurrentPetId: services.session.getCurrentPetId,
        storedPets: petStorage.storedPets,
        ensureSaved: services.ensureSaved,
        saveGame,
        applyEconomy: economy.applyEconomy,
      });
    },
    onPetLoaded() {
      const petId = services.session.getCurrentPetId();
      if (petId === listedForPetId) return;
      // Set before the request, so a failed listing is not repeated for this pet until another id
      // has been loaded in between.
      listedForPetId = petId;
      petStorage.list().catch((error) => logger.warn("Stored pets could not be loaded:", error));
    },
  };
}
