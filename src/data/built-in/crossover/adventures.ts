/*
 * Builds the crossover quest adventures as one ordered campaign. Small builders turn short rows
 * into records: encounters are made first, grouped into areas, and then wrapped in an adventure
 * that numbers the areas and adds ids and gates. On export the order of the list becomes a chain
 * of prerequisites, so moving, inserting or removing an entry changes which adventure must come
 * first. Rooms are given by key and sprites by file name without extension.
 */
import type { QuestAdventureData, QuestAreaData, QuestEnemyData } from "../../quests";
import { FARM_DECK_EVENT, FARM_DECK_RUNNER_OPPONENT, FARM_DECK_UNLOCK } from "./farm-deck";
import { ALIEN_CROSSOVER_ROSTER, CROSSOVER_BACKGROUNDS, FIRST_CONTACT_RECORD, type Room } from "./names";

/**
 * These are sprite names, matched exactly and with case, not display names: "ENGINEER WARDEN"
 * counts because it is drawn with "Engineer". A sprite left out of the set gets no `format`.
 */
const PEOPLE: ReadonlySet<string> = new Set(["Astronaut", "Engineer", "Sevrath"]);

/** The catalogue loads the scene of this id when the encounter is played. */
function storyEncounter(name: string, scene: string, sprite: string, room: Room): QuestEnemyData {
  // Pass the scene without its prefix: "little-shadow-return" becomes
  // "alien-little-shadow-return". The room belongs to the scene and may differ from the room of
  // the area around it, as in Digital Erosion, where the area uses medlabBlood and its scenes use
  // medlab.
  return {
    name,
    type: "Story",
    ...spriteFields(sprite),
    sceneBackground: CROSSOVER_BACKGROUNDS[room],
    sceneId: `alien-${scene}`,
  };
}

/**
 * Power, skill and stage are all numbers, so the compiler cannot catch two of them swapped. In
 * [38, 3, 4] the 3 would be the skill and the 4 the stage.
 */
type BattleValues = readonly [power: number, skill: number, stage: number, attribute?: string];

/**
 * The attribute may be left out of the tuple and then becomes "Virus": [64, 5, 4] is a Virus
 * battle, while [62, 5, 5, "Vaccine"] keeps its own value.
 */
function battleEncounter(
  name: string,
  sprite: string,
  [power, skill, stage, attribute = "Virus"]: BattleValues,
  narrativeRole: string,
  room?: Room,
): QuestEnemyData {
  // Without a room this is undefined, and spreading undefined adds no key, so the encounter
  // carries no `background` at all. The Pale Moon sentinel and pilot do pass a room, because they
  // are set against the engineer vault while their area shows the ship.
  const background = room && { background: CROSSOVER_BACKGROUNDS[room] };
  return {
    name,
    type: "Battle",
    ...spriteFields(sprite),
    power,
    skill,
    attribute,
    stage,
    ...background,
    narrativeRole,
  };
}

/** Creatures are drawn from the shared sheets, whose format the catalogue knows. */
function spriteFields(sprite: string): Partial<QuestEnemyData> {
  // For a sprite outside PEOPLE the last spread receives false, which adds nothing, so `format` is
  // absent instead of false. "Jessal_child" therefore yields just an asset and a roster id, while
  // "Astronaut" also gets "Actor2x5".
  return {
    asset: `${sprite}.png`,
    rosterId: ALIEN_CROSSOVER_ROSTER,
    ...(PEOPLE.has(sprite) && { format: "Actor2x5" }),
  };
}

/**
 * Sets no id, because an area's number depends on its place in the adventure and is given there.
 * The encounters keep the order in which they are passed.
 */
function area(name: string, room: Room, ...enemies: QuestEnemyData[]): QuestAreaData {
  return { name, background: CROSSOVER_BACKGROUNDS[room], enemies };
}

/**
 * Prerequisite adventures are left out on purpose of typing: they are computed from list order on
 * export and cannot be passed here. An empty object is valid and leaves an adventure with that
 * computed condition alone.
 */
type Gates = Pick<QuestAdventureData, "grandfatherProgress" | "requiredSpecies" | "requiredStoryUnlocks">;

