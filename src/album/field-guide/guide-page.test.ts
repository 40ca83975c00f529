/*
 * Exercises the field guide through the status window, with taps, keys and scrolling on a test
 * renderer, and checks the page's attributes, spoken text, scroll offset and requested sprites.
 * Most cases build small rosters, open the guide on them and follow one path through grid and
 * profile. The last two call the functions for sections and profile rows directly. Tap positions
 * and scroll distances are exact pixels, so they depend on the layout constants and on the size of
 * the test canvas.
 */
import { expect, test, vi } from "vitest";
import { fieldGuideEntries } from "../../core/field-guide/entries";
import { testPet, testRoster } from "../../core/testing";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { FIELD_GUIDE_PAGE } from "../../data/status-pages";
import { createStatusWindow } from "../../panels/status/status-window";
import { testRenderer, testTapper } from "../../render/testing";
import type { LayoutRect } from "../../shared/rects";
import { createGuidePage } from "./guide-page";
import { fieldGuideState } from "./guide-state";
import { profileRows } from "./profile-rows";

/**
 * Padding gives names such as a0003 a fixed length, which the sprite test's pattern of four digits
 * relies on. The extra fields come last, so they can replace the stage or the asset.
 */
function speciesList(prefix: string, count: number, fields: Partial<SpeciesEntry> = {}): SpeciesEntry[] {
  return Array.from({ length: count }, (_, index) => {
    const name = prefix + String(index).padStart(4, "0");
    return { name, stage: 1, asset: `${name}.png`, ...fields };
  });
}

const rosterOf = (id: string, ombrixData: SpeciesEntry[]) => testRoster({ id, name: id, ombrixData });

/**
 * Puts a real page into a real window, so that input takes the window's route to the grid or the
 * open profile. The source object is handed out too, so that a test can replace its lists.
 */
function openGuide(rosters: RosterRecord[], unlocksByRoster: Record<string, string[]> = {}) {
  const { renderer, drawn } = testRenderer();
  const pet = testPet("Brindle", { state: { screen: "STATUS", menuPage: FIELD_GUIDE_PAGE } });
  const source = { rosters, unlocksByRoster, ownedRosterIds: [] };
  const page = createGuidePage({ renderer, source: () => source, fetch: async () => Response.json({}) });
  const window = createStatusWindow({ fieldGuide: () => page });
  const { tap } = testTapper({ STATUS: window }, renderer);
  return {
    renderer,
    source,
    attributes: () => page.attributes(pet),
    tiles: (): { key: string; hit: LayoutRect }[] =>
      JSON.parse(String(page.attributes(pet)["fieldGuideTiles"])),
    tap: (x: number, y: number) => tap(pet, x, y).hit,
    scroll: (pixels: number) => window.scroll?.(pixels, pet, renderer),
    speak: () => window.speak?.(pet, renderer),
    draw() {
      // Emptying the shared list first makes the result cover this one frame.
      drawn.length = 0;
      window.draw(renderer, pet);
      return drawn;
    },
    press: (...keys: string[]) =>
      keys.map((key) => {
        const hit = window.pressKey?.(key, pet, renderer);
        // A string is the id of a hit still to be carried out, so it goes on to act. The result
        // only tells whether the key was used.
        if (typeof hit === "string") window.act?.(hit, pet, renderer);
        return Boolean(hit);
      }),
  };
}

test("sections of 10, 5 and 2 species scroll by 130, in four columns of 17", () => {
  const guide = openGuide([
    rosterOf("a", [
      ...speciesList("a", 10),
      ...speciesList("b", 5, { canonStatus: "unofficial" }),
      ...speciesList("c", 2, { fieldGuideCategory: "crossover" }),
    ]),
  ]);
  // A hit area is the tile with a frame of one pixel, so this undoes the frame. At 17 wide and a
  // pitch of 21, the columns start at 7, 28, 49 and 70.
  const frames = guide.tiles().map(({ hit }) => [hit.x + 1, hit.y + 1, hit.w - 2]);
  expect(frames).toEqual([7, 28, 49, 70].map((x) => [x, 77, 17]));
  guide.scroll(1000);
  // The sections take 3 + 2 + 1 rows of 21 and three headers of 10, together 156. The view is 26
  // pixels taller than the bands above them, which leaves 130 to scroll.
  expect(guide.renderer.evolveScrollY).toBe(130);
});

