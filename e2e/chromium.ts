import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

function chromiumOnPath(): string | undefined {
  const folders = (process.env["PATH"] ?? "").split(delimiter);
  return folders
    .flatMap((folder) => NAMES.map((name) => join(folder, name)))
    .find((path) => existsSync(path));
}

/** Installs Chromium with apt when running as root on Debian, such as on a fresh CI machine. */
function installChromium(): void {
  if (process.getuid?.() !== 0 || !existsSync("/usr/bin/apt-get")) return;
  console.log("Installing Chromium …");
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  spawnSync("apt-get", ["update", "-qq"], { env, stdio: "ignore" });
  spawnSync("apt-get", ["install", "-qq", "--no-install-recommends", "chromium"], { env, stdio: "ignore" });
}

/** Returns ZELVO_CHROMIUM if set, otherwise a Chromium on the PATH. */
export function findChromium(): string {
  const found = process.env["ZELVO_CHROMIUM"] || chromiumOnPath();
  if (found) return found;
  installChromium();
  const installed = chromiumOnPath();
  if (installed) return installed;
  console.error("The browser tests need Chromium: install it, or set ZELVO_CHROMIUM to its path.");
  process.exit(1);
}
