/*
 * Checks the frame list, the account's choice, the picker and the unlock rewards against a server
 * made of mocks. The account and picker cases start from testFrames, override a server reply where
 * the default one does not fit, act through frames or a picker, and then read what the renderer
 * was last given with shown(). Every testFrames call builds its own account, so nothing carries
 * over between those cases. The list, label and reward functions need no server and are called
 * directly.
 */
import { describe, expect, test, vi } from "vitest";
import type { FrameAccountResponse } from "../../cloud/client/responses";
import { memoryStorage } from "../../cloud/testing";
import { testRoster } from "../../core/testing";
import { CodedError } from "../../shared/errors";
import { buildFrameOptions } from "./frame-options";
import { frameActionLabel, frameSelectorAccessText } from "./picker-view";
import { testFrames } from "./testing";
import { localPreviewReward, presentationKeys, unlockRewards } from "./unlock-reward";

describe("the frames on offer", () => {
  test("start with the default and the two free ones", () => {
    // With no rosters and no account passed in, only the built-in frames that need no unlocking
    // remain. The next test relies on there being exactly three of them.
    expect(buildFrameOptions([]).map(({ id }) => id)).toEqual(["common", "bazok-v1-red", "bazok-v2-white"]);
  });

  test("include a roster's own, unless they are locked, exclusive or already listed", () => {
    // One entry for each rule: the first is opened by its key, the second has a key the account
    // lacks, the third is exclusive, and the last repeats a built-in id.
    const unlockableFrames = [
      { id: "by-key", unlockKey: "key", label: "Keyed", asset: "Frame/keyed.png" },
      { id: "locked", unlockKey: "other" },
      { id: "mine", exclusive: true },
      { id: "bazok-v1-red", label: "Twin" },
    ];
    const settings = { unlockableFrames, frame: { id: "open", selectable: true } };
    const roster = testRoster({ name: "Moss", assetsPath: "assets/moss", settings });
    // The slice skips the three built-in frames. The account holds "key", which is the unlockKey
    // and not the frame's id, and that is enough to open "by-key". The roster's own frame has no
    // label, so it takes the roster's name, MOSS.
    expect(buildFrameOptions([roster], { unlockedFrameIds: ["key"] }).slice(3)).toMatchObject([
      { id: "by-key", label: "KEYED", asset: "assets/moss/Frame/keyed.png" },
      { id: "open", label: "MOSS" },
    ]);
  });
});

describe("the account's choice", () => {
  test("is shown once it has loaded", async () => {
    const { frames, cloudClient, shown } = testFrames();
    const choice = {
      selectedFrameId: "bazok-v1-red",
      selectedBackdropId: "metal-torvane-virus",
      backdropDarkness: 30,
    };
    cloudClient.reconcileFrames.mockResolvedValue(choice);
    await frames.refresh();
    expect(shown()).toMatchObject({
      id: "bazok-v1-red",
      background: "assets/common/Backdrop/Metal Torvane Virus/background.jpg",
      backgroundFit: "cover",
    });
    // Nothing is being previewed, so both values come from the account that the reply has just
    // updated.
    expect([frames.darkness, frames.selectedBackdropLabel()]).toEqual([30, "METAL TORVANE VIRUS"]);
  });

  // A stored id only counts if the account may use it. The white frame is free and is found among
  // the owned ones; the glow frame is not unlocked in a fresh account, so selectedFrame falls back
  // to the default, whose id is "common".
  test.each([
    ["bazok-v2-white", "bazok-v2-white"],
    ["bazok-v5-glow", "common"],
  ])("falls back on the stored %s while the server is unreachable: %s", async (stored, id) => {
    const { frames, cloudClient, shown } = testFrames({
      storage: memoryStorage({ zelvo_frame_selection: stored }),
    });
    // refresh catches this rejection, logs it and still applies the current selection, which is
    // why awaiting it below does not throw.
    cloudClient.reconcileFrames.mockRejectedValue(new Error("lost"));
    await frames.refresh();
    expect(shown().id).toBe(id);
  });

  test("follows another device's choice without granting or announcing anything", async () => {
    const { frames, cloudClient, shown } = testFrames();
    // The reply carries an unpresented id on purpose: only the reconciling path copies those ids
    // into frames.unpresented, so the list must stay empty after a plain read.
    cloudClient.getFrames.mockResolvedValue({
      selectedFrameId: "bazok-v1-red",
      unpresentedFrameIds: ["bazok-v1-red"],
    });
    await frames.refresh({ reconcile: false });
    expect([shown().id, frames.unpresented.frameIds]).toEqual(["bazok-v1-red", []]);
    expect(cloudClient.reconcileFrames).not.toHaveBeenCalled();
  });

  test("is not undone by a slow response to an earlier request", async () => {
    const { frames, cloudClient, shown } = testFrames();
    // Replaced by the promise's resolve once reconcileFrames is called, which lets the test decide
    // when the first response arrives.
    let respond = (_: FrameAccountResponse) => {};
    cloudClient.reconcileFrames.mockReturnValue(
      new Promise((resolve) => {
        respond = resolve;
      }),
    );
    // The refresh is sent first and holds the queue, so the selection's own request has to wait
    // behind it.
    const requests = [frames.refresh(), frames.selectFrame("bazok-v1-red")];
    // The red frame must show while the first request is still unanswered, because selectFrame
    // draws at once and does not wait for the queue.
    await vi.waitFor(() => expect(shown().id).toBe("bazok-v1-red"));
    // This sets the account back to "common" for a moment. The unsaved red choice takes precedence
    // on screen until the selection's request runs and stores red in the account too.
    respond({ selectedFrameId: "common" });
    await Promise.all(requests);
    expect([shown().id, frames.account.selectedFrameId]).toEqual(["bazok-v1-red", "bazok-v1-red"]);
  });
});

