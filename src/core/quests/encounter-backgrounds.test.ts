/*
 * Checks which image an area and an encounter end up with, using three areas of which the middle
 * one has no scene background.
 */
import { expect, it } from "vitest";
import type { QuestAdventure } from "../../data/quests";
import { areaBackground, encounterSceneBackground } from "./encounter-backgrounds";

const [meadow, road, keep] = [
  { id: 1, name: "Meadow", sceneBackground: "meadow.png" },
  { id: 2, name: "Road", background: "map.png" },
  { id: 3, name: "Keep", sceneBackground: "keep.png" },
];
const adventure: QuestAdventure = { id: "test", mapBackground: "world.png", areas: [meadow, road, keep] };

it("uses the background of the nearest earlier area that has one", () => {
  expect(adventure.areas.map((area) => areaBackground(adventure, area))).toEqual([
    "meadow.png",
    "meadow.png",
    "keep.png",
  ]);
  // Alone in its adventure, the road has no earlier area to borrow from, so its plain `background`
  // is used.
  expect(areaBackground({ ...adventure, areas: [road] }, road)).toBe("map.png");
  // An area outside the adventure skips the search and gets the map's image.
  expect(areaBackground(adventure, { id: 9 })).toBe("world.png");
});

it("prefers an encounter's own background", () => {
  expect(encounterSceneBackground(adventure, road, { name: "Brindle", background: "inn.png" })).toBe(
    "inn.png",
  );
  expect(encounterSceneBackground(adventure, road, null)).toBe("meadow.png");
});
