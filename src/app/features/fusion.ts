import type { Feature } from "../feature";

/** Placeholder until battle forms are built: without a form, every battle costs one energy. */
export function fusion(): Feature {
  return { commands: { battleEnergyCost: () => 1 } };
}
