/** Where services tell what went wrong; `console` is one. */
export interface Logger {
  warn(...parts: unknown[]): void;
  error(...parts: unknown[]): void;
  info?(...parts: unknown[]): void;
}
