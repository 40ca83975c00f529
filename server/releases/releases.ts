import { statSync } from "node:fs";
import { join } from "node:path";
import type { ReleaseSource } from "../../src/android-release-bootstrap/format/pointer";
import { errorMessage } from "../../src/shared/errors";
import type { ReleaseSettings } from "../settings";
import { describeBuild } from "./build-contents";
import { openReleaseFolder } from "./release-folder";
import { workerScript } from "./worker-script";

export type Releases = ReturnType<typeof createReleases>;

interface Offer {
  release: ReleaseSource | null;
  /** Why a published release is not offered. */
  notice?: string;
}

/** Decides which release the server offers. It follows `npm run release` without a restart. */
export function createReleases({ folder: root, isOperatorFolder }: ReleaseSettings, pageFolder: string) {
  const folder = openReleaseFolder(root);
  let cached: { stamp: string; offer: Offer } | undefined;

  function readOffer(): Offer {
    try {
      const release = folder.readPointer();
      // An old release would hide the code that a developer has just edited.
      if (!release || isOperatorFolder || isCurrentBuild(release.releaseId)) return { release };
      return { release: null, notice: "The published release is of another build, so it is not offered." };
    } catch (error) {
      return { release: null, notice: `The published release cannot be read: ${errorMessage(error)}` };
    }
  }

  function isCurrentBuild(releaseId: string): boolean {
    const [published, built] = [folder.readManifest(releaseId), describeBuild(pageFolder)].map(
      ({ entrypointSha256, files }) => JSON.stringify([entrypointSha256, files]),
    );
    return published === built;
  }

  return {
    root,
    offer(): Offer {
      const pointer = fileStamp(folder.pointerFile);
      if (!pointer) return { release: null };
      const stamp = pointer + fileStamp(join(pageFolder, "index.html"));
      if (cached?.stamp !== stamp) cached = { stamp, offer: readOffer() };
      return cached.offer;
    },
    workerScript: () => workerScript(pageFolder, folder),
  };
}

/** Changes whenever the file is replaced; "" if it is missing. */
function fileStamp(file: string): string {
  const stats = statSync(file, { throwIfNoEntry: false });
  return stats ? `${stats.ino}:${stats.mtimeMs};` : "";
}
