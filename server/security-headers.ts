import type { MiddlewareHandler } from "hono";

/** A feature that loads anything from another origin must add it here. */
const CONTENT_SOURCES: Readonly<Record<string, readonly string[]>> = {
  "default-src": ["'self'"],
  // Components set inline styles, and the first paint has an inline sheet.
  "style-src": ["'self'", "'unsafe-inline'"],
  // An announcement may link to an image anywhere.
  "img-src": ["'self'", "data:", "blob:", "https:"],
  "font-src": ["'self'", "data:"],
  "media-src": ["'self'", "data:", "blob:"],
  "connect-src": ["'self'", "data:", "blob:"],
  "worker-src": ["'self'", "blob:"],
  "object-src": ["'none'"],
  "base-uri": ["'self'"],
  "form-action": ["'self'"],
  "frame-ancestors": ["'self'"],
};

const HEADERS = Object.entries({
  "Content-Security-Policy": Object.entries(CONTENT_SOURCES)
    .map(([directive, sources]) => `${directive} ${sources.join(" ")}`)
    .join("; "),
  "X-Content-Type-Options": "nosniff",
  "X-Frame-Options": "SAMEORIGIN",
  "Referrer-Policy": "strict-origin-when-cross-origin",
});

/** Adds the security headers, except those that the route has set itself. */
export const securityHeaders: MiddlewareHandler = async (c, next) => {
  await next();
  for (const [name, value] of HEADERS) if (!c.res.headers.has(name)) c.res.headers.set(name, value);
};
