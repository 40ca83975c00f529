/*
 * Checks the quoted href and src values of an entry page against the signed file list. They are
 * resolved against the scope, and same-origin paths to css, js, mjs or wasm files must then appear
 * in the list in exactly that form.
 */
import { CODE_FILE_PATTERN, ENTRY_BUNDLE_PATTERN } from "./constants";
import { resolveUrl } from "./files";
import type { ReleaseContent } from "./manifest";

const REFERENCE = /\b(?:href|src)\s*=\s*(?:"([^"]*)"|'([^']*)')/gi;

/** Throws unless all same-origin code in the entry page is signed and includes the entry bundle. */
export function assertEntrypointMatchesManifest(
  html: string,
  { files }: ReleaseContent,
  scope: string,
): void {
  // A data: URL has the origin "null", so the comparison below drops it.
  const { origin } = new URL(scope);
  const codePaths = [...html.matchAll(REFERENCE)]
    .map(([, doubleQuoted, singleQuoted]) => doubleQuoted ?? singleQuoted ?? "")
    .flatMap((value) => (value.startsWith("//") ? [] : (resolveUrl(value, scope) ?? [])))
    .filter((url) => url.origin === origin && CODE_FILE_PATTERN.test(url.pathname))
    .map((url) => url.pathname);
  const unverified = codePaths.find((path) => !files.some((file) => file.url === path));
  if (unverified) throw new Error(`Entrypoint references an unverified critical file: ${unverified}`);
  if (!codePaths.some((path) => ENTRY_BUNDLE_PATTERN.test(path))) {
    throw new Error("Release entrypoint does not reference its hashed entry bundle");
  }
}