test("requests only the sprites in view", () => {
  const guide = openGuide([rosterOf("a", speciesList("a", 2165))]);
  const imageAt = vi.spyOn(guide.renderer.assets, "imageAt");
  guide.scroll(5000);
  guide.draw();
  const requested = imageAt.mock.calls.flatMap(([url]) => /(a\d{4})\.png/.exec(url)?.[1] ?? []);
  // Equal lists mean that sprites are requested once each, in tile order, and for no tile out of
  // view.
  expect(requested).toEqual(guide.tiles().map(({ key }) => key));
  // Three or four rows of four tiles can touch the view at a time.
  expect(requested.length).toBeGreaterThanOrEqual(12);
  expect(requested.length).toBeLessThanOrEqual(16);
});

test("the selector wraps through the played rosters, and the counts follow the album", () => {
  const guide = openGuide([rosterOf("a", speciesList("a", 9)), rosterOf("b", speciesList("b", 2))], {
    b: ["b0000"],
  });
  guide.scroll(3);
  // One step back from "all" reaches b, and the step forward below returns to "all".
  expect(guide.tap(12, 50)).toBe("FIELD_GUIDE_PREV_ROSTER");
  expect(guide.attributes()).toMatchObject({ fieldGuideRoster: "b", fieldGuideFound: 1, fieldGuideTotal: 2 });
  expect(guide.renderer.evolveScrollY).toBe(0);
  // A new object is assigned because the page compares the lists by identity and would miss a
  // change inside the old one. The encountered species counts as found, so the total becomes 2.
  guide.source.unlocksByRoster = { b: ["b0000", "__encountered__:b0001"] };
  guide.tap(75, 50);
  expect(guide.attributes()).toMatchObject({
    fieldGuideRoster: "all",
    fieldGuideFound: 2,
    fieldGuideTotal: 11,
  });
});

test("a dot chooses the variant at which the profile opens; closing it restores the grid's scroll", () => {
  const variant = (id: string) => rosterOf(id, speciesList("a", 20, { asset: `${id}.png` }));
  const guide = openGuide(["x", "y", "z"].map(variant), { x: ["a0000"], y: ["a0000"] });
  guide.scroll(10);
  // Scrolling by 10 moves the first tile from 77 up to 67. Its three dots start at x 11, and the
  // second one's hit area runs from 13 to 17, so 15 picks variant 1.
  expect(guide.tap(15, 68)).toBe("FIELD_GUIDE_VARIANT:a0000:1");
  expect(guide.draw()).toContain("y.png");
  expect(guide.tap(15, 78)).toBe("FIELD_GUIDE_PROFILE:a0000");
  expect(guide.speak()).toContain("Stage 1, y,");
  // One step left of y is x, and the next wraps round to z.
  guide.press("ArrowLeft", "ArrowLeft");
  expect(guide.speak()).toContain("Stage 1, z,");
  // An open profile scrolls with the same renderer field as the grid. Moving it to 30 shows that
  // closing really brings back the grid's 10.
  guide.scroll(30);
  guide.draw();
  expect([guide.renderer.evolveScrollY, guide.tap(50, 22)]).toEqual([30, null]);
  expect(guide.tap(85, 12)).toBe("FIELD_GUIDE_PROFILE_BACK");
  expect([guide.renderer.evolveScrollY, guide.attributes()["fieldGuideProfile"]]).toEqual([10, ""]);
});

