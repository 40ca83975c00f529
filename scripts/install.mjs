/*
 * Keeps node_modules in step with the lockfile, and calls npm only when the two differ.
 */
import { spawnSync } from "node:child_process";
import { exitWithError, readJson, root } from "./tools.mjs";

const OFFLINE = /\b(?:ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ENETUNREACH|ETIMEDOUT)\b/;

function isNodeTooOld() {
  const [major, minor] = process.versions.node.split(".").map(Number);
  // 20.18 is too old, while 20.19 and 21.0 pass.
  return major < 20 || (major === 20 && minor < 19);
}

/** Compares the lockfile with npm's record in node_modules, which omits optional packages for other platforms. */
function isInstalled() {
  const wanted = Object.entries(readJson("package-lock.json").packages);
  // Without npm's record nothing counts as present, which leads to an install.
  const present = readJson("node_modules/.package-lock.json")?.packages ?? {};
  return wanted.every(([path, { version, optional }]) => {
    const found = present[path]?.version;
    // The empty path is the project itself. An optional package may be missing, but one that is
    // present must have the wanted version.
    return path === "" || found === version || (optional && !found);
  });
}

/** Runs `npm ci` if node_modules does not match the lockfile. */
export function installPackages() {
  if (isNodeTooOld()) exitWithError(`Zelvo needs Node.js 20.19 or newer; this is ${process.versions.node}.`);
  if (isInstalled()) return;
  console.log("Installing packages …");
  const npm = spawnSync("npm ci --include=dev --fetch-retry-mintimeout=1000 --fetch-retry-maxtimeout=5000", {
    cwd: root,
    shell: true,
    encoding: "utf8",
  });
  if (npm.status === 0) return;
  if (OFFLINE.test(npm.stderr))
    exitWithError("Could not download the packages: the registry is unreachable.");
  // npm.error explains the case where npm could not be started and stderr is empty.
  exitWithError(`The packages could not be installed:\n${npm.stderr || npm.error}`);
}
