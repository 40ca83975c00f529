/** Names by namespace; the game's own is "zelvo". */
type ByNamespace<Value> = Readonly<Record<string, Value>>;

export interface EntryIdentity {
  readonly entryId: string;
  /** The same in every roster that lists the species. */
  readonly speciesId: string;
  readonly aliases: ByNamespace<readonly string[]>;
}

export interface RosterIdentity {
  readonly canonicalRosterId: string;
  readonly assetsPaths: ByNamespace<string>;
  readonly legacyIds: ByNamespace<readonly string[]>;
  /** In the order of the roster's species. */
  readonly entries: readonly EntryIdentity[];
}

export interface RosterIdentityMap {
  readonly rosterAliases: Readonly<Record<string, string>>;
  readonly rosters: readonly RosterIdentity[];
}
