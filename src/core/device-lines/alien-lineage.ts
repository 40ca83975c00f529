import { ALIEN_CROSSOVER_ROSTER, FIRST_CONTACT_RECORD } from "../../data/built-in/crossover/names";
import type { AlienLineage } from "../../data/device-line-fields";
import type { PetFields } from "../../data/pet-fields";
import { alphanumericKey } from "../../shared/names";

export { ALIEN_CROSSOVER_ROSTER, FIRST_CONTACT_RECORD };

const LARVAE = new Set(["nilvask", "hollix"]);
const SPORE_LINE = new Set(["zodivadi", "nembral", "pallith"]);

/** The egg a crossover species descends from. */
function crossoverEggKind(speciesName: string): "spore" | "hollix" | "lunnoch" {
  const key = alphanumericKey(speciesName);
  if (SPORE_LINE.has(key)) return "spore";
  return key.startsWith("hollix") ? "hollix" : "lunnoch";
}

/** The initial lineage, without a host. */
export function newAlienLineage(speciesName: string): AlienLineage {
  return { origin: crossoverEggKind(speciesName), host: null, royal: false, succession: null };
}

/** The crossover roster's larvae grow only inside a host. */
export function lacksHost({
  rosterId,
  name = "",
  alienLineage,
}: Partial<Pick<PetFields, "rosterId" | "name" | "alienLineage">>): boolean {
  return rosterId === ALIEN_CROSSOVER_ROSTER && LARVAE.has(name.toLowerCase()) && !alienLineage?.host;
}

/** Whether this evolution is a larva leaving its host, which has its own scene. */
export function isCrossoverBirth(pet: PetFields, targetName: string): boolean {
  if (pet.rosterId !== ALIEN_CROSSOVER_ROSTER || pet.name.toLowerCase() !== "nilvask") return false;
  const isFirst = !pet.questStoryRecords[FIRST_CONTACT_RECORD]?.completed;
  if (isFirst && targetName === "Ruptrel") return true;
  const target = pet.ombrixData.find(({ name }) => name === targetName);
  return target?.stage === 2 && target.name.toLowerCase().endsWith("ruptrel");
}