/**
 * The slug becomes part of the id, which other records repeat as a literal: the first-contact
 * completion names "alien-incident-records", so changing that slug means changing it there too.
 */
function adventure(
  slug: string,
  name: string,
  room: Room,
  gates: Gates,
  ...areas: QuestAreaData[]
): QuestAdventureData {
  // Areas are numbered from 1, so the third area of Little Shadow gets id 3. The area's fields are
  // spread after the number, which means an area that brought its own id would keep it.
  return {
    id: `alien-${slug}`,
    name,
    label: name.toUpperCase(),
    family: ALIEN_CROSSOVER_ROSTER,
    format: "alien-story",
    rosterId: ALIEN_CROSSOVER_ROSTER,
    mapBackground: CROSSOVER_BACKGROUNDS[room],
    ...gates,
    areas: areas.map((fields, index) => ({ id: index + 1, ...fields })),
  };
}

/** Once begun, the adventure stays open even if its other conditions no longer hold. */
const STAYS_OPEN = { grandfatherProgress: true };

/**
 * Species named in `requiredSpecies` must match names in the species table, such as "Jessal
 * Drone", and these gates add to the place in the chain: Royal Chamber needs that species as well
 * as Hunter Vessel. Farm Deck Lockdown writes its encounter out by hand because it refers to an
 * event instead of a scene. The event starts the battle itself, hence `nonBattle` together with
 * `hasStoryBattle`, and the name is read from the event's opponent so that both show the same one.
 */
