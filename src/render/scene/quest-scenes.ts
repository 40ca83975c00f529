import type { QuestAdventure } from "../../data/quests";

const GOLDEN_RATIO = 0.61803398875;

/** Area positions on hand-drawn maps, as fractions of the image size. */
const AREA_POSITIONS: Readonly<Record<string, readonly { x: number; y: number }[]>> = {
  "gruvo-zabro-island": [
    { x: 0.17, y: 0.8 },
    { x: 0.31, y: 0.61 },
    { x: 0.78, y: 0.79 },
    { x: 0.85, y: 0.46 },
    { x: 0.63, y: 0.25 },
    { x: 0.5, y: 0.08 },
  ],
};

/**
 * Returns an area's position as fractions of the image size. By default areas are spaced evenly in y and
 * scattered in x.
 */
export function questAreaMapPosition({ id, areas }: QuestAdventure, place: number): { x: number; y: number } {
  const known = AREA_POSITIONS[id]?.[place];
  if (known) return known;
  if (areas.length <= 1) return { x: 0.5, y: 0.5 };
  return { x: 0.2 + 0.6 * ((place * GOLDEN_RATIO) % 1), y: 0.2 + (0.6 * place) / (areas.length - 1) };
}
