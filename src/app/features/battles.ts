/*
 * Joins the parts of a battle: permission to start, the screen that shows it and the step that
 * claims its reward. Authorization and rewards share the game's state and economy and ask for the
 * current pet's id when they need it. A new pet first gets the authorization installed; once
 * loaded, it takes up a battle that was interrupted.
 */
import { createQuestRewards } from "../../account/economy/quest-rewards";
import { loadBattleSkillCatalog } from "../../battle/skill-catalogue";
import { createBattleAuthorization } from "../../cloud/battles/battle-authorization";
import { resumePendingBattleStart } from "../../core/battles/server-starts";
import { createBattleScreen } from "../../render/battle/battle-screen";
import { preloadSkillEffects } from "../../render/preload";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Quest and event battles, and the rewards of quests. */
export function battles(game: Game): Feature {
  const { cloudClient, state, services, account, logger } = game;
  const getPetId = services.session.getCurrentPetId;
  const authorization = createBattleAuthorization({
    cloudClient,
    state,
    storage: game.storage,
    getPetId,
    hasOfflineLease: game.isOfflinePlayActive,
    ensureSaved: services.ensureSaved,
    applyEconomy: account.economy.applyEconomy,
    logger,
  });
  const questRewards = createQuestRewards({
    cloudClient,
    state,
    economy: account.economy,
    getPetId,
    saveGame: services.saveGame,
    refreshUnlocks: account.frames.refresh,
    now: Date.now,
    logger,
  });

  let isReady = false;

  // Called when a pet is loaded and when the page is ready, whichever comes last. Before
  // readiness, or without an active roster, it does nothing.
  function preloadEffects(): void {
    const roster = game.renderer.activeRosterSettings;
    if (isReady && roster) preloadSkillEffects(game.renderer, roster);
  }

  return {
    screens: { BATTLE: createBattleScreen(game.commands.paintTamerAvatar) },
    steps: { questRewards },
    onPetCreated: authorization.installBattleAuthorization,
    // Restoring comes first: a start kept in storage has to be back on the pet before it can be
    // resumed.
    onPetLoaded(pet) {
      authorization.restorePendingBattleStarts(pet);
      resumePendingBattleStart(pet);
      preloadEffects();
    },
    // The first frame needs neither of these.
    onReady() {
      isReady = true;
      preloadEffects();
      void loadBattleSkillCatalog({ fetch: game.fetch, logger });
    },
  };
}
