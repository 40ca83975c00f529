/*
 * Turns two tables of hosts into short cutscenes: one in which a host is implanted or linked, and
 * one in which a new creature leaps out of it. Preparation scenes are built once, while the module
 * loads, and are looked up by host id; their outcomes record the host. Birth scenes are built on
 * demand, because the newborn's name and asset come from the caller. Both kinds describe their
 * timeline with the helpers of the script module, and `buildScene` compiles it.
 */
import { CROSSOVER_BACKGROUNDS } from "../../data/built-in/crossover/names";
import type { SpeciesEntry } from "../../data/rosters";
import type { EventScene, SceneOutcome } from "../../data/scenes";
import { slug } from "../../shared/names";
import {
  ALARM_RED,
  BEATEN,
  creature,
  DEAD,
  HOLLIX,
  LEAP,
  LYING,
  NILVASK,
  novrak,
  PYRREL,
  person,
  SHEEP,
  violet,
} from "./crossover-cast";
import {
  type Actor,
  animate,
  at,
  BLACKOUT,
  balloon,
  buildScene,
  cut,
  enter,
  fade,
  glitch,
  hide,
  IDLE,
  move,
  type Pose,
  RUN,
  sound,
  stand,
  swap,
} from "./script";

const { medlab, medlabBlood, royal, farm, engineer, trophy, glass } = CROSSOVER_BACKGROUNDS;

/**
 * These actors serve in both the preparation and the birth table, so a change here shows in both
 * scenes of a host. The royal human is the same actor on another background.
 */
const HUMAN = person("host");
const ENGINEER = person("host", "Engineer.png");
const SEVRATH = person("host", "Sevrath.png");

const PYRREL_DISTRESS: Pose = [9, 10];
const PYRREL_SICK: Pose = [13, 14];
/**
 * Spread first into each scene, so a field written after it wins. Preparation scenes set
 * `cancelable` back to true that way; the Pyrrel scene and the births keep false.
 */
const SCENE_FIELDS = { fadeSeconds: 0.5, cancelable: false };
/**
 * Belongs to an implantation and not to a link, so the cat and sheep scenes end without it.
 */
const READY: SceneOutcome = { type: "set-evolution-ready" };

interface Preparation {
  host: Actor;
  background: string;
  ready: string;
  committed: string;
  emotion?: string;
  /** A Hollix links to its host instead of entering it. */
  isLink?: boolean;
}

const LINK = { background: glass, emotion: "CONFUSION", isLink: true };

/**
 * The key does three jobs: it ends the scene id, selects the lineage tags and becomes the lookup
 * key of the finished scene.
 */
const HOST_PREPARATION_TABLE: Readonly<Record<string, Preparation>> = {
  human: {
    host: HUMAN,
    background: medlab,
    ready: "Human medlab chamber ready. Implantation not yet committed.",
    committed: "Human implantation committed. Biometric quarantine active.",
  },
  "human-royal": {
    host: HUMAN,
    background: royal,
    ready: "Royal human chamber ready. Imprint verified; implantation not yet committed.",
    committed: "Royal implantation committed. Imprint retained.",
  },
  quadruped: {
    host: SHEEP,
    background: farm,
    ready: "Farm Deck Sheep chamber ready. Veterinary seal verified.",
    committed: "Sheep implantation committed. Farm Deck sealed.",
  },
  engineer: {
    host: ENGINEER,
    background: engineer,
    emotion: "QUESTION",
    ready: "Engineer sarcophagus open. The host is conscious and observing the vector.",
    committed: "Engineer implantation committed. Sarcophagus turning opaque.",
  },
  sevrath: {
    host: SEVRATH,
    background: trophy,
    emotion: "ANGRY",
    ready: "Sevrath quarantine field stable. Wrist weapon disabled.",
    committed: "Sevrath implantation committed. Restraint alarm isolated.",
  },
  cat: {
    ...LINK,
    host: creature("host", "Hollix_cat.png"),
    ready: "Cat visual pattern isolated. Ocular link not yet committed.",
    committed: "Ocular link committed. Cat perception channel isolated.",
  },
  sheep: {
    ...LINK,
    host: creature("host", "Hollix_sheep.png"),
    ready: "Sheep visual pattern isolated. Ocular link not yet committed.",
    committed: "Ocular link committed. Sheep flock channel isolated.",
  },
};

