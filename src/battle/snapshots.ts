/*
 * Converts combatants between three shapes: a pet becomes the attacker's snapshot, an opponent's
 * partial record becomes a complete defender's snapshot, and a snapshot becomes the preview that
 * is drawn. The functions keep no state and return new objects, leaving their input unchanged.
 */
import type { BattleSnapshot } from "../data/battle";
import type { OpponentPreview } from "../data/battle-fields";
import type { Pet } from "../data/pet";
import { finiteOr, numberOrZero } from "../shared/numbers";
import { resolveBattleItemLoadout } from "./items";

/** The pet fields that a battle snapshot is built from. */
export type Fighter = Pick<
  Pet,
  | "name"
  | "asset"
  | "rosterId"
  | "stage"
  | "attribute"
  | "type"
  | "power"
  | "basePower"
  | "strength"
  | "effort"
  | "conditionHearts"
  | "careScore"
  | "hunger"
  | "minWeight"
  | "weight"
  | "trainingCount"
  | "trainingMastery"
  | "trainingPowerMastery"
  | "trainingShootMastery"
  | "trainingReflexMastery"
  | "skill"
  | "skillId"
  | "effectAssetRef"
  | "wendalActiveBattleForm"
  | "battleItemLoadout"
  | "accountInventory"
>;

/**
 * Uses `||` for texts, so an empty string also gets the fallback: a type of "" becomes null. Power
 * is at least 1 and basePower at least 0, and items are limited to what the inventory holds.
 */
export function buildAttackerSnapshot(pet: Fighter): BattleSnapshot {
  // An active form's roster id takes precedence over the pet's own, and the whole form is passed
  // on as battleForm.
  const form = pet.wendalActiveBattleForm ?? null;
  return {
    name: pet.name || "Partner",
    asset: pet.asset || null,
    rosterId: form?.targetRosterId || pet.rosterId || null,
    stage: pet.stage,
    attribute: pet.attribute || "Free",
    type: pet.type || null,
    power: Math.max(1, pet.power),
    basePower: Math.max(0, pet.basePower),
    strength: pet.strength,
    effort: pet.effort,
    conditionHearts: pet.conditionHearts,
    careScore: pet.careScore,
    hunger: pet.hunger,
    minWeight: pet.minWeight,
    weight: pet.weight,
    training: pet.trainingCount,
    trainingMastery: pet.trainingMastery,
    trainingFocus: {
      power: pet.trainingPowerMastery,
      shoot: pet.trainingShootMastery,
      reflex: pet.trainingReflexMastery,
    },
    skill: pet.skill,
    skillId: pet.skillId,
    effectAssetRef: pet.effectAssetRef,
    battleForm: form,
    plugins: [],
    items: resolveBattleItemLoadout(pet.battleItemLoadout, pet.accountInventory),
  };
}

/** Fills in defaults for an opponent, which may come from a quest, another player or the server. */
export function normalizeDefenderSnapshot(record: BattleSnapshot): BattleSnapshot {
  // Worked out first because it is also the fallback for a missing weight.
  const minWeight = numberOrZero(record.minWeight);
  // Fields not listed after the spread, such as asset and skill, pass through unchanged. Power and
  // basePower stand in for each other when one is missing: a lone basePower of 12 gives 12 for
  // both. Existing plugins and items arrays are shared with the record, not copied.
  return {
    ...record,
    name: record.name || "Opponent",
    power: Math.max(1, finiteOr(record.power, finiteOr(record.basePower, 1))),
    basePower: Math.max(0, finiteOr(record.basePower, numberOrZero(record.power))),
    strength: numberOrZero(record.strength),
    effort: numberOrZero(record.effort),
    minWeight,
    weight: finiteOr(record.weight, minWeight),
    plugins: record.plugins ?? [],
    items: record.items ?? [],
  };
}

/** The opponent as the battle screen draws it. */
export function opponentFromSnapshot(snapshot: BattleSnapshot): OpponentPreview {
  // Here `??` keeps a power of 0, while `||` turns a skill of 0 into 1. The two lists are copied,
  // so changing the preview's lists doesn't alter the snapshot.
  return {
    asset: snapshot.asset ?? null,
    name: snapshot.name || "Opponent",
    rosterId: snapshot.rosterId || snapshot.rosterSettings?.id || null,
    spriteProfile: snapshot.spriteProfile ?? null,
    skill: snapshot.skill || 1,
    skillId: snapshot.skillId ?? null,
    effectAssetRef: snapshot.effectAssetRef ?? null,
    power: snapshot.power ?? snapshot.basePower ?? 0,
    basePower: snapshot.basePower ?? snapshot.power ?? 0,
    attribute: snapshot.attribute || "Free",
    type: snapshot.type ?? null,
    stage: snapshot.stage,
    plugins: [...(snapshot.plugins ?? [])],
    items: [...(snapshot.items ?? [])],
  };
}
