import { COMPETITIVE_VERSION, readProgressionCounters } from "../../src/core/queues/progression-counters";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type { EconomyRecord } from "../../src/data/economy";
import type { CompetitiveIdentity } from "../../src/data/pet-fields";
import type { PetSaveRecord } from "../../src/data/save-record";
import { CodedError } from "../../src/shared/errors";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import { conflict, tooLargeError } from "../errors";
import { NO_GUARD } from "../leases/lease-lock";
import { createMemoryInventories } from "../memory-cards/inventories";

/** A pet's species, when it became that, and when it may next evolve. */
export interface Identity {
  speciesName: string;
  /** ISO date-time, like `evolutionReadyAt`. */
  changedAt: string;
  evolutionReadyAt: string;
  verified: true;
  /** How long it has stood still in the storage since then. */
  storedMs?: number;
}

/** The pet fields that only the server may set. */
export interface PetAuthority {
  identity: Identity;
  simulationRevision: number;
  /** The highest sequence that was settled in each queue. */
  careSequence: number;
  eventSequence: number;
  /** The last care action id of each recent save. Sequences are not enough, since two tabs can share them. */
  settledCare: string[];
  settledEvents: string[];
  /** The last care mistake for each kind of call, and the page that reported it. */
  lastMistakes: Partial<Record<string, { pageId: string; at: number }>>;
  /** Energy paid for event battles on the page whose results no save has brought yet. */
  paidBattles: number;
  /** The game was paused at the last save. */
  paused: boolean;
  /** The end of the cooldown after a failed roll, in epoch milliseconds. */
  nextEvolutionAt: number;
  /** The last client save; null once anything else has changed the pet. */
  lastSave: SaveMark | null;
  /** When the pet stopped being the active one, in epoch milliseconds. It stands still until it is active again. */
  storedAt?: number | undefined;
  /** A keepsake: uploaded from an old local save, or fused with such a pet. It counts for nothing beyond itself. */
  imported?: boolean;
  /** How often the pet has been reborn. */
  life?: number;
}

export interface SaveMark {
  deviceId: string;
  pageId: string;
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
  /** Like `load`, for what only the active pet can begin. Throws if the pet is in the storage, where it stands still. */
  loadActive(accountId: number, petId: number): LoadedPet;
  /** Like `load`, but faster: the state has the energy of its last write, and no memory cards. */
  loadAsWritten(accountId: number, petId: number): LoadedPet;
  list(accountId: number): LoadedPet[];
  /** The pets that can open or pay for something. */
  listWithoutKeepsakes(accountId: number): LoadedPet[];
  /**
   * Throws if a page may not store this many bytes with the pet. Check before anything is drawn: a player could repeat a
   * save that is refused afterwards until the server's luck suits them. What the server itself adds is small, and is
   * never refused.
   */
  assertFits(pet: StoredPet, size: number): void;
  add(accountId: number, state: StoredRecord, economy: EconomyRecord, authority: PetAuthority): PetResponse;
  /** Stores a new state under the next revision, with the account's current energy. Takes over `state`. */
  write(
    pet: StoredPet,
    state: StoredRecord,
    economy: EconomyRecord,
    authority?: Partial<PetAuthority>,
    savedAt?: number,
  ): PetResponse;
  /** Updates server-only fields without raising the revision, so that the client's copy stays current. */
  updateAuthority(pet: StoredPet, changes: Partial<PetAuthority>): void;
  /** Discards the time since the last save, for a pet that stood still. */
  skipTimeAway(pet: LoadedPet): LoadedPet;
  remove(pet: StoredPet): void;
  selection(accountId: number): Selection;
  /** Makes this the active pet. It goes on from where it stood still, and the last one stands still from now on. */
  select(accountId: number, petId: number | null): void;
}

interface PetRow {
  id: number;
  account_id: number;
  revision: number;
  saved_at: number;
  authority: string;
  /** Null if the account has no active pet. */
  is_active: 0 | 1 | null;
  state: string;
}

/** An honest state has about 6,000 bytes, and at most twice as many. */
const NORMAL_SAVE_BYTES = 16 * 1024;
const MAX_SAVE_BYTES = 128 * 1024;
/** For all pets of an account, since many requests read them all. A save of normal size is stored in any case. */
const MAX_TOTAL_BYTES = 1024 * 1024;

