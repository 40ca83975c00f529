/*
 * Gathers the cut-in art available for a species and picks one piece. Each of the four tables is
 * searched under the same normalised key and adds at most one source, in a fixed order, so a given
 * roll gives a repeatable choice.
 */
import {
  animatedGifCutIns,
  fusionSeriesCutIns,
  illustratedCutIns,
  officialCardSprites,
} from "../../data/battle-cut-ins";
import { speciesKey } from "../../shared/names";

/** A one-row sprite sheet. */
export interface CutInSheet {
  kind: "stavick" | "official";
  assetPath: string;
  frameWidth: number;
  frameHeight: number;
  frameCount: number;
}

export type CutInSource = CutInSheet | { kind: "wendal" | "quac"; assetPath: string };

export function cutInsOf(speciesName: string): CutInSource[] {
  const key = speciesKey(speciesName);
  const entryOf = <Entry>(table: Readonly<Record<string, Entry>>) =>
    Object.hasOwn(table, key) ? table[key] : undefined;
  const [illustrated, card] = [entryOf(illustratedCutIns), entryOf(officialCardSprites)];
  return [
    illustrated && { ...illustrated, kind: "stavick" as const },
    card && { ...card, kind: "official" as const },
    entryOf(fusionSeriesCutIns),
    entryOf(animatedGifCutIns),
  ].filter((source) => source !== undefined);
}

/** Picks one of the species' cut-ins by a roll in [0, 1). */
export function selectBattleCutIn(speciesName: string, roll: number): CutInSource | null {
  const sources = cutInsOf(speciesName);
  // With three sources a roll of 0.5 picks index 1. With none the lookup is undefined and becomes
  // null.
  return sources[Math.floor(roll * sources.length)] ?? null;
}
