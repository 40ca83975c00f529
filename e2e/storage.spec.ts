/*
 * Takes pets through the storage, on the canvas and in the dialog, and checks against the server
 * which pets exist and which one is active. `STEPS` describes the canvas journey once for both
 * kinds of input: `act` taps the spot on a touch device and presses the keys elsewhere, then waits
 * for the state that the step should lead to. Steps depend on the screen left by the one before,
 * so their order cannot be changed freely.
 */
import { expect, test } from "@playwright/test";
import { Player, SPOTS, type Spot } from "./player";
import { seedAccount } from "./seed";

const READY = { screen: "CANVAS_STORAGE", canvasPanelLoading: "false" };

/** Each step of the journey, as a tap and as keys. */
const STEPS = {
  firstSlot: [SPOTS.firstSlot, "Enter"],
  secondSlot: [[47, 35], "ArrowRight Enter"],
  yes: [[64, 65], "Enter"],
  wake: [[48, 64], "Enter"],
  release: [[48, 77], "ArrowDown Enter"],
  close: [[90, 6], "Escape"],
  expand: [[75, 6], `${"ArrowRight ".repeat(6)}Enter`],
  buyOne: [[75, 45], "ArrowDown Enter"],
  firstCategory: [[48, 28], "Enter"],
  secondRoster: [[48, 59], "ArrowDown Enter"],
  hatch: [SPOTS.hatch, "Enter"],
} satisfies Record<string, [Spot, string]>;

/**
 * Opens the storage from the game and returns once its contents have loaded. The short wait of one
 * second lets a tap that came too early be repeated, and a retry taps just while the GAME screen
 * is still there. Loading is waited for outside the loop, where it may take longer.
 */
async function openStorage(player: Player): Promise<void> {
  // An egg has no icons until it has hatched.
  await expect(async () => {
    if ((await player.read("screen")) === "GAME") await player.tap(SPOTS.storage);
    await player.waitForState({ screen: READY.screen }, 1000);
  }).toPass();
  await player.waitForState(READY);
}

test("a player stores a pet, hatches another, switches back, releases one and buys a slot", async ({
  page,
  hasTouch,
}) => {
  test.slow();
  const { headers } = await seedAccount(page, { pets: [{ name: "Tuffip", hunger: 3 }], bits: 2500 });
  const player = new Player(page, hasTouch);
  const read = async (path: string) => (await page.request.get(path, { headers })).json();
  // Performs one step and waits for its outcome. A step without an expected state names nothing to
  // wait for, so what follows it has to do the waiting.
  async function act(
    step: keyof typeof STEPS,
    expected: Record<string, string | RegExp> = {},
  ): Promise<void> {
    const [spot, keys] = STEPS[step];
    // The keys are split at the spaces, so "ArrowRight Enter" is two presses, and `expand` is six
    // times ArrowRight and then Enter.
    if (hasTouch) await player.tap(spot);
    else for (const key of keys.split(" ")) await page.keyboard.press(key);
    await player.waitForState(expected);
  }
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });

  await openStorage(player);
  await act("firstSlot", { canvasPanelConfirm: "store" });
  // Storing the only pet leaves none awake, so the panel asks for one to be woken, and closing it
  // still ends in the storage.
  await act("yes", { canvasPanelError: "WAKE UP TO LEAVE" });
  await act("close", READY);

  await act("secondSlot", { rosterMode: "category" });
  await act("firstCategory", { rosterMode: "list" });
  await act("secondRoster", { rosterMode: /egg|detail/ });
  await act("hatch", { screen: "GAME" });
  // The stored pet comes first in the server's list and the hatched one second, and the new one
  // has become active.
  const [first, second] = (await read("/api/pets")).pets;
  expect([first.name, second.isActive]).toEqual(["Tuffip", true]);
  expect(second.rosterId).not.toBe(first.rosterId);

  await openStorage(player);
  await act("firstSlot", { canvasPanelConfirm: "actions" });
  // Stage and hunger must be those from before the pet was stored.
  await act("wake", { screen: "GAME", stage: String(first.stage), hunger: "3" });

  await openStorage(player);
  await act("secondSlot", { canvasPanelConfirm: "actions" });
  await act("release", { canvasPanelConfirm: "release" });
  await act("yes", { canvasPanelConfirm: "", ...READY });
  await act("expand");
  await act("buyOne");
  // One slot costs 2000 of the 2500 bits. The purchase itself waited for nothing, so the server is
  // polled until it has arrived.
  await expect.poll(() => read("/api/economy")).toMatchObject({ economy: { bits: 500, storageSlots: 7 } });
  // The first close leaves the view for buying slots, and the second leaves the storage.
  await act("close");
  await act("close", { screen: "GAME" });
  // The array must also match in length, so this proves that the released pet is gone.
  expect((await read("/api/pets")).pets).toMatchObject([{ name: "Tuffip", isActive: true }]);
  expect(player.errors).toEqual([]);
});

