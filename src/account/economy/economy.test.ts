/*
 * Exercises the economy state, purchases, energy payments and play rewards together, wired to one
 * pet, one storage and one adjustable clock. A test acts through one service and checks the effect
 * on the others, on the pet or on the requests sent. The fake server answers through the reply
 * function, while saves, warnings and low-energy popups land in one ordered list. Whether the
 * player is a guest depends only on the token placed in storage before the client is created.
 */
import { describe, expect, it, vi } from "vitest";
import { fakeServer, memoryStorage, type SentRequest, testClient, tokenFor } from "../../cloud/testing";
import { startPlayActivity } from "../../core/activities/play";
import { TEST_NOON, testPet } from "../../core/testing";
import { settle } from "../../shared/testing";
import { type AccountEnergyDeps, createAccountEnergy } from "./account-energy";
import { type CheckoutWindow, createCheckoutWindows } from "./checkout-window";
import { createEconomyState } from "./economy-state";
import { createPlayRewards } from "./play-rewards";
import { createPurchases } from "./purchases";

const GUEST_KEY = "quenor_local_economy";
/**
 * It carries no revision, which applyEconomy reads as Infinity, so this record is never taken for
 * an older one.
 */
const ECONOMY = { energy: 7, maxEnergy: 20, bits: 900, storageSlots: 8, inventory: { battery: 2 } };
const SHOP = "https://pay.example/session";

interface SetUp {
  isGuest?: boolean;
  reply?: (request: SentRequest) => object | Promise<object>;
  guestEconomy?: object;
  lease?: AccountEnergyDeps["offline"]["lease"];
  openWindow?: () => CheckoutWindow | null;
}

/** The economy services for a player or guest with a pet, recording what is shown. */
function setUp({
  isGuest = false,
  reply = () => ({}),
  guestEconomy,
  lease = null,
  openWindow = () => null,
}: SetUp = {}) {
  const { fetch, sent } = fakeServer(reply);
  // The client reads its token from this same storage, so a test can simulate a new sign-in by
  // replacing the token.
  const storage = memoryStorage({
    ...(isGuest ? {} : { quenor_token: tokenFor(9) }),
    ...(guestEconomy && { [GUEST_KEY]: JSON.stringify(guestEconomy) }),
  });
  const told: string[] = [];
  // The pet starts with 20 energy, unlike the 7 in ECONOMY, so a test can tell whether the economy
  // was copied onto it.
  const pet = testPet("Brindle", { state: { energy: 20, accountEnergy: 20 } });
  const clock = { now: TEST_NOON };
  const shared = {
    cloudClient: testClient({ fetch, storage }),
    state: { pet },
    // The clock is read on each call, so moving clock.now forward affects services that already
    // exist.
    now: () => clock.now,
    logger: { warn: (text: string) => void told.push(text), error: () => {} },
    saveGame: async () => void told.push("save"),
  };
  const economy = createEconomyState({ ...shared, storage, hasGuestPet: () => true });
  const checkoutWindows = createCheckoutWindows({
    window: { open: openWindow, location: { href: "http://localhost/", origin: "http://localhost" } },
    checkoutHost: "pay.example",
  });
  const purchases = createPurchases({ ...shared, economy, checkoutWindows, refresh: () => {} });
  const energy = createAccountEnergy({
    ...shared,
    economy,
    offline: { lease },
    // A form battle costs 3 here while the other screens cost 1, which lets the shortage table
    // tell the two costs apart.
    battleEnergyCost: () => 3,
    openLowEnergyPopup: () => told.push("low energy"),
  });
  const settlePlayRewards = createPlayRewards({ ...shared, economy, storage, monotonicNow: shared.now });
  const paths = () => sent.map(({ path }) => path);
  return { economy, purchases, energy, settlePlayRewards, pet, told, paths, storage, clock };
}

const rejection = (status: number, body: object) => Response.json(body, { status });

