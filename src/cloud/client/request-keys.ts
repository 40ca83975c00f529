import { createUuid } from "../../shared/ids";
import type { KeyValueStore } from "../../shared/storage";

export type RequestKind =
  "hatch" | "evolution" | "narrative" | "training:issue" | "training:complete" | "checkout";

/** A request that is repeated with its key takes effect once. */
export function newRequestKey(kind: RequestKind): string {
  return `${kind}:${createUuid()}`;
}

export interface BattleMutation {
  operation: "ranked" | "challenge" | "invite";
  /** The creature, the defender or the recipient. */
  target?: number | string | null | undefined;
  /** The chosen battle form. */
  variant?: string | undefined;
}

export interface BattleRequestKey {
  storageKey: string;
  key: string;
}

/** The key of a battle that is asked for outlasts a reload, so that a second try starts no second battle. */
export function battleRequestKey(
  storage: KeyValueStore,
  userId: string | null,
  { operation, target, variant }: BattleMutation,
): BattleRequestKey {
  const aim = target || "active";
  const storageKey = ["zelvo_battle_request", userId || "anonymous", operation, aim, variant || "base"]
    .map(encodeURIComponent)
    .join(":");
  const stored = storage.get(storageKey);
  if (stored?.startsWith("battle:")) return { storageKey, key: stored };
  const key = `battle:${operation}:${aim}:${createUuid()}`;
  storage.set(storageKey, key);
  return { storageKey, key };
}

/** Forgets a settled request; another page may have begun a new one under the same name. */
export function clearBattleRequestKey(storage: KeyValueStore, { storageKey, key }: BattleRequestKey): void {
  if (storage.get(storageKey) === key) storage.remove(storageKey);
}
