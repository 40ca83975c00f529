/*
 * Builds the three frozen moves of a combatant from its snapshot, filling them from the skill
 * catalogue where the species is known and from defaults elsewhere. The special is picked first,
 * because the strike and the shot prefer catalogue moves other than it. The effect of the shot is
 * settled next, since a projectile special may borrow it. Names, kinds and effects each fall
 * through a chain of sources, so every slot is filled even for an empty snapshot.
 */
import type { BattleMoveKind, BattleSnapshot } from "../data/battle";
import { finiteOr } from "../shared/numbers";
import { type CatalogueMove, catalogueMoves } from "./skill-catalogue";
import { deviceEffectReference, deviceEffectSkill, smallAttackForSpecies } from "./skill-effects";

export interface BattleMove {
  readonly id: string;
  readonly name: string;
  readonly kind: BattleMoveKind;
  /** Percentage of the user's attack. */
  readonly power: number;
  readonly accuracy: number;
  readonly clashPower: number;
  readonly recoveryMultiplier: number;
  /** From launch to impact. */
  readonly impactDelayMs: number;
  readonly cooldownMs: number;
  readonly special: boolean;
  readonly skill?: number | string;
  readonly skillId?: string | null;
  readonly effectAssetRef?: string | null;
}

/**
 * The type guarantees a first move, so callers can fall back to index 0 without a check.
 */
export type MoveList = readonly [BattleMove, ...BattleMove[]];

/** The fields that select a move's effect image. */
type Presentation = Pick<BattleMove, "skill" | "effectAssetRef">;

const STRIKE = {
  kind: "physical",
  power: 76,
  accuracy: 0.96,
  clashPower: 1,
  recoveryMultiplier: 0.82,
  impactDelayMs: 470,
  cooldownMs: 0,
  special: false,
} as const;

const SHOT = {
  kind: "projectile",
  power: 68,
  accuracy: 0.86,
  clashPower: 0.92,
  recoveryMultiplier: 0.76,
  impactDelayMs: 540,
  cooldownMs: 0,
  special: false,
} as const;

/**
 * Kind and impact delay are left out because they depend on which special the combatant has.
 */
const SPECIAL = {
  power: 124,
  accuracy: 0.9,
  clashPower: 1.28,
  recoveryMultiplier: 1.22,
  cooldownMs: 6800,
  special: true,
} as const;
const SPECIAL_IMPACT_DELAY_MS = { physical: 560, projectile: 690 };

/**
 * Matches anywhere in a name or id and in any case, so "tumulus-tackle" counts as physical.
 */
const PHYSICAL_WORDS =
  /bite|blade|blow|charge|claw|crush|cut|fist|hammer|kick|punch|rush|scratch|slash|sword|tail|tackle/i;
/**
 * The last alternative rejects any name ending in " attack", such as "Mossy Attack". The bare name
 * "Attack" passes, as it has no space before the word.
 */
const PLACEHOLDER_MOVE_NAME = /^(special attack|special move|v-pet effect \d+)$| attack$/i;
const PLACEHOLDER_SKILL_ID = /^(vpet-effect-\d+|special[-_ ]?(attack|move))$/i;

/** Every combatant has three moves, in this order: a strike, a shot and its special technique. */
export function getBattleMoves(snapshot: BattleSnapshot): MoveList {
  const known = catalogueMoves(snapshot.name);
  // Without a move marked primary the first one listed is the special; for an unknown species this
  // stays undefined and the fallbacks below apply.
  const special = known.find((move) => move.primary) ?? known[0];
  const strike = normalMove(known, "physical", special);
  const shot = normalMove(known, "projectile", special);

  const shotEffect = shotPresentation(shot, snapshot);
  const specialName = special?.name || nameOfSpecial(snapshot);
  // A skill id outranks the name here: "tumulus-tackle" is physical whatever the special is
  // called.
  const specialKind = special?.kind ?? kindFromName(snapshot.skillId || specialName);

  const moves: MoveList = [
    Object.freeze({ id: strike?.skillId || "normal-strike", name: strike?.name || "Attack", ...STRIKE }),
    Object.freeze({
      id: shot?.skillId || "normal-shot",
      name: shot?.name || "Shot",
      ...SHOT,
      skillId: shot?.skillId || snapshot.skillId || null,
      ...shotEffect,
    }),
    Object.freeze({
      id: special?.skillId || snapshot.skillId || "special-technique",
      name: specialName,
      kind: specialKind,
      ...SPECIAL,
      impactDelayMs: SPECIAL_IMPACT_DELAY_MS[specialKind],
      skillId: special?.skillId || snapshot.skillId || null,
      ...(specialKind === "physical"
        ? { skill: special?.skill || 1, effectAssetRef: special?.effectAssetRef ?? null }
        : specialShotPresentation(special, snapshot, shotEffect)),
    }),
  ];
  // The moves are frozen one by one above, because freezing the array does not reach its elements.
  return Object.freeze(moves);
}

