import { calculatePower } from "../../battle/power";
import type { ActiveBattleForm, BattleSnapshot } from "../../data/battle";
import type { BattleForm, FormIdentity, FormSpecies } from "../../data/battle-forms";
import type { Pet } from "../../data/pet";
import { CodedError } from "../../shared/errors";
import { alphanumericKey } from "../../shared/names";
import { roundHalfUp } from "../../shared/numbers";
import { formRostersOf, fusionDeviceFormsOf } from "../fusion/device-forms";
import { recordUsedForm } from "../fusion/device-state";
import { resolveSpecies } from "../fusion/species-lookup";
import { playAction } from "../presentation/actions";
import { setupAnimations } from "../sprites/pet-animations";
import { isMemoryKey, memoryFormsOf, rememberedSpecies } from "./memory-forms";

/** What every battle costs, before the cost of its form. */
export const BATTLE_ENERGY = 1;

/** Each lists one family of forms, in the order of the form screen. The server looks forms up here too. */
const FORM_SOURCES: readonly ((pet: Pet) => BattleForm[])[] = [fusionDeviceFormsOf, memoryFormsOf];

export function listBattleForms(pet: Pet): BattleForm[] {
  return FORM_SOURCES.flatMap((list) => list(pet));
}

/** How a battle request names a form; empty for the normal one. */
export function formKey(form: BattleForm | ActiveBattleForm | null | undefined): string {
  return !form || form.kind === "normal" ? "" : form.requestKey || form.name;
}

/** Looks a form up by its key. Returns null for the normal form, and throws if the pet cannot take the form. */
export function findForm(pet: Pet, key: string): BattleForm | null {
  if (!key || isSameName(key, baseOf(pet).name)) return null;
  const form = listBattleForms(pet).find((one) => one.kind !== "normal" && isSameName(formKey(one), key));
  if (form) return form;
  if (isMemoryKey(key)) {
    throw new CodedError("This OmbriMemory is not available for the current partner", {
      status: 409,
      code: "BAD_OMBRI_MEMORY",
    });
  }
  throw new CodedError("This OmbriQuorl form is not available for the current partner", {
    status: 409,
    code: "BAD_BATTLE_FORM",
  });
}

/** Puts the pet into the form until `restoreBaseForm`. Charges and records nothing. */
export function enterForm(pet: Pet, form: BattleForm): void {
  restoreBaseForm(pet);
  const { name, kind, source, energyCost, rosterId, componentRefs, memoryId, requestKey } = form;
  if (kind === "normal") return;
  swapIdentity(pet, form.species, {
    name,
    kind,
    source,
    energyCost,
    paidWith: "energy",
    baseName: pet.name,
    baseStage: pet.stage,
    baseRosterId: pet.rosterId,
    targetRosterId: rosterId,
    developmentBonus: form.developmentBonus ?? meanBonus(pet, form),
    // The other player of an online battle sees these, so they name no pet.
    components: componentRefs.map(({ petId: _id, powerBonus: _bonus, ...component }) => component),
    ...(requestKey && { memoryId, requestKey }),
  });
}

function meanBonus(pet: Pet, { componentRefs }: BattleForm): number {
  const stored = componentRefs.flatMap(({ powerBonus }) => powerBonus ?? []);
  const total = stored.reduce((sum, bonus) => sum + bonus, calculatePower(pet).totalBonus);
  return roundHalfUp(total / (stored.length + 1));
}

/** Records the form of a battle that counts, for the album and for later recipes. */
export function recordActiveForm(pet: Pet): void {
  const { wendalActiveBattleForm: form } = pet;
  if (form && form.kind !== "ombrimemory") recordUsedForm(pet, form.name);
}

/**
 * Puts the pet into the form that the server fought with. Returns false if the snapshot is not of this pet. The form
 * need not be on the page's own list: after a reload, the stored pets may still be on their way.
 */
export function applyAuthorizedBattleForm(pet: Pet, snapshot: BattleSnapshot | undefined): boolean {
  const base = baseOf(pet);
  const form = snapshot?.battleForm;
  if (!form)
    return !pet.wendalActiveBattleForm || (isSameName(snapshot?.name, base.name) && restoreBaseForm(pet));
  const isOwn =
    isSameName(form.name, snapshot.name) &&
    isSameName(form.baseName, base.name) &&
    form.baseStage === base.stage &&
    form.baseRosterId === pet.rosterId;
  if (!isOwn || !applyServerBattleForm(pet, snapshot)) return false;
  recordActiveForm(pet);
  return true;
}

/** Shows the pet in the form of its side of a battle. Returns false if there is none, or no roster has its species. */
export function applyServerBattleForm(pet: Pet, snapshot: BattleSnapshot | undefined): boolean {
  const form = snapshot?.battleForm;
  if (!form) return false;
  const species =
    rememberedSpecies(pet, form.memoryId) ??
    resolveSpecies(formRostersOf(pet), form.name, [form.targetRosterId])?.species;
  if (species) swapIdentity(pet, species, form);
  return Boolean(species);
}

/** Ends a temporary battle form. Returns false if the pet was in its base form. */
export function restoreBaseForm(pet: Pet): boolean {
  if (!pet._wendalBaseForm) return false;
  applySpeciesIdentity(pet, pet._wendalBaseForm);
  pet._wendalBaseForm = null;
  pet.wendalActiveBattleForm = null;
  return true;
}

function swapIdentity(pet: Pet, species: FormSpecies, form: ActiveBattleForm): void {
  pet._wendalBaseForm ??= identityOf(pet);
  pet.wendalActiveBattleForm = form;
  applySpeciesIdentity(pet, species);
}

function applySpeciesIdentity(pet: Pet, species: FormSpecies): void {
  Object.assign(pet, identityOf(species));
  setupAnimations(pet);
  playAction(pet, "WALKING");
}

function identityOf(species: FormSpecies): FormIdentity {
  const { name, stage, asset = "", attribute = "Free", type = "Unknown", basePower = 0, skill = 1 } = species;
  const { skillId = null, effectAssetRef = null, spriteProfile = null, spriteMeta = null } = species;
  return {
    name,
    stage,
    asset,
    attribute,
    type,
    basePower,
    skill,
    skillId,
    effectAssetRef,
    spriteProfile,
    spriteMeta,
  };
}

function baseOf(pet: Pet): FormIdentity {
  return pet._wendalBaseForm ?? pet;
}

function isSameName(one: string | null | undefined, other: string | null | undefined): boolean {
  return alphanumericKey(one) === alphanumericKey(other);
}
