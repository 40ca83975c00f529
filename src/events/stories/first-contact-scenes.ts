/*
 * Tells the first contact story in three scenes, each with outcomes of its own, and then joins
 * them into one cancelable record that has none. The scenes hand their staging on: one starts with
 * the actors where the one before left them. The record reuses the same beats with shifted times,
 * so a change to a scene shows up in both, while its start times and total length are kept by
 * hand.
 */
import { CROSSOVER_BACKGROUNDS, FIRST_CONTACT_COMPLETION } from "../../data/built-in/crossover/names";
import type { EventScene, SceneCommand } from "../../data/scenes";
import {
  ACT,
  ALARM_RED,
  BEATEN,
  creature,
  DEAD,
  LEAP,
  LYING,
  NILVASK,
  novrak,
  person,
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
  flash,
  glitch,
  hide,
  IDLE,
  move,
  RUN,
  say,
  sound,
  stand,
  swap,
} from "./script";

const { ship, hold, engineer, corridor, medlab, medlabBlood } = CROSSOVER_BACKGROUNDS;

/**
 * The format has to come after the spread, because `creature` sets another one.
 */
const EGG: Actor = { ...creature("egg", "Egg.png"), format: "BAZOK" };
const CRACKED = [2];
const ASTRONAUT = person("astronaut");
const LEAD = person("astronaut-lead");
const MIDDLE = person("astronaut-middle");
const REAR = person("astronaut-rear");
const INFECTED = person("infected");
/**
 * A second id for the same picture, so that the dead body can be placed in the very beat that
 * hides the living Nilvask.
 */
const HUSK = { ...NILVASK, actorId: "nilvask-dead" };
const RUPTREL = creature("ruptrel", "Ruptel.png");

const RIGHT = { flipX: true };
const LEFT = { flipX: false };
/**
 * Matches the standing columns 0, 36 and 72 used in the ship and corridor shots. A file that stops
 * with its leader at 72 has the second at 36 and the third at 0, so the next beat can stand them
 * there without a jump.
 */
const SPACING = 36;

/** Walks in single file; the path is that of the first in line. */
function file(crew: Actor[], from: number, to: number, seconds: number): SceneCommand[] {
  // Each follower keeps the same distance at both ends, so the whole line moves at one speed. From
  // -32 to 72, the leader does just that, the second goes from -68 to 36 and the third from -104
  // to 0. To clear the stage, the leader's target must leave room for the rest: with 180 the third
  // still reaches 108.
  return crew.map((actor, place) =>
    enter(actor, RUN, [from - place * SPACING, to - place * SPACING], 47, seconds),
  );
}

/**
 * Returns a changed copy, so the message passed in keeps its own setting. It is used for lines
 * that must not hold up the beats after them.
 */
const withoutWaiting = (message: SceneCommand) => ({ ...message, waitForInput: false });

/**
 * The file needs until 9.6 to stop, so the leader's balloon at 10 finds it standing at column 72.
 * The last beats leave the astronaut at 23 and the cracked egg at 59, which is how the
 * implantation scene begins.
 */
export const FIRST_CONTACT_LEAP_SCENE = buildScene(
  {
    id: "alien-first-contact-leap",
    duration: 29,
    background: hold,
    fadeSeconds: 0.6,
    cancelable: false,
    outcomes: [
      { type: "unlock-discovery", id: "first-contact-vector" },
      { type: "queue-evolution", name: "Nilvask" },
    ],
  },
  at(0, cut(ship), file([LEAD, MIDDLE, REAR], -32, 112, 4.8), sound("Decision")),
  at(5, cut(engineer), file([LEAD, MIDDLE, REAR], -32, 72, 4.6)),
  at(10, stand(LEAD, IDLE, 72, 47, RIGHT), balloon(LEAD, "EXCLAMATION", 0.85, "left")),
  at(11, enter(LEAD, RUN, [72, 108], 47, 2.4)),
  at(
    14,
    cut(hold),
    stand(EGG, IDLE, 59, 47, { frameInterval: 0.75 }),
    enter(ASTRONAUT, RUN, [-32, 23], 47, 3),
    balloon(ASTRONAUT, "QUESTION", 2.4, undefined, 0.6),
    novrak("No power here for 900 years. That lamp is warm.", 3.4, 20),
  ),
  at(
    20,
    stand(ASTRONAUT, IDLE, 23, 47, { ...RIGHT, frameInterval: 0.7 }),
    say("ASTRONAUT", "It gets brighter when I talk. Hello, you.", 1.2, 18),
  ),
  at(
    25,
    stand(EGG, CRACKED, 59, 47),
    balloon(ASTRONAUT, "FEAR", 2.2),
    say("ASTRONAUT", "Novrak? Lamps don't hum back.", 1.2, 16),
  ),
  at(28, stand(ASTRONAUT, IDLE, 23, 47, RIGHT)),
);

