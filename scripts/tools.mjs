import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";

/** The project's folder. */
export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** Every file at or below these paths, once each and in order. */
function filesOf(paths) {
  const files = paths.flatMap((path) => {
    const at = join(root, path);
    if (!existsSync(at)) return [];
    if (statSync(at).isFile()) return [at];
    return readdirSync(at, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map((entry) => join(entry.parentPath, entry.name));
  });
  return [...new Set(files)].sort();
}

function fingerprint(paths) {
  const hash = createHash("sha256").update(process.version);
  for (const file of filesOf(paths)) hash.update(`\0${relative(root, file)}\0`).update(readFileSync(file));
  return hash.digest("hex");
}

function readStamp(path) {
  try {
    return JSON.parse(readFileSync(path, "utf8"));
  } catch {
    return { inputs: [] };
  }
}

/**
 * Runs a job unless its result is there and nothing it was made from has changed since.
 * The job may return further files that it turned out to depend on.
 */
export async function whenChanged(name, { inputs, output }, job) {
  const stampFile = join(root, ".cache", `${name}.json`);
  const stamp = readStamp(stampFile);
  if (existsSync(join(root, output)) && stamp.print === fingerprint(stamp.inputs)) return;
  const start = Date.now();
  console.log(`Building ${name} …`);
  const found = (await job()) ?? [];
  const all = [...inputs, ...found.map((file) => relative(root, file))];
  // Edited while the job ran: the result may hold the older text, so it counts for this run only.
  const edited = filesOf(all).some((file) => statSync(file).mtimeMs >= start);
  mkdirSync(dirname(stampFile), { recursive: true });
  writeFileSync(stampFile, JSON.stringify({ print: edited ? null : fingerprint(all), inputs: all }));
  console.log(`Built ${name} in ${((Date.now() - start) / 1000).toFixed(1)} s`);
}
