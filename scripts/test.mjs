/*
 * Runs the build, lint, type check, unit tests and browser tests, then prints totals and sets the
 * exit code. A failed check is noted in a shared list and the rest still run, except that the
 * browser tests need a successful build.
 */
import { rmSync } from "node:fs";
import { join } from "node:path";
import { buildGame } from "./build.mjs";
import { readJson, root, runTool } from "./tools.mjs";
import { checkTypes } from "./types.mjs";

const UNIT_REPORT = ".cache/unit-tests.json";
const BROWSER_REPORT = ".cache/browser-tests.json";
const failures = [];

/** Records a failed check and prints its output. */
function recordResult(name, { ok, output }) {
  if (ok) return;
  failures.push(name);
  console.log(output);
}

// A report left from an earlier run would be counted below if a tool stopped before writing its
// own.
for (const report of [UNIT_REPORT, BROWSER_REPORT]) rmSync(join(root, report), { force: true });
await buildGame().catch((error) => recordResult("build", { ok: false, output: error }));

/**
 * Lint and type check run side by side, but their output is held back and printed one after the
 * other.
 */
const lint = runTool("@biomejs/biome/bin/biome", ["check", "--error-on-warnings"], { quiet: true });
const types = checkTypes();
recordResult("lint", await lint);
recordResult("types", await types);

const unitReport = ["--reporter=default", "--reporter=json", `--outputFile.json=${UNIT_REPORT}`];
recordResult("unit tests", await runTool("vitest/vitest.mjs", ["run", ...unitReport]));
if (!failures.includes("build")) {
  const env = { PLAYWRIGHT_JSON_OUTPUT_FILE: join(root, BROWSER_REPORT) };
  recordResult(
    "browser tests",
    await runTool("@playwright/test/cli.js", ["test", "--reporter=list,json"], { env }),
  );
}

const unit = readJson(UNIT_REPORT);
const browser = readJson(BROWSER_REPORT)?.stats;
const passed = (unit?.numPassedTests ?? 0) + (browser?.expected ?? 0) + (browser?.flaky ?? 0);
const failed = (unit?.numFailedTests ?? 0) + (browser?.unexpected ?? 0);
if (failures.length > 0) console.log(`\nFailed: ${failures.join(", ")}`);
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failures.length > 0 ? 1 : 0;
