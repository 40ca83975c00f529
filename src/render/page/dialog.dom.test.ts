/*
 * Opens dialogs in a real document, answers them through their elements and checks what the
 * returned promise resolves to. Every test starts with an empty body, a new dialog and no recorded
 * sounds. The later tests run on a fake clock, because whether a press counts depends on how long
 * the question has been open and on the presses before it.
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { type Confirmations, createAppDialog } from "./dialog";

const sounds: string[] = [];
let dialog: Confirmations;

/**
 * Looks the element up at each call, since the dialog is rebuilt for every test.
 */
const part = (name: string) => document.getElementById(`app-dialog-${name}`)!;
const isOpen = () => part("modal").classList.contains("open");
const press = (key: string) =>
  part("confirm").dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));

beforeEach(() => {
  document.body.replaceChildren();
  sounds.length = 0;
  dialog = createAppDialog({ host: document.body, playSound: (sound) => sounds.push(sound) });
});

// Only the backdrop declines without a sound.
test.each<[string, () => unknown, boolean, string[]]>([
  ["confirm", () => part("confirm").click(), true, ["Decision"]],
  ["cancel", () => part("cancel").click(), false, ["Decision"]],
  ["the close button", () => part("close-x").click(), false, ["Decision"]],
  ["Escape", () => press("Escape"), false, ["Decision"]],
  ["the backdrop", () => part("modal").click(), false, []],
])("%s resolves a confirmation", async (_, act, expected, played) => {
  const asked = dialog.confirm({ title: "Leave?", message: "<b>All</b>" });
  expect(isOpen()).toBe(true);
  // Markup in a message must appear as text, not become elements.
  expect(part("message").innerHTML).toBe("&lt;b&gt;All&lt;/b&gt;");
  expect(document.activeElement).toBe(part("confirm"));
  act();
  expect(await asked).toBe(expected);
  expect(isOpen()).toBe(false);
  expect(sounds).toEqual(played);
});

// A notice offers no choice, so the ways of declining are hidden or do nothing.
test("a notice stays until it is acknowledged", async () => {
  const acknowledged = dialog.alert({ message: "Saved" });
  press("Escape");
  part("modal").click();
  expect(isOpen()).toBe(true);
  expect([part("cancel").hidden, part("close-x").hidden]).toEqual([true, true]);
  part("confirm").click();
  expect(await acknowledged).toBe(true);
});

test("a click that passes through a frame in the dialog does not close it", () => {
  void dialog.confirm({ title: "Leave?" });
  // Gives the modal an area from 10 to 90. Both clicks have the modal as their target, so only the
  // coordinates tell them apart: 50 lies inside and is ignored, 95 lies outside and closes it.
  part("modal").getBoundingClientRect = () => new DOMRect(10, 10, 80, 80);
  const states = [50, 95].map((clientX) => {
    part("modal").dispatchEvent(new MouseEvent("click", { clientX, clientY: 50 }));
    return isOpen();
  });
  expect(states).toEqual([true, false]);
});

test("a second confirmation replaces the first, which counts as declined", async () => {
  const first = dialog.confirm({ title: "One" });
  const second = dialog.confirm({ title: "Two" });
  // The replaced question must settle, or its caller would wait forever.
  expect(await first).toBe(false);
  expect(part("title").textContent).toBe("Two");
  part("confirm").click();
  expect(await second).toBe(true);
});

describe("presses that come before a question can be read", () => {
  beforeEach(() => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
  });
  // Carries a `detail` of 1, as a pointer's click does. The plain `click()` calls in the tests
  // above answer at once.
  const click = (target: HTMLElement) =>
    target.dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true, cancelable: true }));
  // Returns false if the key's default action was prevented, which requires a cancelable event.
  const keyDown = (options: KeyboardEventInit = {}) =>
    part("confirm").dispatchEvent(
      new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true, ...options }),
    );

  // The wait runs from the last press, not from the opening: three presses 380 ms apart take 1140
  // ms and are still ignored, then a pause of 420 ms is enough. A dangerous question needs a pause
  // of between 780 and 820 ms.
  test.each<[string, "default" | "danger", number, number, number]>([
    ["a harmless answer, up to a limit", "default", 3, 380, 420],
    ["one that cannot be undone, however many there are", "danger", 5, 780, 820],
  ])("are ignored: %s", async (_, tone, count, tooFast, slow) => {
    const asked = dialog.confirm({ title: "Delete?", tone });
    for (let taps = 0; taps < count; taps += 1) {
      vi.advanceTimersByTime(tooFast);
      click(part("confirm"));
      expect([isOpen(), keyDown()]).toEqual([true, false]);
    }
    vi.advanceTimersByTime(slow);
    click(part("confirm"));
    expect(await asked).toBe(true);
  });

  test("make no choice between two answers that both change something", async () => {
    const chosen = dialog.confirm({ title: "Which egg?", isChoice: true });
    for (const answer of ["confirm", "cancel", "modal"]) {
      // 700 ms would do for a harmless question, but a choice needs the longer pause.
      vi.advanceTimersByTime(700);
      click(part(answer));
    }
    vi.advanceTimersByTime(820);
    // Even after the pause, Escape and the backdrop do not answer, as neither button means "change
    // nothing". They do not restart the wait either: the click on cancel that follows at once
    // counts.
    press("Escape");
    click(part("modal"));
    expect([isOpen(), part("close-x").hidden]).toEqual([true, true]);
    click(part("cancel"));
    expect(await chosen).toBe(false);
  });

  test("count by their own time on a busy page, which handles them late", () => {
    void dialog.confirm({ title: "Delete?", tone: "danger" });
    vi.advanceTimersByTime(130);
    // The event is created at 130 ms but handled at 1130 ms. Judged by the time of handling, it
    // would pass the limit and delete.
    const secondTap = new MouseEvent("click", { detail: 1, bubbles: true, cancelable: true });
    vi.advanceTimersByTime(1000);
    part("confirm").dispatchEvent(secondTap);
    expect(isOpen()).toBe(true);
  });

  test.each([
    [380, true],
    [420, false],
  ])("by Space after %i ms are ignored when the key is released, too: %s", (wait, isIgnored) => {
    void dialog.confirm({ title: "Leave?" });
    vi.advanceTimersByTime(wait);
    keyDown({ key: " " });
    keyDown({ key: " ", repeat: true });
    // A button is activated when Space is released, so ignoring the key press alone would still
    // let the answer through.
    const release = new KeyboardEvent("keyup", { key: " ", bubbles: true, cancelable: true });
    expect(part("confirm").dispatchEvent(release)).toBe(!isIgnored);
  });

  test("do not keep the player from declining, nor does a held key answer", () => {
    void dialog.confirm({ title: "Delete?", tone: "danger" });
    // Too early to confirm a dangerous question, but late enough to decline it with the backdrop.
    vi.advanceTimersByTime(450);
    expect(keyDown({ repeat: true })).toBe(false);
    click(part("modal"));
    expect(isOpen()).toBe(false);
  });
});

// Nobody can answer a dialog that is not in the document, so the promise settles at once, with
// false where true would approve an action.
test("a detached dialog declines confirmations and acknowledges notices", async () => {
  part("modal").remove();
  expect(await dialog.confirm({ title: "Delete?" })).toBe(false);
  expect(await dialog.alert({ title: "Done" })).toBe(true);
});