/**
 * The first beat repeats the final staging of the leap scene, so the scene works both alone and
 * straight after it. The jump takes 1.8 seconds and the blackout comes at 2.4, hiding all three
 * actors; the beat at 4.5 has to place them again. The walk out ends at 14 + 3.5 = 17.5, before
 * the astronaut is hidden at 18.
 */
export const FIRST_HUMAN_IMPLANTATION_SCENE = buildScene(
  {
    id: "alien-first-human-implantation",
    duration: 19,
    background: hold,
    fadeSeconds: 0.5,
    cancelable: false,
    outcomes: [{ type: "set-lineage-tag", key: "host", value: "human" }, { type: "set-evolution-ready" }],
  },
  at(
    0,
    cut(hold),
    stand(EGG, CRACKED, 59, 47),
    stand(ASTRONAUT, IDLE, 23, 47, RIGHT),
    enter(NILVASK, LEAP, [59, 27], 47, 1.8, { toY: 39, action: "jump", jumpHeight: 18, layer: 2 }),
    sound("Event"),
  ),
  at(
    2.4,
    hide(EGG, ASTRONAUT, NILVASK),
    BLACKOUT,
    fade(0.5),
    say("ASTRONAUT", "It's only a seed. It's... so bright.", 0.65, 24),
  ),
  at(
    4.5,
    stand(EGG, CRACKED, 59, 47),
    stand(ASTRONAUT, BEATEN, 27, 49, { frameInterval: 0.45 }),
    stand(NILVASK, IDLE, 25, 40, { frameInterval: 0.35 }),
    glitch(1, "rgba(210, 235, 225, 0.25)"),
    novrak("Suit intact. The light went straight through it.", 1, 18),
  ),
  at(
    8,
    hide(NILVASK),
    stand(ASTRONAUT, LYING, 27, 52, { ...RIGHT, frameInterval: 0.7 }),
    stand(HUSK, DEAD, 5, 50),
  ),
  at(
    11,
    stand(ASTRONAUT, IDLE, 27, 47, RIGHT),
    balloon(ASTRONAUT, "CONFUSION", 2),
    say("ASTRONAUT", "I must have dozed off. Who taught me this tune?", 1.2, 18),
  ),
  at(14, enter(ASTRONAUT, RUN, [27, 108], 47, 3.5)),
  at(18, hide(ASTRONAUT)),
);

/**
 * Entrances and exits share their columns: the two helpers stop at 0 and 64 and leave from there
 * at 29, and 29 + 2.8 = 31.8 is when they are hidden. Ruptrel lands at 38.3, walks off from 38.5
 * to 39.6 and is hidden at 40. At 37 the background is swapped and not cut, and the patient lies
 * down again in the same spot.
 */
