/*
 * Copies a built page folder into the release folder's packaged path with two changes: the page
 * gets a marker attribute, and the worker moves to the bootstrap folder with the public keys in
 * front. The contents stay in memory as a map from path to bytes, so the sizes and hashes listed
 * are of the very bytes written.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { BOOTSTRAP_FOLDER, WORKER_NAME } from "../../src/android-release-bootstrap/format/constants";
import { listFiles, sha256 } from "./build-contents";
import { type ReleaseFolder, replaceJson } from "./release-folder";
import { workerScript } from "./worker-script";

const ENTRYPOINT = "index.html";

/** Writes the copy of the game that an Android app ships with, and the file list that the app reads. */
export function writePackagedClient(pageFolder: string, releases: ReleaseFolder): void {
  const contents = new Map(listFiles(pageFolder).map((name) => [name, readFileSync(join(pageFolder, name))]));
  const page = String(contents.get(ENTRYPOINT)).replace("<html", '<html data-zelvo-packaged-client="true"');
  contents.set(ENTRYPOINT, Buffer.from(page));
  contents.delete(WORKER_NAME);
  contents.set(`${BOOTSTRAP_FOLDER}/${WORKER_NAME}`, Buffer.from(workerScript(pageFolder, releases)));

  // Emptied first, so that no file of an earlier build stays behind unlisted.
  rmSync(releases.packagedPath, { recursive: true, force: true });
  const files = [...contents]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([path, data]) => {
      const file = join(releases.packagedPath, path);
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, data);
      return { path, size: data.length, sha256: sha256(data) };
    });
  const manifest = { schemaVersion: 1, basePath: "/", entrypoint: ENTRYPOINT, packagedClient: true, files };
  // Written after the list is complete, so the manifest does not list itself.
  replaceJson(join(releases.packagedPath, "android-client-manifest.json"), manifest);
}
