import type { Feature } from "../feature";

/** Placeholder until avatars are built. */
export function avatar(): Feature {
  return { commands: { paintAvatar: async () => false, paintTamerAvatar: async () => false } };
}
