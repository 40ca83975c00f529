/** Scenery props as pixel art; each scene supplies the ramps. */

export const ROUND_TREE = `
  ....lllmm.....
  ..lllllmmmm...
  .lhhllmmmmmm..
  .lhllmmmlmmmm.
  lllllmllmmmmmd
  lllmmmmmmmmmmd
  lmllmmmmmmdmmd
  mmmmmmmmddmmdd
  .mmmmdmmmmmdd.
  ..mmdddmmddd..
  ....dLMMD.....
  .....LMD......
  .....LMD......
  ....LLMDD.....`;

export const SMALL_TREE = `
  ..lllm...
  .lhllmmm.
  lllmmmmmd
  llmmmmmmd
  lmmmmmmdd
  .mmmmddd.
  ...LMD...
  ...LMD...`;

export const PINE = `
  ....l....
  ....lm...
  ...llm...
  ...lmmd..
  ..llmmd..
  ...lmmd..
  ..llmmmd.
  .lllmmmd.
  ..llmmmd.
  .lllmmmmd
  lllmmmmmd
  .mmmmmddd
  ...LMD...
  ...LMD...`;

export const BUSH = `
  ...lll.mm...
  .llhllmmmm..
  llhllmmmmmmd
  llllmmmmmmmd
  lmmmmmmmmmdd`;

/**
 * One ramp is enough for this sprite, so callers pass it several times with different ramps to get
 * mixed ground cover.
 */
export const TUFT = `
  l..l.
  .l.lm
  .llm.`;

/**
 * Digits make the petals and callers pass three ramps, with the leaf ramp repeated in the middle,
 * where this sprite has no capital letters to colour.
 */
export const FLOWER = `
  .3.
  323
  .3.
  .m.`;

export const PEBBLE = `
  .ll.
  lmmd`;

export const ROCK = `
  ...lllm....
  ..lhllmmm..
  .llllmmmmd.
  .lllmmmmmdd
  llmmmmmmmdd
  mmmmmmmdddd`;

export const CACTUS = `
  ...lmm...
  ...lmm...
  ...lmm.lm
  lm.lmm.lm
  lm.lmm.lm
  lm.lmmmmm
  lmmmmm...
  ...lmm...
  ...lmm...
  ...lmm...
  ...lmd...`;

export const PALM = `
  ...lll....lll..
  .llmmmll.lmmmm.
  llm..mmllmm..mm
  lm..lllmlllm..m
  m..llmmLMmmlm..
  ..lmm.33M..mmm.
  ..lm..33M...mm.
  ..m...LM.....m.
  ......LM.......
  .....LMD.......
  .....LM........
  .....LMD.......
  ....LMD........
  ....LMMD.......
  ...LLMMDD......`;

export const REEDS = `
  .L...L.
  .M.l.M.
  .l.l.l.
  .lml.l.
  .lmllm.
  ..lmlm.`;

export const LILY = `
  ..33...
  .lmm.ml
  llmmmml
  .mmmmm.`;

export const MUSHROOM = `
  ..lmm..
  .lhmhmm
  lmmmmmd
  ..LLM..
  ..LLM..`;

/**
 * From the fourth row on, the sway repeats every four rows, so the strand can be lengthened by
 * adding whole groups of four.
 */
export const KELP = `
  ..l..
  .lm..
  .lml.
  ..lm.
  ..lml
  .lml.
  .lm..
  ..lm.
  ..lml
  .lml.
  .lm..`;

/**
 * Nine columns wide, which also fits the 12 pixel interior of the ship's tanks.
 */
export const CORAL = `
  .l..l..m.
  .lm.l.lm.
  ..lml.l..
  m..lmlm..
  lm.lmm..m
  .lmlm..lm
  ..lmmmlm.
  ...lmm...
  ...lmm...`;

export const SHELL = `
  .lhm.
  lhlmd
  .lmd.`;

export const TOWER = `
  ....3.......
  ....333.....
  ....33......
  ....1.......
  ...lld......
  ..llmdd.....
  ..lmmmd.....
  .llmmmdd....
  llmmmmmdd...
  .LLLMMMD....
  .LLkMMMD....
  .LLkMMMD....
  .LLLMMMD....
  .LLLMMMD....
  .LLMMkMD....
  .LLMMkMD....
  .LLLMMMD....
  .LLLMMMD....
  .LLLMMMD....
  .LLLMMMD....`;

export const HOUSE = `
  ....mmmmmm...
  ..lllmmmmmd..
  .lllmmmmmmmd.
  llllmmmmmmmdd
  .LLLLLLMMMMD.
  .LkkLLLMMMMD.
  .LkkLLLMkkMD.
  .LLLLLLMkkMD.
  .LLLLLLMkkMD.`;

export const CHIMNEY = `
  .lmmd.
  .lmmd.
  .3333.
  .lmmd.
  .lmmd.
  .lmmd.
  .lmmd.
  .lmmd.
  llmmdd
  llmmdd
  llmmdd
  llmmdd`;

/**
 * The pole is in capitals and the cloth in digits, with no small letters; the training scene
 * passes its own ramp first and third, around the pole's.
 */
export const FLAG = `
  D333.
  D3322
  D322.
  D....
  D....
  D....
  D....`;

/**
 * Both rails run the full 12 columns, so panels planted 12 pixels apart join into one unbroken
 * fence. Changing the width means changing the step in the loops that plant it.
 */
export const FENCE = `
  .l.....l....
  .l.....l....
  llllllllllll
  .m.....m....
  mmmmmmmmmmmm
  .d.....d....`;
