/*
 * Runs a battle between two pets, from picking each player's active pet to recording the outcome.
 * A player's pet becomes a duelist with a snapshot, a form and an energy cost; the fight simulates
 * the two snapshots, settles each side, counts the scores and adds a summary to the attacker's
 * history. Nothing is charged until the fight, so a duelist that has entered can be dropped at no
 * cost. A duelist without an entry takes part as a snapshot only.
 */
import { countBattle } from "../../src/battle/outcome";
import { simulateSnapshotBattle } from "../../src/battle/simulation";
import { formKey } from "../../src/core/battles/battle-forms";
import type { BattleSnapshot, StrategicBattleResult } from "../../src/data/battle";
import { queueFieldGuideDiscovery } from "../../src/events/scenes/discoveries";
import { CodedError } from "../../src/shared/errors";
import type { Random } from "../../src/shared/random";
import { type ApplyBattleForm, leaveBattleForm } from "../battles/battle-forms";
import { assertCanFight, battleSeed, consumeItems } from "../battles/fighters";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { PetUpdates } from "../pets/pet-updates";
import type { LoadedPet, Pets } from "../pets/pets";
import type { PairEvents } from "./pair-events";
import { type Players, partnerOf } from "./players";

const HISTORY_LENGTH = 8;

export interface Duelist {
  accountId: number;
  snapshot: BattleSnapshot;
  /** Missing for an absent player, whose pet and energy never change. */
  entry?: { pet: LoadedPet; battleForm: string; energyCost: number };
}

/**
 * With the entry required, the compiler keeps an absent player from being passed as an attacker.
 */
export type PresentDuelist = Required<Duelist>;

export interface Duel {
  attackerSnapshot: BattleSnapshot;
  defenderSnapshot: BattleSnapshot;
  result: StrategicBattleResult;
  createdAt: string;
  isRanked: boolean;
  battleType: "ranked" | "casual";
}

export interface DuelsDeps {
  database: Database;
  pets: Pets;
  petUpdates: PetUpdates;
  economies: Economies;
  players: Players;
  pairEvents: PairEvents;
  applyBattleForm: ApplyBattleForm;
  now(): number;
  random: Random;
}

export type Duels = ReturnType<typeof createDuels>;

