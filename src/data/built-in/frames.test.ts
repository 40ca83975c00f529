/*
 * Checks the catalogues against the image files on disk, and checks how an account starts and how
 * updates merge into it.
 */
import { existsSync } from "node:fs";
import { expect, test } from "vitest";
import { BACKDROP_CATALOG, DEFAULT_FRAME_ACCOUNT, FRAME_CATALOG, updateFrameAccount } from "./frames";

test("every frame and backdrop has an image and a unique id", () => {
  const images = [
    ...FRAME_CATALOG.map(({ asset }) => asset),
    ...BACKDROP_CATALOG.map((backdrop) => backdrop.background),
  ];
  // Paths are relative to the working directory, so the tests must run from the folder that holds
  // `public`. Comparing with an empty list makes a failure print the missing paths.
  expect(images.filter((path) => !existsSync(`public/${path}`))).toEqual([]);
  for (const catalog of [FRAME_CATALOG, BACKDROP_CATALOG]) {
    expect(new Set(catalog.map(({ id }) => id)).size).toBe(catalog.length);
  }
});

test("a new account owns two frames and their backdrops", () => {
  expect(DEFAULT_FRAME_ACCOUNT).toMatchObject({
    unlockedFrameIds: ["bazok-v1-red", "bazok-v2-white"],
    unlockedBackdropIds: ["bazok-v1-day", "bazok-v2-day"],
  });
});

// Zero must replace 40, a missing value must keep it, 95 stops at the limit and 12.6 rounds up.
test.each([
  [{ backdropDarkness: 0 }, 0],
  [{}, 40],
  [{ backdropDarkness: 95 }, 80],
  [{ backdropDarkness: 12.6 }, 13],
])("after a darkness of 40, %j gives %i", (update, darkness) => {
  expect(updateFrameAccount({ backdropDarkness: 40 }, update).backdropDarkness).toBe(darkness);
});

test("a response without backdrops unlocks those of its frames", () => {
  const { unlockedBackdropIds } = updateFrameAccount({}, { unlockedFrameIds: ["quac-gln-blue"] });
  expect(unlockedBackdropIds).toEqual(["quac-gln-castle-day"]);
  // An empty list is an answer, not an omission, so it clears the default frames.
  expect(updateFrameAccount(DEFAULT_FRAME_ACCOUNT, { unlockedFrameIds: [] }).unlockedFrameIds).toEqual([]);
});
