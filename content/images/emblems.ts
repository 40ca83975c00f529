/*
 * Builds the icons and banners of the game, its devices and its rosters from small letter
 * drawings. Each drawing is a grid of characters that is coloured with three named ramps, so one
 * shape serves several devices just by changing the ramps. Larger pictures enlarge a finished
 * drawing and then place it on an empty card or stamp it onto a scene. EMBLEMS maps each path to a
 * function that draws its image on demand.
 */
import { enlarge, padded, placed } from "../drawing/arrange";
import { type Image, stamp } from "../drawing/image";
import { drawLetters, outlined } from "../drawing/letters";
import { drawQuestBanner, QUEST_CARD } from "./quest-maps";
import { drawScene } from "./scenes/scene";
import { figure, type ImageTable } from "./table";

/**
 * A grid of 17 by 17 characters. The egg touches the first and the last row, which leaves no free
 * row above or below it in the grid itself.
 */
const EGG = `
  .......lll.......
  ......lhhlm......
  .....lhhllmm.....
  ....lhhllllmm....
  ....lhll33lmm....
  ...llll3333mmm...
  ...lll333332mmm..
  ..llll333322mmm..
  ..lllll3322mmmd..
  ..33llllmmmm22d..
  ..333llmmmm222d..
  ..332lmm33m222d..
  ..322mm3332mmdd..
  ..mmmmm3322mmdd..
  ...mmmmm22mmdd...
  ....mmmmmmddd....
  .....mmmdddd.....`;

function drawEgg(): Image {
  // The padding has to come before the outline, to give it room above and below the egg.
  return outlined(padded(drawLetters(EGG, "cream", "cream", "lagoon")));
}

/** Fallback for a roster without a banner: an egg in the grass. */
function drawDefaultBanner(): Image {
  const scene = drawScene("grasslands", "day", "banner");
  // Stamping paints into the scene itself, so the egg has to come after the grass, and the same
  // image is returned.
  stamp(scene, enlarge(drawEgg(), 2), 29, 30);
  return scene;
}

/** Device icons, one shape per device line. */
const PEBBLE = `
  ................
  ....llllmmmm....
  ..llhhllmmmmmm..
  .lhhlmmmmmmmmmd.
  .lhkkkkkkkkkkmd.
  .lhkLLLLLLLMkmd.
  .llkLLLL44LMkmd.
  .llkLLL4444Mkmd.
  .lmkLLL4444Mkmd.
  .lmkMMMMMMMMkmd.
  .lmkkkkkkkkkkmd.
  .lmmmmmmmmmmmmd.
  ..mm33m33m33md..
  ..mmmmmmmmmmdd..
  ....mmmmdddd....
  ................`;

/**
 * Sixteen rows of sixteen characters, like the other two device shapes, so the icons share one
 * format and can be swapped in the table.
 */
const DISC = `
  ......3333......
  ....llllmmmm....
  ...lhhllmmmmm...
  ..lhhmmmmmmmmd..
  .lhlkkkkkkkkmmd.
  .lhkkLLLLLLkkmd.
  .llkLLL44LLMkmd.
  .llkLL4444LMkmd.
  .lmkLL4444LMkmd.
  .lmkkMMMMMMkkmd.
  .lmmkkkkkkkkmmd.
  ..mmmmmmmmmmmd..
  ..mm3mm33mm3md..
  ...mmmm33mmdd...
  ....mmmmdddd....
  ................`;

/** Worn around the wrist. */
const BRACELET = `
  .....LLMMMD.....
  .....LLMMMD.....
  ...llllllmmmm...
  ..lhhlllmmmmmd..
  ..lkkkkkkkkkmd..
  ..lk44444444kd..
  ..lk4.4444.4kd..
  ..lk44444444kd..
  ..lk4444444.kd..
  ..lkkkkkkkkkmd..
  ..lmm33mm33mmd..
  ..lmmmmmmmmmdd..
  ...mmmmmmdddd...
  .....LLMMMD.....
  .....LLMMMD.....
  .....LLMMMD.....`;

/** An egg in a claw of light. */
const STRANGE_EGG = `
  ................
  ......3333......
  .....3....3.....
  .....333333.....
  ....llmmmmmd....
  ...lhlmmmmmmd...
  ..lhlLMMMMDmmd..
  ..llLMMeeMMDmd..
  ..lmLMeffeMDmd..
  ..lmLMeffeMDmd..
  ..lmMMMeeMDDmd..
  ...mmMMMMDDmd...
  ....mmmmmmdd....
  ....33333333....
  ...33......33...
  ................`;

/**
 * Kept as a function because two entries use it: the symbol takes it as it is, and the second
 * campaign banner calls it and doubles the result.
 */
const drawStrangeEgg = figure(STRANGE_EGG, "snow", "lagoon", "copper");

/** Icons of the game, its devices and its rosters. */
export const EMBLEMS: ImageTable = {
  "DefaultBanner.png": drawDefaultBanner,
  "common/app/favicon.png": () => placed(enlarge(drawEgg(), 3), 64, 64, 3, 3),
  "common/app/ombricase.png": figure(PEBBLE, "sky", "leaf", "corn"),
  "devices/ombrix.png": figure(PEBBLE, "ember", "leaf", "corn"),
  "devices/quavel.png": figure(DISC, "sky", "lagoon", "corn"),
  "devices/quavel-z.png": figure(DISC, "violet", "sky", "rose"),
  "devices/xelcord.png": figure(BRACELET, "corn", "coal", "lagoon"),
  "devices/xelcord-zfx.png": figure(BRACELET, "steel", "ember", "sky"),
  "devices/ombrix-quorl-wars.png": figure(PEBBLE, "rose", "violet", "corn"),
  "devices/crossovers.png": figure(DISC, "coal", "leaf", "ember"),
  "devices/ombrix-x.png": figure(PEBBLE, "coal", "sky", "ember"),
  "rosters/original/alien-crossover/symbol.png": drawStrangeEgg,
  "rosters/original/alien-crossover/campaign-banner.png": () => drawQuestBanner("alien", "starfield"),
  "rosters/original/alien-crossover/campaign-banner-1.png": () =>
    placed(enlarge(drawStrangeEgg(), 2), QUEST_CARD.width, QUEST_CARD.height, 49, 0),
  "rosters/original/vaddorin/device-icon.png": figure(DISC, "lagoon", "sky", "cream"),
};
