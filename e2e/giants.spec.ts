/*
 * Seeds a pet whose manual clock stands just before its encounter and follows the game through the
 * event screen and the battle back to the main screen. Each wait reads the state that the page
 * exposes, and the last check asks the server for the stored pet.
 */
import { expect, test } from "@playwright/test";
import { subScreenLayout } from "../src/render/widgets/image-menus";
import { middleOf, Player } from "./player";
import { seedAccount } from "./seed";

const size = { width: 96, height: 96 };
/** A few seconds before 10:43, the first time at which this species meets an opponent. */
const CLOCK_SECONDS = (10 * 60 + 43) * 60 - 4;

test("a giant meets an opponent at its time of day and wins Kelsites", async ({ page, hasTouch }) => {
  test.skip(!hasTouch, "the phone covers it");
  test.setTimeout(150_000);
  const player = new Player(page, hasTouch);
  const pet = {
    rosterId: "zurgo",
    name: "Tholgrath Zenith",
    sleepMode: "manual",
    gameClockMode: "manual",
    _ageTimer: CLOCK_SECONDS,
  } as const;
  const { read } = await seedAccount(page, { name: "giant", pets: [pet] });
  await page.goto("/");

  await player.waitForState({ screen: "ZURGO_EVENT" }, 30_000);
  await player.tap(middleOf(subScreenLayout(size).action));
  await player.waitForState({ screen: "BATTLE" });
  await player.waitForState({ screen: "GAME", wins: "1" }, 90_000);

  // The page may show the win before the server has stored it, so the poll below calls this
  // repeatedly.
  const stored = async () => (await read("pets/active")).state;
  await expect
    .poll(stored, { timeout: 30_000 })
    .toMatchObject({ wins: 1, zurgoKelsitePoints: 12, zurgoEncounterIndex: 1, zurgoPendingEncounter: null });
  expect(player.errors).toEqual([]);
});
