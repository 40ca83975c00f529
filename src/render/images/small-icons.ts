/**
 * Draws 8 × 8 icons from text, one filled pixel for each "#". The drawings become flat arrays of
 * characters, and a pixel's index gives its column and row. Whitespace is removed first, so
 * indentation is free, but each row must keep eight characters or all later pixels shift.
 */
const pixels = (drawing: string) => [...drawing.replace(/\s/g, "")];

const ICONS = {
  globe: pixels(`
    ..####..
    .#.##.#.
    #..##..#
    ########
    #..##..#
    #..##..#
    .#.##.#.
    ..####..`),
  cup: pixels(`
    ########
    #.####.#
    #.####.#
    .######.
    ..####..
    ...##...
    ..####..
    .######.`),
  flag: pixels(`
    .#......
    .#####..
    .#######
    .#####..
    .#......
    .#......
    .#......
    ###.....`),
  pet: pixels(`
    ........
    ...##...
    ..####..
    .#.##.#.
    .######.
    ..#..#..
    ........
    ........`),
};

/** A small one-colour icon. "pet" is the placeholder for a missing sprite. */
export type SmallIcon = keyof typeof ICONS;

export const SMALL_ICON_SIZE = 8;

export function drawSmallIcon(
  context: CanvasRenderingContext2D,
  icon: SmallIcon,
  x: number,
  y: number,
  colour: string,
): void {
  context.fillStyle = colour;
  // Index 9 is column 1 of row 1, drawn at x + 1, y + 1.
  ICONS[icon].forEach((pixel, index) => {
    if (pixel === "#")
      context.fillRect(x + (index % SMALL_ICON_SIZE), y + Math.floor(index / SMALL_ICON_SIZE), 1, 1);
  });
}
