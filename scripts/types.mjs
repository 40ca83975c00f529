/*
 * Runs the TypeScript compiler once per project config and merges the results, for other scripts
 * or the command line.
 */
import { readdirSync } from "node:fs";
import { isMain, root, runTool } from "./tools.mjs";

/** Type-checks all tsconfig projects in parallel, except the shared base file. */
export async function checkTypes() {
  // Accepts tsconfig.json and names such as tsconfig.server.json, but not tsconfig.base.json.
  const programs = readdirSync(root).filter((name) => /^tsconfig(?!\.base)\..*json$/.test(name));
  const runs = await Promise.all(
    programs.map((name) => runTool("typescript/bin/tsc", ["-p", name, "--pretty"], { quiet: true })),
  );
  return { ok: runs.every((run) => run.ok), output: runs.map((run) => run.output).join("") };
}

if (isMain(import.meta.url)) {
  const { ok, output } = await checkTypes();
  process.stdout.write(output);
  process.exitCode = ok ? 0 : 1;
}
