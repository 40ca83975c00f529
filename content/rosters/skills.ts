/*
 * Derives from the species book what battles need to know about attacks: effect images by move,
 * small attacks by species and an indexed move catalogue. The three builders do not depend on each
 * other and leave the book unchanged. The first two sort their rows by key, while the catalogue
 * keeps the order of the book, because its string indexes follow the order of first use.
 */
import { createHash } from "node:crypto";
import { deviceEffectReference } from "../../src/battle/skill-effects";
import type { SkillEffectAsset } from "../../src/data/battle";
import { foldedSlug, speciesKey } from "../../src/shared/names";
import type { BookMove, BookSpecies, SpeciesBook } from "../species/book";

const EFFECTS_PER_ELEMENT = 9;
/** Each element has three small attacks and three strikes; the stage decides which one a species uses. */
const RANK_BY_STAGE = [0, 0, 0, 0, 1, 1, 2, 2];

const sortedByKey = <Value>(entries: readonly (readonly [string, Value])[]): [string, Value][] =>
  entries.map(([key, value]): [string, Value] => [key, value]).sort(([a], [b]) => (a < b ? -1 : 1));

/** The effect image of every named move. */
export function buildSkillEffects({ moves }: SpeciesBook): Record<string, SkillEffectAsset> {
  const rows = moves.map(({ name, effect }) => {
    const asset: SkillEffectAsset = {
      effectAssetRef: deviceEffectReference(effect),
      fallbackAssetRef: null,
      legacyAssetId: String(effect),
      path: `public/assets/Skills/${effect}.png`,
    };
    return [foldedSlug(name), asset] as const;
  });
  return Object.fromEntries(sortedByKey(rows));
}

/** The small attack of every species whose special is a projectile. Babies use bubbles, the first element. */
export function buildSmallAttacks({ species }: SpeciesBook): [string, number][] {
  return sortedByKey(
    species.flatMap(({ name, stage, special }) => {
      if (special?.kind !== "projectile") return [];
      // Effect numbers start at 1, so 1 to 9 belong to element 0 and 10 to 18 to element 1. A
      // stage 5 species with effect 14 gets attack 3 * 1 + 1 = 4, while stages 1 and 2 ignore the
      // element and get 0 and 1.
      const element = Math.floor((special.effect - 1) / EFFECTS_PER_ELEMENT);
      const attack = stage < 3 ? stage - 1 : 3 * element + (RANK_BY_STAGE[stage] ?? 0);
      return [[speciesKey(name), attack] as const];
    }),
  );
}

/** Picks a physical move of the species' element, other than its special. */
function strikeOf({ element, stage, special }: BookSpecies, moves: readonly BookMove[]): BookMove[] {
  const strikes = moves.filter(
    (move) => move.kind === "physical" && move.element === element && move !== special,
  );
  // When there are fewer strikes than the rank asks for, the last one is taken: rank 2 with two
  // strikes gives index 1. Without strikes the result is an empty list.
  return strikes.slice(Math.min(RANK_BY_STAGE[stage] ?? 0, strikes.length - 1)).slice(0, 1);
}

/** Builds the move catalogue that battles load. Strings are stored once and referenced by index. */
export function buildBattleSkillCatalogue({ species, moves }: SpeciesBook): unknown {
  const text: string[] = [];
  const places = new Map<string, number>();
  const textIndex = (value: string) => {
    // Index 0 is a valid place, hence ?? and not ||.
    const place = places.get(value) ?? text.push(value) - 1;
    places.set(value, place);
    return place;
  };

  const fighters = species.filter(({ attack }) => attack);
  const profiles = fighters.map((fighter) => {
    // The special comes first and so gets the flag 1 below; without a special the attack takes it.
    // The set drops an attack that is the same object as the special.
    const named = [fighter.special, fighter.attack, ...strikeOf(fighter, moves)].filter((move) => !!move);
    const known = [...new Set(named)].map(({ name }, index) => [
      textIndex(name),
      index === 0 ? 1 : 0,
      textIndex(foldedSlug(name)),
      null,
      [],
    ]);
    return [textIndex(fighter.key), textIndex(fighter.name), null, textIndex("species-book"), [], known];
  });
  const aliases = fighters.map(({ key, name }) => [textIndex(speciesKey(name)), textIndex(key)]);
  const presentations = moves.map(({ name, kind, effect }) => [
    textIndex(foldedSlug(name)),
    textIndex("authored"),
    textIndex(deviceEffectReference(effect)),
    textIndex(kind),
    effect,
    [],
    null,
  ]);
  // The digest covers the text list, so it has to be computed after the last call of textIndex.
  const metadata = {
    aliasCount: aliases.length,
    profileCount: profiles.length,
    presentationCount: presentations.length,
    referenceBookProfileCount: profiles.length,
    sourceDigest: createHash("sha256")
      .update(JSON.stringify([profiles, presentations, text]))
      .digest("hex"),
    sources: ["species-book"],
  };
  return { metadata, text, aliases, profiles, presentations };
}
