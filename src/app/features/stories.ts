/*
 * Connects story reports and stored hosts to the game's frame steps, commands and pet events.
 * Finished stories are worked off by a step on each frame. A second step watches the pet's screen
 * and pending action to refresh the available hosts or open the picker, whose choice goes through
 * the same transfer as the command.
 */
import { createPendingStories } from "../../cloud/stories/pending-stories";
import { createStoredHosts } from "../../cloud/stories/stored-hosts";
import { createStoryReports } from "../../cloud/stories/story-reports";
import { startHostImplantationScene } from "../../core/stories/hosts";
import type { VPet } from "../../core/vpet";
import { hostSelect } from "../../render/screens/host-select";
import { lazy } from "../../shared/lazy";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Story encounters of quests, and the hosts of the crossover roster. */
export function stories(game: Game): Feature {
  const { cloudClient, state, services, panels, playSound, logger } = game;
  const getPetId = services.session.getCurrentPetId;
  const { ensureSaved } = services;
  const listPets = services.petStorage.list;
  const reports = createStoryReports({
    cloudClient,
    state,
    pending: createPendingStories(game.storage),
    getPetId,
    hasOfflineLease: game.isOfflinePlayActive,
    // Looks the command up when called, so it need not exist yet while this feature is being
    // created.
    queueOffline: (petId, story) => game.commands.queueOfflineStory(petId, story),
    ensureSaved,
    isSaving: services.isSaving,
    applyEconomy: game.account.economy.applyEconomy,
    setSyncStatus: services.setSyncStatus,
    monotonicNow: game.monotonicNow,
    logger,
  });
  const storedHosts = createStoredHosts({
    cloudClient,
    state,
    getPetId,
    listPets,
    ensureSaved,
    loadServerPet: services.loadServerPet,
    logger,
  });
  const loadPicker = lazy(() => import("../../panels/overlays/host-picker"));
  let wasChoosing = false;

  async function transferHostPet(storedPetId: number): Promise<void> {
    // Comes first: if it fails, the picker stays open and neither sound nor scene starts.
    await storedHosts.consume(storedPetId);
    playSound("Evolution");
    panels.close();
    if (state.pet) startHostImplantationScene(state.pet);
    void storedHosts.refreshHostAvailability();
  }

  async function openHostSelectionPanel(): Promise<void> {
    const { createHostPicker } = await loadPicker();
    // Another panel may have opened during the import and must not be replaced.
    if (panels.current()) return;
    panels.open(
      createHostPicker({ listPets, chooseHost: transferHostPet, close: panels.close, playSound, logger }),
    );
  }

  function hosts(pet: VPet): void {
    const isChoosing = pet.screen === "ALIEN_HOST_SELECT";
    // Refreshes once on entering the screen, not on every frame spent there.
    if (isChoosing && !wasChoosing) void storedHosts.refreshHostAvailability();
    wasChoosing = isChoosing;
    if (!pet._pendingAlienHostAction) return;
    // Cleared before the picker loads, or the following frames would ask for it again.
    pet._pendingAlienHostAction = null;
    openHostSelectionPanel().catch((error) => logger.warn("Pyrrel host selection failed:", error));
  }

  return {
    screens: { ALIEN_HOST_SELECT: hostSelect },
    steps: { questStories: reports.processPendingQuestStory, hosts },
    commands: { transferHostPet, reportStory: reports.reportStory },
    onPetCreated: reports.installStoryBattles,
    onPetLoaded() {
      // Lets a pet that loads while already on the host screen count as entering it.
      wasChoosing = false;
    },
  };
}
