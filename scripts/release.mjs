/**
 * Publishes the current code as a signed release: npm run release
 * "-- --rollout 10" offers it to 10% of the players; "-- --use <id>" returns to an earlier release.
 */
import { join } from "node:path";
import { parseArgs } from "node:util";
import { buildGame } from "./build.mjs";
import { exitWithError, importSource, isMain, root } from "./tools.mjs";

export async function release({ rollout = "100", use } = {}) {
  await buildGame();
  const { readSettings } = await importSource("server/settings.ts");
  const { publishRelease, useRelease } = await importSource("server/releases/publish.ts");
  const { folder: releaseFolder, keyFile, isOperatorFolder } = readSettings(process.env).releases;
  const pageFolder = join(root, "dist/page");
  const { releaseId, generation } = use
    ? await useRelease(releaseFolder, use)
    : await publishRelease({ pageFolder, releaseFolder, keyFile, rolloutPercent: Number(rollout || "?") });
  console.log(`Version ${generation} is release ${releaseId}, in ${releaseFolder}`);
  if (!isOperatorFolder)
    console.log("Without ZELVO_RELEASES, it is offered only while it matches the current code.");
}

if (isMain(import.meta.url)) {
  try {
    await release(parseArgs({ options: { rollout: { type: "string" }, use: { type: "string" } } }).values);
  } catch (error) {
    exitWithError(error.message);
  }
}
