/*
 * Checks that coded errors keep their fields, and that the reading helpers accept whatever was
 * thrown, from class instances to plain objects, strings and null.
 */
import { describe, expect, it } from "vitest";
import { CodedError, errorCode, errorMessage, errorStatus } from "./errors";

describe("coded errors", () => {
  it("carry a code, a status and a cause", () => {
    const cause = new Error("aborted");
    const error = new CodedError("The server took too long", { code: "REQUEST_TIMEOUT", status: 0, cause });
    expect(error).toBeInstanceOf(Error);
    expect(error).toMatchObject({
      message: "The server took too long",
      code: "REQUEST_TIMEOUT",
      status: 0,
      cause,
    });
  });

  // Code and status are read from any object that has them, not just from `CodedError`. A value
  // without a `message` field is turned into text, which is why null reads "null".
  it.each([
    {
      thrown: new CodedError("Busy", { code: "RATE_LIMITED", status: 429 }),
      code: "RATE_LIMITED",
      status: 429,
      message: "Busy",
    },
    { thrown: { code: "GONE", status: 410, message: "Gone" }, code: "GONE", status: 410, message: "Gone" },
    { thrown: new TypeError("connection lost"), code: null, status: null, message: "connection lost" },
    { thrown: "plain text", code: null, status: null, message: "plain text" },
    { thrown: null, code: null, status: null, message: "null" },
  ])("are read like any other failure: $message", ({ thrown, code, status, message }) => {
    expect([errorCode(thrown), errorStatus(thrown), errorMessage(thrown)]).toEqual([code, status, message]);
  });
});

// The pattern is anchored at the start, so a message is replaced only when it begins with one of
// the known wordings.
it.each([
  "Failed to fetch dynamically imported module: /assets/hub.js",
  "Importing a module script failed.",
  "Unable to preload CSS for /assets/hub.css",
])("words the browser's %j for players", (message) => {
  expect(errorMessage(new Error(message))).toContain("cannot be reached");
});
