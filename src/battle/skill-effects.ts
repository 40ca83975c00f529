import type { SkillEffectAsset, SmallAttack } from "../data/battle";
import { speciesKey } from "../shared/names";

/** The fields by which a species, move or combatant refers to a skill. */
export interface SkillReference {
  readonly skillId?: string | null;
  readonly effectAssetRef?: string | null;
  readonly skill?: number | string | null;
}

export interface SkillEffect extends SkillEffectAsset {
  readonly skillId: string;
}

const DEVICE_EFFECT = /^skill\/vpet\/(\d{3})$/i;

const effectsById = new Map<string, SkillEffect>();
const effectsByReference = new Map<string, SkillEffect>();
const effectsByLegacyId = new Map<string, SkillEffect>();
const smallAttacks = new Map<string, SmallAttack>();

/** Installs the built-in tables: effects by skill id, small attacks by species key. */
export function installSkillTables(tables: {
  skillEffectAssets: Readonly<Record<string, SkillEffectAsset>>;
  smallAttackBySpecies: Readonly<Record<string, SmallAttack>>;
}): void {
  for (const index of [effectsById, effectsByReference, effectsByLegacyId, smallAttacks]) index.clear();

  for (const [skillId, asset] of Object.entries(tables.skillEffectAssets)) {
    const effect = { ...asset, skillId };
    const legacyId = asset.legacyAssetId.trim();
    const known = effectsByLegacyId.get(legacyId);
    if (known && known.effectAssetRef !== effect.effectAssetRef) {
      throw new Error(`Ambiguous canonical effect for Zelvo skill ${legacyId}`);
    }
    effectsById.set(skillId, effect);
    if (!effectsByReference.has(effect.effectAssetRef)) effectsByReference.set(effect.effectAssetRef, effect);
    if (legacyId && !known) effectsByLegacyId.set(legacyId, effect);
  }

  for (const [key, attack] of Object.entries(tables.smallAttackBySpecies)) smallAttacks.set(key, attack);
}

/** Looks up an effect by asset reference, then by skill id, then by legacy skill number. */
export function resolveCanonicalSkillEffect({
  skillId,
  effectAssetRef,
  skill,
}: SkillReference): SkillEffect | null {
  return (
    effectsByReference.get(effectAssetRef ?? "") ??
    effectsById.get(skillId ?? "") ??
    effectsByLegacyId.get(String(skill ?? "").trim()) ??
    null
  );
}

/** The path of a skill's effect image, without a leading slash. */
export function skillEffectAssetPath(record: SkillReference): string {
  const effect = resolveCanonicalSkillEffect(record);
  return (
    effect?.path.replace(/^public\//, "") || `assets/Skills/${record.skill || effect?.legacyAssetId || 1}.png`
  );
}

export function smallAttackForSpecies(name: string | null | undefined): SmallAttack | null {
  return smallAttacks.get(speciesKey(name)) ?? null;
}

/** Converts "skill/vpet/004" to skill number 5; null for any other kind of reference. */
export function deviceEffectSkill(effectAssetRef: string | null | undefined): number | null {
  const digits = DEVICE_EFFECT.exec(effectAssetRef ?? "")?.[1];
  return digits === undefined ? null : Number(digits) + 1;
}

export function deviceEffectReference(skill: number): string {
  return `skill/vpet/${String(skill - 1).padStart(3, "0")}`;
}
