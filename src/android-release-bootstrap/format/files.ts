import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { isReleaseId, MAX_RELEASE_FILE_BYTES } from "./constants";

export type Bytes = Uint8Array<ArrayBuffer>;

/** A signed description of one file. */
export interface ReleaseFile {
  /** An absolute, percent-encoded path. */
  url: string;
  sizeBytes: number;
  sha256: string;
}

export function hexDigest(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

export async function sha256Digest(bytes: Bytes): Promise<string> {
  return hexDigest(new Uint8Array(await crypto.subtle.digest("SHA-256", bytes)));
}

export function decodeBase64(text: string): Bytes {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}

export async function matchesReleaseFile(bytes: Bytes, file: ReleaseFile): Promise<boolean> {
  return bytes.length === file.sizeBytes && (await sha256Digest(bytes)) === file.sha256;
}

export function decodeJson(bytes: Uint8Array): unknown {
  return JSON.parse(new TextDecoder().decode(bytes));
}

/** Returns a number or numeric string as a safe integer, or null if it is not one within the range. */
export function integerIn(value: unknown, min: number, max = Number.MAX_SAFE_INTEGER): number | null {
  const number = finiteOr(value, Number.NaN);
  return Number.isSafeInteger(number) && number >= min && number <= max ? number : null;
}

export function resolveUrl(url: unknown, base: string): URL | null {
  try {
    return typeof url === "string" ? new URL(url, base) : null;
  } catch {
    return null;
  }
}

/** Returns the absolute path of a URL, or null if it leaves the scope or has a query or fragment. */
export function pathInScope(url: unknown, scope: string): string | null {
  const resolved = resolveUrl(url, scope);
  return resolved?.href.startsWith(scope) && !resolved.search && !resolved.hash ? resolved.pathname : null;
}

/** Returns null unless the location, size and digest are all valid. */
export function readReleaseFile(url: unknown, entry: unknown, scope: string): ReleaseFile | null {
  if (!url || !isRecord(entry)) return null;
  const path = pathInScope(url, scope);
  const sizeBytes = integerIn(entry["sizeBytes"], 1, MAX_RELEASE_FILE_BYTES);
  const sha256 = String(entry["sha256"]).toLowerCase();
  return path && sizeBytes && isReleaseId(sha256) ? { url: path, sizeBytes, sha256 } : null;
}

export function totalSize(files: Iterable<ReleaseFile>): number {
  return [...files].reduce((sum, file) => sum + file.sizeBytes, 0);
}

export function isStrictlyAscending(values: readonly string[]): boolean {
  return values.every((value, index) => index === 0 || values[index - 1]! < value);
}

export function sortedByUrl(files: readonly ReleaseFile[]): ReleaseFile[] {
  return [...files].sort((a, b) => (a.url < b.url ? -1 : 1));
}
