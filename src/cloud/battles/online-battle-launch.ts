import { isRankedBattle } from "../../core/battles/player-lists";
import type { VPet } from "../../core/vpet";
import type { BattleSnapshot } from "../../data/battle";
import type { ScriptedBattleOptions } from "../../data/battle-scene";
import { trimmedText } from "../../shared/stored-values";
import type { CloudClient } from "../client/cloud-client";
import type { BattleChallenge } from "../client/responses";
import type { SessionState } from "../pet-page";
import type { PetLoader } from "../pets/load-game";

const RANKED_BACKGROUND = "common/RankedBattle.png";
const CASUAL_BACKGROUND = "common/BattleBG.png";

/** Playback options for a server-resolved battle. */
export interface OnlineBattleOptions extends ScriptedBattleOptions {
  /** Set for a live battle, which waits until both players are ready. */
  invitationId?: number | string | null;
  isRanked?: boolean;
}

export interface BattleLaunchDeps {
  cloudClient: Pick<CloudClient, "getActivePet">;
  state: Pick<SessionState, "pet">;
  loader: Pick<PetLoader, "loadServerPet">;
  loadEconomy(): Promise<unknown>;
  /** The signed-in player's tamer, as shown in battle. */
  getPlayerTamer(): unknown;
  /** Switches the pet to the form the server used for the battle. */
  applyBattleForm(pet: VPet, snapshot: BattleSnapshot | undefined): void;
  startScriptedBattle(pet: VPet, challenge: BattleChallenge, options: OnlineBattleOptions): unknown;
  /** The ready check between the two players of a live battle. */
  handshake: { start(invitationId: string): void; cancel(): void };
  /** Focuses the device and plays the confirm sound. */
  focusGame(): void;
}

/** Plays back a battle that the server has resolved. */
export function createBattleLaunch(deps: BattleLaunchDeps) {
  return async (challenge: BattleChallenge, options: OnlineBattleOptions = {}): Promise<void> => {
    const invitationId = trimmedText(options.invitationId);
    const isRanked = options.isRanked || isRankedBattle(challenge);
    const { playerSide = "attacker" } = options;
    // The battle may have changed the economy and the pet.
    await deps.loadEconomy();
    await deps.loader.loadServerPet(await deps.cloudClient.getActivePet());
    const { pet } = deps.state;
    if (!pet) return;

    deps.applyBattleForm(pet, challenge[`${playerSide}Snapshot`]);
    if (!invitationId) deps.handshake.cancel();
    deps.startScriptedBattle(pet, challenge, {
      ...options,
      playerSide,
      pvpIntro: options.pvpIntro !== false,
      playerTamer: options.playerTamer ?? deps.getPlayerTamer(),
      battleBackground:
        options.battleBackground?.trim() || (isRanked ? RANKED_BACKGROUND : CASUAL_BACKGROUND),
      holdBannerUntilReady: invitationId !== "",
      battleType: isRanked ? "ranked" : "casual",
    });
    if (invitationId) deps.handshake.start(invitationId);
    deps.focusGame();
  };
}
