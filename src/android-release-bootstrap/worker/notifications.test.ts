/*
 * Checks how push text becomes a notification and where a tap on it leads. The tap cases pass in a
 * fake window whose calls are recorded in order, so no browser is needed.
 */
import { expect, it } from "vitest";
import { describeNotification, openNotificationTarget, readPushPayload } from "./notifications";

const ORIGIN = "https://game.test";

it.each([
  [undefined, { body: "Your Ombrix needs attention.", tag: "zelvo", data: { url: "./" } }],
  ["hello", { body: "hello", icon: `${ORIGIN}/assets/common/app/favicon.png` }],
  ['{"renotify":1,"actions":{}}', { renotify: true, actions: [] }],
])("the push data %s is shown with defaults", (text, options) => {
  expect(describeNotification(readPushPayload(text), `${ORIGIN}/`)).toMatchObject({
    title: "Zelvo",
    options,
  });
});

// The last address shares its first characters with the game's origin but belongs to another site,
// so the root opens instead. A nested window is never focused, even when it shows the game.
it.each([
  ["/?battleInvite=4", "/", "top-level", ["focus", "navigate /?battleInvite=4"]],
  ["./", "/?client=android", "top-level", ["focus"]],
  ["./", "/field-guide/", "top-level", ["focus", "navigate /"]],
  ["/?battleInvite=4", "/field-guide/", "nested", ["open /?battleInvite=4"]],
  ["https://game.test.evil/", "/", "nested", ["open /"]],
])("a tap for %s with %s open (%s)", async (url, openPath, frameType, expected) => {
  const calls: string[] = [];
  // The origin is cut from the recorded address, and trimming leaves a bare `focus` when there is
  // no argument.
  const record =
    (name: string) =>
    async (target = "") =>
      calls.push(`${name} ${target.replace(ORIGIN, "")}`.trim());
  const window = { url: ORIGIN + openPath, frameType, focus: record("focus"), navigate: record("navigate") };
  await openNotificationTarget({ url }, ORIGIN, [window], record("open"));
  expect(calls).toEqual(expected);
});
