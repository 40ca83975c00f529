/*
 * Reads response bodies under a size limit, compares them with their descriptors and builds new
 * responses from the bytes. Verification needs the whole body, so a response is read completely,
 * checked and rebuilt before anyone stores or serves it. Ranges are cut afterwards from the
 * verified file, which lets caches hold whole files only.
 */
import { type Bytes, matchesReleaseFile, type ReleaseFile } from "../format/files";

/** A stored response may lack Content-Length; this lets reuse skip a file of the wrong size unread. */
export const VERIFIED_SIZE_HEADER = "X-Zelvo-Verified-Size";

/**
 * These describe the original transfer and would be false for a body rebuilt from decoded bytes.
 */
const TRANSFER_HEADERS = ["Content-Length", "Content-Encoding", "Content-Range", "If-Range", "Accept-Ranges"];

/** Throws as soon as the body is longer than `maxBytes`. */
export async function readResponseBytesBounded(
  { headers, body }: Response,
  maxBytes: number,
  label = "Response",
): Promise<Bytes> {
  if (!Number.isSafeInteger(maxBytes) || maxBytes <= 0) throw new Error(`${label} has an invalid size limit`);
  const tooLarge = `${label} exceeded its size limit`;
  // With an encoding, the declared length is not that of the decoded body.
  if (!headers.has("Content-Encoding") && Number(headers.get("Content-Length")) > maxBytes) {
    throw new Error(tooLarge);
  }
  if (!body) return new Uint8Array();
  const reader = body.getReader();
  const chunks: Bytes[] = [];
  let size = 0;
  try {
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      size += chunk.value.length;
      if (size > maxBytes) {
        // The cancellation is not awaited and its failure is ignored, so the caller gets the size
        // error without delay.
        reader.cancel(tooLarge).catch(() => {});
        throw new Error(tooLarge);
      }
      chunks.push(chunk.value);
    }
  } finally {
    reader.releaseLock();
  }
  const bytes = new Uint8Array(size);
  let offset = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, offset);
    offset += chunk.length;
  }
  return bytes;
}

export function responseFromVerifiedBytes(source: Response, bytes: Bytes): Response {
  const headers = new Headers(source.headers);
  for (const name of TRANSFER_HEADERS) headers.delete(name);
  headers.set(VERIFIED_SIZE_HEADER, String(bytes.length));
  // The bytes are treated as a whole file, so a partial status must not survive.
  const status = source.status === 206 ? 200 : source.status;
  return new Response(bytes, { status, statusText: source.statusText, headers });
}

/** Returns a response rebuilt from the body, or null if that is missing, unreadable or not the described file. */
export async function verifiedResponse(
  response: Response | undefined,
  file: ReleaseFile,
): Promise<Response | null> {
  // An oversized body or a read error turns into null here, the same result as a checksum
  // mismatch.
  const bytes = response && (await readResponseBytesBounded(response, file.sizeBytes).catch(() => null));
  return bytes && (await matchesReleaseFile(bytes, file)) ? responseFromVerifiedBytes(response, bytes) : null;
}

interface FilePart {
  status: 206 | 416;
  contentRange: string;
  bytes: Uint8Array<ArrayBuffer>;
}

/** The part of a file that a Range header asks for; null for anything but one well-formed range. */
export function requestedPart(header: string, file: Uint8Array<ArrayBuffer>): FilePart | null {
  const size = file.length;
  const [, first = "", last = ""] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? [];
  // An empty part counts as 0 and passes. A number too long to be exact makes the whole header
  // count as malformed.
  if (![first, last].every((text) => Number.isSafeInteger(Number(text)))) return null;
  const isSuffix = first === "";
  // A header that did not match leaves both parts empty, so it ends here as a suffix of length 0,
  // just like `bytes=-`.
  if (isSuffix ? Number(last) === 0 : last !== "" && Number(first) > Number(last)) return null;
  // For ten bytes, `-3` starts at 7, and `-20` would start at -10 but is raised to 0.
  const start = isSuffix ? Math.max(0, size - Number(last)) : Number(first);
  const end = isSuffix || last === "" ? size - 1 : Math.min(Number(last), size - 1);
  // An empty file ends here for every well-formed range, as no start lies below size 0.
  if (start >= size) return { status: 416, contentRange: `bytes */${size}`, bytes: new Uint8Array() };
  const contentRange = `bytes ${start}-${end}/${size}`;
  // The header's end is inclusive but that of `subarray` is not: 7-9 becomes `subarray(7, 10)`.
  return { status: 206, contentRange, bytes: file.subarray(start, end + 1) };
}

export async function responseForRequestedByteRange(request: Request, verified: Response): Promise<Response> {
  const header = request.headers.get("Range")?.trim();
  if (!header) return verified;
  const file = new Uint8Array(await verified.arrayBuffer());
  const part = requestedPart(header, file);
  // The body of `verified` has been read by now, so even the whole file needs a new response.
  if (!part) return responseFromVerifiedBytes(verified, file);
  const headers = new Headers(verified.headers);
  headers.set("Accept-Ranges", "bytes");
  headers.set("Content-Length", String(part.bytes.length));
  headers.set("Content-Range", part.contentRange);
  return new Response(part.bytes, { status: part.status, headers });
}

export function jsonResponse(value: object): Response {
  const headers = { "Cache-Control": "no-store", "Content-Type": "application/json" };
  return new Response(JSON.stringify(value), { headers });
}
