/*
 * Runs the banner manager and the rewarded advert controller on a fake clock that starts at 0,
 * with stubs for the frame, the googletag library and the cloud client. The banner tests send
 * window events and navigation keys and read the result from the frame and its rail. The rewarded
 * tests emit slot events and check which session calls follow.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { SLOT_MESSAGE_SOURCE } from "../../data/adverts";
import { createBannerAdManager } from "./banner-ads";
import { createRewardedAdController } from "./rewarded-ad";

const logger = { warn: () => {}, error: () => {} };

beforeEach(() => {
  document.body.replaceChildren();
  vi.useFakeTimers({ now: 0 });
});
// Without the restore, the next setUp would bind the spied createElement instead of the real one.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe("banners", () => {
  const unit = { available: true, width: 320, height: 50 };

  function setUp(slotOrigin = "") {
    // A stand-in for the frame, which must not load anything.
    const create = document.createElement.bind(document);
    // The figure gets a contentWindow of its own, since the slot compares it with the source of
    // each message.
    vi.spyOn(document, "createElement").mockImplementation((tag: string) =>
      tag === "iframe" ? Object.assign(create("figure"), { contentWindow: {} }) : create(tag),
    );
    vi.stubGlobal("innerWidth", 760);
    const recordAdImpression = vi.fn(async () => ({}));
    const manager = createBannerAdManager({
      cloudClient: { isAuthenticated: () => true, recordAdImpression },
      config: { slotOrigin, placements: { game: { formats: { mobile: unit, desktop: unit } } } },
      onLayoutChange: () => {},
      now: Date.now,
      logger,
    });
    // Makes the manager run its first sync, which loads the game banner as unit 1.
    manager.setDialog(null);
    const rail = manager.gameRail;
    const frame = () => rail.querySelector<HTMLIFrameElement>("figure");
    // Sends what the current frame would send; fields replaces parts of the data, and sender the
    // event's source or origin. These are read-only on a real MessageEvent, so a plain Event
    // carries them.
    function post(fields: object, sender: object = {}): void {
      const data = { source: SLOT_MESSAGE_SOURCE, placement: "game", format: "mobile", ...fields };
      window.dispatchEvent(
        Object.assign(new Event("message"), {
          source: frame()?.contentWindow,
          origin: "null",
          data,
          ...sender,
        }),
      );
    }
    return {
      manager,
      rail,
      post,
      recordAdImpression,
      attribute: (name: string) => frame()?.getAttribute(name),
    };
  }

  test("760 px is mobile and 761 px desktop", () => {
    const { attribute } = setUp();
    expect(attribute("src")).toBe("/adsterra-slot.html?format=mobile&placement=game&navigation=1");
    vi.stubGlobal("innerWidth", 761);
    window.dispatchEvent(new Event("resize"));
    vi.advanceTimersByTime(120);
    expect(attribute("src")).toContain("format=desktop");
  });

  test.each([
    ["", false],
    ["https://slots.example:8443", false],
    ["https://slots.example", true],
  ])("with the slot origin %j, the frame keeps its own origin: %s", (origin, isSeparate) => {
    const { attribute, post, rail } = setUp(origin);
    expect(attribute("sandbox")?.includes("allow-same-origin")).toBe(isSeparate);
    expect(attribute("src")?.startsWith("https:")).toBe(isSeparate);
    expect(attribute("referrerpolicy")).toBe("strict-origin");
    // The message comes from the origin "null", as from a frame without allow-same-origin. A slot
    // with a separate origin expects that origin instead and ignores it.
    post({ state: "ready" });
    expect(rail.classList.contains("is-ready")).toBe(!isSeparate);
  });

  test("only the frame's own messages count", () => {
    const { post, recordAdImpression } = setUp();
    const impression = { state: "impression", eventId: "1" };
    // Each of these five messages fails one check of the slot: window, origin, message source,
    // placement or format. So the single recorded call must come from the last post.
    for (const sender of [{ source: window }, { origin: "https://other.example" }]) post(impression, sender);
    for (const wrong of [{ source: "other" }, { placement: "spin" }, { format: "desktop" }])
      post({ ...impression, ...wrong });
    post(impression);
    expect(recordAdImpression.mock.calls).toEqual([[{ eventId: "1", placement: "game", format: "mobile" }]]);
  });

  test("an empty banner keeps its place, and navigation renews it at most every 15 seconds", () => {
    const { manager, rail, post, attribute } = setUp();
    // The first key only names the page that the banner was loaded for, so unit 1 stays until it
    // counts as empty after 22 seconds.
    manager.notifyNavigation("home");
    vi.advanceTimersByTime(22_000);
    expect([attribute("src"), rail.hidden]).toEqual([undefined, false]);
    // Unit 1 started at 0, more than 15 seconds ago, so unit 2 loads at once, at 22,000.
    manager.notifyNavigation("food");
    post({ state: "empty" });
    // Both keys wait for 22,000 + 15,000 = 37,000 and share one renewal, hence unit 3 and not 4.
    for (const key of ["home", "status"]) manager.notifyNavigation(key);
    vi.advanceTimersByTime(14_999);
    expect(attribute("src")).toBeUndefined();
    vi.advanceTimersByTime(1);
    expect(attribute("src")).toContain("navigation=3");
  });
});

describe("a rewarded advert", () => {
  async function setUp() {
    const [slot, events] = [{ addService() {} }, new EventTarget()];
    const emit = (type: string) =>
      events.dispatchEvent(Object.assign(new Event(type), { slot, makeRewardedVisible() {} }));
    // Commands run as soon as they are pushed, and the slot handed out is the one that the emitted
    // events carry.
    vi.stubGlobal("googletag", {
      apiReady: true,
      cmd: { push: (command: () => void) => command() },
      enums: { OutOfPageFormat: {} },
      defineOutOfPageSlot: () => slot,
      pubads: () => events,
      enableServices() {},
      display() {},
      destroySlots() {},
    });
    const cloudClient = {
      getRewardedAd: async () => ({
        status: { enabled: true, canStart: true, durationMs: 30_000, remainingToday: 5 },
      }),
      // The server's clock is an hour ahead.
      startRewardedAd: async () => ({ started: true, session: { id: "s1", startedAt: 3_600_000 } }),
      completeRewardedAd: vi.fn(async () => ({ completed: true })),
      cancelRewardedAd: vi.fn(async () => ({})),
    };
    const ignored = { onEconomy() {}, onComplete() {}, onCovering() {}, playSound() {} };
    await createRewardedAdController({
      cloudClient,
      card: document.body,
      ...ignored,
      monotonicNow: Date.now,
      logger,
    }).refresh();
    // The tests go on from here with five of the advert's 30 seconds gone.
    async function watchFiveSeconds(): Promise<void> {
      emit("rewardedSlotReady");
      document.getElementById("rewarded-ad-watch")?.click();
      await vi.advanceTimersByTimeAsync(5000);
    }
    return { cloudClient, emit, watchFiveSeconds };
  }
  const feedback = () => document.getElementById("rewarded-ad-feedback")?.textContent;

  test("is credited after its duration on this device's clock, even if closed meanwhile", async () => {
    const { cloudClient, emit, watchFiveSeconds } = await setUp();
    await watchFiveSeconds();
    // 25 seconds are left. The second grant must not complete the session twice, and the server's
    // startedAt of 3,600,000 must not delay the end by an hour.
    for (const type of ["rewardedSlotGranted", "rewardedSlotGranted", "rewardedSlotClosed"]) emit(type);
    await vi.advanceTimersByTimeAsync(24_999);
    expect(cloudClient.completeRewardedAd).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect([feedback(), cloudClient.completeRewardedAd.mock.calls]).toEqual(["+1 SPIN RECEIVED", [["s1"]]]);
    expect(cloudClient.cancelRewardedAd).not.toHaveBeenCalled();
  });

  test("is cancelled if closed before the grant, and the next one is given up after 15 seconds", async () => {
    const { cloudClient, emit, watchFiveSeconds } = await setUp();
    await watchFiveSeconds();
    // A video watched to its end earns nothing without the grant.
    for (const type of ["rewardedSlotVideoCompleted", "rewardedSlotClosed"]) emit(type);
    // No slot becomes ready for the next advert during these 15 seconds.
    await vi.advanceTimersByTimeAsync(15_000);
    expect(cloudClient.cancelRewardedAd).toHaveBeenCalledWith("s1");
    expect(cloudClient.completeRewardedAd).not.toHaveBeenCalled();
    expect(feedback()).toBe("NO AD AVAILABLE - TRY LATER");
  });
});
