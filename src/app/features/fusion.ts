import type { Feature } from "../feature";

/** Placeholder until battle forms are built: without a form, every battle costs one energy, and no pets fuse. */
export function fusion(): Feature {
  return { commands: { battleEnergyCost: () => 1, storageFusionPreview: () => null } };
}
