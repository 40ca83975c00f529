const buildSettings = (import.meta as { env?: Record<string, string | undefined> }).env;

/** The base URL of the species service: the game server's own, unless the build names another. */
export const SPECIES_API = buildSettings?.["VITE_SPECIES_API"] || "/api/v1";
