import { chmodSync, closeSync, existsSync, mkdirSync, openSync, rmSync } from "node:fs";
import { join } from "node:path";
import Libsql from "libsql";
import { errorCode, errorMessage } from "../../src/shared/errors";

const OWNER_ONLY = 0o600;

/** How long a server that is shutting down may take to free the folder. */
const MAX_LOCK_WAIT_MS = 2000;

/** Creates the folder and the file if they are missing, readable by their owner only. Returns the file's path. */
function ensureFile(folder: string, name: string): string {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const path = join(folder, name);
  // An existing file must not be opened here: closing any descriptor drops all of this process's locks on it.
  if (!existsSync(path)) closeSync(openSync(path, "a", OWNER_ONLY));
  return path;
}

/**
 * Keeps other servers out of the data folder until this process ends, however it ends. Throws one sentence if another
 * server uses it. The database itself stays open to backups.
 */
export function lockDataFolder(folder: string): void {
  const lock = new Libsql(ensureFile(folder, "server.lock"));
  try {
    lock.pragma(`busy_timeout = ${MAX_LOCK_WAIT_MS}`);
    // A killed server leaves no journal behind.
    lock.pragma("journal_mode = MEMORY");
    lock.exec("BEGIN EXCLUSIVE");
  } catch (error) {
    lock.close();
    if (errorCode(error) !== "SQLITE_BUSY") throw error;
    throw new Error(
      `Another server is using the data in ${folder}. Stop it, or set ZELVO_DATA to another folder.`,
    );
  }
  // Without a reference, the lock would end with the next garbage collection.
  process.once("exit", () => lock.close());
}

/** Opens the file, readable by its owner only. Throws one sentence that names it if it is damaged. */
export function openDatabaseFile(folder: string): Libsql.Database {
  const path = ensureFile(folder, "zelvo.db");
  // SQLite gives its side files the mode of the main one.
  for (const file of [path, `${path}-wal`, `${path}-shm`]) if (existsSync(file)) chmodSync(file, OWNER_ONLY);

  // The driver leaves the name empty.
  const file = Object.assign(new Libsql(path), { name: path });
  try {
    // Wait for the lock while another program, such as a restore, writes to the file.
    file.pragma("busy_timeout = 5000");
    file.pragma("journal_mode = WAL");
    file.pragma("foreign_keys = ON");
    const [result] = file.prepare("PRAGMA quick_check(1)").all() as { quick_check: string }[];
    if (result?.quick_check !== "ok") throw new Error("corrupt");
  } catch (cause) {
    file.close();
    if (!/corrupt|malformed|not a database/.test(errorMessage(cause))) throw cause;
    throw new Error(`${path} is damaged: restore it from a backup, or move it away to start afresh.`, {
      cause,
    });
  }
  return file;
}

/** Writes a consistent copy beside the file, replacing the previous one. */
export function backUp(file: Libsql.Database, folder: string): void {
  const path = join(folder, "zelvo-before-migration.db");
  rmSync(path, { force: true });
  closeSync(openSync(path, "w", OWNER_ONLY));
  file.prepare("VACUUM INTO ?").run(path);
}
