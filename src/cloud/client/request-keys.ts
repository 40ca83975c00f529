import { createUuid } from "../../shared/ids";
import type { KeyValueStore } from "../../shared/storage";

export type RequestKind =
  "hatch" | "evolution" | "narrative" | "training:issue" | "training:complete" | "checkout";

/** Creates an idempotency key: a request retried with the same key takes effect once. */
export function createRequestKey(kind: RequestKind): string {
  return `${kind}:${createUuid()}`;
}

export interface BattleMutation {
  operation: "ranked" | "challenge" | "invite";
  /** The id of the pet, defender or recipient. */
  target?: number | string | null | undefined;
  /** The chosen battle form. */
  variant?: string | undefined;
}

export interface BattleRequestKey {
  storageKey: string;
  key: string;
}

/** Returns the battle's idempotency key. It is stored, so a retry after a reload starts no second battle. */
export function battleRequestKey(
  storage: KeyValueStore,
  userId: string | null,
  { operation, target, variant }: BattleMutation,
): BattleRequestKey {
  const targetId = target || "active";
  const storageKey = ["zelvo_battle_request", userId || "anonymous", operation, targetId, variant || "base"]
    .map(encodeURIComponent)
    .join(":");
  const stored = storage.get(storageKey);
  if (stored?.startsWith("battle:")) return { storageKey, key: stored };
  const key = `battle:${operation}:${targetId}:${createUuid()}`;
  storage.set(storageKey, key);
  return { storageKey, key };
}

/** Removes the key of a settled request, unless another tab has stored a new one since. */
export function clearBattleRequestKey(storage: KeyValueStore, { storageKey, key }: BattleRequestKey): void {
  if (storage.get(storageKey) === key) storage.remove(storageKey);
}
