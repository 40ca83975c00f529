/*
 * Builds the parts of online play from one set of dependencies and returns them as one object. The
 * order of construction matters, because later parts take earlier ones: duels need the players and
 * pair events, the ladder needs duels, and invitations need the ladder too. The pair events are
 * shared but not returned.
 */
import { createDefenders } from "./defenders";
import { createDuels, type DuelsDeps } from "./duels";
import { createInvitations, type InvitationsDeps } from "./invitations";
import { createLadder } from "./ladder";
import { createPairEvents } from "./pair-events";
import { createPlayers, type PlayersDeps } from "./players";

/**
 * Players and pair events are left out because they are made below, so that the parts share one
 * instance of each.
 */
export type OnlineBattlesDeps = PlayersDeps &
  Omit<DuelsDeps, "players" | "pairEvents"> &
  Pick<InvitationsDeps, "notify">;

export type OnlineBattles = ReturnType<typeof createOnlineBattles>;

/** Wires up everything that players do with each other. */
export function createOnlineBattles(deps: OnlineBattlesDeps) {
  const {
    database,
    avatars,
    presence,
    leaseLock,
    pets,
    petUpdates,
    economies,
    applyBattleForm,
    notify,
    now,
    random,
  } = deps;
  const players = createPlayers({ database, avatars, presence, leaseLock, now });
  const pairEvents = createPairEvents(database, now);
  const duels = createDuels({
    database,
    pets,
    petUpdates,
    economies,
    players,
    pairEvents,
    applyBattleForm,
    now,
    random,
  });
  const ladder = createLadder({ database, duels, players, pairEvents, presence, now });
  return {
    players,
    duels,
    ladder,
    defenders: createDefenders({ database, duels, players, presence, now }),
    invitations: createInvitations({ database, duels, ladder, players, pairEvents, presence, notify, now }),
  };
}
