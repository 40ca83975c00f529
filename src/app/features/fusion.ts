import { battleEnergyCost } from "../../core/battles/form-select";
import type { Feature } from "../feature";

/** Placeholder until stored pets can fuse. */
export function fusion(): Feature {
  return { commands: { battleEnergyCost, storageFusionPreview: () => null } };
}
