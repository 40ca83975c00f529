/*
 * Animates a die that flickers through its faces and then settles on the rolled value. Everything
 * is derived from a value and an elapsed time, so no animation state is kept here. The board and
 * its pips are placed in a 96 pixel design space and scaled down together on smaller canvases.
 */
import { ROLL_PRESENTATION_SECONDS } from "../../core/device-lines/daily-roll";
import type { VPet } from "../../core/vpet";
import type { RollPresentation } from "../../data/device-line-fields";
import { clamp } from "../../shared/numbers";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawTriangle } from "../pixel-shapes";

/** The seven-sided die of the daily-roll devices. */
export const diceRoll: DeviceScreen = {
  draw: drawDiceRoll,
  speak: (pet) => `The die shows ${rollOf(pet).value}`,
  // The whole screen acts as one button, so a tap anywhere counts as B.
  hit: () => "B",
};

const BOARD_SIZE = 96;
const PIP_SIZE = 18;
const MAX_FACE = 7;
const FACES_PER_SECOND = 18;

/**
 * Positions are the top left corners of 18 pixel pips on the 96 pixel board. They mirror about its
 * middle: the left corner pips start 17 from the left edge, and the right ones end at 79, 17 from
 * the right.
 */
const TOP_LEFT = { x: 17, y: 15 };
const TOP_RIGHT = { x: 61, y: 15 };
const LEFT = { x: 13, y: 39 };
const CENTRE = { x: 39, y: 39 };
const RIGHT = { x: 65, y: 39 };
const BOTTOM_LEFT = { x: 17, y: 63 };
const BOTTOM_RIGHT = { x: 61, y: 63 };
const CORNERS = [TOP_LEFT, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_RIGHT];

/** Pip positions for each face. */
const FACES = [
  [CENTRE],
  [TOP_LEFT, BOTTOM_RIGHT],
  [TOP_LEFT, CENTRE, BOTTOM_RIGHT],
  CORNERS,
  [...CORNERS, CENTRE],
  [...CORNERS, LEFT, RIGHT],
  [...CORNERS, LEFT, CENTRE, RIGHT],
];

type Roll = Pick<RollPresentation, "value" | "elapsed">;

/** Without a roll in progress, the day's value is shown as settled. */
function rollOf({ gilovWuboPresentation, gilovDailyWubo }: VPet): Roll {
  // An elapsed time equal to the full duration already counts as settled, so this fallback shows
  // the value and the arrow at once.
  return gilovWuboPresentation ?? { value: gilovDailyWubo, elapsed: ROLL_PRESENTATION_SECONDS };
}

function drawDiceRoll(renderer: CanvasRenderer, pet: VPet): void {
  const { ctx } = renderer;
  const { width, height } = ctx.canvas;
  const roll = rollOf(pet);
  // The board shrinks to fit but does not grow beyond 96. On a 64 by 48 canvas the side is 48, the
  // left edge 8 and the factor 0.5, so the centre pip is 9 wide and drawn at 28, 20.
  const side = Math.min(BOARD_SIZE, width, height);
  const [left, top] = [Math.floor((width - side) / 2), Math.floor((height - side) / 2)];
  const factor = side / BOARD_SIZE;
  ctx.fillStyle = "#000000";
  ctx.fillRect(0, 0, width, height);
  const board = renderer.image("assets/common/GILOV/WUBO/Wubo.png");
  if (board) ctx.drawImage(board, left, top, side, side);
  const pip = renderer.image("assets/common/GILOV/WUBO/Wubo-marker.png");
  const pipSize = Math.max(1, Math.round(PIP_SIZE * factor));
  // Faces count from 1 and the table from 0. Without the pip image the loop has nothing to run
  // over, which is what makes the pip! below valid.
  for (const { x, y } of (pip && FACES[diceFaceAt(roll) - 1]) ?? []) {
    ctx.drawImage(pip!, left + Math.round(x * factor), top + Math.round(y * factor), pipSize, pipSize);
  }
  // The arrow prompts the player to continue.
  if (roll.elapsed >= ROLL_PRESENTATION_SECONDS)
    drawTriangle(ctx, width - 7, height - 6, 4, "down", "#d9fff0");
}

/** Cycles through the faces until the roll settles. */
export function diceFaceAt({ value, elapsed }: Roll): number {
  // Clamping keeps the table lookup in range: 0 shows as 1, and 9 as 7.
  if (elapsed >= ROLL_PRESENTATION_SECONDS) return clamp(Math.floor(value), 1, MAX_FACE);
  // After half a second, floor(0.5 * 18) is 9, and 9 % 7 is 2, so face 3 shows. The seven faces
  // repeat about every 0.39 seconds.
  return 1 + (Math.floor(elapsed * FACES_PER_SECOND) % MAX_FACE);
}
