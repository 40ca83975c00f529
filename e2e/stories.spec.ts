/*
 * Plays story encounters from accounts seeded shortly before the scene under test. Each test runs
 * in one of the two browser projects and steers the canvas game with keys and with taps computed
 * from its layout functions. Waiting for the state that the game exposes keeps the input in step
 * with the screens. Reloads in the middle of a story, and reads from the server, check that
 * progress is stored.
 */
import { expect, test } from "@playwright/test";
import { hostSelectLayout } from "../src/render/screens/host-select";
import { middleOf, Player, SPOTS } from "./player";
import { seedAccount } from "./seed";

const rosterId = "alien-crossover";
const size = { width: 96, height: 96 };
/**
 * What the first test expects to find stored after first contact, and what the second starts from
 * to skip that scene.
 */
const RECORD = { "alien-crossover:first-contact": { unlocked: true, completed: true, replayable: true } };
/**
 * The limit for one slow wait. A test gets three times as much, 180 seconds, since several such
 * waits follow one another.
 */
const TIMEOUT_MS = 60_000;

test("the first egg makes contact, takes a host across a reload, and is born", async ({ page, hasTouch }) => {
  test.skip(!hasTouch, "the phone covers it");
  test.setTimeout(3 * TIMEOUT_MS);
  const player = new Player(page, hasTouch);
  const { read } = await seedAccount(page, { name: "novrak", pets: [{ rosterId, evolvedTime: 5 }] });
  await page.goto("/");
  await player.waitForState({ screen: "QUEST_ENCOUNTER", petName: "Lunnoch" }, TIMEOUT_MS);
  await player.pressUntil("screen", "ALIEN_HOST_SELECT");

  // The host is still to be chosen here, so the reload must lead back to the selection and not to
  // the encounter before it.
  await page.reload();
  await player.waitForState({ screen: "ALIEN_HOST_SELECT", petName: "Nilvask" }, TIMEOUT_MS);
  await player.tap(middleOf(hostSelectLayout(size, 1, 0)[0]));
  await player.waitForState({ screen: "QUEST_ENCOUNTER" });
  await player.pressUntil("petName", "Ruptrel");

  // Asks the server, not the page, so it proves that the choice was saved. toMatchObject ignores
  // the other fields of the state.
  const { state } = await read("pets/active");
  expect(state).toMatchObject({
    alienLineage: { host: "human" },
    questStoryRecords: RECORD,
    questAdventureProgress: { "alien-incident-records": [1] },
  });
  expect(player.errors).toEqual([]);
});

test("a stored Pyrrel becomes the host", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "the desktop covers it");
  test.setTimeout(3 * TIMEOUT_MS);
  const player = new Player(page, hasTouch);
  const questStoryUnlocks = {
    [rosterId]: ["royal-chamber", "host:quadruped", "host:engineer", "host:sevrath"],
  };
  await seedAccount(page, {
    name: "host",
    pets: [{ rosterId, name: "Nilvask", questStoryRecords: RECORD, questStoryUnlocks }, { name: "Pyrrel" }],
  });
  await page.goto("/");
  await player.waitForState({ screen: "ALIEN_HOST_SELECT" }, TIMEOUT_MS);
  // It is the sixth row, which appears once the storage has been listed.
  await player.canvas.hover();
  // Each round scrolls once more and looks for only 200 ms. With the default wait of 15 seconds, a
  // round that came too early would hold up the next scroll. The wheel acts on what lies under the
  // mouse, hence the hover.
  await expect(async () => {
    await page.mouse.wheel(0, 100);
    await expect(page.getByText("Select host: PYRREL")).toBeAttached({ timeout: 200 });
  }).toPass();
  // The tap only opens a confirmation; Enter then accepts the host.
  await player.tap(middleOf(hostSelectLayout(size, 6, 5).at(-1)));
  await player.waitForState({ canvasPanelConfirm: "alien-host" });
  await page.keyboard.press("Enter");
  await player.waitForState({ screen: "QUEST_ENCOUNTER" });
  await player.pressUntil("petName", "Eroded Ruptrel");
  expect(player.errors).toEqual([]);
});

test("the farm deck's choice is still open after a reload, and leads to the server's battle", async ({
  page,
  hasTouch,
}) => {
  test.skip(hasTouch, "the desktop covers it");
  test.setTimeout(3 * TIMEOUT_MS);
  const player = new Player(page, hasTouch);
  const questAdventureProgress = { "alien-incident-records": [1], "alien-little-shadow": [1, 2, 3] };
  await seedAccount(page, {
    name: "farm",
    pets: [
      {
        rosterId,
        name: "Jessal Drone",
        sleepMode: "manual",
        questAdventureProgress,
        questAdventureId: "alien-host-frontier-pastoral",
      },
    ],
  });
  await page.goto("/");
  await player.waitForState({ screen: "GAME", petName: "Jessal Drone" }, TIMEOUT_MS);
  await player.tap(SPOTS.battle);
  await player.waitForState({ screen: "BATTLE_MODE_SELECT" });
  await page.keyboard.press("ArrowUp");
  // Waits for each screen before the next Enter, so that no key press lands on the screen before.
  for (const screen of [
    "BATTLE_SELECT",
    "QUEST_MAP_SELECT",
    "QUEST_STAGE_SELECT",
    "ENEMY_SELECT",
    "QUEST_ENCOUNTER",
  ]) {
    await page.keyboard.press("Enter");
    await player.waitForState({ screen });
  }
  await player.pressUntil("questStoryBeatIndex", "6");
  await player.waitForState({ questStoryWaitingForConfirm: "true" }, TIMEOUT_MS);
  await page.keyboard.press("Enter");
  // Confirming beat 6 starts a new sequence at beat 0, the point that the reload must return to.
  await player.waitForState({ questStoryBeatIndex: "0" });

  await page.reload();
  await player.waitForState({ screen: "QUEST_ENCOUNTER", questStoryBeatIndex: "0" }, TIMEOUT_MS);
  // Listens before the choice is made, because the response can arrive while pressUntil is still
  // pressing towards the battle.
  const resolved = page.waitForResponse("**/story-encounters/resolve", { timeout: TIMEOUT_MS });
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("Enter");
  await player.pressUntil("screen", "BATTLE");
  // The choice made after the reload must be in the request; toContainEqual allows other choices
  // beside it.
  expect((await resolved).request().postDataJSON().choices).toContainEqual({
    choiceId: "farmDeckResponse",
    optionId: "lure",
  });
  await player.waitForState({ energy: "19" });
  expect(player.errors).toEqual([]);
});
