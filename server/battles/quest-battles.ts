/*
 * Settles a quest battle in two commands joined by a stored attempt. `fight` checks the pet and
 * the encounter, spends energy, simulates the battle and stores its outcome with the reward it may
 * pay. `claimReward` later looks that attempt up and pays from it, so the request only says which
 * battle is meant and not what it is worth. An evolution earned by the win is granted at the
 * claim, whether or not a reward is paid.
 */
import { simulateSnapshotBattle } from "../../src/battle/simulation";
import { buildAttackerSnapshot, normalizeDefenderSnapshot } from "../../src/battle/snapshots";
import { applyQuestBattleResult } from "../../src/core/battles/finish";
import { refreshBattlePreview } from "../../src/core/battles/opponent-preview";
import { questProjectionOf } from "../../src/core/battles/quest-projection";
import { ensureQuestRoll } from "../../src/core/device-lines/daily-roll";
import { areaFTargetForEncounter, grantAreaFTarget } from "../../src/core/quests/area-f";
import { areaEncounters } from "../../src/core/quests/encounters";
import type { QuestPosition } from "../../src/core/quests/positions";
import { currentAdventure, currentQuestArea, ensureQuestState } from "../../src/core/quests/quest-state";
import { recordQuestWin } from "../../src/core/quests/quest-wins";
import { estimateQuestEncounterReward, questEncounterKey } from "../../src/core/quests/rewards";
import type { VPet } from "../../src/core/vpet";
import type { BattleSnapshot } from "../../src/data/battle";
import { isDailyRollEdition } from "../../src/data/device-lines";
import type { QuestEncounter } from "../../src/data/quests";
import { queueFieldGuideDiscovery } from "../../src/events/scenes/discoveries";
import type { Random } from "../../src/shared/random";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import type { DeviceControl } from "../pets/devices";
import { withoutWait } from "../pets/identities";
import type { PetUpdates } from "../pets/pet-updates";
import type { LoadedPet, Pets } from "../pets/pets";
import type { Command } from "../requests";
import { type ApplyBattleForm, leaveBattleForm } from "./battle-forms";
import { assertCanFight, battleSeed, consumeItems } from "./fighters";
import { selectOpenBattle } from "./quest-access";
import { createQuestAttempts } from "./quest-attempts";

interface PetBattle extends QuestPosition {
  petId: number;
}

export interface QuestBattlesDeps {
  database: Database;
  pets: Pets;
  petUpdates: PetUpdates;
  economies: Economies;
  devices: DeviceControl;
  applyBattleForm: ApplyBattleForm;
  /**
   * Used here only to date payments, for the limit of one per encounter and day.
   */
  now(): number;
  random: Random;
}

export type QuestBattles = ReturnType<typeof createQuestBattles>;

