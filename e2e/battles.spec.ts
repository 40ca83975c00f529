/*
 * Takes one seeded pet through three battles and an evolution, comparing the server's answers with
 * the state on screen. The steps form a chain: each starts on the screen where the one before
 * ended, and battles, wins and energy keep counting across them. Network routes are used to hold
 * back evolutions, silence notices and fail one request.
 */
import { expect, test } from "@playwright/test";
import { battleRewardsLayout } from "../src/render/screens/battle-rewards";
import { subScreenLayout } from "../src/render/widgets/image-menus";
import { holdEvolutions } from "./evolutions";
import { middleOf, Player, SPOTS } from "./player";
import { seedAccount } from "./seed";

/**
 * The layouts are computed for this size, and the middles of their areas are passed to the
 * player's taps in the same units.
 */
const size = { width: 96, height: 96 };
const ISLAND = "bazok-zabro-island";
const LAST_AREA = 16;
const BATTLE_TIMEOUT_MS = 90_000;

// A save may still be in an intercepted route when the test ends.
test.afterEach(({ page }) => page.unrouteAll({ behavior: "ignoreErrors" }));

test("a pet wins, resumes after a reload, is paid once, loses, and reaches stage 5", async ({
  page,
  hasTouch,
}) => {
  test.skip(!hasTouch, "the phone covers it");
  test.setTimeout(240_000);
  const player = new Player(page, hasTouch);
  const { action, back, nav } = subScreenLayout(size);
  // This installs a catch-all route for the API. Playwright tries the newest matching route first,
  // so the claim stub and the single abort further down take effect only because they are added
  // later.
  const evolutions = await holdEvolutions(player);
  // Three battles short of the fifteen for stage 5. The last area is open, so that it can lose.
  const record = { battles: 12, wins: 12, stageBattles: 12, stageWins: 12 };
  const { read } = await seedAccount(page, {
    name: "fighter",
    pets: [
      {
        name: "Torvane",
        ...record,
        evolvedTime: 1e6,
        sleepMode: "manual",
        questAreaUnlocks: { [ISLAND]: LAST_AREA },
      },
    ],
  });
  // The areas before the last one have earned eggs, whose notices would cover the game.
  await page.route("**/presentations/claim", (route) => route.fulfill({ json: { claimed: false } }));
  // Waits for the next response only, so it has to be called before or together with the action
  // that causes it, as the Promise.all calls below do.
  const battleResponse = async () => (await page.waitForResponse("**/api/quest/battles")).json();
  await page.goto("/");
  await player.waitForState({ screen: "GAME", petName: "Torvane" });
  await player.tap(SPOTS.battle);
  await player.waitForState({ screen: "BATTLE_MODE_SELECT" });
  await page.keyboard.press("ArrowUp");
  // Each screen must have appeared before the next Enter, or the key would go to the screen before
  // it.
  for (const screen of ["BATTLE_SELECT", "QUEST_STAGE_SELECT", "ENEMY_SELECT"]) {
    await page.keyboard.press("Enter");
    await player.waitForState({ screen });
  }

  await test.step("shows why a battle did not start", async () => {
    // Only one request fails, so the next step can press the same button again and reach the
    // server.
    await page.route("**/api/quest/battles", (route) => route.abort(), { times: 1 });
    await player.tap(middleOf(action));
    await player.waitForState({ menuFeedback: /cannot be reached/ });
    // The aborted request is an expected error. Emptying the list here lets the check at the end
    // stand for everything else.
    player.errors.length = 0;
  });

  await test.step("resumes the same battle after a reload", async () => {
    const [first] = await Promise.all([battleResponse(), player.tap(middleOf(action))]);
    await player.waitForState({ screen: "BATTLE", battleSubState: "STRATEGIC" });
    const [second] = await Promise.all([battleResponse(), page.reload()]);
    // Equal results show that the reload continued the battle already decided and did not draw a
    // new one.
    expect(second.result).toEqual(first.result);
    await player.waitForState({ screen: "BATTLE" });
    await player.waitForState(
      { screen: "BATTLE_REWARDS", battles: "13", wins: "13", energy: "19" },
      BATTLE_TIMEOUT_MS,
    );
    await player.tap(middleOf(battleRewardsLayout(size).continueButton));
    await player.waitForState({ screen: "ENEMY_SELECT", questEnemyIndex: "1" });
  });

  await test.step("is not paid for the same opponent again", async () => {
    await player.tap(middleOf(nav.prev));
    await player.waitForState({ questEnemyIndex: "0" });
    // The wait begins before the battle does and needs the long timeout, because the reward is
    // claimed only after the fight has played out.
    const claim = page.waitForResponse("**/api/quest/battle-reward", { timeout: BATTLE_TIMEOUT_MS });
    await player.tap(middleOf(action));
    // A repeated win still uses energy, from 19 to 18, and still counts as the 14th win. Only the
    // payment is refused, so the Bits stay at 50.
    expect(await (await claim).json()).toMatchObject({ claimed: false, economy: { bits: 50, energy: 18 } });
    await player.waitForState({ screen: "ENEMY_SELECT", wins: "14" });
  });

  await test.step("loses in the last area", async () => {
    await player.tap(middleOf(back));
    await player.waitForState({ screen: "QUEST_STAGE_SELECT" });
    await player.tap(middleOf(nav.prev));
    await player.waitForState({ battleArea: String(LAST_AREA) });
    await player.tap(middleOf(action));
    await player.waitForState({ screen: "ENEMY_SELECT" });
    await player.tap(middleOf(action));
    await player.waitForState({ screen: "BATTLE" });
    // A loss adds a battle but no win: 12 + 3 makes 15 battles, while the wins stay at 14. It
    // leads back to the first opponent without the rewards screen.
    await player.waitForState(
      { screen: "ENEMY_SELECT", battles: "15", wins: "14", questEnemyIndex: "0" },
      BATTLE_TIMEOUT_MS,
    );
  });

  // The fifteenth battle has to be over by now. This releases the held evolution and reloads the
  // page, after which the totals are read from the server itself.
  await evolutions.evolveTo("5");
  expect((await read("pets/active")).state).toMatchObject({ stage: 5, battles: 15, wins: 14 });
  expect((await read("economy")).economy).toMatchObject({ bits: 50, energy: 17 });
  expect(player.errors).toEqual([]);
});
