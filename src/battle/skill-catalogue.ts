import * as v from "valibot";
import type { BattleMoveKind } from "../data/battle";
import { errorMessage } from "../shared/errors";
import type { Logger } from "../shared/logger";
import { speciesKey } from "../shared/names";

/** One move of a species and its effect image. */
export interface CatalogueMove {
  readonly name: string;
  readonly primary: boolean;
  readonly skillId: string;
  readonly kind?: BattleMoveKind;
  readonly skill?: number | string;
  readonly effectAssetRef?: string | null;
}

const CATALOGUE_PATH = "/canonical-battle-skills.json";

/** The file stores each string once; records refer to it by its index in `text`. */
const TextIndex = v.number();
const Sources = v.array(TextIndex);

const PackedMove = v.tuple([
  TextIndex, // name
  v.number(), // 1 marks the primary move
  TextIndex, // skill id
  v.nullable(TextIndex), // description
  Sources,
]);

const PackedProfile = v.tuple([
  TextIndex, // key
  TextIndex, // display name
  v.nullable(TextIndex), // reference id
  TextIndex, // source type
  Sources,
  v.array(PackedMove),
]);

const PackedPresentation = v.tuple([
  TextIndex, // skill id
  TextIndex, // confidence
  v.nullable(TextIndex), // effect reference
  TextIndex, // kind
  v.number(), // skill number; below 0: the text at −n − 1
  Sources,
  v.nullable(TextIndex), // visual source
]);

const PackedCatalogue = v.object({
  text: v.array(v.string()),
  aliases: v.array(v.tuple([TextIndex, TextIndex])), // species key, profile key
  profiles: v.array(PackedProfile),
  presentations: v.array(PackedPresentation),
});

export type BattleSkillCatalog = v.InferOutput<typeof PackedCatalogue>;

const NO_MOVES: readonly CatalogueMove[] = [];

let movesBySpecies: ReadonlyMap<string, readonly CatalogueMove[]> = new Map();

/** Returns an empty list for an unknown species, or before the catalogue has loaded. */
export function catalogueMoves(speciesName: string | null | undefined): readonly CatalogueMove[] {
  return movesBySpecies.get(speciesKey(speciesName)) ?? NO_MOVES;
}

/** Installs the parsed catalogue file. Throws and changes nothing if it is malformed. */
export function installBattleSkillCatalog(document: unknown): void {
  movesBySpecies = decode(v.parse(PackedCatalogue, document));
}

export interface SkillCatalogueDeps {
  fetch(
    path: string,
    options: { cache: "force-cache" },
  ): Promise<{ ok: boolean; status: number; json(): Promise<unknown> }>;
  logger: Logger;
}

/** Call once at startup. If loading fails, every pet falls back to the three default moves. */
export async function loadBattleSkillCatalog({ fetch, logger }: SkillCatalogueDeps): Promise<void> {
  try {
    const response = await fetch(CATALOGUE_PATH, { cache: "force-cache" });
    if (!response.ok) throw new Error(`Canonical battle skill catalog returned HTTP ${response.status}`);
    installBattleSkillCatalog(await response.json());
  } catch (error) {
    logger.warn(`Battle skills could not be loaded: ${errorMessage(error)}`);
  }
}

function decode(catalogue: BattleSkillCatalog): Map<string, readonly CatalogueMove[]> {
  const text = (index: number): string => {
    const found = catalogue.text[index];
    if (found === undefined) throw new Error(`The battle skill catalogue has no text ${index}`);
    return found;
  };

  const presentations = new Map(
    catalogue.presentations.map(([skillId, , effectAssetRef, kind, skill]) => [
      text(skillId),
      {
        kind: text(kind) === "physical" ? ("physical" as const) : ("projectile" as const),
        skill: skill < 0 ? text(-skill - 1) : skill,
        effectAssetRef: effectAssetRef === null ? null : text(effectAssetRef),
      },
    ]),
  );

  const profiles = new Map(
    catalogue.profiles.map(([key, , , , , moves]) => [
      text(key),
      moves.map(([name, primary, skillId]): CatalogueMove => {
        const presentation = presentations.get(text(skillId).trim());
        return { name: text(name), primary: primary === 1, skillId: text(skillId), ...presentation };
      }),
    ]),
  );

  return new Map(catalogue.aliases.map(([alias, key]) => [text(alias), profiles.get(text(key)) ?? NO_MOVES]));
}
