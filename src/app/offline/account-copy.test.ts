/*
 * Tests the stored account copy by playing on one page and then opening a second page that shares
 * nothing with the first but its storage. What the second page knows after `restore` must
 * therefore have come through that storage. The server's replies for the album and for the frames
 * are faked separately.
 */
import { expect, it, vi } from "vitest";
import { createEconomyState } from "../../account/economy/economy-state";
import { GUEST_PROFILE } from "../../account/player-profile";
import { createAlbumStore } from "../../album/album-store";
import { readContentAvailability } from "../../cloud/content/content-availability";
import { fakeServer, memoryStorage, testClient, tokenFor } from "../../cloud/testing";
import { testFrames } from "../../panels/frames/testing";
import { createAccountCopy } from "./account-copy";

const STYLE = {
  unlockedFrameIds: ["bazok-v5-glow"],
  selectedFrameId: "bazok-v5-glow",
  selectedBackdropId: "metal-torvane-virus",
  backdropDarkness: 30,
};

/** A page whose server has an album but accepts no new entries. */
function openPage(storage: ReturnType<typeof memoryStorage>) {
  // Reading succeeds and every other method gets a network error, so the album loads but an unlock
  // cannot be sent.
  const { fetch } = fakeServer(({ method }) =>
    method === "GET" ? { unlocks: ["Brindle"] } : new TypeError("Failed to fetch"),
  );
  const cloudClient = testClient({ storage, fetch });
  const logger = { warn: vi.fn(), error: vi.fn() };
  const state = { pet: null, player: GUEST_PROFILE, content: readContentAvailability() };
  const economy = createEconomyState({
    cloudClient,
    state,
    storage,
    hasGuestPet: () => false,
    now: () => 0,
    logger,
  });
  const album = createAlbumStore({ cloudClient, storage, onChange() {}, logger });
  const { frames, cloudClient: frameServer, shown } = testFrames({ storage });
  const copy = createAccountCopy({ cloudClient, state, economy, frames, album, storage });
  return { state, album, frames, frameServer, shown, copy };
}

/**
 * Fills a first page with an account, a roster, frames and an album, saves the copy, and returns a
 * fresh page that starts as a guest.
 */
async function reopenAfterPlaying() {
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  const { state, album, frames, frameServer, copy } = openPage(storage);
  // The id has to match the 9 in the token, because `save` writes nothing when the profile belongs
  // to another user.
  state.player = { name: "MIRA", userId: 9, user: { id: 9, username: "mira" } };
  state.content = readContentAvailability({ publicRosterIds: ["meadow"] });
  frameServer.reconcileFrames.mockResolvedValue(STYLE);
  await frames.refresh();
  await album.load("meadow");
  // This entry cannot reach the server, so it stays on this device as unsent.
  await album.unlock("Fenwick");
  copy.save();
  return openPage(storage);
}

it("restores the frame, backdrop, rosters and album, and keeps unsent entries unsent", async () => {
  const { copy, shown, frames, state, album } = await reopenAfterPlaying();
  await copy.restore();
  expect(shown()).toMatchObject({ id: "bazok-v5-glow", background: expect.stringContaining("Torvane") });
  expect(frames.darkness).toBe(30);
  expect(state.content.publicRosterIds).toEqual(["meadow"]);
  expect(album.getProjectedUnlocksByRoster(["meadow"])).toEqual({ meadow: ["Brindle", "Fenwick"] });
  // Brindle came from the server and Fenwick did not. Fenwick shows up in the projected unlocks
  // above but must be absent here, or the copy would have turned an unsent entry into a confirmed
  // one.
  expect(album.getAuthoritativeUnlocksByRoster()).toEqual({ meadow: ["Brindle"] });
});

it("prefers what the server has already sent", async () => {
  const { copy, shown, frames, frameServer } = await reopenAfterPlaying();
  // The copy names the glowing frame and the server now names the red one. The refresh comes
  // before `restore`, which must leave the red one in place.
  frameServer.reconcileFrames.mockResolvedValue({ selectedFrameId: "bazok-v1-red" });
  await frames.refresh();
  await copy.restore();
  expect(shown().id).toBe("bazok-v1-red");
});