describe("the economy", () => {
  it("is read from a response and mirrored onto the pet and its popups", () => {
    const { economy, pet } = setUp();
    expect(economy.applyEconomy({ economy: ECONOMY })).toBe(true);
    expect(pet).toMatchObject({
      energy: 7,
      accountEnergy: 7,
      accountBits: 900,
      accountInventory: ECONOMY.inventory,
    });
    expect(pet.lowEnergyPopup).toMatchObject({ energy: 7, bits: 900, batteryCount: 2 });
    // Neither a missing economy nor one that is not a record may replace the known values, and
    // false tells the caller that nothing was applied.
    for (const response of [{}, { economy: null }, { economy: "none" }]) {
      expect(economy.applyEconomy(response)).toBe(false);
    }
    expect(economy.economy()).toMatchObject(ECONOMY);
    // A pet response carries energy but no balances, so it is merged into the economy: energy
    // becomes 12 and the 900 Bits stay.
    economy.applyEnergyFromState({ state: { energy: 12 } });
    expect([pet.energy, economy.economy().bits]).toEqual([12, 900]);
  });

  it("does not go back to that of an earlier response, which arrives late", () => {
    const { economy, pet } = setUp();
    const revised = (revision: number, energy: number) => ({ economy: { ...ECONOMY, revision, energy } });
    // Revision 4 arrives after 5 under the same token and is dropped, so energy stays 7. The
    // result is still true, because the response did contain an economy.
    for (const response of [revised(5, 7), revised(4, 12)]) expect(economy.applyEconomy(response)).toBe(true);
    expect([pet.energy, economy.economy().energy]).toEqual([7, 7]);
    economy.applyEconomy(revised(6, 12));
    expect(pet.energy).toBe(12);
  });

  it("of a player survives a failed request and is never stored locally", async () => {
    let isDown = false;
    const { economy, pet, storage } = setUp({
      guestEconomy: { bits: 5 },
      reply: () => (isDown ? rejection(503, {}) : { economy: ECONOMY }),
    });
    await economy.loadEconomy();
    isDown = true;
    // loadEconomy logs the failure and returns the last known economy instead of throwing or
    // falling back to defaults.
    expect(await economy.loadEconomy()).toMatchObject({ bits: 900 });
    // Both calls must return early for a signed-in player outside Offline Play. Otherwise the
    // guest record with 5 Bits would be overwritten by the account's values.
    economy.syncPetEnergyToEconomy();
    economy.storeGuestEconomy();
    expect(pet.accountBits).toBe(900);
    expect(storage.getJson(GUEST_KEY)).toEqual({ bits: 5 });
  });

  it("ignores a late response, but not the balance of a restored backup after the next sign-in", () => {
    const { economy, pet, storage } = setUp();
    const backup = { economy: { ...ECONOMY, revision: 3, sleepEnergyTotalPoints: 10 } };
    economy.applyEconomy({ economy: { ...ECONOMY, bits: 50, revision: 8, sleepEnergyTotalPoints: 15 } });
    economy.applyEconomy(backup);
    expect(pet.accountBits).toBe(50);
    storage.set("quenor_token", `${tokenFor(9)}2`);
    // The new token lets revision 3 replace 8, and the pet's sleep total is reset first. Energy is
    // then 7 + 10 - 10 = 7; keeping the old total of 15 would give 7 + 15 - 10 = 12.
    economy.applyEconomy(backup);
    expect([pet.accountBits, pet.energy]).toEqual([900, 7]);
  });

  it("leaves the pet unchanged if it never loaded", async () => {
    const { economy, pet } = setUp({ reply: () => rejection(503, {}) });
    pet.energy = 4;
    await economy.loadEconomy();
    // No economy was ever applied, so the sync must do nothing. Copying the defaults would replace
    // the pet's 4 energy.
    economy.syncVPetFromEconomy();
    expect(pet.energy).toBe(4);
  });

  it("of a guest is stored locally with the pet's energy", async () => {
    const { economy, pet, storage, paths } = setUp({ isGuest: true, guestEconomy: ECONOMY });
    await economy.loadEconomy();
    pet.energy = 3;
    economy.syncPetEnergyToEconomy();
    // The slot count comes from hasGuestPet, which returns true in this setup, and not from the
    // stored record.
    expect(storage.getJson(GUEST_KEY)).toMatchObject({ energy: 3, bits: 900, usedStorageSlots: 1 });
    expect(paths()).toEqual([]);
  });
});

