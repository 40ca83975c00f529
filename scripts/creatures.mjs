import { join } from "node:path";
import { runnerImport } from "vite";
import { root } from "./tools.mjs";

const { module } = await runnerImport(join(root, "content/creatures/gallery.ts"), { root });
module.showCreatures(root);