describe("the picker", () => {
  // Ends just before the balance, which each row adds for itself.
  const FOR_SALE = "OR BUY FOR 5,000 BITS • YOU HAVE";

  // The rows cover both sides of the price: 5,000 Bits is enough to buy, while 4,999 gives NEED. A
  // style that cannot be bought stays UNLOCK IN GAME even with 9,000 Bits. An owned style has no
  // access text.
  test.each([
    ["frame", "bazok-v1-red", 0, "USE FRAME", ""],
    [
      "frame",
      "bazok-v1-grey",
      5000,
      "BUY 5,000 BITS",
      `HATCH OMBRIX VER.1 OR CLEAR GRASSLANDS IN QUEST PATH • ${FOR_SALE} 5,000`,
    ],
    ["frame", "quac-zlm-silver", 4999, "NEED 5,000 BITS", `CLEAR SKY IN QUEST PATH • ${FOR_SALE} 4,999`],
    ["frame", "xckd-xelcord-black", 9000, "UNLOCK IN GAME", "OWN ANY XELCORD ROSTER"],
    ["backdrop", "bazok-v2-day", 9000, "USE BACKDROP", ""],
    ["backdrop", "quaz-kdt-gintra-continent", 0, "NEED 5,000 BITS", `HATCH QUAVEL Z KORDETH • ${FOR_SALE} 0`],
    ["backdrop", "xckd-fvr-fenvar", 9000, "UNLOCK IN GAME", "OWN FENVAR"],
    [
      "backdrop",
      "metal-torvane-virus",
      9000,
      "UNLOCK IN GAME",
      "DEFEAT METAL TORVANE (VIRUS) IN GRASSLANDS NIGHT",
    ],
  ] as const)("offers the %s %s to a player with %i Bits as %j", async (kind, id, bits, label, access) => {
    const { pick, cloudClient } = testFrames({ bits });
    const picker = pick(kind, id);
    expect([frameActionLabel(picker.view()), frameSelectorAccessText(picker.view())]).toEqual([
      label,
      access,
    ]);
    // Confirming is tried in every row, including those whose button is disabled, to show that
    // only a BUY label leads to a purchase request.
    await picker.confirm();
    const purchases =
      cloudClient.purchaseFrame.mock.calls.length + cloudClient.purchaseBackdrop.mock.calls.length;
    expect(purchases).toBe(label.startsWith("BUY") ? 1 : 0);
  });

  test("previews a locked backdrop and its darkness, and puts both back when cancelled", async () => {
    const { frames, pick, shown } = testFrames();
    const picker = pick("backdrop");
    picker.setDarkness(37);
    // The darkness was set before this move and must survive it, so 37 is still expected with the
    // new backdrop.
    await picker.move(-1);
    expect([shown().background, frames.darkness]).toEqual([expect.stringContaining("Metal Torvane"), 37]);
    picker.cancel();
    // cancel is not awaited and the images load asynchronously, so the restored view may arrive a
    // little later. "tile" is the fit without a catalogue backdrop, and 0 is the account's own
    // darkness.
    await vi.waitFor(() => expect([shown().backgroundFit, frames.darkness]).toEqual(["tile", 0]));
  });

  test("buys once when confirmed twice, and the purchase stands if the refresh after it fails", async () => {
    const { pick, cloudClient, onUnlocked } = testFrames();
    // onUnlocked runs after the server has accepted the purchase. Its failure is only logged, so
    // the frame must still end up unlocked.
    onUnlocked.mockRejectedValue(new Error("album lost"));
    const picker = pick("frame", "bazok-v5-glow");
    // All three start before the purchase has finished. The second confirm must not buy again, and
    // the move must not leave the frame being bought.
    await Promise.all([picker.confirm(), picker.confirm(), picker.move(1)]);
    expect(cloudClient.purchaseFrame).toHaveBeenCalledTimes(1);
    expect(picker.view()).toMatchObject({
      current: { id: "bazok-v5-glow", locked: false },
      feedback: "FRAME PURCHASED — PRESS USE FRAME",
    });
  });

  test("stays open and locked when the purchase is refused", async () => {
    const { pick, cloudClient } = testFrames();
    // The request rejects before the account is updated, so the frame stays locked, and the
    // error's code decides the feedback text.
    cloudClient.purchaseFrame.mockRejectedValue(new CodedError("Too few", { code: "NOT_ENOUGH_BITS" }));
    const picker = pick("frame", "bazok-v5-glow");
    await picker.confirm();
    expect(picker.view()).toMatchObject({
      current: { locked: true },
      feedback: "NOT ENOUGH BITS",
      purchasePending: false,
    });
  });

  test("keeps an unsaved frame on this page and says so, but stays open on an unsaved backdrop", async () => {
    const { frames, pick, cloudClient, shown } = testFrames();
    cloudClient.selectFrame.mockRejectedValue(new Error("lost"));
    cloudClient.selectBackdrop.mockRejectedValue(new Error("lost"));
    // The server still reports the old frame. The refresh below therefore shows that an unsaved
    // choice outlives a later reply.
    cloudClient.reconcileFrames.mockResolvedValue({ selectedFrameId: "common" });
    const frame = pick("frame", "bazok-v1-red");
    await frame.confirm();
    await frames.refresh();
    expect([shown().id, frame.onFrameNotSaved.mock.calls.length]).toEqual(["bazok-v1-red", 1]);

    const backdrop = pick("backdrop", "bazok-v1-day");
    await backdrop.confirm();
    expect(backdrop.onClose).not.toHaveBeenCalled();
    // Unlike a frame, a backdrop is not selected until the server accepts it, so the label is
    // still the default one.
    expect([backdrop.view().feedback, frames.selectedBackdropLabel()]).toEqual([
      "BACKDROP COULD NOT BE SAVED",
      "DEFAULT",
    ]);
  });

  test("leaves no choice to a roster that requires its frame", async () => {
    // A required frame takes its label from its id: "alien-crossover" becomes ALIEN CROSSOVER. It
    // is the only option, and confirming it sends nothing.
    const roster = testRoster({ settings: { frame: { id: "alien-crossover", required: true } } });
    const { pick, cloudClient } = testFrames({ roster });
    const picker = pick("frame");
    await picker.confirm();
    expect(picker.view().options).toMatchObject([{ label: "ALIEN CROSSOVER" }]);
    expect([frameActionLabel(picker.view()), cloudClient.selectFrame.mock.calls]).toEqual([
      "FIXED FRAME",
      [],
    ]);
  });
});

