/**
 * Measures what a browser with an empty cache downloads from the built server until the sign-in can be used, and until
 * a returning player's first frame: node scripts/transfer.mjs [--files]
 */
import { importE2e, withBuiltGame } from "./bench-page.mjs";

const { Player } = await importE2e("player.ts");
const { FIRST_FRAME, measureTransfer, SIGN_IN_READY } = await importE2e("transfer.ts");

await withBuiltGame(async ({ browser, baseURL }) => {
  const page = await browser.newPage({ baseURL });
  print("until the sign-in can be used", await measureTransfer(page, SIGN_IN_READY));

  const player = new Player(page, false);
  await player.signUp("returning");
  await player.chooseEgg();
  const storageState = await page.context().storageState();
  await page.close();
  const returning = await browser.newPage({ baseURL, storageState });
  print("until a returning player's first frame", await measureTransfer(returning, FIRST_FRAME));
});

function print(stage, { bytes, files }) {
  console.log(`${Math.round(bytes / 1000)} KB in ${files.length} requests ${stage}`);
  if (!process.argv.includes("--files")) return;
  for (const file of files.toSorted((a, b) => b.bytes - a.bytes)) console.log(`  ${file.bytes}\t${file.url}`);
}
