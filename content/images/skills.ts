/*
 * Builds the table of projectile images for attacks. A shape is a small letter picture without
 * fixed colours; an element supplies three colour ramps and picks its shapes, so one shape serves
 * several elements. `drawShot` joins the two, and the table stores functions that call it, so
 * nothing is drawn until a user of the table runs an entry. File names come from positions in the
 * lists, which makes the order of elements and shots part of the result.
 */
import { placed } from "../drawing/arrange";
import type { Image } from "../drawing/image";
import { drawLetters, outlined } from "../drawing/letters";
import type { RampName } from "../drawing/ramps";
import type { ImageTable } from "./table";

/**
 * Six letters plus one pixel of outline on either side.
 */
const CELL = 8;

/** Projectile shapes, flying left: space-separated rows of at most six letters. */
const SHAPES = {
  ball: ".lllm. lhhlmm lhlmmm llmmmd lmmmmd .mmdd.",
  beam: "...... ..llll lhwwww lhwwww ..mmmm ......",
  bloom: ".33.33 3443.2 .3llm. .3lmm3 3432.2 .22.22",
  bolt: "....lm ...lm. ..lm.. lhllmm ...lm. ..lm..",
  boulder: ".lllm. lllmmm llmmdm lmmmmd mdmmmd .mmddd",
  bubble: ".llll. lwwhhl lwhhhl lhhhhl lhhhlm .lmmm.",
  chain: ".ll... l..m.. l..mll .mmm.m ...l.m ...mmm",
  chip: "...... ..ll.. .lhlm. llmmmd .mmdd. ......",
  cloud: "...ll. .llhll lhhllm llllmm mmmmmd ......",
  cog: ".l.lm. llllmm .l..m. ll..md .mmmm. .m.md.",
  coil: ".llll. l....m l.lm.m l.m..m l..mm. .mm...",
  comet: "...l.m .ll.m. lhhll. lhwhl. lhhl.m .ll.m.",
  cone: ".....l ...llm lhllmm lhhlmm ...llm .....l",
  crescent: "..lll. .lhl.. lhl... lhl... .lll.. ..llm.",
  crown: "l.ll.m l.hl.m lhhlmm lllmmm lmmmmd 233332",
  dart: "...... ..ll.. lhhlm3 lhmmm3 ..mm.. ......",
  drop: "...l.. ..lm.. .lhlm. lhlmmd lmmmmd .mmdd.",
  drum: ".4444. 433333 lmmmmd lhmmmd lmmmdd .mddd.",
  eclipse: ".3443. 3kkkk3 4kkkk2 4kkkk2 3kkkk2 .3222.",
  eye: "...... .llll. lwkkwm lwkkwm .mmmm. ......",
  fan: "l..... .l..lm ..lhlm lhhllm ..lhlm .l..lm",
  feather: "....ll ..lllm .lhlmm lhlmm. lmmm.. 3.....",
  flame: "....l. ..l.lm .llhlm lhhhlm llhhmm .lmmm.",
  fork: "....ll ..ll.. lhllll ..hm.. lhllmm ....mm",
  glob: "..ll.. .lhlm. llllmm lhlmmm lmmdmd .m..d.",
  icicle: "....ll ..lllm lhhllm ..llmm ....mm ......",
  lance: "...... .....3 lhwhl3 lhhlm2 .....2 ......",
  lantern: "..22.. .3443. 34ww43 34ww43 .3443. ..22..",
  leaf: "....lm ..lllm .lhmlm lhlmm. lmmmm. 1.....",
  mask: ".llll. lhhlmm lkkmkk llkmkm .lmmm. ..333.",
  mountain: "..hh.. ..hlm. .llmm. .llmmd lllmmd llmmdd",
  note: "..llll ..l..m ..l..m .ll.mm hll.mm hl..m.",
  nut: ".lllm. lhllmm ll..mm ll..md lmmmmd .mmdd.",
  orb: ".3443. 34hh43 3hwwh3 3hwwh2 34hh32 .3322.",
  needle: "...... ...... .lmmm3 lhlmm4 ...... ......",
  pair: "...... lm.... mm.... ....lm ....mm ......",
  pellet: "...... ..ll.. .lhlm. .lmmd. ..md.. ......",
  petals: ".lm... lhmm.. .mm.lm ...lhm .lm.mm lhm...",
  prism: "..ll.. ..lm.. .lhmm. .lwwm. lhwwmd mmmddd",
  puff: ".ll... lhlmll llmlhl .mmllm ..lmm. ..mm..",
  pulse: "..lll. .l...m l.hh.m l.hh.m .l...m ..mmm.",
  rain: "lm.... lm..lm ....lm .lm... .lm... ......",
  ring: "..ll.. .l..m. l....m l....m .m..d. ..dd..",
  ripple: "..lm.. .lm..l lm..lm lm..lm .lm..l ..lm..",
  rocket: "...... ..lll3 lhllm4 lhmmm4 ..mmm3 ......",
  rune: ".3333. 3.44.3 34..43 344443 34..43 .3333.",
  screw: "....l. .lmlm. hlmlmd hlmlmd .lmlm. ....d.",
  slab: "...... llllll lhhlmm lllmmm mmmmdd ......",
  snow: "l.ll.l .lhhl. lhwwhl lhwwhl .lhhl. l.ll.l",
  spike: "...... ...lll lhllmm lmmmdd ...ddd ......",
  star: "..ll.. ..hl.. lhwwhm llwwmm ..hm.. ..lm..",
  striped: ".lllm. lhllmm 333333 222222 lmmmmd .mmdd.",
  sun: "l.ll.l .4444. l4ww4m l4ww4m .4444. m.mm.m",
  twin: ".ll... l..l.. l..lll .ll..m ..l..m ...mm.",
  wave: "..lll. .lhhlm lhl.mm lh..mm lllmmm mmmmdd",
  wheel: ".lllm. l.ll.m lllmmm lllmmd m.md.d .mmdd.",
  word: "444.44 4..4.4 444.4. .4.444 44.4.. 4.4444",
} as const satisfies Record<string, string>;

