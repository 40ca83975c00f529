/*
 * Checks public profiles and avatars against one server that the tests share, so each of them
 * signs up a player of its own. A player's client makes the changes, and the result is read back
 * through a page or the same client. Refusals are compared by code, and the avatar is read again
 * afterwards to show that it stayed as it was.
 */
import { afterAll, expect, test } from "vitest";
import { defaultTamerAppearance } from "../../src/core/avatar/appearance";
import { eggUnlockMarker } from "../../src/core/eggs/egg-options";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

test("anyone can read a profile, which holds nothing private and no text from a save", async () => {
  const client = await server.player("Mira");
  await client.updateTamerAvatar({});
  await server.give(client);
  const { id, state } = await server.give(client, { name: "Tuffip" });
  // The save now carries another name and image address. The profile below still shows "Tuffip"
  // and the catalogue's image, since it takes neither field from the save.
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
  expect((await client.getTamerAvatar()).avatar).toMatchObject({ appearance: null, revision: 0 });
  await client.updateTamerAvatar({ hair: "HAIR3", shirt: "<b>", junk: "x" }, 0);
  // The first update made revision 1, yet this one still names 0. It passes without a new
  // revision, because "HAIR3" was stored as "hair3" and nothing would change.
  const repeated = await client.updateTamerAvatar({ hair: "hair3" }, 0);
  expect(repeated.avatar?.revision).toBe(1);

  // An empty avatar means the default hair, so this is a real change based on an old revision.
  expect(await rejectionOf(client.updateTamerAvatar({}, 0))).toMatchObject({ code: "STALE_TAMER_AVATAR" });
  // Revision 1 is current, so only the locked suit can cause this refusal.
  const locked = client.updateTamerAvatar({ mode: "suit", suit: "Yestle" }, 1);
  expect(await rejectionOf(locked)).toMatchObject({ code: "TAMER_ITEM_LOCKED" });
  const { avatar } = await client.getTamerAvatar();
  expect([avatar?.appearance, avatar?.revision]).toEqual([{ ...defaultTamerAppearance(), hair: "hair3" }, 1]);
});

test("suits are earned by raising 25 different species and by unlocking Lorvek's egg", async () => {
  const client = await server.player("Noor");
  const expectSuits = async (suit: string[]) =>
    expect((await client.getTamerAvatar()).avatar?.unlockedItems).toMatchObject({ hair: "*", suit });
  // Names 0 to 23 make 24 species. "Species 0" from a second roster and a mere encounter add none,
  // so "Tuffip" is the 25th.
  for (let count = 0; count < 24; count += 1) server.earnSpecies(client, "bazok-v1", `Species ${count}`);
  server.earnSpecies(client, "bazok-v2", "Species 0");
  await client.unlockAlbumSpecies("bazok-v2", "__encountered__:Tuffip");
  await expectSuits(["Cubbet"]);
  server.earnSpecies(client, "bazok-v2", "Tuffip");
  await expectSuits(["Cubbet", "Yestle"]);

  await server.give(client, { questAdventureProgress: { "bazok-zabro-island": Array(30).fill(9) } });
  await client.unlockAlbumSpecies("fandu20-lorvek", eggUnlockMarker("fandu20-lorvek"));
  await expectSuits(["Cubbet", "Yestle", "Lorvek"]);
  const { avatar } = await client.updateTamerAvatar({ mode: "suit", suit: "Lorvek" });
  expect(avatar?.appearance).toMatchObject({ mode: "suit", suit: "Lorvek" });
});
