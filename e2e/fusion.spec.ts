import { expect, test } from "@playwright/test";
import { subScreenLayout } from "../src/render/widgets/image-menus";
import { middleOf, Player, SPOTS, type Spot } from "./player";
import { seedAccount } from "./seed";

const BATTLE_TIMEOUT_MS = 90_000;
const KINVEX_BUTTON: Spot = [48, 51];

test("two pets become one, although the first request fails", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "the desktop covers it");
  const pets = [{ name: "Torvanax" }, { rosterId: "bazok-v2", name: "Heliorax" }];
  const { headers } = await seedAccount(page, { pets });
  const player = new Player(page, hasTouch);
  const names = async () =>
    (await (await page.request.get("/api/pets", { headers })).json()).pets.map(
      (pet: { name: string }) => pet.name,
    );
  async function fuse(): Promise<void> {
    await player.waitForState({ screen: "CANVAS_STORAGE", canvasPanelLoading: "false" });
    await player.tap(SPOTS.firstSlot);
    await player.waitForState({ canvasPanelConfirm: "actions" });
    await player.tap(KINVEX_BUTTON);
  }
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });
  await page.click("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name: "Storage" }).click();

  await page.route("**/complete-kinvex", (route) => route.abort(), { times: 1 });
  await fuse();
  await player.waitForState({ canvasPanelError: /CANNOT BE REACHED/, petName: "Torvanax" });
  expect(await names()).toEqual(["Heliorax", "Torvanax"]);
  player.errors.length = 0;

  await fuse();
  await player.waitForState({ screen: "STORAGE_KINVEX" });
  await player.tap(SPOTS.battle);
  await player.waitForState({ screen: "GAME", petName: "Aurothane" }, BATTLE_TIMEOUT_MS);
  expect(await names()).toEqual(["Aurothane"]);
  expect(player.errors).toEqual([]);
});

test("a pet recruits a Friend, fights fused with it across a reload, and returns to its own form", async ({
  page,
  hasTouch,
}) => {
  test.skip(!hasTouch, "the phone covers it");
  test.setTimeout(240_000);
  const { action, nav } = subScreenLayout({ width: 96, height: 96 });
  const { headers } = await seedAccount(page, {
    pets: [{ rosterId: "wendal", name: "Crestel Regal", sleepMode: "manual" }],
  });
  const player = new Player(page, hasTouch);
  const read = async (path: string) => (await page.request.get(`/api/${path}`, { headers })).json();
  async function openQuests(...screens: string[]): Promise<void> {
    await player.tap(SPOTS.battle);
    await player.waitForState({ screen: "BATTLE_MODE_SELECT" });
    await page.keyboard.press("ArrowUp");
    for (const screen of screens) {
      await page.keyboard.press("Enter");
      await player.waitForState({ screen });
    }
  }
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });

  await openQuests("WENDAL_EVENT", "BATTLE");
  await player.waitForState({ screen: "GAME", wins: "1", energy: "19" }, BATTLE_TIMEOUT_MS);

  await openQuests(
    "BATTLE_SELECT",
    "QUEST_MAP_SELECT",
    "QUEST_STAGE_SELECT",
    "ENEMY_SELECT",
    "WENDAL_FORM_SELECT",
  );
  await player.tap(middleOf(nav.next));
  await player.waitForState({ wendalBattleFormName: "Crestel X2" });
  await player.tap(middleOf(action));
  const fused = { screen: "BATTLE", battleFusion: "ombriquorl", petName: "Crestel X2" };
  await player.waitForState(fused);
  await page.reload();
  await player.waitForState(fused);
  const restored = { petName: "Crestel Regal", wendalActiveBattleForm: "", battles: "2", energy: "17" };
  await player.waitForState(restored, BATTLE_TIMEOUT_MS);

  expect((await read("pets/active")).state).toMatchObject({
    name: "Crestel Regal",
    battles: 2,
    wendalFriends: ["Drumbler"],
  });
  await expect.poll(async () => (await read("album/wendal")).unlocks).toContain("Crestel X2");
  expect(player.errors).toEqual([]);
});
