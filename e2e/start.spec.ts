import { expect, test } from "@playwright/test";

test("the page opens and its server answers", async ({ page }) => {
  const faults: string[] = [];
  page.on("pageerror", (error) => faults.push(error.message));
  page.on("console", (message) => message.type() === "error" && faults.push(message.text()));

  await page.goto("/");
  await expect(page.locator("#loading-overlay .loading-text")).toHaveText("Loading Zelvo");
  await expect(page.locator("#loading-overlay")).toBeInViewport({ ratio: 1 });
  const answers = await page.evaluate(async () => {
    const pictures = await fetch("/assets/runtime-graphics.json");
    const content = await fetch("/api/content/availability");
    return [await pictures.json(), await content.json()];
  });
  expect(answers).toMatchObject([
    { files: expect.arrayContaining(["assets/TinyFont.png"]) },
    { publicRosterIds: expect.arrayContaining(["bazok-v1"]) },
  ]);
  expect(faults).toEqual([]);
});
