import type { PlayBubble, PlayLevelConfig, PlayState } from "../../data/play";
import { clamp } from "../../shared/numbers";
import type { Random } from "../../shared/random";

const FIELD_WIDTH = 96;
const CEILING = 14;
const SIZE = 16;
const WALL = SIZE / 2 + 2;

/** Bounds the work of one step after a long pause. */
const MAX_SPAWNS_PER_STEP = 32;

/** Creates a rising bubble, either anywhere on the field or at its bottom edge. */
export function newBubble(
  id: number,
  { speed }: PlayLevelConfig,
  random: Random,
  { fromBottom }: { fromBottom: boolean },
): PlayBubble {
  const x = 10 + 76 * random();
  const y = fromBottom ? 81 + 10 * random() : 25 + 56 * random();
  const direction = random() < 0.5 ? -1 : 1;
  const vx = direction * (3 + random() * Math.max(3, 0.55 * speed));
  const vy = -speed * (0.8 + 0.45 * random());
  return { id, x, y, vx, vy, size: SIZE };
}

/** Moves the bubbles, removes those that reached the top and spawns new ones. */
export function stepBubbles(state: PlayState, dt: number, random: Random): void {
  for (const bubble of state.bubbles) moveBubble(bubble, dt);
  state.bubbles = state.bubbles.filter(({ y }) => y >= CEILING - SIZE / 2);

  const { spawnInterval, maxBubbles } = state.config;
  state.spawnTimer -= dt;
  for (let spawns = 0; state.spawnTimer <= 0 && spawns < MAX_SPAWNS_PER_STEP; spawns += 1) {
    state.spawnTimer += spawnInterval;
    if (state.bubbles.length >= maxBubbles) continue;
    state.bubbles.push(newBubble(state.nextBubbleId, state.config, random, { fromBottom: true }));
    state.nextBubbleId += 1;
  }
}

function moveBubble(bubble: PlayBubble, dt: number): void {
  const x = bubble.x + bubble.vx * dt;
  bubble.x = clamp(x, WALL, FIELD_WIDTH - WALL);
  if (bubble.x !== x) bubble.vx = -bubble.vx;
  bubble.y += bubble.vy * dt;
}
