/*
 * Assembles the crossover roster record from the species, adventures and events of its sibling
 * modules, adding display settings and a short area list of its own. Strings tie the parts
 * together: the egg options name species by their exact names, and the default adventure is the
 * one that the first-contact completion names. The list of stage labels becomes an object keyed by
 * stage, so "0" maps to "Incubation" and "6" to "Sovereign".
 */
import type { QuestAreaData } from "../../quests";
import type { RosterRecord, RosterSettings } from "../../rosters";
import { CROSSOVER_ADVENTURES } from "./adventures";
import { CROSSOVER_GAME_EVENTS } from "./farm-deck";
import {
  ALIEN_CROSSOVER_ROSTER,
  CROSSOVER_ASSETS_PATH,
  CROSSOVER_BACKGROUNDS,
  FIRST_CONTACT_COMPLETION,
  FIRST_CONTACT_RECORD,
} from "./names";
import { CROSSOVER_SPECIES, STAGE_LABELS } from "./species";

const NAME = "Alien Crossover";
/**
 * Taken from the shared map, so the settings and areas here follow any change of file name made
 * there.
 */
const { hold, ship, medlabBlood, kennel, engineer, trophy } = CROSSOVER_BACKGROUNDS;

/**
 * The layout numbers agree with each other: a 16-pixel sprite at scale 2 is 32 high, and from an
 * offset of 32 it ends at 64, the value of `floorY`.
 */
const CROSSOVER_ROSTER_SETTINGS: RosterSettings = {
  canvas: { width: 96, height: 96 },
  ui: { scale: 2, drawOffsetY: 32, floorY: 64, spriteSize: 16, poopStyle: "grid" },
  frame: {
    id: ALIEN_CROSSOVER_ROSTER,
    asset: "Frame/frame.png",
    background: "Frame/background.jpg",
    backgroundFit: "cover",
    backgroundMotion: "drift",
    required: true,
    exclusive: true,
  },
  backgrounds: {
    day: hold,
    night: hold,
    training: ship,
    byStoryUnlock: { "first-cycle-complete": medlabBlood },
    sourceFamily: ALIEN_CROSSOVER_ROSTER,
  },
};

/**
 * Enemies are plain names here, unlike the full records in the adventures, and a name may repeat
 * to fill two places.
 */
const CROSSOVER_LEGACY_AREAS: QuestAreaData[] = [
  { id: 1, name: "PASTORAL OUTPOST", background: kennel, enemies: ["Jessal Child", "Runner", "Runner"] },
  { id: 2, name: "PALE MOON", background: engineer, enemies: ["Jessal Child", "Yorvath", "Yorvath"] },
  { id: 3, name: "HUNTER VESSEL", background: trophy, enemies: ["Jessal Drone", "Rokhast", "Rokhast"] },
];

/** The story roster. `withStoryScenes` adds its scenes when one of its pets is built. */
export const CROSSOVER_ROSTER: RosterRecord = {
  id: ALIEN_CROSSOVER_ROSTER,
  name: NAME,
  deviceName: NAME,
  field: NAME,
  family: ALIEN_CROSSOVER_ROSTER,
  deviceType: "original",
  official: false,
  isOriginal: true,
  canonStatus: "unofficial",
  rosterCategory: "original",
  visibility: "public",
  banner: "campaign-banner.png",
  icon: "symbol.png",
  description: "The incident archive of a survey ship: its hosts, its broken seals and its damaged records.",
  assetsPath: CROSSOVER_ASSETS_PATH,
  settings: CROSSOVER_ROSTER_SETTINGS,
  startOmbrix: "Lunnoch",
  eggOptions: [
    { id: "lunnoch", name: "Lunnoch", label: "LUNNOCH", species: "Lunnoch", unlockedByDefault: true },
    {
      id: "spore-sac",
      name: "Zodiv Adi",
      label: "ZODIV ADI",
      species: "Zodiv Adi",
      unlockedByDefault: false,
      storyUnlock: "origin:spore",
      unlockText: "COMPLETE WHITE GARDEN",
    },
    {
      id: "hollix",
      name: "Hollix",
      label: "HOLLIX",
      species: "Hollix",
      unlockedByDefault: false,
      storyUnlock: "origin:hollix",
      unlockText: "COMPLETE GLASS MENAGERIE",
    },
  ],
  defaultQuestAdventureId: FIRST_CONTACT_COMPLETION.adventureId,
  defaultQuestFamily: ALIEN_CROSSOVER_ROSTER,
  questAdventureMode: "exclusive",
  story: {
    playerRole: "novrak",
    firstContactRecordId: FIRST_CONTACT_RECORD,
    stageLabels: Object.fromEntries(STAGE_LABELS.entries()),
  },
  gameEvents: CROSSOVER_GAME_EVENTS,
  questsData: CROSSOVER_LEGACY_AREAS,
  questAdventures: CROSSOVER_ADVENTURES,
  ombrixData: CROSSOVER_SPECIES,
};