describe("buying", () => {
  it.each([
    ["", false, 900],
    ["energy_one", true, 800],
    ["energy_full", false, 900],
    ["bits_pack", true, 1400],
    ["ombrimemory_card", false, 900],
  ])("%j as a guest returns %s and leaves %d Bits", async (sku, isBought, bits) => {
    const { economy, purchases, told } = setUp({ isGuest: true, guestEconomy: ECONOMY });
    await economy.loadEconomy();
    expect(await purchases.buyEconomySku(sku)).toBe(isBought);
    expect(economy.economy().bits).toBe(bits);
    // A completed purchase is followed by exactly one save, and a refused one leaves both the Bits
    // and the save untouched.
    expect(told).toEqual(isBought ? ["save"] : []);
  });

  it("with Bits keeps the economy if the server fails or returns none", async () => {
    // Replies are handed out in order, one per request. The empty success counts as bought
    // although it brings no new balance, while the 409 returns false and shows SHOP_ERROR.
    const responses: object[] = [{}, rejection(409, { error: "Not enough Bits" })];
    const { economy, purchases, pet } = setUp({ reply: () => responses.shift() ?? {} });
    economy.applyEconomy({ economy: ECONOMY });
    expect(await purchases.buyEconomySku("energy_one")).toBe(true);
    expect(await purchases.buyEconomySku("energy_one")).toBe(false);
    expect([economy.economy().bits, pet.menuFeedback]).toEqual([900, "SHOP_ERROR"]);
  });

  // Both replies have status 409, so only the error text can separate NO_BITS from ERROR.
  it.each([
    ["Not enough Bits for that", "NO_BITS"],
    ["Try again later", "ERROR"],
  ])("storage slots fails with %j", async (error, reason) => {
    const { purchases } = setUp({ reply: () => rejection(409, { error }) });
    expect(await purchases.purchaseStorageSlots("storage_slot_1")).toEqual({ ok: false, reason });
  });
});

