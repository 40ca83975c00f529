/*
 * Drives the avatar editor through its DOM, finding buttons by their label and checking what
 * reaches the mocked save, `onSaved` and the result of `open`. `openEditor` sets up a fresh editor
 * with a stored avatar of hair2 at revision 4, or with a failing read that makes the editor use
 * the user's hair9 at revision 2. The tests cover choosing items and colours, discarding, the
 * required mode, an expired sign-in and a conflict with another device.
 */
import { expect, test, vi } from "vitest";
import { CodedError } from "../../shared/errors";
import { type AvatarEditorDeps, createTamerAvatarEditor } from "./avatar-editor";

/**
 * The aria-label takes precedence over the text, and the first match in the whole document is
 * returned.
 */
const buttonNamed = (name: string) =>
  [...document.querySelectorAll("button")].find(
    (button) => (button.getAttribute("aria-label") ?? button.textContent.trim()) === name,
  );
const isPressed = (name: string) => buttonNamed(name)?.getAttribute("aria-pressed") === "true";
const isOpen = () => document.querySelector("dialog")?.open;
const status = () => document.getElementById("tamer-avatar-status")?.textContent;

/**
 * Clicks in order without waiting in between. A name that matches no button throws, which fails
 * the test.
 */
function click(...names: string[]): void {
  for (const name of names) buttonNamed(name)!.click();
}

async function openEditor({ required = false, canRead = true } = {}) {
  document.body.replaceChildren();
  // Answers without an avatar, so the editor has to fall back to the look it sent and count the
  // revision up itself.
  const save = vi.fn<AvatarEditorDeps["cloudClient"]["updateTamerAvatar"]>(async () => ({}));
  // Declines by default, so a test that wants to discard changes must override it.
  const confirm = vi.fn(async () => false);
  const onSaved = vi.fn();
  // The sign-in screen is covered by an open dialog, so the editor must have closed before asking
  // for it.
  const renewSignIn = vi.fn(async () => expect(isOpen()).toBe(false));
  const editor = createTamerAvatarEditor({
    host: document.body,
    cloudClient: {
      isAuthenticated: () => true,
      getTamerAvatarCatalog: async () => ({}),
      getTamerAvatar: async () =>
        canRead
          ? { avatar: { appearance: { hair: "hair2" }, revision: 4 } }
          : Promise.reject(new Error("offline")),
      updateTamerAvatar: save,
    },
    painter: { paintTamerAvatar: async () => true, paintTamerAvatarCanvases: async () => {} },
    dialog: { confirm },
    onSaved,
    onOpened: () => {},
    renewSignIn,
    playSound() {},
    logger: { warn() {}, error() {} },
  });
  const user = { id: 1, username: "Ann", avatarAppearance: { hair: "hair9" }, avatarRevision: 2 };
  const result = editor.open({ required, user });
  // The first call is still pending here, so a second one must be turned away at once.
  expect(await editor.open({ user })).toBe("already-open");
  await vi.waitUntil(isOpen);
  // `result` is still pending and is wrapped in an object, so awaiting this helper does not wait
  // for the editor to close.
  return { save, confirm, onSaved, renewSignIn, result };
}

