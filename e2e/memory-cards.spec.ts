/*
 * Lets a dead pet be saved through its death popup, checks the memory on the server, and then
 * sends that memory into battle on behalf of a second pet. The first half runs as Torvanax and the
 * second as Heliorax, with the switch made through the API between two page loads.
 */
import { expect, test } from "@playwright/test";
import { deathPopupLayout } from "../src/album/memory-cards/layouts";
import { subScreenLayout } from "../src/render/widgets/image-menus";
import { middleOf, Player, SPOTS } from "./player";
import { seedAccount } from "./seed";

const SCREEN = { width: 96, height: 96 };

test("a dead pet is archived, and another fights as its memory", async ({ page, hasTouch }) => {
  test.skip(!hasTouch, "the phone covers it");
  test.setTimeout(180_000);
  const { headers, read, petIds } = await seedAccount(page, {
    pets: [
      { name: "Torvanax", isDead: true },
      { rosterId: "bazok-v2", name: "Heliorax", sleepMode: "manual" },
    ],
  });
  const player = new Player(page, hasTouch);
  await page.goto("/");
  await player.waitForState({ screen: "GAME", isDead: "true" });

  await page.keyboard.press("Enter");
  await expect(page.getByText("Torvanax has died", { exact: true })).toBeAttached();
  await player.tap(middleOf(deathPopupLayout(SCREEN).save));
  await player.waitForState({ isDead: "false" }, 30_000);

  const stored = async () => (await read("pets/active")).state;
  await expect
    .poll(stored)
    .toMatchObject({ isDead: false, ombriMemoryInventory: { memories: [{ name: "Torvanax" }] } });
  // Unloads the game first, so that no running page still holds Torvanax while petIds[1],
  // Heliorax, becomes the active pet.
  await page.goto("about:blank");
  await page.request.post(`/api/pets/${petIds[1]}/activate`, { headers, failOnStatusCode: true });
  await page.goto("/");
  await player.waitForState({ screen: "GAME", petName: "Heliorax" });

  await player.tap(SPOTS.battle);
  await player.waitForState({ screen: "BATTLE_MODE_SELECT" });
  await page.keyboard.press("ArrowUp");
  // Each Enter is sent only once the screen before it has arrived.
  for (const screen of ["BATTLE_SELECT", "QUEST_STAGE_SELECT", "ENEMY_SELECT", "WENDAL_FORM_SELECT"]) {
    await page.keyboard.press("Enter");
    await player.waitForState({ screen });
  }
  const { action, nav } = subScreenLayout(SCREEN);
  await player.tap(middleOf(nav.next));
  await player.waitForState({ wendalBattleFormName: "Torvanax" });
  await player.tap(middleOf(action));
  await player.waitForState({ screen: "BATTLE", battleFusion: "ombrimemory", petName: "Torvanax" });
  // The name changes back after the battle: the memory fights, but the battle count and the energy
  // belong to Heliorax.
  await player.waitForState({ petName: "Heliorax", battles: "1", energy: "19" }, 90_000);
  expect(player.errors).toEqual([]);
});
