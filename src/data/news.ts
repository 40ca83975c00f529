/** Change this together with the text in `src/app/news/release-notes.ts`, so that every player sees it once. */
export const RELEASE_NOTES_KEY = "release-notes:version-0-1-first-release";

/** News from the server's operator. Its texts are plain text. */
export interface Announcement {
  id: string;
  title?: string | undefined;
  message?: string | undefined;
  imageUrl?: string | undefined;
  altText?: string | undefined;
}

/** A path on this site, or an HTTPS address. Browsers read a backslash as a slash and ignore tabs and line breaks. */
export function isAllowedImageUrl(url: string): boolean {
  return /^(?:https:\/\/|\/(?!\/))[^\\\t\r\n]*$/i.test(url);
}
