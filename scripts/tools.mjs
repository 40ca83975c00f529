import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join, relative } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** Whether the script was run directly rather than imported. */
export function isMain(url) {
  return url === pathToFileURL(process.argv[1]).href;
}

/** Exits with a message instead of a stack trace. */
export function exitWithError(message) {
  console.error(message);
  process.exit(1);
}

/** npm forwards signals only to the shell that runs this process, so exit when that shell is gone. */
export function exitWithNpm() {
  const shell = process.ppid;
  if (!process.env.npm_lifecycle_event) return;
  const watch = setInterval(() => {
    if (process.ppid === shell) return;
    clearInterval(watch);
    process.kill(process.pid, "SIGTERM");
  }, 300);
  watch.unref();
}

/** Reads a JSON file relative to the project root. Returns undefined if it is missing or invalid. */
export function readJson(path) {
  try {
    return JSON.parse(readFileSync(join(root, path), "utf8"));
  } catch {
    return undefined;
  }
}

/** Runs a package's CLI. With `quiet`, its output is returned instead of printed. */
export function runTool(script, args, { quiet = false, env = {} } = {}) {
  const stdio = ["ignore", quiet ? "pipe" : "inherit", quiet ? "pipe" : "inherit"];
  const options = { cwd: root, stdio, env: { ...process.env, ...env } };
  const child = spawn(process.execPath, [join(root, "node_modules", script), ...args], options);
  let output = "";
  for (const stream of [child.stdout, child.stderr])
    stream?.setEncoding("utf8").on("data", (text) => (output += text));
  return new Promise((resolve) => {
    child.on("close", (code) => resolve({ ok: code === 0, output }));
  });
}

/** All files at or below these paths except tests, deduplicated and sorted. */
function filesOf(paths) {
  const files = paths.flatMap((path) => {
    const at = join(root, path);
    if (!existsSync(at)) return [];
    if (statSync(at).isFile()) return [at];
    return readdirSync(at, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile() && !/\.(?:test|bench)\.ts$/.test(entry.name))
      .map((entry) => join(entry.parentPath, entry.name));
  });
  return [...new Set(files)].sort();
}

function fingerprint(paths) {
  const hash = createHash("sha256").update(process.version);
  for (const file of filesOf(paths)) hash.update(`\0${relative(root, file)}\0`).update(readFileSync(file));
  return hash.digest("hex");
}

/**
 * Runs a job unless its output exists and its inputs are unchanged since the last run.
 * The job may return additional files that it depends on.
 */
export async function whenChanged(name, { inputs, output }, job) {
  const stamp = `.cache/${name}.json`;
  const last = readJson(stamp);
  if (last && existsSync(join(root, output)) && last.hash === fingerprint(last.inputs)) return;
  const start = Date.now();
  console.log(`Building ${name} …`);
  const found = (await job()) ?? [];
  const all = [...inputs, ...found.map((file) => relative(root, file))];
  // If an input changed while the job ran, the output may be stale, so the next run must rebuild.
  const edited = filesOf(all).some((file) => statSync(file).mtimeMs >= start);
  mkdirSync(join(root, ".cache"), { recursive: true });
  writeFileSync(join(root, stamp), JSON.stringify({ hash: edited ? null : fingerprint(all), inputs: all }));
  console.log(`Built ${name} in ${((Date.now() - start) / 1000).toFixed(1)} s`);
}

/** Imports one of the project's TypeScript modules. The packages must be installed. */
export async function importSource(path) {
  const { runnerImport } = await import("vite");
  return (await runnerImport(join(root, path), { root })).module;
}
