/** The subset of `console` that services log to. */
export interface Logger {
  warn(...parts: unknown[]): void;
  error(...parts: unknown[]): void;
  info?(...parts: unknown[]): void;
}