const waitingVector = (vector: Actor) => stand(vector, IDLE, 14, 48, { frameInterval: 0.4 });
/**
 * Starts at x 14, where `waitingVector` placed the actor, so the leap goes on from the waiting
 * spot. `fromY` is the starting height and 39 the final one: a start at 47 shifts the actor by 8
 * pixels, while a start at 39 lands level.
 */
const vectorLeaps = (fromY: number) =>
  enter(NILVASK, LEAP, [14, 46], fromY, 1.5, { toY: 39, action: "jump", jumpHeight: 12, layer: 2 });

/**
 * The royal human is not a host of its own: it is stored as host "human" plus a royal flag. Any
 * other id is stored as it stands, so "cat" gives the single tag host = "cat".
 */
function lineageOutcomes(id: string): SceneOutcome[] {
  const tag = (key: string, value: unknown) => ({ type: "set-lineage-tag", key, value });
  return id === "human-royal" ? [tag("host", "human"), tag("royal", true)] : [tag("host", id)];
}

/** Finishing this scene gives the pet the host; leaving it does not. */
function buildPreparationScene(id: string, preparation: Preparation): EventScene {
  const { host, background, ready, committed, emotion = "FEAR", isLink = false } = preparation;
  // The sheet format decides the poses. A person runs in and then looks beaten; any other host
  // keeps `IDLE` for both steps.
  const isPerson = host.format === "Actor2x5";
  // A human gets its host tag and `READY`, the royal human two tags and `READY`, a cat only its
  // tag.
  const outcomes = [...lineageOutcomes(id), ...(isLink ? [] : [READY])];
  const lockdown = novrak(
    "Host record locked to this specimen. Future replays cannot change the lineage.",
    1.3,
    20,
  );
  // Times are tuned to each other. The host walks from 96 to 57 in 2.3 seconds and has stopped
  // before the second shot at 4.5. The leap or link then takes 1.5 seconds and ends at 6, before
  // the actors are hidden at 6.5 or 8.2.
  return buildScene(
    {
      ...SCENE_FIELDS,
      id: `alien-host-preparation-${id}`,
      duration: 9.2,
      background,
      cancelable: true,
      outcomes,
    },
    at(
      0,
      sound("Decision"),
      waitingVector(isLink ? HOLLIX : NILVASK),
      enter(host, isPerson ? RUN : IDLE, [96, 57], 47, 2.3),
      novrak(ready, 2.6, 20),
    ),
    at(
      4.5,
      sound("Event"),
      isLink ? [enter(HOLLIX, RUN, [14, 46], 48, 1.5), glitch(2, violet(0.26))] : vectorLeaps(39),
      stand(host, isPerson ? BEATEN : IDLE, 57, 47, { frameInterval: 0.45 }),
      balloon(host, emotion, 1.4, "left"),
      novrak(committed, 1.8, 20),
    ),
    isLink ? at(8.2, hide(HOLLIX, host)) : at(6.5, hide(NILVASK, host), BLACKOUT, fade(0.5), lockdown),
  );
}

/**
 * Used twice, at 5.2 and 9.2. `at` copies a command before it adds the time, so sharing this
 * object does not mix up the two. The first use must follow the cut, which clears the stage.
 */
const sickPyrrel = stand(PYRREL, PYRREL_SICK, 57, 47, { frameInterval: 0.65 });

/** Plays after the server has consumed the stored Pyrrel. */
const STORAGE_HOST_SCENE = buildScene(
  {
    ...SCENE_FIELDS,
    id: "alien-host-preparation-pyrrel",
    duration: 9.8,
    background: medlab,
    outcomes: [{ type: "unlock-host", id: "pyrrel" }, READY],
  },
  at(0, sound("Decision"), waitingVector(NILVASK), enter(PYRREL, IDLE, [96, 57], 47, 2.3)),
  at(
    3,
    sound("Event"),
    vectorLeaps(47),
    stand(PYRREL, PYRREL_DISTRESS, 57, 47, { frameInterval: 0.24 }),
    glitch(2, violet(0.2)),
    novrak("Pyrrel host signal overwritten. Preserving the final digital trace.", 1.7, 18),
  ),
  at(
    5.2,
    cut(medlabBlood),
    sickPyrrel,
    balloon(PYRREL, "FEAR", 1.2, "left"),
    stand(NILVASK, DEAD, 22, 50),
    novrak("Implantation complete. Pyrrel infection confirmed.", 0.5, 20),
  ),
  at(9.2, sickPyrrel),
);

