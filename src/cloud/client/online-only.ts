/** Changes that only the server can make; an "*" stands for one part of the path. */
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
].map((pattern) => {
  const source = pattern.replace("/**", "(/.*)?").replaceAll("/*", "/[^/]+");
  return new RegExp(`^${source}$`);
});

const ONE_PET = /^\/api\/pets\/[^/]+$/;
const READING_METHODS: ReadonlySet<string> = new Set(["GET", "HEAD", "OPTIONS"]);

/** Whether sending the request without a connection is pointless, so that a phone refuses it at once. */
export function requiresConnection(path: string, method: string): boolean {
  if (READING_METHODS.has(method)) return false;
  const [route = ""] = path.split("?");
  return ONLINE_ONLY.some((pattern) => pattern.test(route)) || (method === "DELETE" && ONE_PET.test(route));
}
