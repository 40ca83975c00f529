// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { type Confirmations, createAppDialog } from "./dialog";

const sounds: string[] = [];
let dialog: Confirmations;

const part = (name: string) => document.getElementById(`app-dialog-${name}`)!;
const isOpen = () => part("modal").classList.contains("open");
/**
 * The event starts at the confirm button and bubbles up to the dialog element, where the modal
 * listens for keys.
 */
const press = (key: string) =>
  part("confirm").dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));

beforeEach(() => {
  // The old dialog must go first: ids would otherwise repeat, and `part` would find the elements
  // of the previous test.
  document.body.replaceChildren();
  sounds.length = 0;
  dialog = createAppDialog({ host: document.body, playSound: (sound) => sounds.push(sound) });
});

// Each row gives the action, the expected answer and the sounds heard. `click()` sends a click
// whose detail is 0, which the modal does not judge as too early, so an answer counts right after
// opening. The backdrop is silent because `onDismiss` plays its sound for "control" alone.
test.each<[string, () => unknown, boolean, string[]]>([
  ["confirm", () => part("confirm").click(), true, ["Decision"]],
  ["cancel", () => part("cancel").click(), false, ["Decision"]],
  ["the cross", () => part("close-x").click(), false, ["Decision"]],
  ["Escape", () => press("Escape"), false, ["Decision"]],
  ["the backdrop", () => part("modal").click(), false, []],
])("%s answers a question", async (_, act, answer, heard) => {
  const asked = dialog.confirm({ title: "Leave?", message: "<b>All</b>" });
  expect(isOpen()).toBe(true);
  // The message is set through `textContent`, so its tags come out escaped.
  expect(part("message").innerHTML).toBe("&lt;b&gt;All&lt;/b&gt;");
  expect(document.activeElement).toBe(part("confirm"));
  act();
  expect(await asked).toBe(answer);
  expect(isOpen()).toBe(false);
  expect(sounds).toEqual(heard);
});

test("a notice stays until it is acknowledged", async () => {
  const told = dialog.alert({ message: "Saved" });
  // With the cross hidden, `onDismiss` returns early, and the promise stays pending through both
  // attempts.
  press("Escape");
  part("modal").click();
  expect(isOpen()).toBe(true);
  expect([part("cancel").hidden, part("close-x").hidden]).toEqual([true, true]);
  part("confirm").click();
  expect(await told).toBe(true);
});

test("a second question takes the place of the first, which counts as declined", async () => {
  const first = dialog.confirm({ title: "One" });
  // `ask` settles the pending question with false before it stores the resolver of the new one.
  const second = dialog.confirm({ title: "Two" });
  expect(await first).toBe(false);
  expect(part("title").textContent).toBe("Two");
  part("confirm").click();
  expect(await second).toBe(true);
});

test("what cannot be asked is not agreed to", async () => {
  // A detached dialog is never opened: a question then resolves to false, a notice to true.
  part("modal").remove();
  expect(await dialog.confirm({ title: "Delete?" })).toBe(false);
  expect(await dialog.alert({ title: "Done" })).toBe(true);
});
