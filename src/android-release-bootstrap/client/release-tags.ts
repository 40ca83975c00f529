/** Reads a meta tag that the worker wrote into the entry page. Returns "" on a page that runs no release. */
export function readReleaseTag(
  document: Pick<Document, "querySelector">,
  name: "release" | "release-role" | "release-generation" | "release-attempt",
): string {
  return document.querySelector<HTMLMetaElement>(`meta[name="zelvo-${name}"]`)?.content ?? "";
}
