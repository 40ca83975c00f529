/*
 * Checks how a refused or failed evolution attempt turns into a wait in whole seconds, measured
 * from a fixed server time so that the results are exact.
 */
import { expect, it } from "vitest";
import { CodedError } from "../../shared/errors";
import { evolutionRetryFromError, evolutionRetrySeconds } from "./retry";

const NOW = Date.UTC(2026, 3, 15, 12);
const after = (seconds: number) => new Date(NOW + seconds * 1000).toISOString();

// The last row shows the order of reading: "soon" does not parse as a date, so 59.5 is read
// instead and rounded up.
it.each([
  { details: undefined, seconds: 900 },
  { details: { nextAttemptAt: after(30.2) }, seconds: 31 },
  { details: { nextAttemptAt: after(-5) }, seconds: 1 },
  { details: { nextAttemptAt: "soon", retryAfterSeconds: 59.5 }, seconds: 60 },
])("a refusal with $details is retried after $seconds s", ({ details, seconds }) => {
  const error = new CodedError("Too early", { code: "PET_EVOLUTION_TOO_EARLY", details });
  expect(evolutionRetryFromError(error, NOW)).toBe(seconds);
});

it("does not retry other errors", () => {
  // The delay of 5 is readable, but the code decides first, so it is ignored.
  const error = new CodedError("Stale", { code: "STALE_PET_STATE", details: { retryAfterSeconds: 5 } });
  expect(evolutionRetryFromError(error, NOW)).toBeNull();
});

it("waits four hours after a failed roll, unless the response gives a time", () => {
  expect(evolutionRetrySeconds({ outcome: "failed" }, NOW)).toBe(14_400);
  expect(evolutionRetrySeconds({ nextAttemptAt: after(61) }, NOW)).toBe(61);
});