describe("paying with money", () => {
  const newWindow = () => {
    const shown: string[] = [];
    const location = { replace: (url: string) => void shown.push(url) };
    // The opener starts with a value so that clearing it is visible, and closed stays false so
    // that the window accepts both navigation and closing.
    return { shown, location, opener: "the game", document: { title: "" }, closed: false, close: vi.fn() };
  };

  it("opens the window before the request, clears its opener and shows the checkout page", async () => {
    const opened = newWindow();
    const order: string[] = [];
    const { purchases, told } = setUp({
      openWindow() {
        order.push("window");
        return opened;
      },
      reply({ path }) {
        order.push(path);
        return { checkout: { checkoutUrl: SHOP } };
      },
    });
    expect(await purchases.buyEconomySku("bits_pack")).toBe(true);
    // Popups and requests share one list, which proves the order. Opening the window after the
    // request would fall outside the click, and the browser could block it.
    expect(order).toEqual(["window", "/api/store/checkout"]);
    expect(opened).toMatchObject({ shown: [SHOP], opener: null });
    expect(told).toEqual([]);
  });

  it.each([
    ["no URL", {}, {}],
    [
      "a foreign URL",
      { checkout: { checkoutUrl: "https://pay.example.org/" } },
      { feedback: "ALLOW POPUPS" },
    ],
    [
      "no payments",
      rejection(503, { code: "PAYMENTS_DISABLED" }),
      { feedback: "STORE OFFLINE", paymentsEnabled: false },
    ],
  ])("closes the window again after %s", async (_, response, shop) => {
    const opened = newWindow();
    const { purchases, pet } = setUp({ openWindow: () => opened, reply: () => response });
    expect(await purchases.buyEconomySku("remove_ads")).toBe(false);
    expect(opened.shown).toEqual([]);
    // The window is opened before the server has answered, so each failure has to close it or the
    // player is left with a blank one.
    expect(opened.close).toHaveBeenCalled();
    expect(pet.bitsShopPopup).toMatchObject(shop);
  });

  it("reports a blocked popup", async () => {
    const { purchases, pet } = setUp({
      openWindow: () => null,
      reply: () => ({ checkout: { checkoutUrl: SHOP } }),
    });
    expect(await purchases.buyEconomySku("bits_pack")).toBe(false);
    // The clock stands still during the test, so the feedback's end can be checked exactly, 3000
    // ms after noon.
    expect(pet.bitsShopPopup).toMatchObject({ feedback: "ALLOW POPUPS", feedbackUntil: TEST_NOON + 3000 });
  });

  // The provider's host matches in any letter case but must be followed by "/" or the end, which
  // rules out ":444" and "@". The test page needs plain HTTP, a loopback host and the page's own
  // origin, so port 9 fails against 4180.
  it.each([
    ["HTTPS://PAY.example/x", "http://localhost:80", true],
    ["https://pay.example", "http://localhost:80", true],
    ["https://pay.example:444/x", "http://localhost:80", false],
    ["https://pay.example@evil.example/", "http://localhost:80", false],
    ["http://pay.example/x", "http://localhost:80", false],
    ["javascript:alert(1)", "http://localhost:80", false],
    ["/shop/custom-roster-test-checkout.html?a=1", "http://localhost:4180", true],
    ["/shop/custom-roster-test-checkout.html", "https://localhost", false],
    ["/shop/custom-roster-test-checkout.html", "http://game.example", false],
    ["http://localhost:9/custom-roster-test-checkout.html", "http://localhost:4180", false],
  ])("%s from %s may be opened: %s", (address, page, isAllowed) => {
    const { href, origin } = new URL(page);
    const opened = newWindow();
    // This opener returns null, so a true result can only come from navigating the window that was
    // passed in.
    const windows = createCheckoutWindows({
      window: { open: () => null, location: { href, origin } },
      checkoutHost: "pay.example",
    });
    expect(windows.navigateCheckoutWindow(opened, address)).toBe(isAllowed);
  });
});

