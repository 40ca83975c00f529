/** A response of the species service. Another service may leave out any field. */
export interface SpeciesProfile {
  id?: string | number;
  name?: string;
  levels?: { level?: string }[];
  attributes?: { attribute?: string }[];
  types?: { type?: string }[];
  fields?: { field?: string }[];
  skills?: { skill?: string }[];
  releaseDate?: string;
  descriptions?: { origin?: string; language?: string; description?: string }[];
}

export interface SpeciesSearchResult {
  id?: string | number;
  name?: string;
}

export interface SpeciesLink {
  name: string;
  /** The URL of its sprite sheet; empty if it has none. */
  sprite: string;
}

/** A species as one roster has it. */
export interface SpeciesPageVariant extends SpeciesLink {
  rosterId: string;
  rosterName: string;
  facts: [label: string, value: string][];
  description: string;
  from: SpeciesLink[];
  to: SpeciesLink[];
}

/** What the public page shows: a species in each of its rosters, or else the list of all species. */
export type SpeciesPage = { variants: SpeciesPageVariant[] } | { species: SpeciesLink[] };
