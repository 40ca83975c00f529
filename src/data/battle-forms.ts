import type { ActiveBattleForm, BattleFormComponent } from "./battle";
import type { IdentityFields } from "./identity-fields";
import type { CloudPetSummary } from "./save-record";

/** The fields that a battle form replaces. Vitals, weight, training and items stay the pet's own. */
export type FormIdentity = Pick<
  IdentityFields,
  | "name"
  | "stage"
  | "asset"
  | "attribute"
  | "type"
  | "basePower"
  | "skill"
  | "skillId"
  | "effectAssetRef"
  | "spriteProfile"
  | "spriteMeta"
>;

export type FormSpecies = Pick<FormIdentity, "name" | "stage"> & Partial<FormIdentity>;

/** A living stored pet that can take part in a fused form. */
export interface FusionMaterial extends Partial<CloudPetSummary> {
  petId: number;
}

/** One creature of a fused form: the fighting pet, a stored one, or a collected species standing in. */
export interface ComponentRef extends BattleFormComponent {
  petId: number | null;
  /** A stored pet's power above its species' base power. Only the server knows it. */
  powerBonus: number | null;
  source: "active" | "storage" | "collection";
}

/** A form that the pet could fight in. */
export interface BattleForm extends Pick<ActiveBattleForm, "memoryId" | "requestKey"> {
  name: string;
  kind: "normal" | ActiveBattleForm["kind"];
  source: string;
  /** On top of the battle's own cost. */
  energyCost: number;
  species: FormSpecies;
  rosterId: string;
  componentRefs: ComponentRef[];
  /** Replaces the mean bonus of the pet and its stored components. */
  developmentBonus?: number;
}

export interface FusionRecipe {
  result: string;
  materials: readonly string[];
}
