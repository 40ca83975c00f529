import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { PetAnswer } from "../src/cloud/client/answers";
import { type CloudClient, createCloudClient } from "../src/cloud/client/cloud-client";
import { CloudRequestError } from "../src/cloud/client/request-error";
import { memoryStorage } from "../src/cloud/testing";
import { buildInitialSave } from "../src/core/saving/initial-save";
import { summarizePet } from "../src/core/saving/pet-summary";
import { canonicalRosters } from "../src/data/built-in/canonical-rosters";
import type { PetSaveRecord } from "../src/data/save-record";
import { mulberry32 } from "../src/shared/random";
import { openGameServer } from "./game-server";

export const PASSWORD = "correct horse";

/** How a request was refused; fails when it was not. */
export async function refusalOf(
  answer: Promise<unknown>,
): Promise<{ status?: number; code?: string | null }> {
  try {
    await answer;
  } catch (error) {
    if (error instanceof CloudRequestError) return { status: error.status, code: error.code };
    throw error;
  }
  throw new Error("The request was not refused");
}

/** A whole server on a folder of its own, whose clock stands still between requests, and pages that speak to it. */
export function testServer({ pageFolder = "", longestWaitSeconds = Number.POSITIVE_INFINITY } = {}) {
  let dataFolder = mkdtempSync(join(tmpdir(), "zelvo-server-"));
  const clock = { now: Date.parse("2026-03-04T12:00:00Z") };
  const luck: { draw: number | null } = { draw: null };
  const seeded = mulberry32(1);
  const open = () =>
    openGameServer({ port: 0, host: "", dataFolder, longestWaitSeconds }, pageFolder, {
      now: () => clock.now,
      random: () => luck.draw ?? seeded(),
      passwordCost: { N: 2, r: 1, p: 1 },
    });
  let game = open();

  /** A page on a device that has never been here. */
  function page(): CloudClient {
    return createCloudClient({
      storage: memoryStorage(),
      fetch: async (path, init) => game.app.request(String(path), init),
      userAgent: "Browser",
      isOnline: () => true,
      now: () => clock.now,
    });
  }

  return {
    /** What every draw gives, as long as it is set. */
    luck,
    page,
    request: (path: string, init?: RequestInit) => game.app.request(path, init),
    now: () => clock.now,
    pass(seconds: number): void {
      clock.now += seconds * 1000;
    },
    restart(): void {
      game.close();
      game = open();
    },
    /** Goes on with what stands on the disk now, as after a kill. */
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
    /** The page of a player who has just registered. */
    async player(username: string): Promise<CloudClient> {
      const client = page();
      await client.register(username, `${username}@example.org`, PASSWORD);
      return client;
    },
    /** Gives the player an egg, or a creature that has grown up elsewhere. */
    give(client: CloudClient, grown: PetSaveRecord = {}, key?: string): Promise<PetAnswer> {
      const egg = buildInitialSave(canonicalRosters, "bazok-v1", {}, clock.now);
      const state = { ...egg, ...grown };
      return client.createPet({ rosterId: "bazok-v1", state, summary: summarizePet(state) }, key);
    },
  };
}