/** Fights quest battles with the stored pet, and pays their rewards. */
export function createQuestBattles(deps: QuestBattlesDeps) {
  const { pets, petUpdates, economies, devices, random } = deps;
  const attempts = createQuestAttempts(deps.database, deps.now);

  /** The battle is counted at once, so closing the page does not undo a loss. */
  function fight({ accountId, deviceId, body }: Command<PetBattle & { battleForm?: string }>): object {
    // The checks come before energy is spent, so a pet that cannot fight or an encounter that is
    // not open costs nothing.
    devices.check(accountId, deviceId);
    const pet = pets.loadActive(accountId, body.petId);
    const vpet = petUpdates.open(pet);
    assertCanFight(vpet);
    const encounter = selectOpenBattle(vpet, body);
    // A helper fights an assisted battle, so it needs no form.
    const formKey = encounter.assistedBattle ? null : body.battleForm;
    // The form is applied first because its result is the amount of energy to spend. If it throws,
    // `spendEnergy` is not reached.
    economies.spendEnergy(accountId, deps.applyBattleForm(pet, vpet, formKey));

    // The roll has to exist before `attackerOf` copies it into the snapshot.
    ensureQuestRoll(vpet);
    refreshBattlePreview(vpet);
    // The snapshot must be taken before the pet leaves its battle form, or it would fight without
    // it.
    const attacker = attackerOf(vpet, encounter);
    leaveBattleForm(vpet);
    // The preview, refreshed above, is preferred as the opponent; the plain encounter is used if
    // there is none.
    const defender = normalizeDefenderSnapshot(vpet.opponentPreview ?? encounter);
    const result = simulateSnapshotBattle({ attacker, defender, seed: battleSeed(random) });
    consumeItems(economies, accountId, result.consumedItems.attacker);

    const won = result.attackerWon;
    // Counted before the win is recorded below, which may change the pet's quest position.
    const encounterCount = areaEncounters(currentQuestArea(vpet)).length;
    // The reward and the evolution target are fixed now, from the pet as it fought, and a later
    // claim does not compute them again. A pet without a life number counts as life 0. A keepsake
    // gets no reward but can still earn the target.
    const id = attempts.add(pet.id, {
      encounter: questEncounterKey(body.adventureId, body.areaIndex, body.encounterIndex),
      life: pet.authority.life ?? 0,
      identityChangedAt: pet.authority.identity.changedAt,
      reward:
        won && !pet.authority.imported
          ? estimateQuestEncounterReward({ ...body, adventure: currentAdventure(vpet), player: vpet })
          : null,
      evolutionTarget: won ? areaFTargetForEncounter(vpet, { ...body, encounterCount }) : null,
    });

    // The functions below receive nothing but `vpet`, so the outcome has to be on it before they
    // run.
    Object.assign(vpet, { battlePlayerWon: won, battlePlayerSnapshot: attacker });
    // An assisted battle does not count for the pet, but winning it opens the way.
    const { pathUnlocked } =
      won && encounter.assistedBattle ? recordQuestWin(vpet) : applyQuestBattleResult(vpet);
    queueFieldGuideDiscovery(vpet, defender.name, defender.rosterId);
    // Care and injuries belong to the page, which applies them when it has shown the battle.
    const { wendalEventCooldownActions, _fieldGuideDiscoveryQueue } = vpet;
    // Only these fields go into the stored pet. Whatever else the battle changed on `vpet` is left
    // out of this update.
    const counted = { ...questProjectionOf(vpet), wendalEventCooldownActions, _fieldGuideDiscoveryQueue };
    petUpdates.update(pet, (stored) => ensureQuestState(Object.assign(stored, counted)));
    return { attempt: { id, pathUnlocked }, result, attackerSnapshot: attacker, defenderSnapshot: defender };
  }

  /** A lost, unknown or paid attempt is not an error: the page only needs to know that nothing is owed. */
  function claimReward({ accountId, body }: Command<PetBattle & { attemptId: string }>): object {
    // Loading by account rejects a pet of another player before any attempt is looked up.
    const pet = pets.load(accountId, body.petId);
    const attempt = attempts.find(pet.id, body.attemptId);
    const encounter = questEncounterKey(body.adventureId, body.areaIndex, body.encounterIndex);
    // Also covers an attempt that was not found, since `undefined` equals no key. Without the
    // comparison, a win over one encounter could be claimed for another.
    if (attempt?.encounter !== encounter) return { claimed: false };

    const { reward, evolutionTarget: targetName } = attempt;
    // A null reward stops here, so a loss or a keepsake's win does not use up the day's payment.
    // `markPaid` must succeed before anything is granted, because it is what refuses a second
    // payment.
    const claimed = reward !== null && attempts.markPaid(pet, body.attemptId, attempt);
    if (claimed) economies.grant(accountId, reward);
    // Independent of `claimed`, so a win that pays nothing can still allow the evolution. If the
    // pet's identity has changed since the battle, the target belongs to its earlier form and is
    // ignored.
    const evolves = targetName !== null && attempt.identityChangedAt === pet.authority.identity.changedAt;
    if (evolves) allowEvolution(pet, targetName);
    // A page that missed the first response has yet to show the reward.
    const isOwnReward = claimed || attempt.isPaid;
    // Claiming a paid attempt again gives `claimed: false` with its reward, while a win refused by
    // the daily limit gives `claimed: false` without one.
    return { claimed, ...(isOwnReward && { reward }), ...(evolves && { evolution: { targetName } }) };
  }

  function allowEvolution(pet: LoadedPet, targetName: string): void {
    const identity = withoutWait(pet.authority.identity);
    // The target alone would leave the pet waiting, so the wait is removed from the identity and
    // the evolution time is set to 0 in the same update.
    petUpdates.update(pet, (vpet) => grantAreaFTarget(vpet, targetName), { identity, nextEvolutionAt: 0 });
  }

  /** What battles and rewards change, as it is now. */
  function standing({ accountId, body }: Command<{ petId: number }>): object {
    const { state, revision } = pets.load(accountId, body.petId);
    return {
      economy: economies.read(accountId),
      projection: questProjectionOf(state),
      stateRevision: revision,
    };
  }

  return { fight, claimReward, standing };
}

function attackerOf(vpet: VPet, { assistedBattle }: QuestEncounter): BattleSnapshot {
  // The helper's lead fights in place of the pet, so nothing of the pet's own strength enters the
  // battle.
  if (assistedBattle) {
    return normalizeDefenderSnapshot({ ...assistedBattle.lead, battleRole: { kind: "quest-assisted" } });
  }
  const snapshot = buildAttackerSnapshot(vpet);
  const { gilovQuestWubo, gilovQuestDailyKey } = vpet;
  // The roll is added only for an edition that has one and once its day is known; other pets keep
  // the plain snapshot.
  return isDailyRollEdition(vpet) && gilovQuestDailyKey
    ? { ...snapshot, gilovQuestWubo, gilovQuestDailyKey }
    : snapshot;
}