/**
 * Taken from the keys of `SHAPES`, so a misspelled shape in an element's list fails the type
 * check.
 */
type ShapeName = keyof typeof SHAPES;

interface Element {
  /**
   * Handed to `drawLetters` in this order; swapping two ramps recolours every shot of the element.
   */
  readonly ramps: readonly [RampName, RampName, RampName];
  /** Nine projectiles, weakest first. */
  readonly shots: readonly ShapeName[];
  /** Shifts every tone one step lighter. */
  readonly isBright?: boolean;
}

/** Nine images per element, numbered from 1 in this order. Image 1 is also the bubble in the play minigame. */
const ELEMENTS: readonly Element[] = [
  {
    ramps: ["sky", "cream", "rose"],
    isBright: true,
    shots: ["bubble", "puff", "ring", "cloud", "pulse", "striped", "ball", "twin", "orb"],
  },
  {
    ramps: ["ember", "corn", "corn"],
    shots: ["flame", "chip", "cone", "coil", "fan", "orb", "comet", "rain", "sun"],
  },
  {
    ramps: ["sky", "lagoon", "lagoon"],
    shots: ["drop", "beam", "ring", "ball", "fan", "coil", "wave", "ripple", "crescent"],
  },
  {
    ramps: ["leaf", "bark", "rose"],
    shots: ["leaf", "chip", "puff", "fan", "coil", "petals", "cloud", "lance", "bloom"],
  },
  {
    ramps: ["bark", "steel", "cream"],
    shots: ["chip", "rain", "ball", "boulder", "slab", "ring", "glob", "wave", "mountain"],
  },
  {
    ramps: ["cream", "lagoon", "sky"],
    shots: ["puff", "feather", "note", "coil", "ring", "cloud", "lance", "eye", "ripple"],
  },
  {
    ramps: ["corn", "sky", "sky"],
    shots: ["star", "bolt", "ball", "chain", "ring", "beam", "fork", "orb", "comet"],
  },
  {
    ramps: ["sky", "cream", "steel"],
    isBright: true,
    shots: ["cone", "snow", "dart", "rain", "ring", "beam", "icicle", "coil", "crown"],
  },
  {
    ramps: ["coal", "violet", "violet"],
    shots: ["puff", "dart", "ball", "ring", "eye", "ripple", "orb", "lantern", "eclipse"],
  },
  {
    ramps: ["corn", "cream", "amber"],
    isBright: true,
    shots: ["chip", "star", "ring", "beam", "pulse", "prism", "lance", "comet", "sun"],
  },
  {
    ramps: ["violet", "leaf", "leaf"],
    shots: ["drop", "glob", "dart", "bubble", "wave", "puff", "ring", "cloud", "drum"],
  },
  {
    ramps: ["steel", "coal", "ember"],
    shots: ["nut", "dart", "cog", "screw", "chain", "spike", "wheel", "rocket", "comet"],
  },
  {
    ramps: ["rose", "violet", "corn"],
    shots: ["ring", "note", "ball", "pulse", "beam", "drum", "rune", "mask", "word"],
  },
];

/**
 * Each tone letter and the next lighter one. `w` has no entry because the chain ends there.
 */
const BRIGHTER: Readonly<Record<string, string>> = { d: "m", m: "l", l: "h", h: "w" };

function drawShot(shape: ShapeName, { ramps, isBright }: Element): Image {
  // The shapes are stored on one line for compactness in the list; here each space becomes the
  // line break between two rows.
  const rows: string = SHAPES[shape].replaceAll(" ", "\n");
  // Replaces each letter once, in a single pass, so a `d` becomes `m` and does not move on to `l`.
  // The bubble row `lhhhlm` turns into `hwwwhl`. Digits, `k`, `w` and dots are not matched and
  // keep their meaning, so accents drawn with digits stay as they are. The fallback to `letter` is
  // for the type checker, since all four matched letters have an entry.
  const letters = isBright ? rows.replace(/[dmlh]/g, (letter) => BRIGHTER[letter] ?? letter) : rows;
  // The art goes into its cell at 1, 1 before the outline is added; without that margin the
  // outline would have no room at the left and top.
  return outlined(placed(drawLetters(letters, ...ramps), CELL, CELL, 1, 1));
}

/** Small attacks: three light shots for each element. */
const SMALL_SHOTS: readonly ShapeName[] = ["pellet", "needle", "pair"];

/**
 * Both groups are flattened first and numbered afterwards. With nine shots per element, shot `s`
 * of element `e`, both counted from 0, becomes image 9e + s + 1: the flame of the second element
 * is `Skills/10.png`, and thirteen elements end at 117. Small shots count from 0 with three per
 * element, so the second element's pellet is `atk_s_03` and the last is `atk_s_38`. Inserting an
 * element or a shot anywhere but at the end renames all images after it in its group.
 */
export const SKILL_IMAGES: ImageTable = Object.fromEntries([
  ...ELEMENTS.flatMap((element) => element.shots.map((shape) => () => drawShot(shape, element))).map(
    (draw, index) => [`Skills/${index + 1}.png`, draw],
  ),
  ...ELEMENTS.flatMap((element) => SMALL_SHOTS.map((shape) => () => drawShot(shape, element))).map(
    (draw, index) => [`Skills/xelcord/atk_s_${String(index).padStart(2, "0")}.png`, draw],
  ),
]);
