import type { FusionRecipe } from "../battle-forms";

const TABLE = `
`;

/** Fused forms that pets of any roster can take, with the other materials in storage. */
export const FUSION_RECIPES: readonly FusionRecipe[] = TABLE.trim()
  .split("\n")
  .map((row) => {
    const [result = "", ...materials] = row.split(/ [=+] /);
    return { result, materials };
  });
