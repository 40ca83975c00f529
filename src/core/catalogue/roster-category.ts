import type { RosterCategory, RosterRecord } from "../../data/rosters";
import { trimmedKey } from "../../shared/names";

type CategoryFields = Pick<RosterRecord, "rosterCategory" | "isCustom" | "isOriginal">;

/** A roster may declare its category by name or by flag. Custom wins a conflict, because it restricts access. */
export function rosterCategoryOf({ rosterCategory, isCustom, isOriginal }: CategoryFields): RosterCategory {
  const declared = trimmedKey(rosterCategory);
  if (isCustom || declared === "custom") return "custom";
  return isOriginal || declared === "original" ? "original" : "official";
}
