import type { AlienLineage } from "../data/pet-fields";
import { alphanumericKey } from "../shared/names";

export const ALIEN_CROSSOVER_ROSTER = "alien-crossover";

const SPORE_LINE = new Set(["zodivadi", "nembral", "pallith"]);

/** The egg a crossover species descends from. */
export function crossoverEggKind(speciesName: string): "spore" | "hollix" | "lunnoch" {
  const key = alphanumericKey(speciesName);
  if (SPORE_LINE.has(key)) return "spore";
  return key.startsWith("hollix") ? "hollix" : "lunnoch";
}

/** The lineage of a creature that has met no host yet. */
export function newAlienLineage(speciesName: string): AlienLineage {
  return { origin: crossoverEggKind(speciesName), host: null, royal: false, succession: null };
}