export const SECOND_HEART_SCENE = buildScene(
  {
    id: "alien-second-heart",
    duration: 44,
    background: medlab,
    fadeSeconds: 0.5,
    cancelable: false,
    outcomes: [
      { type: "unlock-discovery", id: "first-cycle-complete" },
      { type: "complete-record", ...FIRST_CONTACT_COMPLETION },
      { type: "queue-evolution", name: "Ruptrel" },
    ],
  },
  at(
    0,
    cut(ship, 0.5),
    enter(INFECTED, RUN, [-36, 0], 47, 3),
    stand(MIDDLE, IDLE, 36, 47, LEFT),
    stand(LEAD, IDLE, 72, 47, LEFT),
    say("ASTRONAUT", "Six hours, and not a word. Why are you humming?", 3.2, 18),
  ),
  at(6, file([LEAD, MIDDLE, INFECTED], 72, 180, 4.2)),
  at(11, cut(corridor, 0.5), file([LEAD, MIDDLE, INFECTED], -32, 72, 4)),
  at(
    16,
    stand(INFECTED, ACT, 36, 47, { frameInterval: 0.5 }),
    stand(MIDDLE, IDLE, 0, 47),
    stand(LEAD, IDLE, 72, 47),
    say("ASTRONAUT", "Switch off your torch. ...That's not your torch.", 1.2, 18),
  ),
  at(
    20,
    stand(INFECTED, BEATEN, 36, 49, { frameInterval: 0.4 }),
    balloon(INFECTED, "FEAR", 0.9),
    balloon(MIDDLE, "EXCLAMATION", 0.8, undefined, 0.9),
    balloon(LEAD, "EXCLAMATION", 0.8, undefined, 1.7),
    glitch(2, ALARM_RED),
    sound("Event"),
    withoutWaiting(novrak("One suit. Two pulses.", 1, 20)),
  ),
  at(
    24,
    cut(medlab, 0.5),
    stand(INFECTED, LYING, 32, 52, { frameInterval: 0.65 }),
    enter(MIDDLE, ACT, [-32, 0], 47, 2.5),
    enter(LEAD, ACT, [96, 64], 47, 2.5),
    withoutWaiting(novrak("Lay them down and leave. I must lock this door.", 0.8, 18)),
  ),
  at(29, enter(MIDDLE, RUN, [0, -36], 47, 2.8), enter(LEAD, RUN, [64, 100], 47, 2.8)),
  at(31.8, hide(MIDDLE, LEAD)),
  at(
    33,
    stand(INFECTED, BEATEN, 32, 51, { frameInterval: 0.4 }),
    balloon(INFECTED, "FEAR", 1.8),
    glitch(2, ALARM_RED),
    sound("Event"),
    novrak("The second pulse has stopped keeping time.", 1, 18),
  ),
  at(
    37,
    swap(medlabBlood),
    stand(INFECTED, LYING, 32, 52, { frameInterval: 0.65 }),
    enter(RUPTREL, LEAP, [38, 5], 50, 1.3, { action: "jump", jumpHeight: 8 }),
    flash("#ff2d2d", 0.35, 0.16),
    sound("Evolution"),
  ),
  at(38.5, animate(RUPTREL, IDLE, 0.14), move(RUPTREL, -36, 1.1, { action: "walk" })),
  at(40, hide(RUPTREL), novrak("Crew count: one more. Someone will have to feed it.", 0.2, 20)),
  at(43, swap(medlabBlood)),
);

/**
 * Built without id, background or duration because it is never played alone; only its beats go
 * into the record.
 */
const RECORD_INTRO = buildScene(
  {},
  at(
    0,
    stand(EGG, [0], 57, 39),
    glitch(1, "rgba(120, 220, 210, 0.2)"),
    withoutWaiting(novrak("Record 00 recovered. 87% intact.", 0, 30)),
  ),
);

/**
 * Each start leaves one second after the scene before it: 2 + 29 = 31, then 32; 32 + 19 = 51, then
 * 52. The last scene ends at 52 + 44 = 96, within the record's 98. A beat at 14 in the leap scene
 * plays at 16 here. If a scene gets longer, the later starts and the record's duration must be
 * moved by hand.
 */
const RECORD_PARTS: readonly (readonly [start: number, scene: EventScene])[] = [
  [0, RECORD_INTRO],
  [2, FIRST_CONTACT_LEAP_SCENE],
  [32, FIRST_HUMAN_IMPLANTATION_SCENE],
  [52, SECOND_HEART_SCENE],
];

/** The three scenes in a row, without their outcomes. */
export const FIRST_CONTACT_RECORD_SCENE: EventScene = {
  id: "alien-first-contact-record",
  duration: 98,
  background: hold,
  fadeSeconds: 0.6,
  fadeOut: true,
  cancelable: true,
  beats: RECORD_PARTS.flatMap(([start, { beats = [] }]) =>
    beats.map((beat) => ({ ...beat, at: beat.at + start })),
  ),
};
