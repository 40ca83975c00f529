import { rosterAssetPath } from "../../core/catalogue/roster-assets";
import { actionFramesFor, type FrameCells } from "../../core/sprites/sheet-actions";
import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { Assets, Picture } from "../../render/pictures/assets";
import { drawPart } from "../../render/pictures/sprites";
import { html } from "../../shared/markup";
import { trimmedKey } from "../../shared/names";
import { wrapIndex } from "../../shared/numbers";
import type { Random } from "../../shared/random";

const CANVAS_SIZE = 192;
const PARTNERS = 5;
const STEP_MS = 220;
const BOB = 2;
const EMPTY_GROUND = "#07110d";
/** Three pixels of the canvas for each of a usual creature's, so that none comes out wider than another. */
const WALKER_SIZE = 48;

interface Walk {
  /** Canvas pixels a second. */
  speed: number;
  /** The share of the way that is behind it at the start. */
  phase: number;
  /** How far down it walks, as a share of the height. */
  track: number;
}

const WALKS: readonly [Walk, ...Walk[]] = [
  { speed: 24, phase: 0.08, track: 0.68 },
  { speed: 19, phase: 0.42, track: 0.76 },
  { speed: 21, phase: 0.68, track: 0.86 },
  { speed: 23, phase: 0.27, track: 0.72 },
  { speed: 20, phase: 0.84, track: 0.82 },
];

/** Too young, too odd or too rare to show the game to somebody new. */
const YOUNGEST_STAGE = 3;
const HIDDEN_ROSTER = "alien-crossover";
const HIDDEN_ROLES: ReadonlySet<string> = new Set(["ombriquorl", "mode-change"]);
const EGG = /egg|bovella/i;

export interface ShowcasePartner {
  roster: RosterRecord;
  species: SpeciesEntry;
}

/** Grown creatures, each of another roster. */
export function pickPartners(
  rosters: readonly RosterRecord[],
  random: Random,
  count = PARTNERS,
): ShowcasePartner[] {
  const groups = rosters
    .filter(({ id }) => trimmedKey(id) !== HIDDEN_ROSTER)
    .map((roster) => roster.ombrixData.filter(isPresentable).map((species) => ({ roster, species })))
    .filter((partners) => partners.length > 0);
  const picked: ShowcasePartner[] = [];
  while (picked.length < count && groups.length > 0) {
    const [group = []] = groups.splice(Math.floor(random() * groups.length), 1);
    const partner = group[Math.floor(random() * group.length)];
    if (partner) picked.push(partner);
  }
  return picked;
}

function isPresentable({ asset, stage, raiseable, name, role }: SpeciesEntry): boolean {
  const isGrown = stage >= YOUNGEST_STAGE && raiseable !== false && !HIDDEN_ROLES.has(trimmedKey(role));
  return Boolean(asset) && isGrown && !EGG.test(`${name} ${asset}`);
}

/** Where a creature is after a time, and which step it takes. Every other one comes from the right. */
export function walkerAt(place: number, elapsedMs: number) {
  const { speed, phase, track } = WALKS[wrapIndex(place, WALKS.length)] ?? WALKS[0];
  const isMovingRight = place % 2 === 0;
  const way = CANVAS_SIZE + WALKER_SIZE;
  const gone = ((phase + ((elapsedMs / 1000) * speed) / way) % 1) * way;
  const step = Math.floor(elapsedMs / STEP_MS + place);
  const bob = step % 2 === 1 ? BOB : 0;
  return {
    isMovingRight,
    step,
    x: Math.round(isMovingRight ? gone - WALKER_SIZE : CANVAS_SIZE - gone),
    y: Math.round(CANVAS_SIZE * track - WALKER_SIZE / 2 - bob),
  };
}

interface Walker {
  sheet: Picture;
  format: string;
  cells: FrameCells;
}

function drawScene(
  context: CanvasRenderingContext2D,
  background: Picture | null,
  walkers: readonly Walker[],
  elapsedMs: number,
): void {
  context.imageSmoothingEnabled = false;
  context.fillStyle = EMPTY_GROUND;
  context.fillRect(0, 0, CANVAS_SIZE, CANVAS_SIZE);
  if (background) {
    const scale = CANVAS_SIZE / Math.min(background.width, background.height);
    const [width, height] = [Math.ceil(background.width * scale), Math.ceil(background.height * scale)];
    const [x, y] = [Math.floor((CANVAS_SIZE - width) / 2), Math.floor((CANVAS_SIZE - height) / 2)];
    context.drawImage(background, x, y, width, height);
  }
  // Who stands nearer is drawn over the others.
  const places = walkers.map((walker, place) => ({ ...walker, ...walkerAt(place, elapsedMs) }));
  for (const { sheet, format, cells, step, x, y, isMovingRight } of places.sort((a, b) => a.y - b.y)) {
    const cell = spriteCellRect(format, cells[step % cells.length] ?? cells[0], sheet);
    drawPart(context, sheet, cell, { x, y, w: WALKER_SIZE, h: WALKER_SIZE }, isMovingRight);
  }
}

export interface ShowcaseDeps {
  rosters: readonly RosterRecord[];
  assets: Pick<Assets, "loadAsset" | "getPublicAssetPath">;
  random: Random;
  isMotionReduced(): boolean;
}

/** Lets a few creatures walk through the home of the first; answers with what ends that. */
export function startShowcase(
  host: HTMLElement,
  { rosters, assets, random, isMotionReduced }: ShowcaseDeps,
): () => void {
  const partners = pickPartners(rosters, random);
  host.innerHTML = String(
    html`<canvas width="${CANVAS_SIZE}" height="${CANVAS_SIZE}" role="img" aria-label="Random Ombrix partners"></canvas>`,
  );
  const canvas = host.querySelector("canvas");
  const context = canvas?.getContext("2d");
  const home = partners[0]?.roster;
  let frame = 0;
  let isOver = false;

  const load = (roster: RosterRecord, file: string) =>
    assets.loadAsset(assets.getPublicAssetPath(rosterAssetPath(roster, file)));

  async function loadWalker({ roster, species }: ShowcasePartner): Promise<Walker[]> {
    const sheet = await load(roster, species.asset ?? "");
    if (!sheet) return [];
    const format = detectSpriteFormat(sheet);
    return [{ sheet, format, cells: actionFramesFor(format, "WALKING", species) }];
  }

  async function play(): Promise<void> {
    if (!canvas || !context) return;
    const [background, walkers] = await Promise.all([
      home ? load(home, home.settings?.backgrounds?.day || "background.png") : null,
      Promise.all(partners.map(loadWalker)).then((loaded) => loaded.flat()),
    ]);
    if (isOver) return;
    const isStill = isMotionReduced();
    const start = performance.now();
    canvas.dataset["animated"] = isStill ? "0" : "1";
    canvas.dataset["runnerCount"] = String(walkers.length);
    const draw = () => {
      drawScene(context, background, walkers, performance.now() - start);
      if (!isStill) frame = requestAnimationFrame(draw);
    };
    draw();
  }

  void play();
  return () => {
    isOver = true;
    cancelAnimationFrame(frame);
  };
}
