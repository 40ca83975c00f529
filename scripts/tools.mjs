import { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join, relative } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";

/** The project's folder. */
export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** Whether a script was started itself and not imported by another. */
export function isMain(url) {
  return url === pathToFileURL(process.argv[1]).href;
}

/** Ends with a plain message instead of a stack. */
export function stopWith(message) {
  console.error(message);
  process.exit(1);
}

/** npm hands a signal only to the shell it runs this process in: when that shell is gone, this ends too. */
export function endWithNpm() {
  const shell = process.ppid;
  if (!process.env.npm_lifecycle_event) return;
  const watch = setInterval(() => {
    if (process.ppid === shell) return;
    clearInterval(watch);
    process.kill(process.pid, "SIGTERM");
  }, 300);
  watch.unref();
}

/** The content of a JSON file in the project; undefined when it is missing or broken. */
export function readJson(path) {
  try {
    return JSON.parse(readFileSync(join(root, path), "utf8"));
  } catch {
    return undefined;
  }
}

/** Runs a package's command line; with `quiet` its output is handed back instead of shown. */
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

/** Every file at or below these paths but the tests, once each and in order. */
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
 * Runs a job unless its result is there and nothing it was made from has changed since.
 * The job may return further files that it turned out to depend on.
 */
export async function whenChanged(name, { inputs, output }, job) {
  const stamp = `.cache/${name}.json`;
  const last = readJson(stamp);
  if (last && existsSync(join(root, output)) && last.print === fingerprint(last.inputs)) return;
  const start = Date.now();
  console.log(`Building ${name} …`);
  const found = (await job()) ?? [];
  const all = [...inputs, ...found.map((file) => relative(root, file))];
  // Edited while the job ran: the result may hold the older text, so it counts for this run only.
  const edited = filesOf(all).some((file) => statSync(file).mtimeMs >= start);
  mkdirSync(join(root, ".cache"), { recursive: true });
  writeFileSync(join(root, stamp), JSON.stringify({ print: edited ? null : fingerprint(all), inputs: all }));
  console.log(`Built ${name} in ${((Date.now() - start) / 1000).toFixed(1)} s`);
}