// Each row lists the clicks and the part of the appearance they must produce. Clicking "Gloves 1"
// twice puts the gloves on and takes them off, leaving only the goggles. RESET returns from Hair 5
// to the stored hair2 and drops the black tint.
test.each([
  [["Extras", "Cubbet Hat 1", "Hair", "Hair 5"], { hat: null, hair: "hair5" }],
  [["Suits", "Cubbet", "Face", "Skin 3"], { mode: "suit", base: "Base3" }],
  [["Suits", "Cubbet", "Custom Outfit"], { mode: "outfit", suit: "Cubbet" }],
  [["Suits", "Cubbet", "Top", "Top 2"], { mode: "outfit", shirt: "shirt2" }],
  [["Extras", "Gloves 1", "Goggles 1", "Gloves 1"], { accessories: ["Goggles1"] }],
  [
    ["Extras", "Gloves 1", "Goggles 1", "Black"],
    { hsv: { accessories: { Gloves1: { v: 1 }, Goggles1: { v: 0.38 } } } },
  ],
  [["Top", "Top 4", "Black"], { hsv: { shirt: { main: { v: 1 }, details: { v: 0.38 } } } }],
  [["Hair", "Hair 5", "Black", "RESET"], { hair: "hair2", hsv: { hair: { v: 1 } } }],
  [["USE DEFAULT"], { hair: "hair1" }],
])("%j saves %j", async (clicks, expected) => {
  const { save, onSaved, result } = await openEditor();
  // The second CONFIRM lands while the first save is still running and must be ignored, so exactly
  // one call is expected below.
  click(...clicks, "CONFIRM", "CONFIRM");
  expect(await result).toBe("saved");
  // The save carries the stored revision 4, and the editor then reports 5.
  expect(save.mock.calls).toMatchObject([[expected, 4]]);
  expect(onSaved.mock.calls).toMatchObject([[{ appearance: expected, revision: 5 }]]);
});

test("a slider sets a custom colour, and closing asks before discarding it", async () => {
  const { confirm, save, result } = await openEditor();
  expect(isPressed("Original")).toBe(true);
  const hue = document.querySelector<HTMLInputElement>("#tamer-avatar-color-hue")!;
  hue.value = "10";
  // Setting the value from a script fires no event, so the input event is sent by hand.
  hue.dispatchEvent(new Event("input", { bubbles: true }));
  expect(isPressed("Original")).toBe(false);

  click("Close Tamer customization");
  // Waits until the question has been answered with no, after which the editor must still be open.
  await vi.waitUntil(() => confirm.mock.settledResults.length);
  expect(isOpen()).toBe(true);
  confirm.mockResolvedValue(true);
  click("Close Tamer customization");
  expect(await result).toBe("closed");
  expect(save).not.toHaveBeenCalled();
});

test("a required editor can only be left by a successful save", async () => {
  const { save, result } = await openEditor({ required: true });
  click("Close Tamer customization");
  // Closes the dialog natively, past the editor's own handler. The editor has to open it again.
  document.querySelector("dialog")?.close();
  save.mockRejectedValueOnce(new Error("Server is busy"));
  // In a required editor this button saves at once. The first attempt fails and shows the server's
  // message, and the second one ends the editor.
  click("USE DEFAULT");
  await vi.waitUntil(() => status() === "Server is busy");
  expect(isOpen()).toBe(true);
  click("USE DEFAULT");
  expect(await result).toBe("saved");
});

test("an expired sign-in can be renewed, and the save then goes on", async () => {
  const { save, renewSignIn, result } = await openEditor({ required: true });
  // Only the first save is refused, so the retry after signing in must send the same hair5 and
  // revision 4.
  save.mockRejectedValueOnce(new CodedError("Login required", { status: 401 }));
  click("Hair", "Hair 5", "CONFIRM");
  expect(await result).toBe("saved");
  expect(renewSignIn).toHaveBeenCalledOnce();
  expect(save.mock.lastCall).toMatchObject([{ hair: "hair5" }, 4]);
});

test("a conflict shows the newer avatar, which can then be saved over", async () => {
  const { save, result } = await openEditor({ canRead: false });
  // The newer avatar travels in the error's details, and the editor takes both the look and the
  // revision from there.
  const details = { currentAppearance: { hair: "hair7" }, currentRevision: 9 };
  save.mockRejectedValueOnce(new CodedError("Stale", { code: "STALE_TAMER_AVATAR", details }));
  // Opens the Hair tab first, so that the button for Hair 7 exists when it is checked below.
  click("Hair", "CONFIRM");
  await vi.waitUntil(() => status()?.includes("another device"));
  expect(isPressed("Hair 7")).toBe(true);
  click("CONFIRM");
  await result;
  // The second save carries revision 9, taken from the conflict, instead of the outdated 2.
  expect(save.mock.calls).toMatchObject([
    [{ hair: "hair9" }, 2],
    [{ hair: "hair7" }, 9],
  ]);
});