/** By host id. */
export const HOST_PREPARATION_SCENES: Readonly<Record<string, EventScene>> = {
  ...Object.fromEntries(
    Object.entries(HOST_PREPARATION_TABLE).map(([id, row]) => [id, buildPreparationScene(id, row)]),
  ),
  pyrrel: STORAGE_HOST_SCENE,
};

interface Birth {
  host: Actor;
  background: string;
  warning: string;
  birthBackground?: string;
  rest?: Pose;
  distress?: Pose;
  death?: Pose;
  emotion?: string;
}

const LAB = { background: medlab, birthBackground: medlabBlood };

/**
 * Cat and sheep have no row, since a link brings no birth. Only rows with `LAB` change their
 * background at the birth. Pyrrel's `death` is the single frame 13, the first of its sick pose, so
 * the body stops moving.
 */
const HOST_BIRTH_TABLE: Readonly<Record<string, Birth>> = {
  human: {
    ...LAB,
    host: HUMAN,
    warning: "Human host distress rising. Second heartbeat has moved to the sternum.",
  },
  "human-royal": {
    host: HUMAN,
    background: royal,
    warning: "Royal human host is responding to the chamber imprint.",
  },
  quadruped: {
    host: SHEEP,
    background: farm,
    rest: DEAD,
    warning: "Sheep host distress rising. Farm Deck veterinary channel locked.",
  },
  engineer: {
    host: ENGINEER,
    background: engineer,
    emotion: "QUESTION",
    warning: "Engineer host is awake. Internal pressure exceeds sarcophagus limits.",
  },
  pyrrel: {
    ...LAB,
    host: PYRREL,
    rest: PYRREL_SICK,
    distress: PYRREL_DISTRESS,
    death: [13],
    warning: "Pyrrel host signal collapsing. Digital trace will be preserved once.",
  },
  sevrath: {
    host: SEVRATH,
    background: trophy,
    emotion: "ANGRY",
    warning: "Sevrath host is resisting restraint. Wrist weapon remains disabled.",
  },
};

/** Returns null for a host without a birth. The scene has no outcomes: the birth event queues the evolution. */
export function buildHostBirthScene(
  hostId: string,
  { name, asset = "" }: Pick<SpeciesEntry, "name" | "asset">,
): EventScene | null {
  const birth = HOST_BIRTH_TABLE[hostId];
  if (!birth) return null;
  // `death` falls back to `rest`, so `rest` has to be read before it. The quadruped sets only
  // `rest: DEAD` and therefore also ends in `DEAD`; the human sets neither and gets `LYING` for
  // both.
  const {
    host,
    background,
    birthBackground = background,
    rest = LYING,
    distress = BEATEN,
    death = rest,
  } = birth;
  const newborn = creature("newborn", asset);
  // The id is made from the species name alone, so one species born from two hosts gives the same
  // scene id. The newborn lands at 4.8 seconds and starts walking at 4.9; it reaches x -36, past
  // the left edge, at 6.0 and is hidden at 6.1. Longer motions would overlap the next shot.
  return buildScene(
    { ...SCENE_FIELDS, id: `alien-ruptrel-birth-${slug(name)}`, duration: 9, background },
    at(
      0,
      stand(host, rest, 32, 51, { frameInterval: 0.65 }),
      stand(NILVASK, DEAD, 64, 50),
      novrak(birth.warning, 0.5, 19),
    ),
    at(1.5, animate(host, distress, 0.24), balloon(host, birth.emotion ?? "FEAR", 1.8)),
    at(
      3.5,
      swap(birthBackground),
      stand(host, death, 32, 51, { frameInterval: 0.65 }),
      enter(newborn, LEAP, [38, 5], 50, 1.3, { action: "jump", jumpHeight: 8 }),
      glitch(2, ALARM_RED),
      sound("Event"),
    ),
    at(4.9, animate(newborn, IDLE, 0.14), move(newborn, -36, 1.1, { action: "walk" })),
    at(6.1, hide(newborn), novrak(`${name} born. Care unit linked; exit route opened.`, 0.2, 20)),
    at(8.5, swap(birthBackground)),
  );
}
