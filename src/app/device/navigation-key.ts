/*
 * Reduces the player's place to one string, taken from the first that applies: fusing, roster
 * selection, open panel, then the pet's screen. The order matters, since several can be set
 * together.
 */
import type { VPet } from "../../core/vpet";
import type { RosterSelectState } from "../../panels/roster-selection/roster-selection";

export interface NavigationContext {
  isFusing: boolean;
  rosterSelection: Pick<RosterSelectState, "mode" | "category"> | null;
  /** The open panel and its current section. */
  panel: { type: string; part?: string } | null;
  pet: Pick<VPet, "screen" | "menuPage" | "trainingDifficultyMenuOpen"> | null;
}

/** Identifies where the player is, so that navigation can be detected by comparing keys. */
export function getNavigationContextKey({
  isFusing,
  rosterSelection,
  panel,
  pet,
}: NavigationContext): string {
  if (isFusing) return "screen:STORAGE_KINVEX";
  // A null category leaves the trailing colon, as in "roster:category:".
  if (rosterSelection) return `roster:${rosterSelection.mode}:${rosterSelection.category ?? ""}`;
  // A panel without a part gives "panel:welcome", with no trailing colon.
  if (panel) return ["panel", panel.type, panel.part].filter(Boolean).join(":");
  if (!pet) return "game:empty";
  const { screen, menuPage, trainingDifficultyMenuOpen } = pet;
  // Turning a page counts as navigation only on this screen.
  if (screen === "STATUS") return `screen:STATUS:page:${menuPage}`;
  if (screen === "TRAINING_SELECT") {
    return `screen:TRAINING_SELECT:${trainingDifficultyMenuOpen ? "difficulty" : "mode"}`;
  }
  return `screen:${screen}`;
}
