/** False without a connection, and while the server is down behind its proxy. */
export function isServerAnswering(timeoutMs: number): Promise<boolean> {
  return fetch("/api/site", { cache: "no-store", signal: AbortSignal.timeout(timeoutMs) }).then(
    ({ ok }) => ok,
    () => false,
  );
}
