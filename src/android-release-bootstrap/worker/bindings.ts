import { recordOrEmpty } from "../../shared/records";
import { isReleaseId } from "../format/constants";
import { jsonResponse } from "./bodies";
import { RELEASE_CLIENT_BINDING_KEY, RELEASE_META_CACHE } from "./cache-names";
import type { WorkerContext } from "./context";

// A window is bound to the release that it started with, so two releases can run side by side without mixing files.

/** The binding of a window that runs no release. */
export const PUBLIC_CLIENT_BINDING = "public";

const MAX_CLIENT_ID_LENGTH = 512;

/** Returns "" for an id that cannot be bound. */
export function usableClientId(clientId: string): string {
  const id = clientId.trim();
  return id.length <= MAX_CLIENT_ID_LENGTH ? id : "";
}

function clientReleaseBindingUrl({ scope }: WorkerContext, clientId: string): string {
  return `${scope}${RELEASE_CLIENT_BINDING_KEY}?${new URLSearchParams({ clientId })}`;
}

/** Binds a window to a release id or to `PUBLIC_CLIENT_BINDING`. */
export async function bindClient(worker: WorkerContext, clientId: string, binding: string): Promise<void> {
  const id = usableClientId(clientId);
  if (!id) return;
  worker.clientReleaseBindings.set(id, binding);
  const body = binding === PUBLIC_CLIENT_BINDING ? { mode: binding } : { releaseId: binding };
  const cache = await worker.caches.open(RELEASE_META_CACHE);
  await cache.put(clientReleaseBindingUrl(worker, id), jsonResponse(body));
}

/** Related windows, such as the parent of a frame, keep their release. */
export async function bindClientsToPublic(
  worker: WorkerContext,
  clientIds: readonly string[],
  primaryId: string,
): Promise<void> {
  for (const id of new Set(clientIds)) {
    const keepsRelease = id !== primaryId && isReleaseId(await readClientReleaseBinding(worker, id));
    if (!keepsRelease) await bindClient(worker, id, PUBLIC_CLIENT_BINDING);
  }
}

/** Returns a release id, `PUBLIC_CLIENT_BINDING`, or "" for an unbound window. */
export async function readClientReleaseBinding(worker: WorkerContext, clientId: string): Promise<string> {
  const id = usableClientId(clientId);
  const known = worker.clientReleaseBindings.get(id);
  if (known || !id) return known ?? "";
  const { mode, releaseId } = await worker.caches
    .match(clientReleaseBindingUrl(worker, id), { cacheName: RELEASE_META_CACHE })
    .then((response) => response?.json())
    .then(recordOrEmpty, () => recordOrEmpty(null));
  const binding = mode === PUBLIC_CLIENT_BINDING ? mode : isReleaseId(releaseId) ? releaseId : "";
  if (binding) worker.clientReleaseBindings.set(id, binding);
  return binding;
}

export async function clearClientReleaseBinding(worker: WorkerContext, clientId: string): Promise<void> {
  const id = usableClientId(clientId);
  if (!id) return;
  worker.clientReleaseBindings.delete(id);
  const cache = await worker.caches.open(RELEASE_META_CACHE);
  await cache.delete(clientReleaseBindingUrl(worker, id));
}

export async function getLiveClientReleaseIds(worker: WorkerContext): Promise<string[]> {
  const windows = await worker.windows();
  const bindings = await Promise.all(windows.map(({ id }) => readClientReleaseBinding(worker, id)));
  return bindings.filter(isReleaseId);
}
