import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { resolveRosterId } from "../catalogue/roster-ids";
import { ALIEN_CROSSOVER_ROSTER } from "../device-lines/alien-lineage";
import { recoverBattleFormBase } from "./battle-form-recovery";
import { withCurrentNames } from "./current-names";
import { readSaveRecord, type StoredRecord } from "./save-record";

/** The catalogue lookups needed to load a stored pet. */
export interface RosterLookup {
  findRoster(id: string): RosterRecord | null | undefined;
  /** Matches by species or entry id first, then by any name. */
  findRosterEntry(roster: RosterRecord, state: PetSaveRecord): SpeciesEntry | null | undefined;
}

const FUSION_DEVICE_ROSTER = "wendal";

/** The Ruptrel variant that is born from each host. */
const HOST_VARIANTS = new Map([
  ["quadruped", "Runner Ruptrel"],
  ["engineer", "Yorvath Ruptrel"],
  ["pyrrel", "Eroded Ruptrel"],
  ["sevrath", "Rokhast Ruptrel"],
]);

/** Migrates a record to the current catalogue. Every state passes through here before it is used or sent. */
export function normalizeLoadedState(stored: StoredRecord, catalogue: RosterLookup): PetSaveRecord {
  const record = readSaveRecord(withCurrentNames(stored));
  const rosterId = resolveRosterId(record.rosterId || record.rosterSettings?.id);
  const roster = catalogue.findRoster(rosterId);
  const state = recoverFormSpecies(record, rosterId, roster);
  const species = roster && catalogue.findRosterEntry(roster, state);
  return {
    ...state,
    rosterId,
    ...(state.rosterSettings && { rosterSettings: { ...state.rosterSettings, id: rosterId } }),
    canonicalRosterId: roster?.canonicalRosterId || state.canonicalRosterId || rosterId,
    ...(species && {
      entryId: species.entryId,
      speciesId: species.speciesId,
      asset: species.asset,
      spriteVariantId: species.spriteVariantId ?? null,
    }),
  };
}

/** Corrects records that older versions saved under the wrong species. */
function recoverFormSpecies(
  record: PetSaveRecord,
  rosterId: string,
  roster: RosterRecord | null | undefined,
): PetSaveRecord {
  if (rosterId === FUSION_DEVICE_ROSTER && roster) return recoverBattleFormBase(record, roster);
  const isRuptrel = rosterId === ALIEN_CROSSOVER_ROSTER && (record.name || record.ombrixName) === "Ruptrel";
  const name = isRuptrel && HOST_VARIANTS.get((record.alienLineage?.host ?? "").toLowerCase());
  return name ? { ...record, name, ombrixName: name } : record;
}
