/*
 * Builds the art tables for quest adventures from fixed paths and the list of adventures. Banners
 * are the same for any input, while area backgrounds are made only for the one painted adventure.
 */
import type { QuestAdventureData } from "../../src/data/quests";
import type { AdventureArt } from "../../src/data/runtime-tables";

const BANNERS: Readonly<Record<string, string>> = {
  adventure: "adventures/gruvo/Banner.png",
  "xandel-02": "adventures/fodekc/Banner.png",
  "zabro-island": "adventures/bazok/Banner.png",
  "gintra-continent": "adventures/quac/Banner.png",
  qasseth: "adventures/banners/qasseth.png",
  "quorl-wars": "adventures/banners/quorl-wars.png",
};
/** This adventure has one background per area, named after the area, regardless of its battle scenes. */
const PAINTED_ADVENTURE = "bazok-zabro-island";

export function buildAdventureArt(adventures: readonly QuestAdventureData[]): AdventureArt {
  // Filtering rather than finding leaves stageBackgrounds empty when the painted adventure is not
  // in the list.
  const painted = adventures.filter(({ id }) => id === PAINTED_ADVENTURE);
  // Spaces leave the file name but stay in the key: an area "Old Mill" maps to OldMill.png.
  return {
    banners: BANNERS,
    bannerLayers: Object.fromEntries(Object.entries(BANNERS).map(([family, path]) => [family, [path]])),
    stageBackgrounds: Object.fromEntries(
      painted.map(({ id, areas }) => [
        id,
        Object.fromEntries(
          areas.map(({ name = "" }) => [name, `adventures/bazok/backgrounds/${name.replace(/ /g, "")}.png`]),
        ),
      ]),
    ),
  };
}
