const pixels = (drawing: string) => [...drawing.replace(/\s/g, "")];

const SIGNS = {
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
  creature: pixels(`
    ........
    ...##...
    ..####..
    .#.##.#.
    .######.
    ..#..#..
    ........
    ........`),
};

/** Tells at a glance what a card of a menu is for; the creature stands in for one without a picture. */
export type MenuSign = keyof typeof SIGNS;

export const SIGN_SIZE = 8;

/** Draws a sign in one colour. */
export function drawMenuSign(
  context: CanvasRenderingContext2D,
  sign: MenuSign,
  x: number,
  y: number,
  colour: string,
): void {
  context.fillStyle = colour;
  SIGNS[sign].forEach((pixel, place) => {
    if (pixel === "#") context.fillRect(x + (place % SIGN_SIZE), y + Math.floor(place / SIGN_SIZE), 1, 1);
  });
}
