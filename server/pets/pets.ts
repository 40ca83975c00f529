import { normalizeMemoryInventory } from "../../src/battle/memory-records";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type { MemoryInventory } from "../../src/data/battle";
import type { EconomyRecord } from "../../src/data/economy";
import type { PetSaveRecord } from "../../src/data/save-record";
import { CodedError } from "../../src/shared/errors";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";

/** A pet's species, when it became that, and when it may next evolve. */
export interface Identity {
  speciesName: string;
  /** ISO date-time, like `evolutionReadyAt`. */
  changedAt: string;
  evolutionReadyAt: string;
  verified: true;
}

/** The pet fields that only the server may set. */
export interface PetAuthority {
  identity: Identity;
  simulationRevision: number;
  memories: MemoryInventory;
  /** The highest sequence that was settled in each queue. */
  careSequence: number;
  eventSequence: number;
  /** The last care action id of each recent save. Sequences are not enough, since two tabs can share them. */
  settledCare: string[];
  /** The end of the cooldown after a failed roll, in epoch milliseconds. */
  nextEvolutionAt: number;
  /** The last client save; null once anything else has changed the pet. */
  lastSave: SaveMark | null;
  /** Uploaded from an old local save, so its values are unverified. It cannot join the ladder or defend. */
  imported?: boolean;
  /** How often the pet has been reborn. */
  life?: number;
}

export interface SaveMark {
  deviceId: string;
  /** The revision that the client had when it saved. */
  basedOn: number;
  playedAt: number;
  /** The newest entry of each queue. */
  lastEntries: string[];
}

export interface StoredPet {
  id: number;
  accountId: number;
  revision: number;
  /** The time up to which the pet has lived. */
  savedAt: number;
  authority: PetAuthority;
}

export interface LoadedPet extends StoredPet {
  state: StoredRecord;
}

export interface PetResponse {
  id: number;
  state: StoredRecord;
  stateRevision: number;
}

/** The account's active pet. Clients follow the highest revision. */
export interface Selection {
  activePetId: number | null;
  activePetRevision: number;
  activePetChangedAt: string | null;
}

export interface Pets {
  /** Throws the same 404 for another account's pet as for a missing one. */
  find(accountId: number, petId: number): StoredPet;
  load(accountId: number, petId: number): LoadedPet;
  list(accountId: number): LoadedPet[];
  add(accountId: number, state: StoredRecord, economy: EconomyRecord, authority: PetAuthority): PetResponse;
  /** Stores a new state under the next revision, with the account's current energy. */
  write(
    pet: StoredPet,
    state: StoredRecord,
    economy: EconomyRecord,
    authority?: Partial<PetAuthority>,
    savedAt?: number,
  ): PetResponse;
  /** Updates server-only fields without raising the revision, so that the client's copy stays current. */
  updateAuthority(pet: StoredPet, changes: Partial<PetAuthority>): void;
  remove(pet: StoredPet): void;
  selection(accountId: number): Selection;
  select(accountId: number, petId: number | null): void;
}

interface PetRow {
  id: number;
  account_id: number;
  revision: number;
  saved_at: number;
  authority: string;
  state: string;
}

const COLUMNS = "id, account_id, revision, saved_at, authority";

