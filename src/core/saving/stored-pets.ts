import { alphanumericKey } from "../../shared/names";
import { trimmedText } from "../../shared/stored-values";

/** What events need to know about a pet in storage. */
export interface StoredPetFacts {
  name?: string | undefined;
  rosterId?: string | undefined;
  stage?: number | undefined;
}

export function storedPetName({ name }: StoredPetFacts): string {
  return name?.trim() || "OMBRIX";
}

/** Filters by `species` (or `name`), `rosterId` and `stage`, each optional. A string is a species. */
export function matchStoredPets<Pet extends StoredPetFacts>(
  pets: readonly Pet[],
  query: { species?: unknown; name?: unknown; rosterId?: unknown; stage?: unknown } | string,
): Pet[] {
  const { species, name, rosterId, stage } = typeof query === "string" ? { species: query } : query;
  const key = alphanumericKey(trimmedText(species) || trimmedText(name));
  const roster = trimmedText(rosterId);
  return pets.filter(
    (pet) =>
      (!key || alphanumericKey(pet.name) === key) &&
      (!roster || pet.rosterId === roster) &&
      (stage === undefined || stage === null || (pet.stage ?? 0) === Number(stage)),
  );
}
