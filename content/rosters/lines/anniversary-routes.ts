import type { EggUnlockRule } from "../../../src/data/rosters";

/** One egg of an anniversary edition. Its label, species and routes are in `charts/<edition>-<id>.txt`. */
export interface EggRouteDefinition extends Pick<EggUnlockRule, "albumSpeciesCount" | "battleWins"> {
  readonly id: string;
  /** Unlocks the egg by defeating the route's own species of this stage. */
  readonly questDefeat?: { readonly adventureId: string; readonly stage: number };
  /** The egg of the species book that it looks like. Default: the egg of its stage-1 species. */
  readonly eggAsset?: string;
}

const defeat = (adventureId: string) => (stage: number) => ({ adventureId, stage });
const [onZabro, inTheNet, inFaywen] = [
  defeat("bazok-zabro-island"),
  defeat("quac-the-net"),
  defeat("quac-fwn"),
];

export const FANDU20_EGG_ROUTES: readonly EggRouteDefinition[] = [
  { id: "fula", battleWins: 50 },
  { id: "buru", battleWins: 100 },
  { id: "foma", albumSpeciesCount: 5 },
  { id: "bedo", albumSpeciesCount: 25 },
  { id: "beno", questDefeat: onZabro(3) },
  { id: "fese", questDefeat: onZabro(3) },
  { id: "lorvek", questDefeat: onZabro(6) },
  { id: "nerrit", questDefeat: onZabro(6) },
  { id: "binu", questDefeat: onZabro(3) },
  { id: "fida", questDefeat: onZabro(4) },
];

export const QUA20_EGG_ROUTES: readonly EggRouteDefinition[] = [
  { id: "g20", albumSpeciesCount: 5 },
  { id: "z20", albumSpeciesCount: 5 },
  { id: "fula", albumSpeciesCount: 35 },
  { id: "biso", albumSpeciesCount: 35 },
  { id: "fonu", albumSpeciesCount: 35 },
  { id: "femu", albumSpeciesCount: 35, eggAsset: "Bonbit Egg" },
  { id: "fero", albumSpeciesCount: 20 },
  { id: "fotu", questDefeat: inTheNet(6) },
  { id: "k", questDefeat: inTheNet(7) },
  { id: "fida", questDefeat: inTheNet(7) },
  { id: "fodu", questDefeat: inTheNet(7) },
  { id: "fatu", questDefeat: inFaywen(7) },
  { id: "binu", battleWins: 100 },
];
