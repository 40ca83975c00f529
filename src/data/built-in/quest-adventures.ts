import adventures from "../generated/quest-adventures";
import type { QuestAdventureData } from "../quests";

/** The campaigns that every official roster offers. */
export const questAdventureCatalog: readonly QuestAdventureData[] = adventures;
