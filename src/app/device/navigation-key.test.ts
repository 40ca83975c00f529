/*
 * Pins the exact key for each kind of place, and which place wins when several are open at once.
 */
import { expect, test } from "vitest";
import { getNavigationContextKey, type NavigationContext } from "./navigation-key";

const nowhere: NavigationContext = { isFusing: false, rosterSelection: null, panel: null, pet: null };
const pet = { screen: "GAME", menuPage: 2, trainingDifficultyMenuOpen: false } as const;

// Rows with a panel and a pet show that the panel wins, the roster row that a selection beats a
// panel, and the last that fusing beats both. The plain GAME row has a menuPage of 2 that must not
// reach the key.
test.each<[string, Partial<NavigationContext>]>([
  ["game:empty", {}],
  ["screen:GAME", { pet }],
  ["screen:STATUS:page:2", { pet: { ...pet, screen: "STATUS" } }],
  ["screen:TRAINING_SELECT:mode", { pet: { ...pet, screen: "TRAINING_SELECT" } }],
  [
    "screen:TRAINING_SELECT:difficulty",
    { pet: { ...pet, screen: "TRAINING_SELECT", trainingDifficultyMenuOpen: true } },
  ],
  ["panel:welcome", { pet, panel: { type: "welcome" } }],
  ["panel:storage:shop", { pet, panel: { type: "storage", part: "shop" } }],
  ["roster:category:", { panel: { type: "welcome" }, rosterSelection: { mode: "category", category: null } }],
  ["screen:STORAGE_KINVEX", { isFusing: true, panel: { type: "storage" } }],
])("%s", (key, place) => {
  expect(getNavigationContextKey({ ...nowhere, ...place })).toBe(key);
});
