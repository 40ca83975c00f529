import { createQuestRewards } from "../../account/economy/quest-rewards";
import { createBattleAuthorization } from "../../cloud/battles/battle-authorization";
import { resumePendingBattleStart } from "../../core/battles/server-starts";
import { createBattleScreen } from "../../render/battle/battle-screen";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** Quest and event battles, and the rewards of quests. */
export function battles(game: Game): Feature {
  const { client, state, services, account, logger } = game;
  const getPetId = services.session.getCurrentPetId;
  const authorization = createBattleAuthorization({
    client,
    state,
    storage: game.storage,
    getPetId,
    hasOfflineLease: game.isOfflinePlayActive,
    ensureSaved: services.ensureSaved,
    applyEconomy: account.economy.applyEconomy,
    logger,
  });
  const questRewards = createQuestRewards({
    client,
    state,
    economy: account.economy,
    getPetId,
    saveGame: services.saveGame,
    refreshUnlocks: account.frames.refresh,
    now: Date.now,
    logger,
  });

  return {
    screens: { BATTLE: createBattleScreen(game.commands.paintTamerAvatar) },
    steps: { questRewards },
    onPetCreated: authorization.installBattleAuthorization,
    onPetLoaded(pet) {
      authorization.restorePendingBattleStarts(pet);
      resumePendingBattleStart(pet);
    },
  };
}
