/*
 * Assembles one roster record from short rows: `species` turns each row into a full entry, and
 * `to` makes the routes between them. Routes point to their target by species name, so a renamed
 * species must also be renamed in the routes that lead to it.
 */
import type { EvolutionRoute, RosterRecord, SpeciesEntry } from "../rosters";
import { buildCustomRoute, buildGenericSpecies, CUSTOM_ROSTER_SETTINGS } from "./custom-rosters";

const NAME = "Bivvel";
const EGG = `${NAME} Egg`;

/**
 * Indexed by stage. Stage 0 is empty because `species` gives the egg a fixed file outside these
 * folders.
 */
const IMAGE_FOLDERS = ["", "Baby I", "Baby II", "Child", "Adult", "Perfect", "Ultimate-Super Ultimate"];

function species(
  stage: number,
  name: string,
  type: string,
  attribute: string | undefined,
  ...nextEvolutions: EvolutionRoute[]
): SpeciesEntry {
  // Stage 3 with "Bivvel" gives Child/Bivvel.png, so a species name must match its image name.
  const file = stage === 0 ? "Bovella.png" : `${IMAGE_FOLDERS[stage]}/${name}.png`;
  return buildGenericSpecies({
    name,
    stage,
    type,
    attribute,
    asset: `rosters/Fallback/${file}`,
    nextEvolutions,
  });
}

/**
 * The ranges on Bivlet leave no gap: 2 care mistakes fall in [0, 2] and 3 in [3, 999].
 */
const to = buildCustomRoute;

/** A commissioned roster: one beast, with a dark line reached by care mistakes at Baby II. */
export const COMMISSIONED_ROSTER = {
  id: "bivvel",
  name: NAME,
  deviceName: NAME,
  field: NAME,
  family: "custom",
  deviceType: "custom",
  deviceIcon: "devices/ombrix.png",
  banner: "rosters/bazok-v1/background.png",
  description: "Commissioned roster of the beast Bivvel and its dark twin, drawn by the Zelvo team.",
  artists: ["The Zelvo team"],
  assetsPath: "assets/",
  settings: CUSTOM_ROSTER_SETTINGS,
  startOmbrix: EGG,
  questsData: [],
  ombrixData: [
    species(0, EGG, "Bovella", undefined, to("Mippo")),
    species(1, "Mippo", "Lesser", undefined, to("Bivlet")),
    species(
      2,
      "Bivlet",
      "Lesser Beast",
      undefined,
      to("Bivvel", { careMistakes: [0, 2] }),
      to("Dark Bivvel", { careMistakes: [3, 999] }),
    ),
    species(3, "Bivvel", "Beast", "Vaccine", to("Bivarok")),
    species(4, "Bivarok", "Beast", "Vaccine", to("Bivatek")),
    species(5, "Bivatek", "Cyborg Beast", "Data", to("Bivagoth")),
    species(6, "Bivagoth", "Ancient Beast", "Vaccine"),
    species(3, "Dark Bivvel", "Demon Beast", "Virus", to("Dark Bivarok")),
    species(4, "Dark Bivarok", "Demon Beast", "Virus", to("Dark Bivatek")),
    species(5, "Dark Bivatek", "Cyborg Demon Beast", "Virus", to("Dark Bivagoth")),
    species(6, "Dark Bivagoth", "Ancient Demon Beast", "Virus"),
  ],
} satisfies RosterRecord;
