/**
 * A preview of device screens, served by the development server. Query options:
 * ?screen=FOOD_SELECT,SLEEP_MENU&hour=12,21&lights=off&name=Pyrrel&roster=bazok-v1&scale=6&hover=CLOSE&framed
 * settings={"ui":{"scale":1},"canvas":{"width":128,"height":128}} overrides the roster's settings.
 * icon=3 selects an icon of the care bar.
 * pet={"hunger":1,"isSick":true} sets fields of the pet, after=2.5 simulates that many seconds, and at=2.5
 * freezes the clock of scrolling texts. scroll=40 scrolls the status page.
 * panel=roster-list,roster-egg shows panels of gallery-panels.ts instead.
 * players=12&me=5 fills the player lists, and online={"selection":2} overrides other online-battle state.
 * battle=shot,clash shows moments of real battles as strips of frames; see gallery-battles.ts.
 * story=all&roster=alien-crossover&name=Queen shows story scenes the same way; see gallery-stories.ts.
 */
import { createGuidePage } from "../src/album/field-guide/guide-page";
import { petScreens } from "../src/app/pet/device-screens";
import { loadRosterCatalogue } from "../src/core/catalogue/roster-catalogue";
import { VPet } from "../src/core/vpet";
import { PET_SCREENS, type PetAction, type PetScreen } from "../src/data/screens";
import { createStatusWindow } from "../src/panels/status/status-window";
import { CanvasRenderer } from "../src/render/canvas-renderer";
import { drawOmbrix } from "../src/render/draw-device";
import type { MenuHitId } from "../src/render/hits";
import { FRAME_CANVAS_SIZE, FRAME_SCREEN_RECT } from "../src/render/view-modes";
import { createBattleGallery } from "./gallery-battles";
import { PANELS } from "./gallery-panels";
import { onlineBattleWith } from "./gallery-players";
import { showStories } from "./gallery-stories";

const options = new URLSearchParams(location.search);
const option = (name: string, fallback: string) => options.get(name) ?? fallback;
const scale = Number(option("scale", "4"));
const STEP_SECONDS = 1 / 30;

const catalogue = await loadRosterCatalogue({ logger: console });
const changedSettings = JSON.parse(option("settings", "{}"));
const rosters = catalogue.rosters.map((roster) => ({
  ...roster,
  settings: { ...roster.settings, ...changedSettings },
}));
const roster = rosters.find(({ id }) => id === option("roster", "bazok-v1"));
const benches: (() => Promise<string>)[] = [];
const BENCH_FRAMES = 2000;

function makePet(screen: PetScreen, hour: number): VPet {
  const species = roster?.ombrixData.find(({ name }) => name === option("name", "Pyrrel"));
  if (!roster || !species) throw new Error("This roster or species does not exist.");
  const pet = new VPet(species, roster.ombrixData, roster.questsData, roster);
  pet._ageTimer = hour * 3600;
  pet.lightsOn = option("lights", "on") === "on";
  const action = options.get("action");
  if (action) pet.playAction(action as PetAction);
  pet.onlineBattle = {
    ...onlineBattleWith(Number(option("players", "5")), Number(option("me", "0")), roster.ombrixData),
    ...JSON.parse(option("online", "{}")),
  };
  Object.assign(pet, { screen, cloudPetId: 1 }, JSON.parse(option("pet", "{}")));
  for (let time = Number(option("after", "0")); time > 0; time -= STEP_SECONDS) pet.update(STEP_SECONDS);
  return pet;
}

const guideSource = { rosters, ownedRosterIds: [] };

function show(screen: PetScreen, hour: number, panelName = ""): void {
  const figure = document.body.appendChild(document.createElement("figure"));
  const device = figure.appendChild(document.createElement("div"));
  device.className = "device";
  const [game, overlay] = [document.createElement("canvas"), document.createElement("canvas")];
  device.append(game, overlay);
  figure.append(`${panelName || screen} ${hour}:00`);

  const at = options.get("at");
  const renderer = new CanvasRenderer(game, overlay, at === null ? {} : { now: () => Number(at) * 1000 });
  const pet = makePet(screen, hour);
  renderer.setRosterSettings(rosters.find(({ id }) => id === pet.rosterId) ?? null);
  // A roster that has its own device frame is always shown framed.
  const isFramed = renderer.setViewMode(options.has("framed") ? "frame" : "frameless") === "frame";
  renderer.hoverMenuHint = options.get("hover") as MenuHitId | null;
  // Skip the menu's slide-in animation.
  renderer.activeMenuScreen = screen;
  renderer.menuSlide = 1;
  renderer.evolveScrollY = Number(option("scroll", "0"));

  const window = isFramed ? FRAME_SCREEN_RECT : { x: 0, y: 0, width: game.width, height: game.height };
  place(game, window);
  place(device, isFramed ? { x: 0, y: 0, ...FRAME_CANVAS_SIZE } : window);
  place(overlay, { x: 0, y: 0, ...FRAME_CANVAS_SIZE });
  const drawPanel = PANELS[panelName]?.(pet);
  const menuIndex = Number(option("icon", "-1"));
  const guide = createGuidePage({ renderer, source: () => guideSource, fetch });
  const screens = { ...petScreens, STATUS: createStatusWindow({ fieldGuide: () => guide }) };
  const draw = () => {
    drawOmbrix(renderer, pet, { screens, popups: [] }, { menuIndex, present: !drawPanel });
    drawPanel?.(renderer);
    if (drawPanel) renderer.presentBuffer();
  };
  benches.push(() => measure(figure.textContent, game, draw));
  const loop = () => {
    draw();
    requestAnimationFrame(loop);
  };
  loop();
}

/** Measures the average frame time, including rasterization. */
async function measure(name: string, canvas: HTMLCanvasElement, draw: () => void): Promise<string> {
  const start = performance.now();
  for (let frame = 0; frame < BENCH_FRAMES; frame += 1) draw();
  // Canvas commands run asynchronously; copying the canvas waits for all of them.
  await createImageBitmap(canvas);
  return `${name}: ${((performance.now() - start) / BENCH_FRAMES).toFixed(3)} ms per frame`;
}

Object.assign(globalThis, {
  /** Called by scripts/look.mjs once the images have loaded. */
  async measureFrames() {
    const results = [];
    for (const bench of benches) results.push(await bench());
    return results.join("\n");
  },
});

function place(element: HTMLElement, area: { x: number; y: number; width: number; height: number }): void {
  const [left, top, width, height] = [area.x, area.y, area.width, area.height].map(
    (side) => `${side * scale}px`,
  );
  Object.assign(element.style, { left, top, width, height });
}

const hours = option("hour", "12").split(",").map(Number);
const panels = Object.keys(PANELS).filter((panel) => option("panel", "").split(",").includes(panel));
const allScreens = PET_SCREENS.filter((screen) => screen === "STATUS" || petScreens[screen]).join(",");
const wanted = option(
  "screen",
  panels.length > 0 || options.has("battle") || options.has("story") ? "" : allScreens,
).split(",");
for (const panel of panels) for (const hour of hours) show("GAME", hour, panel);
for (const screen of PET_SCREENS) {
  if (wanted.includes(screen)) for (const hour of hours) show(screen, hour);
}
if (options.has("battle")) {
  const battles = createBattleGallery(option, roster ?? null, () => makePet("GAME", 12));
  benches.push(battles.measure);
  await battles.show();
}
if (options.has("story")) await showStories(option, roster ?? null, () => makePet("GAME", 12));
document.body.dataset["ready"] = "";
