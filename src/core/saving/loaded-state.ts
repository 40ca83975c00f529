import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { resolveRosterId } from "../catalogue/roster-ids";
import { ALIEN_CROSSOVER_ROSTER } from "../device-lines/alien-lineage";
import { recoverBattleFormBase } from "./battle-form-recovery";
import { readSaveRecord, type StoredRecord } from "./save-record";

/** How a stored creature finds its place in the catalogue. */
export interface RosterLookup {
  findRoster(id: string): RosterRecord | null | undefined;
  /** By species or entry id, else by any name that the species is known under. */
  findRosterEntry(roster: RosterRecord, state: PetSaveRecord): SpeciesEntry | null | undefined;
}

const FUSION_DEVICE_ROSTER = "wendal";

/** What a Ruptrel that was born from a host is called. */
const HOST_VARIANTS = new Map([
  ["quadruped", "Runner Ruptrel"],
  ["engineer", "Yorvath Ruptrel"],
  ["pyrrel", "Eroded Ruptrel"],
  ["sevrath", "Rokhast Ruptrel"],
]);

/** Brings a record from anywhere up to the present catalogue; every state passes here before it is used or sent. */
export function normalizeLoadedState(stored: StoredRecord, catalogue: RosterLookup): PetSaveRecord {
  const record = readSaveRecord(stored);
  const rosterId = resolveRosterId(record.rosterId || record.rosterSettings?.id);
  const roster = catalogue.findRoster(rosterId);
  const state = withSpeciesOf(record, rosterId, roster);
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

/** The record with the species that it should have been saved as. */
function withSpeciesOf(
  record: PetSaveRecord,
  rosterId: string,
  roster: RosterRecord | null | undefined,
): PetSaveRecord {
  if (rosterId === FUSION_DEVICE_ROSTER && roster) return recoverBattleFormBase(record, roster);
  const isRuptrel = rosterId === ALIEN_CROSSOVER_ROSTER && (record.name || record.ombrixName) === "Ruptrel";
  const name = isRuptrel && HOST_VARIANTS.get((record.alienLineage?.host ?? "").toLowerCase());
  return name ? { ...record, name, ombrixName: name } : record;
}
