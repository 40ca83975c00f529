/**
 * Compares the main-thread time of the whole page at home with that of a bare loop that draws a background and eleven
 * sprites: node scripts/idle.mjs. The two take turns, and the time is the thread's CPU time, so other load on the
 * machine affects both alike.
 */
import { setTimeout as sleep } from "node:timers/promises";
import { importE2e, withBuiltGame } from "./bench-page.mjs";

const WARM_UP_MS = 6000;
const ROUNDS = 6;
const ROUND_MS = 1500;

const { Player } = await importE2e("player.ts");
const { seedAccount } = await importE2e("seed.ts");

await withBuiltGame(async ({ browser, baseURL, folder }) => {
  const home = await browser.newPage({ baseURL });
  const player = new Player(home, false);
  await seedAccount(home, { pets: [{ name: "Tuffip" }] }, folder);
  await home.goto("/");
  await player.waitForState({ screen: "GAME", currentAction: "WALKING" }, 60_000);
  await player.canvas.waitFor();
  const bare = await browser.newPage();
  await bare.evaluate(runBareLoop, await player.canvas.boundingBox());

  const meters = [await createMeter("bare loop", bare), await createMeter("home screen", home)];
  await sleep(WARM_UP_MS);
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const meter of meters) await meter.measure();
  }
  for (const { name, total } of meters) {
    const perSecond = (seconds) => ((1000 * seconds) / total.Timestamp).toFixed(1);
    const [task, script] = [total.TaskDuration, total.ScriptDuration].map(perSecond);
    console.log(`${name}: ${task} ms of main-thread time a second, ${script} ms of it script`);
  }
  const [bareLoad, homeLoad] = meters.map(({ total }) => total.TaskDuration / total.Timestamp);
  console.log(`the home screen costs ${(homeLoad / bareLoad).toFixed(2)} times the bare loop`);
});

/** Sums Chromium's own counters, in seconds, over the measured rounds. */
async function createMeter(name, page) {
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  const read = async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
  };
  const total = { Timestamp: 0, TaskDuration: 0, ScriptDuration: 0 };
  async function measure() {
    const before = await read();
    await sleep(ROUND_MS);
    const after = await read();
    for (const key of Object.keys(total)) total[key] += after[key] - before[key];
  }
  return { name, total, measure };
}

/** Runs in an empty page, on a canvas as large as the game's. */
async function runBareLoop({ width, height }) {
  const square = (side, colour) => {
    const context = new OffscreenCanvas(side, side).getContext("2d");
    context.fillStyle = colour;
    context.fillRect(0, 0, side, side);
    return createImageBitmap(context.getImageData(0, 0, side, side));
  };
  const [background, sprite] = await Promise.all([square(96, "teal"), square(16, "gold")]);
  const canvas = Object.assign(document.createElement("canvas"), { width: 96, height: 96 });
  canvas.style.cssText = `width: ${width}px; height: ${height}px; image-rendering: pixelated`;
  document.body.append(canvas);
  const context = canvas.getContext("2d");
  requestAnimationFrame(function draw(time) {
    requestAnimationFrame(draw);
    context.drawImage(background, 0, 0);
    for (let icon = 0; icon < 10; icon += 1) {
      context.drawImage(sprite, 8 + 16 * (icon % 5), icon < 5 ? 0 : 80);
    }
    context.drawImage(sprite, Math.floor(time / 100) % 80, 40);
  });
}
