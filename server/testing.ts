import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type CloudClient, createCloudClient } from "../src/cloud/client/cloud-client";
import { CloudRequestError } from "../src/cloud/client/request-error";
import type { PetResponse } from "../src/cloud/client/responses";
import { memoryStorage } from "../src/cloud/testing";
import { buildInitialSave } from "../src/core/saving/initial-save";
import { cloudPetSummary } from "../src/core/saving/pet-summary";
import { canonicalRosters } from "../src/data/built-in/canonical-rosters";
import type { EconomyRecord } from "../src/data/economy";
import type { PetSaveRecord } from "../src/data/save-record";
import { mulberry32 } from "../src/shared/random";
import { createAlbums } from "./accounts/album";
import { openGameServer } from "./game-server";
import { createSeeder, type PetSeed } from "./seeding";
import { readSettings } from "./settings";

export const PASSWORD = "correct horse";

/** Returns the status and code of a rejected request. Throws if the request succeeds. */
export async function rejectionOf(
  response: Promise<unknown>,
): Promise<{ status?: number; code?: string | null }> {
  try {
    await response;
  } catch (error) {
    if (error instanceof CloudRequestError) return { status: error.status, code: error.code };
    throw error;
  }
  throw new Error("The request was not rejected");
}

/**
 * A real server with a temporary data folder and a manual clock, plus clients for it. Without `isSeeded`, it draws
 * its own luck.
 */
export function testServer({
  isSeeded = true,
  pageFolder = "",
  maxWaitSeconds = Number.POSITIVE_INFINITY,
  env = {},
  fetch = undefined as typeof globalThis.fetch | undefined,
} = {}) {
  let dataFolder = mkdtempSync(join(tmpdir(), "zelvo-server-"));
  const clock = { now: Date.parse("2026-03-04T12:00:00Z") };
  const luck: { draw: number | null } = { draw: null };
  const seeded = mulberry32(1);
  const log: string[] = [];
  function open() {
    const opened = openGameServer(
      { ...readSettings({ ...env, ZELVO_DATA: dataFolder }), maxWaitSeconds },
      pageFolder,
      {
        now: () => clock.now,
        ...(isSeeded && { random: () => luck.draw ?? seeded() }),
        passwordCost: { N: 2, r: 1, p: 1 },
        fetch,
        log: (text) => log.push(text),
      },
    );
    // No test survives a power cut, and waiting for the disk takes most of a request's time.
    opened.database.all("PRAGMA synchronous = OFF");
    return opened;
  }
  let game = open();
  const seeder = () => createSeeder(game.database, () => clock.now, maxWaitSeconds);

  /** A client on a new device. */
  function page(userAgent = "Browser"): CloudClient {
    return createCloudClient({
      storage: memoryStorage(),
      fetch: async (path, init) => game.app.request(String(path), init),
      userAgent,
      isOnline: () => true,
      now: () => clock.now,
    });
  }

  return {
    /** Set `draw` to fix the result of every random draw. */
    luck,
    /** The notices for the operator. */
    log,
    game: () => game,
    dataFolder: () => dataFolder,
    page,
    request: (path: string, init?: RequestInit) => game.app.request(path, init),
    database: () => game.database,
    now: () => clock.now,
    pass(seconds: number): void {
      clock.now += seconds * 1000;
    },
    restart(): void {
      game.close();
      game = open();
    },
    /** Restarts from the files as they are on disk now, as after a crash. */
    kill(): void {
      const left = mkdtempSync(join(tmpdir(), "zelvo-server-"));
      cpSync(dataFolder, left, { recursive: true });
      game.close();
      rmSync(dataFolder, { recursive: true });
      dataFolder = left;
      game = open();
    },
    close(): void {
      game.close();
      rmSync(dataFolder, { recursive: true });
    },
    /** Registers a player and returns their client. */
    async player(username: string): Promise<CloudClient> {
      const client = page();
      await client.register(username, `${username}@example.org`, PASSWORD);
      return client;
    },
    /** Gives the player an active pet: an egg, or any species with any fields. */
    async give(client: CloudClient, seed: PetSeed = {}): Promise<PetResponse> {
      return client.activatePet(seeder().pet(Number(client.userId), seed).id);
    },
    /** Overwrites fields of a stored pet, the server's own included. */
    changePet: (client: CloudClient, petId: number, seed: PetSeed) =>
      seeder().changePet(Number(client.userId), petId, seed),
    /** Records a species as if one of the player's pets had become it. */
    earnSpecies: (client: CloudClient, rosterId: string, name: string) =>
      createAlbums(game.database).earn(Number(client.userId), rosterId, name),
    /** Overwrites fields of the player's economy, such as `bits`, `energy` and `inventory`. */
    setEconomy: (client: CloudClient, fields: Partial<EconomyRecord>) =>
      seeder().economy(Number(client.userId), fields),
    /** Requests a new egg as the page does. */
    hatch(client: CloudClient, fields: PetSaveRecord = {}, key?: string): Promise<PetResponse> {
      const state = { ...buildInitialSave(canonicalRosters, "bazok-v1", {}, clock.now), ...fields };
      return client.createPet({ rosterId: "bazok-v1", state, summary: cloudPetSummary(state) }, key);
    },
  };
}