/** Fights battles between two players' pets. */
export function createDuels(deps: DuelsDeps) {
  const { database, pets, petUpdates, economies, players, pairEvents, applyBattleForm, now, random } = deps;
  const histories = accountRecords<object[]>(database, "battle-history");
  // An account that has not started a battle yet has no record, which reads as an empty list.
  const history = (accountId: number) => histories.read(accountId) ?? [];

  /** The account's active pet as a duelist. Throws if it cannot fight. */
  function activeDuelist(accountId: number, wantedForm?: string): PresentDuelist {
    const { activePetId } = pets.selection(accountId);
    if (activePetId === null) throw conflict("NO_ACTIVE_PET", "No active partner");
    const pet = pets.load(accountId, activePetId);
    if (players.isLeased(pet)) throw conflict("PET_OFFLINE_LEASED", "In Offline Play");
    // Assigned inside the callback below, which has to run before the return statement reads it.
    let energyCost = 0;
    const snapshot = petUpdates.snapshot(pet, (vpet) => {
      // Comes before the form is applied, so an unfit pet is refused first.
      assertCanFight(vpet);
      energyCost = applyBattleForm(pet, vpet, wantedForm);
    });
    // An invitation keeps it, so not as it was sent.
    const battleForm = formKey(snapshot.battleForm);
    return { accountId, snapshot, entry: { pet, battleForm, energyCost } };
  }

  // Settles one side only, so a battle calls it twice with the roles swapped. Energy and items are
  // charged before the pet is updated.
  function settle(
    { accountId, entry }: Duelist,
    opponent: Duelist,
    won: boolean,
    usedItems: Record<string, number>,
  ): void {
    if (!entry) return;
    economies.spendEnergy(accountId, entry.energyCost);
    consumeItems(economies, accountId, usedItems);
    petUpdates.update(entry.pet, (vpet) => {
      // The form is applied again to the pet being updated, and left before the battle is counted.
      // The cost returned here is ignored, because the one worked out on entering has just been
      // charged.
      applyBattleForm(entry.pet, vpet, entry.battleForm);
      leaveBattleForm(vpet);
      // An ordinary pet gains neither a discovery nor a counted battle from fighting a keepsake,
      // though its energy and items are already spent. A keepsake's own battles are counted,
      // against either kind of opponent.
      if (hasKeepsake(opponent) && !hasKeepsake({ entry })) return;
      queueFieldGuideDiscovery(vpet, opponent.snapshot.name, opponent.snapshot.rosterId);
      countBattle(vpet, won);
    });
  }

  /** Nothing about the opponent's pet may undo the battle. */
  function settleOpponent(...opponent: Parameters<typeof settle>): void {
    try {
      // The transaction keeps the opponent's energy, items and pet together: if one step fails,
      // the earlier ones do not remain on their own.
      database.transaction(() => settle(...opponent));
    } catch (error) {
      // A coded error is a refusal by the rules, such as energy that has run short, and is dropped
      // silently. Others are logged, and neither kind reaches the attacker.
      if (error instanceof CodedError) return;
      console.error(`A battle could not be counted for player ${opponent[0].accountId}:`, error);
    }
  }

  /** For the ranking by wins. */
  function countForRanking(attackerId: number, defenderId: number, attackerWon: boolean): void {
    // Further battles of the same pair on that day leave both scores alone, so two players cannot
    // pile up wins by fighting each other repeatedly.
    if (!pairEvents.isFirstToday("counted", attackerId, defenderId)) return;
    players.countResult(attackerId, attackerWon);
    players.countResult(defenderId, !attackerWon);
  }

  // Replaces the full snapshots with short partner descriptions and keeps three fields of the
  // result, so the history stays small.
  function remember(accountId: number, duel: Duel): void {
    const { attackerWon, attackerHits, defenderHits } = duel.result;
    const summary = {
      ...duel,
      attackerSnapshot: partnerOf(duel.attackerSnapshot),
      defenderSnapshot: partnerOf(duel.defenderSnapshot),
      result: { attackerWon, attackerHits, defenderHits },
    };
    // With 8 summaries stored, the new one makes 9 and the slice drops the oldest.
    histories.write(accountId, [summary, ...history(accountId)].slice(0, HISTORY_LENGTH));
  }

  return {
    activeDuelist,
    /** Summaries of the latest battles that the account started, newest first. */
    history,

    /** Like `activeDuelist`, and also checks that the account can pay for the battle. */
    enter(accountId: number, battleForm?: string): PresentDuelist {
      const duelist = activeDuelist(accountId, battleForm);
      // The cost is known only once the form has been applied, so this check follows
      // activeDuelist. Energy equal to the cost is enough: 5 against a cost of 5 passes.
      if (economies.read(accountId).energy < duelist.entry.energyCost) {
        throw conflict("NOT_ENOUGH_ENERGY", "Not enough energy");
      }
      return duelist;
    },

    fight(attacker: PresentDuelist, defender: Duelist, { isRanked = false } = {}): Duel {
      // An absent player's items are not used up, so they would help in every battle.
      const defenderSnapshot = defender.entry ? defender.snapshot : { ...defender.snapshot, items: [] };
      const result = simulateSnapshotBattle({
        attacker: attacker.snapshot,
        defender: defenderSnapshot,
        seed: battleSeed(random),
      });
      // Not wrapped like the defender's side: an error while charging the attacker ends the call
      // before scores or history are written.
      settle(attacker, defender, result.attackerWon, result.consumedItems.attacker);
      settleOpponent(defender, attacker, !result.attackerWon, result.consumedItems.defender);
      // One keepsake on either side is enough to keep the battle out of the ranking by wins.
      if (!hasKeepsake(attacker) && !hasKeepsake(defender)) {
        countForRanking(attacker.accountId, defender.accountId, result.attackerWon);
      }
      // Carries the defender's snapshot as it was simulated, so for an absent player the item list
      // is empty here too.
      const duel: Duel = {
        attackerSnapshot: attacker.snapshot,
        defenderSnapshot,
        result,
        createdAt: new Date(now()).toISOString(),
        isRanked,
        battleType: isRanked ? "ranked" : "casual",
      };
      remember(attacker.accountId, duel);
      return duel;
    },
  };
}

/** A keepsake counts for nothing beyond itself. The snapshots of absent players are never of one. */
export function hasKeepsake({ entry }: Pick<Duelist, "entry">): boolean {
  // Without an entry the chain gives undefined, which is not true, so an absent player passes as
  // an ordinary one.
  return entry?.pet.authority.imported === true;
}

/**
 * Guards what a keepsake may not do, such as being published as a defender or entering a ranked
 * challenge.
 */
export function assertNoKeepsake(duelist: PresentDuelist): void {
  if (hasKeepsake(duelist)) throw conflict("PET_IMPORTED", "Imported partner");
}
