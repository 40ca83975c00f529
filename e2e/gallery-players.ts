/*
 * Makes up an online-battle state from a few numbers, without a server. One generated list of
 * players serves as targets, opponents and ranking, so the three agree on ids and names.
 */
import { newOnlineBattleState } from "../src/core/battles/online-menus";
import type { OnlineBattleState, RankedEntry } from "../src/data/online-battles";
import type { SpeciesEntry } from "../src/data/rosters";

/**
 * Varied in length and script to try the layout; longer lists repeat them.
 */
const NAMES = ["Bo", "Éva", "Маша", "Maximiliana Longworth", "Ada", "Ian", "Professor Quillfeather"];

/** Online-battle state with `count` players; `me` is the player's own rank, starting at 1. */
export function onlineBattleWith(
  count: number,
  me: number,
  species: readonly SpeciesEntry[],
): OnlineBattleState {
  const grown = species.filter(({ stage }) => stage > 2);
  const players = Array.from({ length: count }, (_, place): RankedEntry & { userId: number } => {
    // Steps by five to mix the species: with 12 of them, places 0 to 3 take 0, 5, 10 and 3. An
    // empty list gives blank names.
    const { name = "", asset = "" } = grown[(place * 5) % grown.length] ?? {};
    return {
      rank: place + 1,
      userId: place + 1,
      player: { name: NAMES[place % NAMES.length] ?? "" },
      activeOmbrix: { name, asset, power: 90 - place },
      wins: 40 - place,
      losses: place,
      winRatio: 100 - place,
    };
  });
  // User ids equal ranks, so me=5 faces user 4 next. Rank 1 takes part but cannot challenge, and 0
  // means not taking part.
  return {
    ...newOnlineBattleState(),
    currentUserId: 0,
    targets: players,
    opponents: players.map(({ userId, player, activeOmbrix }) => ({ ...activeOmbrix, id: userId, player })),
    invitations: [{ id: 1, requesterUserId: 0, recipientUserId: 2, status: "pending" }],
    rankedState: {
      participating: me > 0,
      canChallenge: me > 1,
      ranking: players,
      me: { userId: me, rank: me },
      nextOpponent: { userId: me - 1 },
    },
  };
}
