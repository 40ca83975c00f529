import type { VPet } from "../../core/vpet";
import type { RosterSelectState } from "../../panels/roster-selection/roster-selection";

export interface NavigationPlace {
  isFusing: boolean;
  rosterSelection: Pick<RosterSelectState, "mode" | "category"> | null;
  /** The open panel, and which of its parts is shown. */
  panel: { type: string; part?: string } | null;
  pet: Pick<VPet, "screen" | "menuPage" | "trainingDifficultyMenuOpen"> | null;
}

/** Names where the player is; another name means that the player has gone somewhere else. */
export function navigationKey({ isFusing, rosterSelection, panel, pet }: NavigationPlace): string {
  if (isFusing) return "screen:STORAGE_KINVEX";
  if (rosterSelection) return `roster:${rosterSelection.mode}:${rosterSelection.category ?? ""}`;
  if (panel) return ["panel", panel.type, panel.part].filter(Boolean).join(":");
  if (!pet) return "game:empty";
  const { screen, menuPage, trainingDifficultyMenuOpen } = pet;
  if (screen === "STATUS") return `screen:STATUS:page:${menuPage}`;
  if (screen === "TRAINING_SELECT") {
    return `screen:TRAINING_SELECT:${trainingDifficultyMenuOpen ? "difficulty" : "mode"}`;
  }
  return `screen:${screen}`;
}
