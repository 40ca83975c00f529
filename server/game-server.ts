import type { Hono } from "hono";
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
  const app = createApp({ pageFolder, rosterIds: [], now: () => new Date() });
  return { app, close: () => database.close() };
}
