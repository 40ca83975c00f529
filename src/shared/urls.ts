const ABSOLUTE_URL = /^(?:https?|data|blob):/i;

/** True for http(s), data and blob URLs, which must not be resolved against the asset base. */
export function isAbsoluteUrl(path: string): boolean {
  return ABSOLUTE_URL.test(path);
}

/** Strips the query and fragment and percent-decodes the rest; a malformed escape is left as is. */
export function decodeAssetPath(path: string): string {
  const plain = withoutQuery(path);
  try {
    return decodeURIComponent(plain);
  } catch {
    return plain;
  }
}

/** The file name without its extension: "x/Foo (1).png?v=2" gives "Foo (1)". */
export function fileStem(path: string): string {
  const file = withoutQuery(path).replace(/^.*\//s, "");
  return file.replace(/\.[^.]+$/, "");
}

export function withoutQuery(path: string): string {
  return path.replace(/[?#].*$/s, "");
}

export function withoutLeadingSlashes(path: string): string {
  return path.replace(/^\/+/, "");
}

/** The encoded URL of a file, from the site's root. */
export function rootUrl(path: string): string {
  return `/${withoutLeadingSlashes(path).split("/").map(encodeURIComponent).join("/")}`;
}

/** A bundle's name changes with its content. */
const HASHED_NAME = /-[\w-]{8}\.(?:css|js)$/;

/** Whether the URL always gives the same file: it has a hashed name or a `v` parameter. */
export function isVersionedUrl(path: string, version: string | null | undefined): boolean {
  return typeof version === "string" || HASHED_NAME.test(path);
}

/** Accepts an IPv6 address with or without its brackets. */
export function isLoopbackHost(host: string): boolean {
  return ["localhost", "127.0.0.1", "::1", "[::1]"].includes(host);
}
