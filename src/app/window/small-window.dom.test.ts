/*
 * Tests opening the small window through a fake host, covering the refusals and the Android
 * shell's round trip. The page helper builds a fresh body for each case and keeps its markup, so
 * that a test can prove that the page came back unchanged.
 */
import { expect, it, vi } from "vitest";
import { createSmallWindow, type PipHost } from "./small-window";

function page(facilities: Partial<PipHost>) {
  // The first class selects the view mode, and the second must survive the round trip.
  document.body.className = "frameless played-by-keys";
  document.body.innerHTML = '<main><div class="ombricase"></div></main>';
  const host: PipHost = { isSecureContext: true, ...facilities };
  const alert = vi.fn();
  const device = document.querySelector<HTMLElement>(".ombricase")!;
  const before = document.body.outerHTML;
  return { host, alert, before, open: createSmallWindow({ host, device, onMoved() {}, alert }) };
}

const refuse = () => {
  throw new Error("No");
};

it.each<[string, Partial<PipHost>, RegExp]>([
  ["a browser without the feature", {}, /not supported/],
  ["an insecure address", { isSecureContext: false }, /Secure Context/],
  [
    "a browser that refuses",
    { documentPictureInPicture: { requestWindow: async () => refuse() } },
    /could not/,
  ],
  ["a shell that refuses", { AndroidPictureInPicture: { postMessage: refuse } }, /could not/],
])("tells the player about %s and changes nothing", async (_, facilities, message) => {
  const { open, alert, before } = page(facilities);
  expect(await open()).toBeNull();
  expect(alert).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(message));
  expect(document.body.outerHTML).toBe(before);
});

it("asks the Android shell once, and restores the page when the shell reports the end", async () => {
  const postMessage = vi.fn();
  const { open, host, before } = page({
    AndroidPictureInPicture: { postMessage },
    documentPictureInPicture: { requestWindow: refuse },
  });
  // Added after the snapshot, so the final comparison holds only if closing removes this class.
  document.body.classList.add("just-tapped");
  await open();
  // The second call finds the page already in native mode and must not post again.
  await open();
  expect(postMessage).toHaveBeenCalledExactlyOnceWith("enter");
  host.__zelvoSetNativePictureInPicture?.(true);
  expect(
    document.querySelector(".native-pip-window.frameless > .quenor-pip-viewport > .ombricase"),
  ).not.toBeNull();
  host.__zelvoSetNativePictureInPicture?.(false);
  // The handler must be gone as well, since none was installed before opening.
  expect([document.body.outerHTML, host.__zelvoSetNativePictureInPicture]).toEqual([before, undefined]);
});