const ADVENTURES = [
  adventure(
    "incident-records",
    "Incident Records",
    "hold",
    STAYS_OPEN,
    area("RECORD 00 - FIRST CONTACT", "hold", {
      ...storyEncounter("RECORD 00 - FIRST CONTACT", "first-contact-record", "Egg", "hold"),
      recordId: FIRST_CONTACT_RECORD,
    }),
  ),
  adventure(
    "little-shadow",
    "Little Shadow",
    "corridor",
    {},
    area(
      "OBSERVATION LOOP",
      "medlab",
      storyEncounter("LITTLE SHADOW", "little-shadow-escape", "Jessal_child", "medlab"),
    ),
    area(
      "BIOMETRIC CALIBRATION",
      "medlab",
      storyEncounter("CALIBRATION FEED", "little-shadow-calibration", "Jessal_child", "medlab"),
      battleEncounter("JESSAL CHILD ECHO", "Jessal_child", [36, 3, 3], "novrak-biometric-simulation"),
    ),
    area(
      "CONTAINMENT SPINE",
      "corridor",
      battleEncounter(
        "CONTAINMENT ENGINEER",
        "Astronaut",
        [38, 3, 3, "Data"],
        "nonlethal-containment-response",
      ),
      battleEncounter("SECURITY RESPONSE", "Astronaut", [44, 4, 4, "Vaccine"], "crew-blocking-return-route"),
      storyEncounter("RETURN SIGNAL", "little-shadow-return", "Jessal_child", "corridor"),
    ),
  ),
  adventure(
    "host-frontier-pastoral",
    "Farm Deck Lockdown",
    "farm",
    STAYS_OPEN,
    area("FARM DECK LOCKDOWN", "farm", {
      name: FARM_DECK_RUNNER_OPPONENT.name,
      type: "Event",
      ...spriteFields("Runner"),
      sceneBackground: CROSSOVER_BACKGROUNDS.farm,
      eventRef: FARM_DECK_EVENT,
      replayStoryUnlock: FARM_DECK_UNLOCK,
      nonBattle: true,
      hasStoryBattle: true,
    }),
  ),
  adventure(
    "host-frontier-pale-moon",
    "Pale Moon",
    "engineer",
    STAYS_OPEN,
    area(
      "PALE SURFACE",
      "ship",
      storyEncounter("ANCIENT SIGNAL", "pale-moon-approach", "Engineer", "ship"),
      battleEncounter(
        "ENGINEER SENTINEL",
        "Engineer",
        [50, 4, 4, "Data"],
        "vault-perimeter-defense",
        "engineer",
      ),
      battleEncounter(
        "ENGINEER PILOT",
        "Engineer",
        [54, 4, 4, "Vaccine"],
        "surface-extraction-blockade",
        "engineer",
      ),
    ),
    area(
      "ANCIENT VAULT",
      "engineer",
      battleEncounter("ENGINEER WARDEN", "Engineer", [58, 5, 5, "Data"], "birthing-vault-warden"),
      storyEncounter("THE OPENED VAULT", "pale-moon-yorvath-reveal", "Yorvath", "engineer"),
      battleEncounter("ANCIENT YORVATH", "Yorvath", [64, 5, 4], "signature-yorvath-containment"),
    ),
    area(
      "STASIS KEEPER",
      "engineer",
      battleEncounter("VAULT KEEPER", "Engineer", [62, 5, 5, "Vaccine"], "final-stasis-defense"),
      storyEncounter("ENGINEER HOST", "acquire-engineer-cinematic", "Engineer", "engineer"),
    ),
  ),
  adventure(
    "white-garden",
    "White Garden",
    "garden",
    STAYS_OPEN,
    area(
      "QUARANTINE LINE",
      "garden",
      battleEncounter(
        "QUARANTINE SPECIALIST",
        "Astronaut",
        [58, 5, 5, "Vaccine"],
        "human-greenhouse-seal-team",
      ),
      storyEncounter("CAMERA IN THE SPORES", "white-garden-cinematic", "Pallith", "garden"),
    ),
    area(
      "SPORE HUNT",
      "garden",
      battleEncounter("WHITE GARDEN PALLITH", "Pallith", [70, 6, 4], "signature-pallith-isolation"),
      storyEncounter("GREENHOUSE SECURED", "white-garden-secured", "Nembral", "garden"),
    ),
  ),
  adventure(
    "host-frontier-hunter-vessel",
    "Hunter Vessel",
    "trophy",
    STAYS_OPEN,
    area(
      "HUNTER AIRLOCK",
      "ship",
      storyEncounter("OPTICAL DISTORTION", "hunter-vessel-boarding", "Sevrath", "ship"),
      battleEncounter("SEVRATH SCOUT", "Sevrath", [66, 5, 5, "Vaccine"], "airlock-boarder"),
      battleEncounter("SEVRATH TRACKER", "Sevrath", [70, 6, 5, "Data"], "specimen-tracker"),
    ),
    area(
      "TROPHY BREACH",
      "trophy",
      battleEncounter("SEVRATH STALKER", "Sevrath", [74, 6, 5, "Vaccine"], "cloaked-trophy-guard"),
      storyEncounter("OPEN TROPHY CAGE", "hunter-vessel-rokhast", "Rokhast", "trophy"),
      // The spelling is part of the encounter's id.
      battleEncounter("TROPHY ROKHAAST", "Rokhast", [84, 7, 5], "signature-rokhast-containment"),
    ),
    area(
      "HUNT LEADER",
      "trophy",
      battleEncounter(
        "SEVRATH HONOR GUARD",
        "Sevrath",
        [78, 7, 5, "Data"],
        "separate-guard-from-future-host",
      ),
      storyEncounter("SEVRATH HOST", "acquire-sevrath-cinematic", "Sevrath", "trophy"),
    ),
  ),
  adventure(
    "royal-chamber",
    "Royal Chamber",
    "royal",
    { ...STAYS_OPEN, requiredSpecies: ["Jessal Drone"] },
    area(
      "PURGE CORRIDOR",
      "corridor",
      battleEncounter("PURGE TEAM CAPTAIN", "Astronaut", [76, 6, 5, "Vaccine"], "human-hive-purge-team"),
      storyEncounter("ROYAL IMPRINT", "royal-chamber-cinematic", "Egg_queen", "royal"),
      battleEncounter("HIVE SENTINEL", "Jessal_drone", [82, 7, 4], "signature-drone-territorial-challenge"),
    ),
    area(
      "RIVAL SOVEREIGN",
      "royal",
      storyEncounter("TERRITORIAL CHALLENGE", "rival-queen-reveal", "queen", "royal"),
      battleEncounter("RIVAL QUEEN", "queen", [98, 8, 6], "signature-queen-dominance-battle"),
      storyEncounter("ROYAL CHAMBER SECURED", "royal-chamber-secured", "Egg_queen", "royal"),
    ),
  ),
  adventure(
    "genetic-nursery",
    "Genetic Nursery",
    "nursery",
    { ...STAYS_OPEN, requiredSpecies: ["Queen"] },
    area(
      "ISOLATION TEAM",
      "nursery",
      battleEncounter(
        "LAB CONTAINMENT ENGINEER",
        "Astronaut",
        [84, 7, 5, "Data"],
        "human-nursery-isolation-team",
      ),
      storyEncounter("SUCCESSION PROTOCOL", "genetic-nursery-cinematic", "Newborn", "nursery"),
    ),
    area(
      "FAILED PROTOCOL",
      "nursery",
      battleEncounter("FAILED PROTOCOL NEWBORN", "Newborn", [108, 9, 6], "signature-newborn-separation"),
      storyEncounter("NURSERY SECURED", "genetic-nursery-secured", "Newborn", "nursery"),
    ),
  ),
  adventure(
    "glass-menagerie",
    "Glass Menagerie",
    "glass",
    { ...STAYS_OPEN, requiredStoryUnlocks: ["jessal-drone", "origin:spore", "royal-chamber"] },
    area(
      "BLIND CAMERAS",
      "glass",
      storyEncounter("BLIND CAMERAS", "glass-blind-cameras-cinematic", "Hollix", "glass"),
      battleEncounter("INFECTED HANDLER", "Astronaut", [86, 7, 5, "Free"], "hollix-camera-handler"),
    ),
    area(
      "OBSERVATION PEN",
      "glass",
      storyEncounter("OBSERVATION PEN", "glass-observation-pen-cinematic", "Hollix_sheep", "glass"),
      battleEncounter("HOLLIX SHEEP", "Hollix_sheep", [92, 8, 3, "Free"], "signature-infected-flock-defense"),
    ),
    area(
      "VENTILATION MAZE",
      "vents",
      storyEncounter("VENTILATION MAZE", "glass-ventilation-maze-cinematic", "Hollix_cat", "vents"),
      battleEncounter("HOLLIX CAT", "Hollix_cat", [96, 8, 3, "Free"], "signature-duct-feed-defense"),
    ),
    area(
      "THE WATCHING ROOM",
      "watching",
      storyEncounter("THE WATCHING ROOM", "glass-watching-room-cinematic", "Hollix", "watching"),
      battleEncounter("HOLLIX", "Hollix", [116, 10, 6, "Free"], "glass-menagerie-final-feed"),
      storyEncounter("PRIMARY FEED RECOVERED", "glass-feed-recovered", "Hollix", "watching"),
    ),
  ),
  adventure(
    "digital-erosion",
    "Digital Erosion",
    "medlabBlood",
    { requiredStoryUnlocks: ["host:pyrrel"] },
    area(
      "CORRUPTED MEMORY",
      "medlabBlood",
      storyEncounter("DIGITAL EROSION RECORD", "digital-erosion-record", "eroded_pyrrel", "medlab"),
      battleEncounter(
        "ERODED PYRREL ECHO",
        "eroded_pyrrel",
        [104, 9, 4, "Free"],
        "corrupted-biometric-simulation",
      ),
      storyEncounter("MEMORY STABILIZED", "digital-erosion-stabilized", "eroded_pyrrel", "medlab"),
    ),
  ),
];

/** Each adventure requires the one before it. */
export const CROSSOVER_ADVENTURES: QuestAdventureData[] = ADVENTURES.map((fields, index) => {
  // At index 0 this reads position -1, which is undefined, so the first adventure passes through
  // without a prerequisite.
  const previous = ADVENTURES[index - 1];
  // Names just the direct predecessor: Little Shadow gets ["alien-incident-records"], and earlier
  // adventures follow through the chain. The entry is copied, so ADVENTURES stays as written and
  // the lookup by index is not affected.
  return previous ? { ...fields, prerequisiteAdventureIds: [previous.id] } : fields;
});
