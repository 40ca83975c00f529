/*
 * Runs the creature gallery straight from its TypeScript source.
 */
import { importSource, root } from "./tools.mjs";

const { showCreatures } = await importSource("content/creatures/gallery.ts");
showCreatures(root);
