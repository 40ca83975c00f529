/** Mutations that only the server can perform. "*" matches one path segment. */
const ONLINE_ONLY = [
  "/api/economy/**",
  "/api/daily-reward/claim",
  "/api/prize-wheel/spin",
  "/api/rewarded-ad/**",
  "/api/store/**",
  "/api/quest/battle-reward",
  "/api/quest/battles",
  "/api/events/**",
  "/api/battle/**",
  "/api/album/**",
  "/api/frames/**",
  "/api/gameplay-settings",
  "/api/presentations/claim",
  "/api/presentations/claim-bundle",
  "/api/device-sessions/mobile/claim",
  "/api/device-sessions/mobile/reclaim",
  "/api/device-sessions/mobile/pets/*",
  "/api/pets",
  "/api/pets/*/training/challenges",
  "/api/pets/*/training/challenges/*/complete",
  "/api/pets/*/activate",
  "/api/pets/*/store",
  "/api/pets/*/consume",
  "/api/pets/*/consume-host",
  "/api/pets/*/evolution-attempts",
].map(toRoutePattern);

/** Mutations that rely on the server's copy of the pet or its energy, which is behind during Offline Play. */
const CLOSED_UNDER_LEASE = [
  "/api/economy/purchase",
  "/api/economy/storage",
  "/api/economy/ombrimemory",
  "/api/economy/items/use",
  "/api/store/**",
  "/api/battle/**",
  "/api/pets/*/complete-kinvex",
  "/api/pets/*/consume-host",
  "/api/pets/*/ombrimemories/**",
].map(toRoutePattern);

function toRoutePattern(pattern: string): RegExp {
  const source = pattern.replace("/**", "(/.*)?").replaceAll("/*", "/[^/]+");
  return new RegExp(`^${source}$`);
}

const ONE_PET = /^\/api\/pets\/[^/]+$/;
const READING_METHODS: ReadonlySet<string> = new Set(["GET", "HEAD", "OPTIONS"]);

/** Whether an offline phone should fail the request immediately instead of sending it. */
export function requiresOnlineConnection(path: string, method: string): boolean {
  if (READING_METHODS.has(method)) return false;
  const [route = ""] = path.split("?");
  return ONLINE_ONLY.some((pattern) => pattern.test(route)) || (method === "DELETE" && ONE_PET.test(route));
}

/** Whether the request has to wait until Offline Play is turned off, even with a connection. */
export function isClosedUnderLease(path: string, method: string): boolean {
  return !READING_METHODS.has(method) && CLOSED_UNDER_LEASE.some((pattern) => pattern.test(path));
}
