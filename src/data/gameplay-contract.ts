/** The page starts only if the server has this API version and all of these capabilities. */
export const GAMEPLAY_API_VERSION = 1;

export const GAMEPLAY_CAPABILITIES: readonly string[] = [
  "authoritative-event-battle-v1",
  "authoritative-ombrimemory-v1",
  "canonical-battle-skills-v1",
  "permanent-storage-kinvex-v1",
  "quest-battle-form-v1",
  "server-verified-storage-ombriquorl-v1",
  "strategic-battle-rhythm-v3",
];
