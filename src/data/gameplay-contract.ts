/** The page starts only against a server that speaks this version and has every one of these abilities. */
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