describe("rewards", () => {
  test("announce a backdrop with its first frame, or else on its own", () => {
    const rewards = unlockRewards({
      frameIds: ["bazok-v3-purple", "unknown", "bazok-v3-orange"],
      backdropIds: ["metal-torvane-virus", "bazok-v3-day"],
    });
    // Purple comes first and takes the day backdrop, so orange is announced alone. The unknown id
    // is dropped, and the backdrop without a matching frame comes last.
    expect(rewards.map((reward) => [...presentationKeys(reward), reward.sourceLabel])).toEqual([
      ["frame-unlock:bazok-v3-purple", "backdrop-unlock:bazok-v3-day", "FOREST"],
      ["frame-unlock:bazok-v3-orange", "FOREST"],
      ["backdrop-unlock:metal-torvane-virus", "GRASSLANDS NIGHT"],
    ]);
  });

  test.each([
    ["localhost", "&reward=backdrop", ["backdrop-unlock:metal-torvane-virus"]],
    [
      "127.0.0.1",
      "&reward=both&frame=bazok-v5-glow",
      ["frame-unlock:bazok-v5-glow", "backdrop-unlock:bazok-v5-day"],
    ],
    ["example.org", "", null],
  ])("can be previewed on %s with %j: %j", (hostname, query, keys) => {
    const reward = localPreviewReward({ hostname, search: `?preview=frame-unlock${query}` });
    // The && passes a null reward through, so the row for example.org can expect null.
    expect(reward && presentationKeys(reward)).toEqual(keys);
  });
});