/** A species with one move of a kind uses it both as its special and as its normal move. */
function normalMove(
  known: readonly CatalogueMove[],
  kind: BattleMoveKind,
  special: CatalogueMove | undefined,
): CatalogueMove | undefined {
  const ofKind = known.filter((move) => move.kind === kind);
  // Compares by identity, which works because the special is itself an element of this list.
  return ofKind.find((move) => move !== special) ?? ofKind[0];
}

function shotPresentation(shot: CatalogueMove | undefined, snapshot: BattleSnapshot): Presentation {
  const known = deviceEffect(shot);
  if (known) return known;
  const { effectAssetRef } = snapshot;
  const skill = finiteOr(snapshot.skill, 1);
  // A device effect reference in the snapshot is kept as it is; otherwise a reference is derived
  // from the skill number.
  if (deviceEffectSkill(effectAssetRef) !== null) return { skill, effectAssetRef };
  // Skill numbers start at 1, so 0 and negative values draw the first effect. Skill 3 gives
  // "skill/vpet/002".
  const drawable = skill > 0 ? skill : 1;
  return { skill: drawable, effectAssetRef: deviceEffectReference(drawable) };
}

function specialShotPresentation(
  special: CatalogueMove | undefined,
  snapshot: BattleSnapshot,
  shotEffect: Presentation,
): Presentation {
  // The small attack of a species comes before the catalogue effect, and the effect of the normal
  // shot is the last resort.
  const small = smallAttackForSpecies(snapshot.name);
  if (small) return { skill: small.skill, effectAssetRef: small.effectAssetRef };
  return deviceEffect(special) ?? shotEffect;
}

/** The device effect that the catalogue gives a move, if any. */
function deviceEffect(move: CatalogueMove | undefined): Presentation | null {
  // Null means the reference names no device effect, and the caller then moves on to its next
  // source.
  const skill = deviceEffectSkill(move?.effectAssetRef);
  return skill === null ? null : { skill: move?.skill || skill, effectAssetRef: move?.effectAssetRef };
}

function kindFromName(name: string): BattleMoveKind {
  return PHYSICAL_WORDS.test(name) ? "physical" : "projectile";
}

/**
 * Tries the listed moves in order, then the skill id, then the species name. Blank and placeholder
 * values are skipped at each step.
 */
function nameOfSpecial({ moves = [], skillId, name }: BattleSnapshot): string {
  for (const move of moves) {
    const moveName = move.name?.trim();
    if (moveName && !PLACEHOLDER_MOVE_NAME.test(moveName)) return moveName;
  }
  const id = skillId?.trim();
  if (id && !PLACEHOLDER_SKILL_ID.test(id)) return titleOf(id);
  return name ? `${name} Attack` : "Attack";
}

/** "legacy-strike-fishing" becomes "Strike Fishing". */
function titleOf(skillId: string): string {
  // Separators must become spaces before the capitals are set: an underscore counts as a word
  // character, so "bog_hammer" would otherwise get one capital. The final trim removes the space
  // that a leading or trailing separator leaves.
  return skillId
    .replace(/^legacy-/, "")
    .replace(/[-_]+/g, " ")
    .replace(/\b\w/g, (letter) => letter.toUpperCase())
    .trim();
}
