import type { MiddlewareHandler } from "hono";
import { SPECIES_API } from "../src/shared/species-api";

const SPECIES_ORIGINS = URL.canParse(SPECIES_API) ? [new URL(SPECIES_API).origin] : [];

/** Allowed sources by policy directive. */
export type ContentSources = Readonly<Record<string, readonly string[]>>;

/** A feature that loads anything from another origin must add it here. */
const CONTENT_SOURCES: ContentSources = {
  "default-src": ["'self'"],
  // Components set inline styles, and the first paint has an inline sheet.
  "style-src": ["'self'", "'unsafe-inline'"],
  // An announcement may link to an image anywhere.
  "img-src": ["'self'", "data:", "blob:", "https:"],
  "font-src": ["'self'", "data:"],
  "media-src": ["'self'", "data:", "blob:"],
  "connect-src": ["'self'", "data:", "blob:", ...SPECIES_ORIGINS],
  "worker-src": ["'self'", "blob:"],
  "object-src": ["'none'"],
  "base-uri": ["'self'"],
  "form-action": ["'self'"],
  "frame-ancestors": ["'self'"],
};

/** Adds the security headers, except those that the route has set itself. `extra` widens the content policy. */
export function securityHeadersWith(extra: ContentSources): MiddlewareHandler {
  const directives = Object.keys({ ...CONTENT_SOURCES, ...extra }).map((name) =>
    [name, ...(CONTENT_SOURCES[name] ?? ["'self'"]), ...(extra[name] ?? [])].join(" "),
  );
  const headers = Object.entries({
    "Content-Security-Policy": directives.join("; "),
    "X-Content-Type-Options": "nosniff",
    "X-Frame-Options": "SAMEORIGIN",
    "Referrer-Policy": "strict-origin-when-cross-origin",
  });
  return async (c, next) => {
    await next();
    for (const [name, value] of headers) if (!c.res.headers.has(name)) c.res.headers.set(name, value);
  };
}

export const securityHeaders = securityHeadersWith({});