describe("prepaid energy", () => {
  it("is charged once for two simultaneous presses", async () => {
    const { economy, energy, pet, paths } = setUp({ reply: () => ({ economy: { ...ECONOMY, energy: 6 } }) });
    economy.applyEconomy({ economy: ECONOMY });
    // The first call sets its busy flag before its first await, so the second sees it and returns
    // false without sending a request.
    expect(await Promise.all([energy.spendAccountEnergy(), energy.spendAccountEnergy()])).toEqual([
      true,
      false,
    ]);
    expect(paths()).toEqual(["/api/economy/spend-energy"]);
    expect([pet.energy, pet._prepaidActivityEnergy]).toEqual([6, 1]);
  });

  it("is preceded by a save when the pet has more than the server knows", async () => {
    const { economy, energy, pet, told } = setUp();
    economy.applyEconomy({ economy: ECONOMY });
    // The pet now holds 9 while the economy says 7. The save has to come first, or the server
    // would charge a balance that lacks the difference.
    pet.accountEnergy = 9;
    await energy.spendAccountEnergy();
    expect(told).toEqual(["save"]);
  });

  it.each([
    ["Not enough energy", "low energy", null],
    ["The server is busy", "", "SHOP_ERROR"],
  ])("can be rejected: %s", async (error, popup, feedback) => {
    const { energy, pet, told, paths } = setUp({
      // Only the spend request is a POST. The failed spend is followed by a reload, whose answer
      // brings the pet from 20 down to 7 energy.
      reply: ({ method }) => (method === "POST" ? rejection(409, { error }) : { economy: ECONOMY }),
    });
    expect(await energy.spendAccountEnergy()).toBe(false);
    expect(told.includes("low energy")).toBe(popup !== "");
    expect(pet).toMatchObject({ menuFeedback: feedback, energy: 7 });
    expect(paths().at(-1)).toBe("/api/economy");
  });

  it.each([
    [0, false, 0],
    [5, true, 4],
  ])(
    "is deducted locally during an offline lease with %d energy: %s",
    async (accountEnergy, isPaid, left) => {
      const { energy, pet, paths } = setUp({ lease: { petId: 7 } });
      // Only accountEnergy is set, while energy stays at 20. The payment reads accountEnergy
      // first: 5 - 1 leaves 4, and 0 - 1 is negative, so it is refused.
      pet.accountEnergy = accountEnergy;
      expect(await energy.spendAccountEnergy(1)).toBe(isPaid);
      expect([pet.accountEnergy, paths()]).toEqual([left, []]);
    },
  );

  it("applies only to signed-in players, and only where the server does not charge itself", async () => {
    const player = setUp({ reply: () => ({ economy: ECONOMY }) });
    player.pet.screen = "ENEMY_SELECT";
    // Null means that the press needs no prepayment, which differs from false, a payment that
    // failed.
    expect(player.energy.pay(player.pet, "B")).toBeNull();
    player.pet.screen = "GILOV_EVENT";
    expect(player.energy.pay(player.pet, "A")).toBeNull();
    expect(await player.energy.pay(player.pet, "B")).toBe(true);
    player.pet.screen = "ZURGO_EVENT";
    // A second payment succeeds because the busy flag is released once the first has finished.
    expect(await player.energy.pay(player.pet, "B")).toBe(true);
    const guest = setUp({ isGuest: true });
    expect(await guest.energy.spendAccountEnergy()).toBe(true);
    // A guest's call returns true at once and prepays nothing, since the pet deducts its own
    // energy.
    expect(guest.pet._prepaidActivityEnergy).toBe(0);
  });
});

describe("a press that lacks energy", () => {
  // The three encounters cover the cases on ENEMY_SELECT with progress 1: index 0 is a battle that
  // costs energy, index 1 is a friend and costs none, and index 2 is still locked because 2 is
  // greater than 1.
  const encounters = [{ name: "Fenwick" }, { name: "Brindle", type: "friend" }, { name: "Slouch" }];
  const adventure = { id: "walk", name: "Walk", areas: [{ id: 1, name: "Path", encounters }] };

  it.each([
    ["GAME", 0, 0, false],
    ["GILOV_EVENT", 0, 0, true],
    ["GILOV_EVENT", 0, 1, false],
    ["WENDAL_FORM_SELECT", 0, 2, true],
    ["WENDAL_FORM_SELECT", 0, 3, false],
    ["ENEMY_SELECT", 0, 0, true],
    ["ENEMY_SELECT", 0, 1, false],
    ["ENEMY_SELECT", 1, 0, false],
    ["ENEMY_SELECT", 2, 0, false],
  ] as const)("on %s before encounter %d with %d energy: %s", (screen, questEnemyIndex, energy, isShort) => {
    // The shortage is judged by this page's economy, not by the energy of the separate pet passed
    // in. On the form screen 2 is less than the cost of 3 and falls short, while 3 is just enough.
    const page = setUp();
    page.economy.applyEconomy({ economy: { energy, maxEnergy: 20 } });
    const pet = testPet("Brindle", { roster: { questAdventures: [adventure] } });
    Object.assign(pet, {
      screen,
      questEnemyIndex,
      questAdventureId: "walk",
      pathsProgress: [1],
      questAdventureProgress: { walk: [1] },
    });
    expect(page.energy.hitNeedsEnergy(pet, "B")).toBe(isShort);
    expect(page.energy.hitNeedsEnergy(pet, "NO_ENERGY")).toBe(true);
  });
});

