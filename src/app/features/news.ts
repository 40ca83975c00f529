/*
 * The announcement request starts as soon as the feature is built, long before a greeting needs
 * it, and a failed request is logged and counts as nothing to show. Two greetings use the result:
 * the release notes appear only if the server grants a claim on them, and the announcements go to
 * a presenter together with the storage. Both display their content through show, which waits for
 * other prompts first.
 */
import { type Announcement, RELEASE_NOTES_KEY } from "../../data/news";
import { errorMessage } from "../../shared/errors";
import { pause } from "../../shared/pause";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { presentAnnouncements } from "../news/announcements";
import type { NewsContent } from "../news/news-modal";

/** How long the later greetings wait for announcements that are still loading. */
const MAX_WAIT_MS = 2000;
const PAUSE_BETWEEN_MS = 100;

/** The release notes and the operator's announcements. */
export function news({ cloudClient, storage, prompts, playSound, logger }: Game): Feature {
  let areNotesHandled = false;
  // Its errors are caught inside, so it cannot reject while no greeting is awaiting it yet.
  const loading = loadAnnouncements();

  async function loadAnnouncements(): Promise<Announcement[]> {
    try {
      return (await cloudClient.getActiveGameAnnouncements()).announcements ?? [];
    } catch (error) {
      logger.warn(`Game announcements could not be loaded: ${errorMessage(error)}`);
      return [];
    }
  }

  async function show(content: NewsContent): Promise<void> {
    const { showNews } = await import("../news/news-modal");
    await prompts.whenFree();
    await showNews({ host: document.body, playSound }, content);
    await pause(PAUSE_BETWEEN_MS);
  }

  /** After a failure, the next greeting tries again. */
  async function claimNotes(): Promise<boolean> {
    try {
      const { claimed } = await cloudClient.claimPresentation(RELEASE_NOTES_KEY);
      // A refused claim counts as handled too; only a thrown one leaves the flag false.
      areNotesHandled = true;
      return claimed === true;
    } catch (error) {
      logger.warn("Release notes presentation could not be claimed:", error);
      return false;
    }
  }

  return {
    greetings: {
      async releaseNotes() {
        if (areNotesHandled || !(await claimNotes())) return;
        await show((await import("../news/release-notes")).RELEASE_NOTES);
      },
      async announcements() {
        // After 2000 ms the pause wins without a list, and the presenter gets an empty one.
        const announcements = await Promise.race([loading, pause(MAX_WAIT_MS)]);
        await presentAnnouncements(announcements ?? [], { storage, show });
      },
    },
  };
}
