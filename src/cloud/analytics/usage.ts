import { errorMessage } from "../../shared/errors";
import { createUuid } from "../../shared/ids";
import type { Logger } from "../../shared/logger";
import type { KeyValueStore } from "../../shared/storage";
import type { GameAccessRecord } from "../client/endpoints";

const SESSION_KEY = "zelvo_game_access_session_id";
const SEEN_AT_KEY = "zelvo_game_access_session_seen_at";
const VISITOR_KEY = "zelvo_game_access_visitor_id";
const VALID_ID = /^[\w:-]{16,128}$/;

const SESSION_TIMEOUT_MS = 30 * 60_000;
/** The player counts as present for this long after an interaction. */
const PRESENCE_MS = 60_000;
const HEARTBEAT_MS = 15_000;
const MAX_SECONDS_PER_REPORT = 60;

export interface UsageDeps {
  send(report: GameAccessRecord): Promise<unknown>;
  window: Pick<Window, "addEventListener" | "setInterval" | "innerWidth"> & {
    document: Pick<Document, "hidden" | "hasFocus" | "addEventListener">;
    history: Pick<History, "pushState" | "replaceState">;
    location: Pick<Location, "pathname">;
  };
  storage: KeyValueStore;
  tabStorage: KeyValueStore;
  now(): number;
  logger: Logger;
}

/** Reports, for the life of the page, when a visit starts and ends and how long the player was present. */
export function startUsageAnalytics({ send, window, storage, tabStorage, now, logger }: UsageDeps): void {
  const { document, history, location } = window;
  const seenAt = Number(tabStorage.get(SEEN_AT_KEY));
  if (seenAt > 0 && now() - seenAt >= SESSION_TIMEOUT_MS) tabStorage.remove(SESSION_KEY);
  const sessionId = storedId(tabStorage, SESSION_KEY, "session");
  const visitorId = storedId(storage, VISITOR_KEY, "visitor");
  const currentPath = () => location.pathname || "/game";

  let path = currentPath();
  let interactedAt = now();
  let countedUntil = now();
  let unreportedMs = 0;
  let isActive = false;
  let hasEnded = false;

  function countPresence(): void {
    if (isActive) unreportedMs += Math.max(0, Math.min(now(), interactedAt + PRESENCE_MS) - countedUntil);
    countedUntil = now();
    isActive = !document.hidden && document.hasFocus();
  }

  function interact(): void {
    countPresence();
    interactedAt = now();
  }

  function report(event: NonNullable<GameAccessRecord["event"]>): void {
    if (hasEnded) return;
    countPresence();
    const activeSeconds = Math.min(MAX_SECONDS_PER_REPORT, Math.floor(unreportedMs / 1000));
    unreportedMs -= activeSeconds * 1000;
    tabStorage.set(SEEN_AT_KEY, String(now()));
    send({ event, sessionId, visitorId, path, viewportWidth: window.innerWidth, activeSeconds }).catch(
      (error) => logger.warn(`Game usage could not be recorded: ${errorMessage(error)}`),
    );
  }

  function followPath(): void {
    if (currentPath() === path) return;
    path = currentPath();
    report("pageview");
  }

  for (const type of ["pointerdown", "keydown", "scroll", "touchstart"]) {
    window.addEventListener(type, interact, { passive: true, capture: true });
  }
  window.addEventListener("focus", interact);
  window.addEventListener("blur", countPresence);
  document.addEventListener("visibilitychange", () => (document.hidden ? report("heartbeat") : interact()));
  window.addEventListener("popstate", followPath);
  for (const name of ["pushState", "replaceState"] as const) {
    const original = history[name].bind(history);
    history[name] = (...entry) => {
      original(...entry);
      followPath();
    };
  }
  window.addEventListener("pagehide", () => {
    report("end");
    hasEnded = true;
  });
  window.addEventListener("pageshow", () => {
    if (!hasEnded) return;
    interact();
    unreportedMs = 0;
    hasEnded = false;
    report("start");
  });
  window.setInterval(() => report("heartbeat"), HEARTBEAT_MS);
  report("start");
}

function storedId(store: KeyValueStore, key: string, prefix: string): string {
  const stored = store.get(key) ?? "";
  if (VALID_ID.test(stored)) return stored;
  const id = `${prefix}_${createUuid().replaceAll("-", "_")}`;
  store.set(key, id);
  return id;
}
