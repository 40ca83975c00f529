import type { VPet } from "../../core/vpet";
import type { BattleSnapshot } from "../../data/battle";
import { trimmedKey } from "../../shared/names";
import { trimmedText } from "../../shared/stored-values";
import type { BattleChallenge } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import type { PlayState } from "../pet-page";
import type { PetLoader } from "../pets/load-game";

const RANKED_BACKGROUND = "common/RankedBattle.png";
const CASUAL_BACKGROUND = "common/BattleBG.png";

/** How a battle that the server has fought is to be shown; further fields go to the battle as they are. */
export interface OnlineBattleOptions {
  /** The live invitation that both players have to be ready for. */
  invitationId?: number | string | null;
  isRanked?: boolean;
  battleBackground?: string;
  playerSide?: string;
  pvpIntro?: boolean;
  playerTamer?: unknown;
  [field: string]: unknown;
}

export interface BattleLaunchDeps {
  client: Pick<CloudClient, "getActivePet">;
  play: Pick<PlayState, "pet">;
  loader: Pick<PetLoader, "playPet">;
  loadEconomy(): Promise<unknown>;
  /** The signed-in player, as battles show them. */
  getPlayerTamer(): unknown;
  /** Puts the creature into the form in which the server let it fight. */
  applyBattleForm(pet: VPet, snapshot: BattleSnapshot | undefined): void;
  startScriptedBattle(pet: VPet, challenge: BattleChallenge, options: OnlineBattleOptions): unknown;
  /** Both players of a live battle wait for each other. */
  handshake: { start(invitationId: string): void; cancel(): void };
  /** Gives the keys to the device and confirms with a sound. */
  focusGame(): void;
}

/** Shows a battle that the server has decided. */
export function createBattleLaunch(deps: BattleLaunchDeps) {
  return async (challenge: BattleChallenge, options: OnlineBattleOptions = {}): Promise<void> => {
    const invitationId = trimmedText(options.invitationId);
    const isRanked = options.isRanked || challenge.isRanked || challenge.battleType === "ranked";
    const playerSide = trimmedKey(options.playerSide) === "defender" ? "defender" : "attacker";
    // The battle may have changed both.
    await deps.loadEconomy();
    await deps.loader.playPet(await deps.client.getActivePet());
    const { pet } = deps.play;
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
