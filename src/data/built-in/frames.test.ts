import { existsSync } from "node:fs";
import { expect, test } from "vitest";
import { BACKDROP_CATALOG, FIRST_FRAME_ACCOUNT, FRAME_CATALOG, updateFrameAccount } from "./frames";

test("every frame and backdrop has its picture, and an id of its own", () => {
  const pictures = [
    ...FRAME_CATALOG.map(({ asset }) => asset),
    ...BACKDROP_CATALOG.map((one) => one.background),
  ];
  expect(pictures.filter((path) => !existsSync(`public/${path}`))).toEqual([]);
  for (const catalog of [FRAME_CATALOG, BACKDROP_CATALOG]) {
    expect(new Set(catalog.map(({ id }) => id)).size).toBe(catalog.length);
  }
});

test("everybody owns two devices and the places behind them", () => {
  expect(FIRST_FRAME_ACCOUNT).toMatchObject({
    unlockedFrameIds: ["bazok-v1-red", "bazok-v2-white"],
    unlockedBackdropIds: ["bazok-v1-day", "bazok-v2-day"],
  });
});

test.each([
  [{ backdropDarkness: 0 }, 0],
  [{}, 40],
  [{ backdropDarkness: 95 }, 80],
  [{ backdropDarkness: 12.6 }, 13],
])("after a darkness of 40, %j gives %i", (answer, darkness) => {
  expect(updateFrameAccount({ backdropDarkness: 40 }, answer).backdropDarkness).toBe(darkness);
});

test("an answer that leaves out the backdrops owns those of its frames", () => {
  const { unlockedBackdropIds } = updateFrameAccount({}, { unlockedFrameIds: ["quac-gln-blue"] });
  expect(unlockedBackdropIds).toEqual(["quac-gln-castle-day"]);
  expect(updateFrameAccount(FIRST_FRAME_ACCOUNT, { unlockedFrameIds: [] }).unlockedFrameIds).toEqual([]);
});
