import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { type Confirmations, createAppDialog } from "./dialog";

const sounds: string[] = [];
let dialog: Confirmations;

const part = (name: string) => document.getElementById(`app-dialog-${name}`)!;
const isOpen = () => part("modal").classList.contains("open");
const press = (key: string) =>
  part("confirm").dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));

beforeEach(() => {
  document.body.replaceChildren();
  sounds.length = 0;
  dialog = createAppDialog({ host: document.body, playSound: (sound) => sounds.push(sound) });
});

test.each<[string, () => unknown, boolean, string[]]>([
  ["confirm", () => part("confirm").click(), true, ["Decision"]],
  ["cancel", () => part("cancel").click(), false, ["Decision"]],
  ["the close button", () => part("close-x").click(), false, ["Decision"]],
  ["Escape", () => press("Escape"), false, ["Decision"]],
  ["the backdrop", () => part("modal").click(), false, []],
])("%s resolves a confirmation", async (_, act, expected, played) => {
  const asked = dialog.confirm({ title: "Leave?", message: "<b>All</b>" });
  expect(isOpen()).toBe(true);
  expect(part("message").innerHTML).toBe("&lt;b&gt;All&lt;/b&gt;");
  expect(document.activeElement).toBe(part("confirm"));
  act();
  expect(await asked).toBe(expected);
  expect(isOpen()).toBe(false);
  expect(sounds).toEqual(played);
});

test("a notice stays until it is acknowledged", async () => {
  const acknowledged = dialog.alert({ message: "Saved" });
  press("Escape");
  part("modal").click();
  expect(isOpen()).toBe(true);
  expect([part("cancel").hidden, part("close-x").hidden]).toEqual([true, true]);
  part("confirm").click();
  expect(await acknowledged).toBe(true);
});

test("a second confirmation replaces the first, which counts as declined", async () => {
  const first = dialog.confirm({ title: "One" });
  const second = dialog.confirm({ title: "Two" });
  expect(await first).toBe(false);
  expect(part("title").textContent).toBe("Two");
  part("confirm").click();
  expect(await second).toBe(true);
});

test("a dialog takes no press that comes before it can be read", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const keyDown = (options: KeyboardEventInit) => {
    const event = new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true, ...options });
    return part("confirm").dispatchEvent(event);
  };
  function clickOutside(): void {
    part("modal").dispatchEvent(new Event("pointerdown"));
    part("modal").click();
  }
  void dialog.confirm({ title: "Delete?" });
  expect(part("modal").matches(".is-unread")).toBe(true);
  clickOutside();
  expect([isOpen(), keyDown({})]).toEqual([true, false]);

  vi.runAllTimers();
  expect(part("modal").matches(".is-unread")).toBe(false);
  expect([keyDown({}), keyDown({ repeat: true })]).toEqual([true, false]);
  clickOutside();
  expect(isOpen()).toBe(false);
});

test("a detached dialog declines confirmations and acknowledges notices", async () => {
  part("modal").remove();
  expect(await dialog.confirm({ title: "Delete?" })).toBe(false);
  expect(await dialog.alert({ title: "Done" })).toBe(true);
});