test("keys reach every tile and keep it in view, and leave left and right to the tabs until then", () => {
  const guide = openGuide([rosterOf("a", speciesList("a", 50))]);
  // The first key is refused because the cursor is on the tabs. Two steps down pass the selector
  // and reach a0000, where left has nowhere to go but still counts as used.
  expect(guide.press("ArrowRight", "ArrowDown", "ArrowDown", "ArrowLeft")).toEqual([false, true, true, true]);
  guide.press("ArrowDown", "ArrowLeft");
  // Down leads to a0004, the start of the second row, and left wraps to the end of the first.
  expect(guide.speak()).toBe("a0003, missing");
  guide.press("End");
  // Fifty species end in a row of two. The cursor comes from the fourth column, which that row
  // lacks, so it lands on its last tile.
  expect(guide.tiles().at(-1)?.key).toBe("a0049");
  guide.press("Enter");
  expect(guide.attributes()["fieldGuideProfile"]).toBe("a0049");
  // Escape closes the profile, Home goes to the selector and up to the tabs, where right is
  // refused again.
  expect(guide.press("Escape", "Home", "ArrowUp", "ArrowRight")).toEqual([true, true, true, false]);
  expect(guide.renderer.evolveScrollY).toBe(0);
});

test("without a list of rosters, the guide shows the pet's own", () => {
  expect(openGuide([]).attributes()).toMatchObject({ fieldGuideFound: 1, fieldGuideTotal: 8 });
});

test("the fusion device lists each egg's own route, then friends and fusions", () => {
  // An evolution without an egg route is open to both eggs, so Baby is listed twice, while Dusk
  // appears under Vantor alone. Baby also evolves into itself, which must neither loop nor repeat
  // it.
  const route = (name: string, eggRoute?: string) => ({ name, requirements: eggRoute ? { eggRoute } : {} });
  const wendal = testRoster({
    id: "wendal",
    eggOptions: ["quorl-heart", "vantor"].map((id) => ({ id, name: id, species: "Egg" })),
    ombrixData: [
      { name: "Egg", stage: 0, nextEvolutions: [route("Baby")] },
      { name: "Baby", stage: 1, role: "raiseable", nextEvolutions: [route("Dusk", "vantor"), route("Baby")] },
      { name: "Dusk", stage: 2, role: "raiseable" },
      { name: "Pal", stage: 3, role: "friend" },
      { name: "Both", stage: 4, role: "mode-change" },
    ],
  });
  const { sections } = fieldGuideState({ rosters: [wendal] }, ["wendal"], "device:official:wendal");
  expect(sections.map(({ label, slots }) => `${label}: ${slots.map(({ name }) => name)}`)).toEqual([
    "Quorl Heart: Baby",
    "Vantor: Baby,Dusk",
    "Friends: Pal",
    "OmbriQuorl: Both",
  ]);
});

test("a profile shows the roster's facts until the service's arrive", () => {
  const [pimble] = fieldGuideEntries({ rosters: [testRoster()] });
  // Measuring a text by its length makes the width of 20 mean 20 characters.
  const texts = (status: "loading" | "ready", data = {}) =>
    profileRows(pimble!, { status, data }, 20, ({ length }) => length)
      .rows.map(({ text }) => text)
      .join("|");
  // The bar at the end stands for a closing row with empty text.
  const evolutions = "ROSTER EVOLUTIONS|TEST MEADOW|FROM|MOSSEGG|TO|TUFFLET|";
  expect(texts("loading")).toBe(`LOADING OMBRI-API|INFO|LEVEL: STAGE 1|${evolutions}`);
  // The entry without a level and the fields that are not a list leave no trace in the rows.
  // "LEVEL: BABY/FRESH BORN" has 22 characters, more than the 20 allowed, so the label gets a row
  // of its own.
  const data = {
    levels: [{ level: "Baby" }, {}, { level: "Fresh born" }],
    fields: 3,
    skills: [{ skill: "Pop" }],
  };
  expect(texts("ready", data)).toBe(`INFO|LEVEL:|BABY/FRESH BORN|${evolutions}|MOVES|POP`);
});
