import { afterAll, expect, test } from "vitest";
import { defaultTamerAppearance } from "../../src/core/avatar/appearance";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

test("anyone can read a profile, which holds nothing private and no text from a save", async () => {
  const client = await server.player("Mira");
  await client.updateTamerAvatar({});
  await server.give(client);
  const { id, state } = await server.give(client, { name: "Tuffip" });
  server.changePet(client, id, { name: "Rude", asset: "https://elsewhere.example/pixel.png" });

  const { profile } = await server.page().getTamerProfile("MIRA");
  expect(profile?.user).toEqual({
    id: Number(client.userId),
    username: "Mira",
    avatarAppearance: defaultTamerAppearance(),
    selectedFrameId: "common",
    selectedBackdropId: "common",
  });
  expect(profile?.partners).toEqual([
    expect.objectContaining({ stage: 0, isActive: false }),
    {
      name: "Tuffip",
      rosterId: "bazok-v1",
      asset: state?.asset,
      stage: 2,
      attribute: "Free",
      isActive: true,
    },
  ]);
});

test.each(["nobody", "Mira@example.org", "' OR 1=1 --"])("there is no profile at %s", async (name) => {
  expect(await rejectionOf(server.page().getTamerProfile(name))).toEqual({
    status: 404,
    code: "TAMER_NOT_FOUND",
  });
});

test("an avatar is stored normalised, and neither a stale save nor a locked item replaces it", async () => {
  const client = await server.player("Theo");
  expect(await client.getTamerAvatar()).toEqual({});
  await client.updateTamerAvatar({ hair: "HAIR3", shirt: "<b>", junk: "x" }, 0);

  expect(await rejectionOf(client.updateTamerAvatar({}, 0))).toMatchObject({ code: "STALE_TAMER_AVATAR" });
  const locked = client.updateTamerAvatar({ mode: "suit", suit: "Yestle" }, 1);
  expect(await rejectionOf(locked)).toMatchObject({ code: "TAMER_ITEM_LOCKED" });
  const { avatar } = await client.getTamerAvatar();
  expect([avatar?.appearance, avatar?.revision]).toEqual([{ ...defaultTamerAppearance(), hair: "hair3" }, 1]);
});
