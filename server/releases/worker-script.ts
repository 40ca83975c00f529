import { readFileSync } from "node:fs";
import { join } from "node:path";
import { WORKER_NAME } from "../../src/android-release-bootstrap/format/constants";
import type { ReleaseFolder } from "./release-folder";

/** The built worker with the keys that it may trust. A new key changes the script, so browsers reinstall it. */
export function workerScript(pageFolder: string, releases: ReleaseFolder): string {
  const keys = `const RELEASE_PUBLIC_KEYS = ${JSON.stringify(releases.publicKeys())};\n`;
  return keys + readFileSync(join(pageFolder, WORKER_NAME), "utf8");
}
