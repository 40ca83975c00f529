/*
 * Checks how a challenge is turned into the arguments of startScriptedBattle, with mocks for the
 * client, the battle and the handshake. The cases cover the side, background and battle type, the
 * wait for the other player in a live battle, and a pet that fails to load.
 */
import { expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import type { BattleChallenge } from "../client/responses";
import { createBattleLaunch, type OnlineBattleOptions } from "./online-battle-launch";

const CHALLENGE: BattleChallenge = {
  attackerSnapshot: { name: "Brindle" },
  defenderSnapshot: { name: "Fenwick" },
};

/**
 * Builds fresh mocks for each test, so recorded calls do not carry over. The mocks are returned
 * beside launch so that a test can change or inspect them.
 */
function setUp() {
  const deps = {
    cloudClient: { getActivePet: vi.fn(async () => ({ id: 42, state: {} })) },
    state: { pet: testPet() },
    loader: { loadServerPet: async () => true },
    loadEconomy: async () => {},
    getPlayerTamer: () => "Ada",
    applyBattleForm: vi.fn(),
    startScriptedBattle: vi.fn(),
    handshake: { start: vi.fn(), cancel: vi.fn() },
    focusGame: vi.fn(),
  };
  return { ...deps, launch: createBattleLaunch(deps) };
}

// The rows cover the defaults, a blank background that counts as none, and a given background that
// wins over the ranked one. Ranked is set on the challenge in the second row and in the options in
// the third.
it.each<{ options: OnlineBattleOptions; isRanked?: boolean; side: string; background: string; type: string }>(
  [
    { options: {}, side: "attacker", background: "common/BattleBG.png", type: "casual" },
    {
      options: { playerSide: "defender", battleBackground: "  " },
      isRanked: true,
      side: "defender",
      background: "common/RankedBattle.png",
      type: "ranked",
    },
    {
      options: { isRanked: true, battleBackground: "own.png" },
      side: "attacker",
      background: "own.png",
      type: "ranked",
    },
  ],
)(
  "shows a $type battle of the $side on $background",
  async ({ options, isRanked, side, background, type }) => {
    const { launch, startScriptedBattle, applyBattleForm, handshake, state } = setUp();
    await launch({ ...CHALLENGE, isRanked }, options);
    // The third argument holds the battle's options.
    expect(startScriptedBattle.mock.calls[0]?.[2]).toMatchObject({
      playerSide: side,
      battleBackground: background,
      battleType: type,
      playerTamer: "Ada",
      pvpIntro: true,
      holdBannerUntilReady: false,
    });
    // The battle form must come from the snapshot of the player's own side, so a defender gets
    // Fenwick's.
    const fighter = side === "defender" ? "Fenwick" : "Brindle";
    expect(applyBattleForm).toHaveBeenCalledWith(state.pet, { name: fighter });
    // These options hold no invitation id, so no handshake is awaited.
    expect(handshake.cancel).toHaveBeenCalled();
  },
);

it("waits for both players in a live battle", async () => {
  const { launch, startScriptedBattle, handshake } = setUp();
  await launch(CHALLENGE, { invitationId: 12 });
  expect(startScriptedBattle.mock.calls[0]?.[2]).toMatchObject({ holdBannerUntilReady: true });
  // Expects one start with the id as text, "12" for 12, and no cancel.
  expect([handshake.start.mock.calls, handshake.cancel.mock.calls]).toEqual([[["12"]], []]);
});

it("starts no battle if the pet fails to load", async () => {
  const { launch, cloudClient, startScriptedBattle } = setUp();
  // Set after setUp, in place of the default pet, to show that the error reaches the caller
  // unchanged.
  cloudClient.getActivePet.mockRejectedValue(new TypeError("lost"));
  await expect(launch(CHALLENGE)).rejects.toThrow("lost");
  expect(startScriptedBattle).not.toHaveBeenCalled();
});
