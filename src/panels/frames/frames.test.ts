import { beforeEach, expect, test, vi } from "vitest";
import type { FrameAccountResponse } from "../../cloud/client/responses";
import type { FrameConfig } from "../../render/device-frame";
import { createFrames } from "./frames";

const account = {
  unlockedFrameIds: ["bazok-v1-red"],
  unlockedBackdropIds: ["bazok-v1-day", "metal-torvane-virus"],
  selectedFrameId: "bazok-v1-red",
  selectedBackdropId: "metal-torvane-virus",
  backdropDarkness: 30,
};

function setUp() {
  const shown: FrameConfig[] = [];
  const client = {
    isAuthenticated: () => true,
    reconcileFrames: vi.fn(async (): Promise<FrameAccountResponse> => account),
    selectFrame: vi.fn(
      async (selectedFrameId: string): Promise<FrameAccountResponse> => ({ selectedFrameId }),
    ),
    selectBackdrop: vi.fn(async (): Promise<FrameAccountResponse> => ({})),
  };
  const onUnlocked = vi.fn();
  const frames = createFrames({
    client,
    renderer: {
      assets: { getPublicAssetPath: (path: string) => path, loadAsset: async () => null } as never,
      setSelectedFrame: (frame) => shown[shown.push(frame!) - 1]!,
    },
    onUnlocked,
    render: () => {},
    logger: { warn: vi.fn(), error: vi.fn() },
  });
  return { frames, client, shown, onUnlocked };
}

let page: ReturnType<typeof setUp>;
beforeEach(async () => {
  page = setUp();
  await page.frames.refresh();
});

test("shows the account's frame and backdrop", () => {
  expect(page.shown.at(-1)).toMatchObject({
    id: "bazok-v1-red",
    background: "assets/common/Backdrop/Metal Torvane Virus/background.jpg",
    backgroundFit: "cover",
    backgroundMotion: "drift",
  });
  expect(page.frames.darkness).toBe(30);
  expect(page.frames.frameOptions().map(({ label }) => label)).toEqual(["DEFAULT", "VERSION 1 RED"]);
  expect(page.onUnlocked).not.toHaveBeenCalled();
});

test("previews a backdrop without selecting it", async () => {
  await page.frames.preview({ backdropId: "bazok-v1-day", darkness: 60 });
  expect([page.shown.at(-1)?.background, page.frames.darkness]).toEqual([
    "assets/common/Frame/Version 1 - Red/background.jpg",
    60,
  ]);
  expect(page.frames.account.selectedBackdropId).toBe("metal-torvane-virus");
  await page.frames.preview(null);
  expect([page.shown.at(-1)?.background, page.frames.darkness]).toEqual([
    "assets/common/Backdrop/Metal Torvane Virus/background.jpg",
    30,
  ]);
  await page.frames.selectBackdrop({ backdropId: "nowhere", darkness: 99 });
  expect(page.client.selectBackdrop).toHaveBeenCalledWith("nowhere", 80);
  expect(page.shown.at(-1)).toMatchObject({
    background: "assets/common/Frame/brick.png",
    backgroundFit: "tile",
  });
});

test("applies a selection locally even if saving it fails, and reports the failure", async () => {
  page.client.selectFrame.mockRejectedValueOnce(new Error("lost"));
  expect(await page.frames.selectFrame("common")).toBe(false);
  expect(page.shown.at(-1)?.id).toBe("common");
  expect(await page.frames.selectFrame("bazok-v1-red")).toBe(true);
});

test("a stale response does not undo a newer selection", async () => {
  const resolvers: ((response: FrameAccountResponse) => void)[] = [];
  page.client.selectFrame.mockImplementation(() => new Promise((resolve) => resolvers.push(resolve)));
  const chosen = [page.frames.selectFrame("common"), page.frames.selectFrame("bazok-v1-red")];
  for (const resolve of resolvers.toReversed()) resolve({});
  await Promise.all(chosen);
  expect(page.frames.account.selectedFrameId).toBe("bazok-v1-red");
});
