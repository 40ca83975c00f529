/*
 * Runs an event battle on the server from the stored pet; the page sends little more than the
 * event's id and a battle form. `fight` checks that the pet is being offered that event, builds
 * both fighters, simulates the battle and settles the result inside one pet update. If the event
 * is no longer on offer, the refusal carries the current values from `standing`, so that the page
 * can catch up.
 */
import { EVENT_ID } from "../../src/battle/pending-starts";
import { simulateSnapshotBattle } from "../../src/battle/simulation";
import { buildAttackerSnapshot, normalizeDefenderSnapshot } from "../../src/battle/snapshots";
import { findSpeciesInRoster } from "../../src/core/device-lines/device-encounters";
import { type OfferedEvent, promptFusionEvent, settleFusionEvent } from "../../src/core/fusion/device-events";
import { FUSION_PROGRESS_FIELDS } from "../../src/core/fusion/device-state";
import type { VPet } from "../../src/core/vpet";
import type { BattleSnapshot } from "../../src/data/battle";
import { isFusionDevicePet } from "../../src/data/device-lines";
import type { PetFields } from "../../src/data/pet-fields";
import { queueFieldGuideDiscovery } from "../../src/events/scenes/discoveries";
import { CodedError } from "../../src/shared/errors";
import type { Random } from "../../src/shared/random";
import { type ApplyBattleForm, leaveBattleForm } from "../battles/battle-forms";
import { assertCanFight, battleSeed, consumeItems } from "../battles/fighters";
import type { Economies } from "../economy/economies";
import type { DeviceControl } from "../pets/devices";
import type { PetUpdates } from "../pets/pet-updates";
import type { Pets } from "../pets/pets";
import type { Command } from "../requests";

/**
 * The one kind a request may name. It also marks the defender's device type and the outcome.
 */
const KIND = "wendal";

/** What an event battle changes. */
const PROJECTED: readonly (keyof PetFields)[] = [
  "battles",
  "wins",
  "winRatio",
  "stageBattles",
  "stageWins",
  "careScore",
  ...FUSION_PROGRESS_FIELDS,
  "wendalPendingEventId",
];

/**
 * `eventId` is a claim to be compared with the server's own offer. Opponent and power are not part
 * of the request.
 */
type EventBattle = Command<{ petId: number; kind: string; eventId: string; battleForm?: string }>;

export interface EventBattlesDeps {
  pets: Pets;
  petUpdates: PetUpdates;
  economies: Economies;
  devices: DeviceControl;
  applyBattleForm: ApplyBattleForm;
  random: Random;
}

export type EventBattles = ReturnType<typeof createEventBattles>;

/** Fights the fusion device's event battles with the stored pet. */
export function createEventBattles(deps: EventBattlesDeps) {
  const { pets, petUpdates, economies, devices, applyBattleForm, random } = deps;

  /** The result is stored at once, so closing the page does not undo a loss. */
  function fight(request: EventBattle): object {
    const { accountId, deviceId, body } = request;
    devices.check(accountId, deviceId);
    const pet = pets.loadActive(accountId, body.petId);
    // Filled inside the update's callback and returned after it, so the callback has to finish
    // before `update` returns.
    let battle = {};
    petUpdates.update(pet, (vpet) => {
      assertCanFight(vpet);
      // This and the next line can refuse the request, so both come before any energy is spent.
      const event = authorize(vpet, request);
      const defender = challengerOf(vpet, event);
      // Puts the pet into the chosen form and yields the energy to charge.
      economies.spendEnergy(accountId, applyBattleForm(pet, vpet, body.battleForm));
      // Has to be taken between entering and leaving the form: earlier it would miss the form, and
      // later the pet is its own species again.
      const attacker = buildAttackerSnapshot(vpet);
      // Left before the result is settled, so that progress is recorded on the pet's own species
      // and the form is not stored.
      leaveBattleForm(vpet);

      const result = simulateSnapshotBattle({ attacker, defender, seed: battleSeed(random) });
      consumeItems(economies, accountId, result.consumedItems.attacker);
      const won = result.attackerWon;
      // Called after a loss as well, with `won` telling the two apart. `joined` says whether the
      // opponent was recruited.
      const joined = settleFusionEvent(vpet, event, won);
      // Does not depend on the result: meeting the opponent is enough.
      queueFieldGuideDiscovery(vpet, defender.name, defender.rosterId);
      // The attempt id joins pet and revision: pet 12 at revision 7 gives `event-12-7`.
      battle = {
        attempt: { id: `event-${pet.id}-${pet.revision}` },
        result,
        attackerSnapshot: attacker,
        defenderSnapshot: defender,
        outcome: { kind: KIND, eventId: event.id, won, joined, opponent: event.opponent },
      };
    });
    return battle;
  }

  // A malformed id, another kind or an unsuitable roster is a bad request (400). A well-formed id
  // that is not on offer is a conflict (409), as when the event was already settled.
  function authorize(vpet: VPet, request: EventBattle): OfferedEvent {
    const { kind, eventId } = request.body;
    if (kind !== KIND || !EVENT_ID.test(eventId)) throw refusal("Event battle identity is invalid");
    if (!isFusionDevicePet(vpet)) throw refusal("This roster does not support authoritative Event Battles");
    const event = promptFusionEvent(vpet);
    if (event?.id === eventId) return event;
    throw refusal("Event battle is no longer available for this partner", 409, standing(request));
  }

  /** What event battles change, as it is now. */
  function standing({ accountId, body }: Command<{ petId: number }>): object {
    // Loads the pet by id instead of using the one being updated, so the values match the revision
    // sent with them.
    const { state, revision } = pets.load(accountId, body.petId);
    const projection = Object.fromEntries(PROJECTED.map((field) => [field, state[field]]));
    return { economy: economies.read(accountId), projection, stateRevision: revision };
  }

  return { fight, standing };
}

/**
 * Looks the opponent up in the pet's own roster, while its power comes from the event. A species
 * without an attribute fights as "Free".
 */
function challengerOf(vpet: VPet, { opponent, power }: OfferedEvent): BattleSnapshot {
  const species = findSpeciesInRoster(vpet, opponent);
  if (!species) throw refusal("Event opponent is missing from the canonical roster");
  const {
    name,
    stage,
    asset,
    attribute = "Free",
    basePower,
    skill,
    skillId,
    effectAssetRef,
    spriteProfile,
  } = species;
  return normalizeDefenderSnapshot({
    name,
    stage,
    asset,
    attribute,
    basePower,
    power,
    skill,
    skillId,
    effectAssetRef,
    spriteProfile,
    rosterId: vpet.rosterId,
    deviceType: KIND,
  });
}

/**
 * All refusals here share one code, so a caller tells them apart by status; the 409 also has
 * details.
 */
function refusal(message: string, status = 400, details?: object): CodedError {
  return new CodedError(message, { status, code: "BAD_EVENT_BATTLE", details });
}