/** Also fills in the fields that older rows lack. */
const AUTHORITY_DEFAULTS = {
  settledCare: [],
  settledEvents: [],
  lastMistakes: {},
  paidBattles: 0,
  paused: false,
};

const COLUMNS = `id, account_id, revision, saved_at, authority,
  id = (SELECT active_pet_id FROM accounts WHERE accounts.id = account_id) AS is_active`;

export function createPets(
  database: Database,
  economies: Economies,
  now: () => number,
  guard = NO_GUARD,
): Pets {
  const memoryInventories = createMemoryInventories(database);
  const cardsOf = (accountId: number) => ({ ombriMemoryInventory: memoryInventories.read(accountId) });
  const accountFields = (accountId: number) => ({
    ...energyOf(economies.read(accountId)),
    ...cardsOf(accountId),
  });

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

  function assertFits({ id, accountId }: StoredPet, size: number): void {
    if (size <= NORMAL_SAVE_BYTES) return;
    const others = database.get<{ size: number }>(
      "SELECT total(octet_length(state)) AS size FROM pets WHERE account_id = ? AND id <> ?",
      accountId,
      id,
    );
    if (size > MAX_SAVE_BYTES || size + (others?.size ?? 0) > MAX_TOTAL_BYTES) {
      throw tooLargeError("This save is too large");
    }
  }

  function write(
    pet: StoredPet,
    state: StoredRecord,
    economy: EconomyRecord,
    changes: Partial<PetAuthority> = {},
    savedAt = now(),
  ): PetResponse {
    guard.assertMayChange(pet.accountId);
    const revision = pet.revision + 1;
    const authority = { ...pet.authority, lastSave: null, ...changes };
    const merged = withAuthority(state, pet.id, revision, authority, economy, savedAt);
    database.run(
      "UPDATE pets SET revision = ?, saved_at = ?, authority = ?, state = ? WHERE id = ?",
      revision,
      savedAt,
      JSON.stringify(authority),
      JSON.stringify(merged),
      pet.id,
    );
    guard.onPetWritten(pet, revision);
    return { id: pet.id, state: Object.assign(merged, cardsOf(pet.accountId)), stateRevision: revision };
  }

  function updateAuthority({ id, accountId, authority }: StoredPet, changes: Partial<PetAuthority>): void {
    guard.assertMayChange(accountId);
    database.run(
      "UPDATE pets SET authority = ? WHERE id = ?",
      JSON.stringify({ ...authority, ...changes }),
      id,
    );
  }

  function list(accountId: number): LoadedPet[] {
    const fields = accountFields(accountId);
    return database
      .all<PetRow>(`SELECT ${COLUMNS}, state FROM pets WHERE account_id = ? ORDER BY id`, accountId)
      .map((row) => readLoadedPet(row, fields));
  }

  const find = (accountId: number, petId: number) => readPet(select(COLUMNS, accountId, petId));
  const load = (accountId: number, petId: number) =>
    readLoadedPet(select(`${COLUMNS}, state`, accountId, petId), accountFields(accountId));

  return {
    find,
    load,
    loadActive(accountId, petId) {
      const pet = load(accountId, petId);
      if (pet.authority.storedAt) throw conflict("PET_STORED", "This Ombrix is in the storage");
      return pet;
    },
    loadAsWritten: (accountId, petId) => readLoadedPet(select(`${COLUMNS}, state`, accountId, petId)),
    list,
    listWithoutKeepsakes: (accountId) => list(accountId).filter(({ authority }) => !authority.imported),
    assertFits,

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
    updateAuthority,

    skipTimeAway(pet) {
      const savedAt = now();
      database.run("UPDATE pets SET saved_at = ? WHERE id = ?", savedAt, pet.id);
      return { ...pet, savedAt, state: { ...pet.state, lastPlayed: savedAt } };
    },

    remove({ id, accountId }) {
      guard.assertMayChange(accountId);
      database.run("DELETE FROM pets WHERE id = ?", id);
    },

    selection,
    select(accountId, petId) {
      const { activePetId } = selection(accountId);
      if (activePetId === petId) return;
      guard.assertMayChange(accountId);
      if (activePetId !== null) updateAuthority(find(accountId, activePetId), { storedAt: now() });
      if (petId !== null) {
        const pet = find(accountId, petId);
        updateAuthority(pet, awakened(pet.authority, now()));
        database.run("UPDATE pets SET saved_at = ? WHERE id = ?", now(), petId);
      }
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

export function toPetResponse({ id, revision, state }: LoadedPet): PetResponse {
  return { id, state, stateRevision: revision };
}

/** The pet as it takes in another one: what comes of a keepsake is one too. */
export function absorbing(pet: LoadedPet, { authority: { imported } }: StoredPet): LoadedPet {
  return imported ? { ...pet, authority: { ...pet.authority, imported } } : pet;
}

/** Moves the pet's waits on by the time in which it stood still. */
function awakened({ identity, nextEvolutionAt, storedAt }: PetAuthority, now: number): Partial<PetAuthority> {
  const restMs = Math.max(0, now - (storedAt ?? now));
  const evolutionReadyAt = new Date(Date.parse(identity.evolutionReadyAt) + restMs).toISOString();
  return {
    identity: { ...identity, evolutionReadyAt, storedMs: (identity.storedMs ?? 0) + restMs },
    nextEvolutionAt: nextEvolutionAt + restMs,
    storedAt: undefined,
  };
}

export function newAuthority(identity: Identity): PetAuthority {
  return {
    identity,
    simulationRevision: 1,
    careSequence: 0,
    eventSequence: 0,
    ...AUTHORITY_DEFAULTS,
    nextEvolutionAt: 0,
    lastSave: null,
  };
}

function readPet(row: Omit<PetRow, "state">): StoredPet {
  const { id, account_id: accountId, revision, saved_at: savedAt } = row;
  const authority: PetAuthority = { ...AUTHORITY_DEFAULTS, ...JSON.parse(row.authority) };
  // Only the selection decides whether a pet is stored. The mark says since when, and an older server leaves it as it is.
  authority.storedAt = row.is_active ? undefined : (authority.storedAt ?? savedAt);
  return { id, accountId, revision, savedAt, authority };
}

function readLoadedPet(row: PetRow, accountFields?: object): LoadedPet {
  const pet = readPet(row);
  // Both may have changed since the state was written.
  const current = { lastPlayed: pet.savedAt, _serverCompetitiveIdentity: publicIdentity(pet.authority) };
  return { ...pet, state: Object.assign(JSON.parse(row.state), accountFields, current) };
}

/** Energy belongs to the account and overrides the value in the pet's state. */
function energyOf(economy: EconomyRecord): PetSaveRecord {
  const { energy, maxEnergy, sleepEnergyProgressSeconds, sleepEnergyTotalPoints } = economy;
  return {
    energy,
    maxEnergy,
    _sleepEnergyProgressSeconds: sleepEnergyProgressSeconds,
    _sleepEnergyTotalPoints: sleepEnergyTotalPoints,
  };
}

/** The identity as the page gets it, which tells it whether the pet is a keepsake. */
function publicIdentity({ identity, imported }: PetAuthority): CompetitiveIdentity {
  return { ...identity, ...(imported && { imported }) };
}

/** Overwrites the server-owned fields in a client's state. */
function withAuthority(
  state: StoredRecord,
  id: number,
  revision: number,
  authority: PetAuthority,
  economy: EconomyRecord,
  savedAt: number,
): StoredRecord {
  const { simulationRevision, careSequence, settledCare, eventSequence } = authority;
  const counters = readProgressionCounters(state);
  // In place: copying some 200 fields would take a tenth of a save's time.
  return Object.assign(state, energyOf(economy), {
    id,
    cloudPetId: id,
    lastPlayed: savedAt,
    _serverStateRevision: revision,
    _serverSimulationRevision: simulationRevision,
    _serverCompetitiveIdentity: publicIdentity(authority),
    _serverProgression: {
      version: COMPETITIVE_VERSION,
      counters,
      competitiveCounters: counters,
      lastSequence: eventSequence,
      updatedAt: new Date(savedAt).toISOString(),
    },
    _serverCareAuthority: { lastSequence: careSequence, settledActionIds: settledCare },
    // The account's cards are added to each response, never stored with a pet.
    ombriMemoryInventory: undefined,
    _pendingCareActions: [],
    _pendingProgressionEvents: [],
  });
}
