import type { Hono } from "hono";
import { canonicalRosters } from "../src/data/runtime-canonical-rosters";
import { createApp } from "./app";
import { openDatabase } from "./database";
import type { Settings } from "./settings";
import { tables } from "./tables";

export interface GameServer {
  app: Hono;
  close(): void;
}

/** Everything behind the port: the players' data and the app that answers from them. */
export function openGameServer({ dataFolder }: Settings, pageFolder: string): GameServer {
  const database = openDatabase(dataFolder, tables);
  const rosterIds = canonicalRosters.map(({ id }) => id);
  const app = createApp({ pageFolder, rosterIds, now: () => new Date() });
  return { app, close: () => database.close() };
}