describe("the reward of a cleared play level", () => {
  const clear = ({ pet, settlePlayRewards }: ReturnType<typeof setUp>) => {
    startPlayActivity(pet);
    if (pet.playState) pet.playState.level = 10;
    pet._playLevelRewardQueue = [{ level: 10, pops: 37, bits: 15 }];
    settlePlayRewards(pet);
    // The reward settles asynchronously, so this polls until rewardClaimed has a value. Checking
    // for defined instead of true lets refused and failed claims finish the wait too.
    return vi.waitFor(() => {
      expect(pet.playState?.rewardClaimed).toBeDefined();
      return pet.playState;
    });
  };

  it("pays a guest once a day", async () => {
    const page = setUp({ isGuest: true, guestEconomy: { ...ECONOMY, bits: 0 } });
    await page.economy.loadEconomy();
    expect(await clear(page)).toMatchObject({ rewardClaimed: true, rewardBits: 15 });
    // The clock has not moved, so the second clear falls on the same day and adds nothing to the
    // 15 Bits.
    expect(await clear(page)).toMatchObject({ rewardClaimed: false, rewardBits: 0 });
    expect(page.economy.economy().bits).toBe(15);
  });

  it("applies the server's reward, and reports a failed request", async () => {
    // The server grants 10 Bits where the queue says 15, which shows that the server's figure is
    // the one reported.
    const granted = { claimed: true, reward: { level: 10, bits: 10 }, economy: { ...ECONOMY, bits: 910 } };
    const page = setUp({ reply: () => granted });
    expect(await clear(page)).toMatchObject({ rewardClaimed: true, rewardBits: 10 });
    expect(page.economy.economy().bits).toBe(910);

    const alone = setUp({ reply: () => rejection(500, {}) });
    // rewardSyncFailed separates a failed request from a reward that was already claimed, as both
    // leave rewardClaimed false.
    expect(await clear(alone)).toMatchObject({ rewardClaimed: false, rewardSyncFailed: true });
  });

  it("is claimed again after a failure, once", async () => {
    let isDown = true;
    const page = setUp({
      reply: () => (isDown ? rejection(500, {}) : { claimed: true, reward: { bits: 15 } }),
    });
    await clear(page);
    isDown = false;
    page.settlePlayRewards(page.pet);
    // A retry at the same clock time sends nothing, so the count stays at the one failed request.
    expect(page.paths()).toHaveLength(1);

    page.clock.now += 30_000;
    page.settlePlayRewards(page.pet);
    await vi.waitFor(() =>
      expect(page.pet.playState).toMatchObject({ rewardBits: 15, rewardSyncFailed: false }),
    );
    page.clock.now += 30_000;
    page.settlePlayRewards(page.pet);
    await settle();
    // The second request succeeded, so another 30 seconds bring no third claim.
    expect(page.paths()).toHaveLength(2);
  });
});

// A lost response leaves open whether the server charged the player, so the two purchases lead to
// two saves. A refusal is a definite answer and needs none.
it.each([
  ["is lost", () => Promise.reject(new TypeError("Failed to fetch")), 2],
  ["is a refusal", () => rejection(409, { error: "Not enough Bits" }), 0],
])("when a purchase's response %s, saves as often as the balance is in doubt", async (_, reply, saves) => {
  const { purchases, told } = setUp({ reply });
  await purchases.buyEconomySku("energy_one");
  await purchases.purchaseStorageSlots("storage_slot_1");
  // The list also holds logged warnings, so only the save entries are counted.
  expect(told.filter((text) => text === "save")).toHaveLength(saves);
});
