import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { PetAnswer } from "../src/cloud/client/answers";
import { type CloudClient, createCloudClient } from "../src/cloud/client/cloud-client";
import { memoryStorage } from "../src/cloud/testing";
import { buildInitialSave } from "../src/core/saving/initial-save";
import { summarizePet } from "../src/core/saving/pet-summary";
import { canonicalRosters } from "../src/data/runtime-canonical-rosters";
import { mulberry32 } from "../src/shared/random";
import { openGameServer } from "./game-server";

export const PASSWORD = "correct horse";

/** A whole server on a folder of its own, whose clock stands still between requests, and pages that speak to it. */
export function testServer({ pageFolder = "", longestWaitSeconds = Number.POSITIVE_INFINITY } = {}) {
  const dataFolder = mkdtempSync(join(tmpdir(), "zelvo-server-"));
  const clock = { now: Date.parse("2026-03-04T12:00:00Z") };
  const open = () =>
    openGameServer({ port: 0, host: "", dataFolder, longestWaitSeconds }, pageFolder, {
      now: () => clock.now,
      random: mulberry32(1),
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
    dataFolder,
    clock,
    page,
    request: (path: string, init?: RequestInit) => game.app.request(path, init),
    pass(seconds: number): void {
      clock.now += seconds * 1000;
    },
    restart(): void {
      game.close();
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
    /** Lays an egg for the player. */
    hatch(client: CloudClient, rosterId = "bazok-v1"): Promise<PetAnswer> {
      const state = buildInitialSave(canonicalRosters, rosterId, {}, clock.now);
      return client.createPet({ rosterId, state, summary: summarizePet(state) });
    },
  };
}