test("without an active pet the game starts in the storage, and the roster list leads back to it", async ({
  page,
  hasTouch,
}) => {
  test.skip(hasTouch, "The same on every device");
  const { headers, petIds } = await seedAccount(page, { pets: [{ name: "Tuffip" }] });
  const player = new Player(page, hasTouch);
  // Stored through the API before the page loads, so the game finds an account with a pet but no
  // active one.
  await page.request.post(`/api/pets/${petIds[0]}/store`, { headers });
  await page.goto("/");
  await player.waitForState({ ...READY, canvasPanelRequiresWake: "true" });
  await page.click("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await player.waitForState({ canvasPanel: "settings" });
  await page.keyboard.press("Escape");
  await player.waitForState(READY);

  // This test runs without touch but uses the spots from `STEPS`, since a tap works there too.
  await player.tap(STEPS.secondSlot[0]);
  await player.waitForState({ rosterMode: "category" });
  await page.keyboard.press("Escape");
  await player.waitForState(READY);
  await player.tap(STEPS.firstSlot[0]);
  await player.waitForState({ canvasPanelConfirm: "actions" });
  await player.tap(STEPS.wake[0]);
  await player.waitForState({ screen: "GAME" });
  expect(player.errors).toEqual([]);
});

test("the storage dialog switches, deletes, stores and hatches", async ({ page, hasTouch }) => {
  test.skip(!hasTouch, "the phone covers it");
  await seedAccount(page, { pets: [{ name: "Tuffip" }, { name: "Pyrrel" }] });
  const player = new Player(page, hasTouch);
  const cards = page.locator("#pc-pet-list .cloud-card");
  // The button is looked for inside the card with the pet's name, because the cards repeat the
  // same button names.
  const press = (pet: string, name: string) =>
    cards.filter({ hasText: pet }).getByRole("button", { name }).click();
  async function openDialog(): Promise<void> {
    await page.click("#topbar-player-menu-button");
    await page.getByRole("menuitem", { name: "Storage" }).click();
  }
  await page.goto("/");
  await player.waitForState({ screen: "GAME", petName: "Tuffip" });

  await openDialog();
  await press("Pyrrel", "Activate");
  await player.waitForState({ screen: "GAME", petName: "Pyrrel" });
  await expect(page.locator("#pc-modal")).toBeHidden();

  await openDialog();
  const question = page.locator("#app-dialog-modal");
  await press("Tuffip", "Delete");
  // Keep answers the question without deleting, so both cards must remain before the second
  // attempt.
  await question.getByRole("button", { name: "Keep" }).click();
  await expect(cards).toHaveCount(2);
  await press("Tuffip", "Delete");
  await question.getByRole("button", { name: "Delete" }).click();
  await expect(cards).toHaveCount(1);
  await press("Pyrrel", "Store");
  // An enabled Activate button shows that the last pet is now stored and no longer the active one.
  await expect(cards.getByRole("button", { name: "Activate" })).toBeEnabled();

  await page.getByRole("button", { name: "Hatch New" }).click();
  await page.getByRole("tab", { name: "QuaColor" }).click();
  // Without `exact` the name would also match "Hatch New", and Playwright refuses to click when a
  // locator finds two buttons.
  await page.getByRole("button", { name: "Hatch", exact: true }).click();
  await player.waitForState({ screen: "GAME", stage: "0" });
  await expect(page.locator("#pc-modal")).toBeHidden();
  expect(player.errors).toEqual([]);
});
