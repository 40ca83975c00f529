import { chmodSync, closeSync, existsSync, mkdirSync, openSync, rmSync } from "node:fs";
import { join } from "node:path";
import Libsql from "libsql";
import { errorMessage } from "../../src/shared/errors";

const OWNER_ONLY = 0o600;

/** Opens the file, readable by its owner only. Throws one sentence that names it if it is damaged. */
export function openDatabaseFile(folder: string): Libsql.Database {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const path = join(folder, "zelvo.db");
  // SQLite gives its side files the mode of the main one. An existing file must not be opened here: closing any
  // descriptor drops all of this process's locks on it.
  if (!existsSync(path)) closeSync(openSync(path, "a", OWNER_ONLY));
  for (const file of [path, `${path}-wal`, `${path}-shm`]) if (existsSync(file)) chmodSync(file, OWNER_ONLY);

  // The driver leaves the name empty.
  const file = Object.assign(new Libsql(path), { name: path });
  try {
    // Wait for the lock if a second server, such as "npm run dev", uses the same folder.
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