export function createPets(database: Database, economies: Economies, now: () => number): Pets {
  function select<Row>(columns: string, accountId: number, petId: number): Row {
    const row = database.get<Row>(
      `SELECT ${columns} FROM pets WHERE id = ? AND account_id = ?`,
      petId,
      accountId,
    );
    if (!row) throw new CodedError("There is no such Ombrix", { status: 404, code: "PET_NOT_FOUND" });
    return row;
  }

  function selection(accountId: number): Selection {
    const row = database.get<{ id: number | null; revision: number; changedAt: number | null }>(
      `SELECT active_pet_id AS id, active_pet_revision AS revision, active_pet_changed_at AS changedAt
       FROM accounts WHERE id = ?`,
      accountId,
    );
    return {
      activePetId: row?.id ?? null,
      activePetRevision: row?.revision ?? 0,
      activePetChangedAt: row?.changedAt ? new Date(row.changedAt).toISOString() : null,
    };
  }

  function write(
    pet: StoredPet,
    state: StoredRecord,
    economy: EconomyRecord,
    changes: Partial<PetAuthority> = {},
    savedAt = now(),
  ): PetResponse {
    const revision = pet.revision + 1;
    const authority = { ...pet.authority, lastSave: null, ...changes };
    const merged = withAuthority(state, pet.id, revision, authority, economy);
    database.run(
      "UPDATE pets SET revision = ?, saved_at = ?, authority = ?, state = ? WHERE id = ?",
      revision,
      savedAt,
      JSON.stringify(authority),
      JSON.stringify(merged),
      pet.id,
    );
    return { id: pet.id, state: merged, stateRevision: revision };
  }

  return {
    find: (accountId, petId) => readPet(select(COLUMNS, accountId, petId)),
    load: (accountId, petId) =>
      readLoadedPet(select(`${COLUMNS}, state`, accountId, petId), economies.read(accountId)),
    list(accountId) {
      const economy = economies.read(accountId);
      return database
        .all<PetRow>(`SELECT ${COLUMNS}, state FROM pets WHERE account_id = ? ORDER BY id`, accountId)
        .map((row) => readLoadedPet(row, economy));
    },

    add(accountId, state, economy, authority) {
      const { lastInsertRowid } = database.run(
        "INSERT INTO pets (account_id, revision, saved_at, authority, state) VALUES (?, 0, ?, '{}', '{}')",
        accountId,
        now(),
      );
      const pet = { id: Number(lastInsertRowid), accountId, revision: 0, savedAt: now(), authority };
      return write(pet, state, economy);
    },
    write,
    updateAuthority({ id, authority }, changes) {
      database.run(
        "UPDATE pets SET authority = ? WHERE id = ?",
        JSON.stringify({ ...authority, ...changes }),
        id,
      );
    },

    remove({ id }) {
      database.run("DELETE FROM pets WHERE id = ?", id);
    },

    selection,
    select(accountId, petId) {
      if (selection(accountId).activePetId === petId) return;
      database.run(
        `UPDATE accounts SET active_pet_id = ?, active_pet_revision = active_pet_revision + 1,
         active_pet_changed_at = ? WHERE id = ?`,
        petId,
        now(),
        accountId,
      );
    },
  };
}

export function newAuthority(identity: Identity): PetAuthority {
  return {
    identity,
    simulationRevision: 1,
    memories: normalizeMemoryInventory(null),
    careSequence: 0,
    eventSequence: 0,
    settledCare: [],
    nextEvolutionAt: 0,
    lastSave: null,
  };
}

function readPet(row: Omit<PetRow, "state">): StoredPet {
  const { id, account_id: accountId, revision, saved_at: savedAt } = row;
  // Older rows have no `settledCare`.
  const authority = { settledCare: [], ...JSON.parse(row.authority) };
  return { id, accountId, revision, savedAt, authority };
}

function readLoadedPet(row: PetRow, economy: EconomyRecord): LoadedPet {
  return { ...readPet(row), state: { ...JSON.parse(row.state), ...energyOf(economy) } };
}

/** Energy belongs to the account and overrides the value in the pet's state. */
function energyOf({ energy, maxEnergy, sleepEnergyProgressSeconds }: EconomyRecord): PetSaveRecord {
  return { energy, maxEnergy, _sleepEnergyProgressSeconds: sleepEnergyProgressSeconds };
}

/** Overwrites the server-owned fields in a client's state. */
function withAuthority(
  state: StoredRecord,
  id: number,
  revision: number,
  { identity, simulationRevision, memories, careSequence, settledCare }: PetAuthority,
  economy: EconomyRecord,
): StoredRecord {
  const { _serverProgression: _, ...own } = state;
  return {
    ...own,
    ...energyOf(economy),
    id,
    cloudPetId: id,
    _serverStateRevision: revision,
    _serverSimulationRevision: simulationRevision,
    _serverCompetitiveIdentity: { ...identity },
    _serverCareAuthority: { lastSequence: careSequence, settledActionIds: settledCare },
    ombriMemoryInventory: memories,
    _pendingCareActions: [],
    _pendingProgressionEvents: [],
  };
}
