/*
 * Runs the built server as a process of its own and checks its port, its data folder and its
 * keep-alive header, without a browser. A server that should run goes through `startServer`, which
 * resolves once the ready line is printed, and the test stops it itself. A server that should give
 * up goes through `refusal`, which blocks until it has exited and returns its output for an exact
 * comparison.
 */
import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { symlink } from "node:fs/promises";
import { expect, test } from "@playwright/test";
import { startServer } from "./server-process";

test.skip(({ isMobile }) => isMobile, "This test does not use a browser");

/** Starts a server that should end by itself. */
function refusal(settings: Record<string, string>) {
  // After 20 seconds the child is killed and `status` is null, so a server that wrongly keeps
  // running fails the comparison with 1 instead of hanging.
  const { status, stdout, stderr } = spawnSync(process.execPath, ["dist/server/main.js"], {
    env: { ...process.env, ZELVO_PORT: "0", ...settings },
    encoding: "utf8",
    timeout: 20_000,
  });
  return { status, stdout, stderr };
}

test("a server whose port is in use leaves the data folder alone", async () => {
  const { url, stop } = await startServer({ ZELVO_DATA: test.info().outputPath("data") });
  const { port } = new URL(url);
  const folder = test.info().outputPath("untouched");
  // The dot matches no line break, so the pattern allows exactly one line of output.
  const stderr = expect.stringMatching(`^Port ${port} is in use.*\n$`);
  expect(refusal({ ZELVO_PORT: port, ZELVO_DATA: folder })).toEqual({ status: 1, stdout: "", stderr });
  expect(existsSync(folder)).toBe(false);
  await stop();
});

test("a data folder serves one server at a time, until that one ends or is killed", async () => {
  const [folder, link] = [test.info().outputPath("data"), test.info().outputPath("link")];
  const first = await startServer({ ZELVO_DATA: folder });
  // The link gives the same folder a second path, so comparing paths as text would not find the
  // conflict.
  await symlink(folder, link);
  const stderr = expect.stringMatching(`^Another server is using the data in ${link}.*\n$`);
  expect(refusal({ ZELVO_DATA: link })).toEqual({ status: 1, stdout: "", stderr });
  // SIGKILL leaves the process no chance to clean up, so the next start shows that its claim on
  // the folder ended with it.
  await first.stop("SIGKILL");
  const second = await startServer({ ZELVO_DATA: folder });
  // Not awaited: the next one waits until this one has closed its files.
  void second.stop();
  const third = await startServer({ ZELVO_DATA: folder });
  await third.stop();
});

test("connections stay open for longer than a proxy reuses them", async () => {
  const { url, stop } = await startServer({ ZELVO_DATA: test.info().outputPath("data") });
  const { headers } = await fetch(url);
  // Without the header `seconds` is undefined, which becomes NaN and fails the comparison.
  const [, seconds] = /timeout=(\d+)/.exec(headers.get("Keep-Alive") ?? "") ?? [];
  expect(Number(seconds)).toBeGreaterThan(60);
  await stop();
});
