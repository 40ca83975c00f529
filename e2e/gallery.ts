/**
 * Device screens to look at while they are being made; the development server shows this page.
 * ?screen=FOOD_SELECT,SLEEP_MENU&hour=12,21&lights=off&name=Pyrrel&roster=bazok-v1&scale=6&hover=CLOSE&at=2.5&framed
 * Any field of the creature: &pet={"hunger":1,"isSick":true}
 */
import { deviceContent } from "../src/app/device-screens";
import { VPet } from "../src/core/vpet";
import { canonicalRosters } from "../src/data/runtime-canonical-rosters";
import { PET_SCREENS, type PetScreen } from "../src/data/screens";
import { CanvasRenderer } from "../src/render/canvas-renderer";
import { drawOmbrix } from "../src/render/frame";
import type { MenuHitId } from "../src/render/hits";
import { FRAME_CANVAS_SIZE, FRAME_SCREEN_RECT } from "../src/render/view-modes";

const options = new URLSearchParams(location.search);
const option = (name: string, fallback: string) => options.get(name) ?? fallback;
const scale = Number(option("scale", "4"));
const isFramed = options.has("framed");

function makePet(screen: PetScreen, hour: number): VPet {
  const roster = canonicalRosters.find(({ id }) => id === option("roster", "bazok-v1"));
  const species = roster?.ombrixData.find(({ name }) => name === option("name", "Pyrrel"));
  if (!roster || !species) throw new Error("This roster or species does not exist.");
  const pet = new VPet(species, roster.ombrixData, roster.questsData, roster);
  pet._ageTimer = hour * 3600;
  pet.lightsOn = option("lights", "on") === "on";
  return Object.assign(pet, { screen, cloudPetId: 1 }, JSON.parse(option("pet", "{}")));
}

function show(screen: PetScreen, hour: number): void {
  const figure = document.body.appendChild(document.createElement("figure"));
  const device = figure.appendChild(document.createElement("div"));
  device.className = "device";
  const [game, overlay] = [document.createElement("canvas"), document.createElement("canvas")];
  device.append(game, overlay);
  figure.append(`${screen} ${hour}:00`);

  const at = options.get("at");
  const renderer = new CanvasRenderer(game, overlay, at === null ? {} : { now: () => Number(at) * 1000 });
  const pet = makePet(screen, hour);
  renderer.setRosterSettings(canonicalRosters.find(({ id }) => id === pet.rosterId) ?? null);
  renderer.setViewMode(isFramed ? "frame" : "frameless");
  renderer.hoverMenuHint = options.get("hover") as MenuHitId | null;
  // The menu stands in its place already.
  renderer.activeMenuScreen = screen;
  renderer.menuSlide = 1;

  const window = isFramed ? FRAME_SCREEN_RECT : { x: 0, y: 0, width: game.width, height: game.height };
  place(game, window);
  place(device, isFramed ? { x: 0, y: 0, ...FRAME_CANVAS_SIZE } : window);
  place(overlay, { x: 0, y: 0, ...FRAME_CANVAS_SIZE });
  const draw = () => {
    drawOmbrix(renderer, pet, deviceContent);
    requestAnimationFrame(draw);
  };
  draw();
}

function place(element: HTMLElement, area: { x: number; y: number; width: number; height: number }): void {
  const [left, top, width, height] = [area.x, area.y, area.width, area.height].map(
    (side) => `${side * scale}px`,
  );
  Object.assign(element.style, { left, top, width, height });
}

const wanted = option("screen", PET_SCREENS.filter((screen) => deviceContent.screens[screen]).join(","));
const hours = option("hour", "12").split(",").map(Number);
for (const screen of PET_SCREENS) {
  if (wanted.split(",").includes(screen)) for (const hour of hours) show(screen, hour);
}
