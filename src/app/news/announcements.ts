/*
 * Works through the announcements in order and shows those without a stored dismissal. `contentOf`
 * turns each one into dialog content, and the loop waits for `show` before it goes on, so it never
 * has two open at once.
 */
import { type Announcement, isAllowedImageUrl } from "../../data/news";
import { html } from "../../shared/markup";
import type { KeyValueStore } from "../../shared/storage";
import type { NewsContent } from "./news-modal";

const dismissalKey = (id: string) => `zelvo_game_announcement_dismissed:${id}`;

export interface AnnouncementsDeps {
  storage: Pick<KeyValueStore, "get" | "set">;
  /** Resolves once the player has closed it. */
  show(content: NewsContent): Promise<void>;
}

/** Shows, one after another, the announcements that have not been closed on this browser. */
export async function presentAnnouncements(
  announcements: readonly Announcement[],
  { storage, show }: AnnouncementsDeps,
): Promise<void> {
  for (const announcement of announcements) {
    // Without an id there is no key of its own to remember the closing under, so such an
    // announcement is skipped.
    if (!announcement.id || storage.get(dismissalKey(announcement.id)) === "1") continue;
    await show(contentOf(announcement));
    // Stored only after the player has closed it: an announcement still open when the page goes
    // away is shown again next time.
    storage.set(dismissalKey(announcement.id), "1");
  }
}

function contentOf({ title, message, imageUrl = "", altText }: Announcement): NewsContent {
  const image = html`<img id="game-announcement-image" src="${imageUrl}" referrerpolicy="no-referrer"
    alt="${altText || title || "Announcement"}">`;
  return {
    id: "game-announcement",
    heading: "NEWS FROM OMBRI WORLD",
    closeLabel: "Close announcement",
    body: html`
      <h3 id="game-announcement-title">${title || "ANNOUNCEMENT"}</h3>
      ${isAllowedImageUrl(imageUrl) ? image : null}
      ${message ? html`<p id="game-announcement-message">${message}</p>` : null}`,
  };
}
