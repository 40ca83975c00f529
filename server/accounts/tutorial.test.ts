/*
 * Checks through a real client and server how a tutorial's status starts and which later changes
 * it accepts. All tests share one server, so each uses a player name of its own.
 */
import { afterAll, expect, it } from "vitest";
import { testServer } from "../testing";

const server = testServer();
afterAll(() => server.close());

it("starts the tutorial with the first egg, and not again after that pet has gone", async () => {
  const client = await server.player("ana");
  const { id } = await server.hatch(client);
  expect(await client.getTutorialProgress()).toMatchObject({ progress: { status: "pending" } });
  await client.updateTutorialProgress({ status: "skipped" });
  await client.deletePet(id);
  // A second first egg, as the account has no pet left. The status must stay "skipped" rather than
  // return to "pending".
  await server.hatch(client);
  expect(await client.getTutorialProgress()).toMatchObject({ progress: { status: "skipped" } });
});

it.each([
  ["completed", "active", "completed"],
  ["completed", "skipped", "skipped"],
  ["skipped", "completed", "skipped"],
  ["active", "legacy", "active"],
  ["legacy", "active", "legacy"],
])("from %s, a step sent as %s leaves the status %s", async (stored, sent, status) => {
  // The name is built from the row, so each row begins with an account that has no progress and
  // its first update can set any status. The step must be recorded even where the sent status is
  // refused, as when "active" follows "completed".
  const client = await server.player(`${stored}-${sent}`);
  await client.updateTutorialProgress({ status: stored });
  const { progress } = await client.updateTutorialProgress({ status: sent, completedStepId: "feed-meat" });
  expect(progress).toMatchObject({ status, completedStepIds: ["feed-meat"] });
});
