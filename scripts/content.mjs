/*
 * Runs the TypeScript content builder through Vite when its inputs have changed.
 */
import { join } from "node:path";
import { isMain, root, whenChanged } from "./tools.mjs";

/** Draws and compiles the built-in content into public/ and src/data/generated/. */
export function buildContent() {
  const job = { inputs: ["content", "package-lock.json"], output: "public/assets/runtime-graphics.json" };
  return whenChanged("content", job, async () => {
    const { runnerImport } = await import("vite");
    const { module, dependencies } = await runnerImport(join(root, "content/build.ts"), { root });
    await module.buildContent({ root, log: console.log });
    // Hands whenChanged the files that the builder imported, which can lie outside the inputs
    // listed above.
    return dependencies;
  });
}

if (isMain(import.meta.url)) await buildContent();
