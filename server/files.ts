import { createHash } from "node:crypto";
import { readFileSync, type Stats, statSync } from "node:fs";
import { join } from "node:path";
import type { Context, MiddlewareHandler } from "hono";
import { serveStatic } from "hono/serve-static";
import { requestedPart } from "../src/android-release-bootstrap/worker/bodies";
import { MINUTE_MS } from "../src/shared/time";
import { createRecentMap } from "./data/recent-map";

/** Several releases. */
const MAX_BYTES = 64 * 1024 * 1024;

interface KnownFile {
  changedAt: number;
  bytes: Uint8Array<ArrayBuffer>;
  tag: string;
}

interface FileOptions {
  root: string;
  /** The file to serve, whatever the request's path. */
  path?: string;
  rewriteRequestPath?(path: string): string;
  /** Whether a request may ask for a part of a file. Others get the whole file, which HTTP allows. */
  hasRanges?: boolean;
}

const rangeOf = ({ req }: Context) => (req.method === "GET" ? req.header("Range") : undefined);

/** Returns null if there is no such file, or if its name is too long or otherwise impossible. */
function statsOf(path: string): Stats | null {
  try {
    return statSync(path);
  } catch {
    return null;
  }
}

/**
 * Serves files from memory, as compressed by the build. Reading them for each request would take so long that a burst of
 * requests for large ones held up everybody.
 */
export function createFileServer(): (options: FileOptions) => MiddlewareHandler {
  const known = createRecentMap<string, KnownFile>({
    now: Date.now,
    lifetimeMs: 60 * MINUTE_MS,
    maxSize: MAX_BYTES,
    sizeOf: ({ bytes }) => bytes.length,
  });

  function read(path: string): KnownFile | null {
    const stats = statsOf(path);
    if (!stats?.isFile()) return null;
    const last = known.get(path);
    // A file that was read half-written can have the same time once it is finished.
    if (last?.changedAt === stats.mtimeMs && last.bytes.length === stats.size) return last;
    const bytes = new Uint8Array(readFileSync(path));
    const tag = `"${createHash("sha1").update(bytes).digest("hex")}"`;
    const file = { changedAt: stats.mtimeMs, bytes, tag };
    known.set(path, file);
    return file;
  }

  return ({ hasRanges = false, ...options }) => {
    async function getContent(path: string, c: Context) {
      const file = read(path);
      if (!file) return null;
      c.header("ETag", file.tag);
      const range = hasRanges && rangeOf(c);
      return range ? partOf(file.bytes, range, c) : file.bytes;
    }
    const isDir = (path: string) => statsOf(path)?.isDirectory();
    const serve = serveStatic({ ...options, precompressed: true, join, isDir, getContent });
    return (c, next) => {
      // A range counts the bytes of the plain file.
      if (hasRanges && rangeOf(c)) c.req.raw.headers.delete("Accept-Encoding");
      return serve(c, next);
    };
  };
}

function partOf(bytes: Uint8Array<ArrayBuffer>, header: string, c: Context): Uint8Array<ArrayBuffer> {
  const part = requestedPart(header, bytes);
  if (!part) return bytes;
  c.status(part.status);
  c.header("Accept-Ranges", "bytes");
  c.header("Content-Range", part.contentRange);
  return part.bytes;
}
