/*
 * Builds the Farm Deck scenes as a record keyed by scene id: the outbreak, two plans against the
 * runner, and a success and a failure for each plan. Each builder call yields an id and scene
 * pair, and Object.fromEntries turns the pairs into the record. The endings share their opening
 * staging through two helpers, one for winning and one for losing. The times are seconds within a
 * scene, and the delays within a beat are tuned by hand so that the lines follow the movements.
 */
import { type FarmDeckScene, farmDeckSceneId } from "../../data/built-in/crossover/farm-deck";
import { CROSSOVER_BACKGROUNDS } from "../../data/built-in/crossover/names";
import type { EventScene, SceneCommand } from "../../data/scenes";
import {
  ACT,
  BEATEN,
  creature,
  LEAP,
  NILVASK,
  novrak,
  PET_POSES,
  person,
  SHEEP,
  SPECIMEN,
} from "./crossover-cast";
import {
  animate,
  at,
  BLACKOUT,
  balloon,
  buildScene,
  cut,
  enter,
  flash,
  glitch,
  hide,
  IDLE,
  move,
  RUN,
  say,
  shake,
  sound,
  stand,
} from "./script";

const { hold, farm, corridor, medlab, medlabBlood } = CROSSOVER_BACKGROUNDS;

const RUNNER = creature("runner", "Runner.png");
/**
 * The same sheep picture under its own actor id, so that the sheep walking in at the end is a
 * different actor from the one attacked in the outbreak.
 */
const PROFILE = { ...SHEEP, actorId: "sheep-profile" };
const CREW = person("crew");
/**
 * The two crew members run through the corridor in the same shot and share one picture, so each
 * needs an id of its own.
 */
const CREW_A = person("crew-a");
const CREW_B = person("crew-b");
const VET = person("vet");
const SECURITY = person("security");
const TECHNICIAN = person("technician");

/**
 * The farm is the background of all these scenes, even of those that play elsewhere, because their
 * first beat cuts to the place they need. None of them can be cancelled.
 */
function buildFarmDeckScene(
  name: FarmDeckScene,
  duration: number,
  ...shots: SceneCommand[][]
): [string, EventScene] {
  // The same id serves as record key and as the scene's own id, so the two cannot drift apart. Two
  // calls with one name would leave only the later scene in the record.
  const id = farmDeckSceneId(name);
  return [id, buildScene({ id, duration, background: farm, fadeSeconds: 0.45, cancelable: false }, ...shots)];
}

/**
 * Returns loose commands and not a timed beat, so the caller wraps them in `at` and can add its
 * own balloon and line. The cut is spread because it is itself a list of commands.
 */
function victory(background: string): SceneCommand[] {
  return [
    ...cut(background),
    stand(SPECIMEN, IDLE, 18, 47, { frameInterval: 0.42 }),
    stand(RUNNER, BEATEN, 64, 51, { frameInterval: 0.55 }),
  ];
}

/**
 * Unlike `victory`, this returns a finished beat at 0, which is passed to the builder as it is;
 * wrapping it in another `at` is not needed. The specimen takes its pose from PET_POSES because
 * BEATEN holds frame numbers for the actors' sheets. The runner stands idle, unhurt, on the far
 * side.
 */
function defeat(background: string, text: string): SceneCommand[] {
  return at(
    0,
    cut(background),
    glitch(2, "rgba(255, 55, 42, 0.26)"),
    stand(SPECIMEN, PET_POSES.beaten, 18, 50, { frameInterval: 0.42 }),
    balloon(SPECIMEN, "FEAR", 1.4, "right"),
    stand(RUNNER, IDLE, 66, 47),
    novrak(text, 1.2, 19),
  );
}

/**
 * In the first beat the crew member runs for 3 seconds, then Nilvask waits until 3.2 and drifts in
 * for 2.4, arriving at 5.6, and the computer speaks at 5.7. The corridor beat works the same way:
 * 2.7 + 3.2 = 5.9, the delay of its line. Changing a walk therefore means changing the delay of
 * the words too. In release-success the second beat has no cut, so the beaten runner is hidden
 * before the sheep walks to the same column, 64.
 */
export const FARM_DECK_EVENT_SCENES: Record<string, EventScene> = Object.fromEntries([
  buildFarmDeckScene(
    "outbreak",
    46,
    at(
      0,
      cut(hold),
      enter(CREW, RUN, [-36, 108], 48, 3),
      enter(NILVASK, IDLE, [-30, 48], 52, 2.4, { motionDelay: 3.2 }),
      novrak("The hold had two lamps. I only counted one.", 5.7, 20),
    ),
    at(
      7,
      cut(corridor, 0.45),
      enter(CREW, RUN, [-38, 108], 48, 3),
      enter(NILVASK, IDLE, [-30, 108], 53, 3.2, { motionDelay: 2.7 }),
      novrak("It rides the draught from door to door.", 5.9, 20),
    ),
    at(
      14,
      cut(farm, 0.45),
      stand(SHEEP, IDLE, 55, 48, { frameInterval: 0.7 }),
      enter(NILVASK, LEAP, [8, 48], 51, 1.8, { toY: 43, action: "jump", jumpHeight: 16, layer: 2 }),
      balloon(SHEEP, "EXCLAMATION", 1.1, "left"),
      sound("Event"),
      novrak("Farm Deck. Forty sheep, and one is awake.", 2.1, 20),
    ),
    at(
      20,
      hide(NILVASK, SHEEP),
      BLACKOUT,
      sound("Decision"),
      say("VETERINARY OFFICER", "Who left a light on in pen nine?", 0.8, 19),
    ),
    at(
      25,
      cut(farm, 0.45),
      stand(SHEEP, BEATEN, 52, 51, { frameInterval: 0.38 }),
      enter(VET, ACT, [-34, 8], 48, 2.6),
      glitch(2, "rgba(255, 62, 42, 0.24)"),
      balloon(VET, "FEAR", 1.4, "right", 2.2),
      novrak("Doctor, step back. The ewe is humming.", 3.7, 19),
    ),
    at(
      32,
      cut(corridor, 0.35),
      enter(RUNNER, RUN, [108, 49], 47, 2.2),
      enter(CREW_A, RUN, [44, -38], 48, 2.7),
      enter(CREW_B, RUN, [78, -18], 48, 2.9),
      shake(2, 0.8),
      flash("#ef4a34", 0.32, 0.16),
      balloon(CREW_A, "FEAR", 1.4, "left"),
      sound("Battle_Start"),
      say("SECURITY", "It's beating the doors! It's faster than the doors!", 3.1, 19),
    ),
    at(
      39,
      cut(medlab, 0.45),
      stand(SPECIMEN, IDLE, 20, 47, { frameInterval: 0.38 }),
      stand(TECHNICIAN, ACT, 64, 48),
      balloon(SPECIMEN, "ANGER", 2.1, "right"),
      say("TECHNICIAN", "Ours can hear it, Novrak. Can we use that?", 2.3, 19),
    ),
  ),
  buildFarmDeckScene(
    "release",
    16,
    at(
      0,
      cut(medlab),
      stand(SPECIMEN, IDLE, 20, 47, { frameInterval: 0.36 }),
      stand(TECHNICIAN, IDLE, 65, 48),
      novrak("Opening the cell. Please stand very still.", 0.6, 20),
    ),
    at(
      5,
      move(SPECIMEN, 106, 3.6),
      animate(SPECIMEN, PET_POSES.run, 0.2),
      sound("Decision"),
      balloon(TECHNICIAN, "FEAR", 1.5, "left"),
      say("TECHNICIAN", "It went around me. It was being polite.", 3.8, 19),
    ),
    at(
      10.5,
      cut(farm, 0.35),
      enter(SPECIMEN, PET_POSES.run, [-34, 18], 47, 2.3),
      stand(RUNNER, IDLE, 65, 47),
      balloon(RUNNER, "ANGER", 1.6, "left"),
      novrak("Deck sealed. Mind the flock, specimen.", 2.5, 20),
    ),
  ),
  buildFarmDeckScene(
    "lure",
    18,
    at(
      0,
      cut(farm),
      stand(RUNNER, IDLE, 70, 47),
      stand(SECURITY, ACT, 16, 48),
      balloon(SECURITY, "QUESTION", 1.2, "right"),
      novrak("It still follows the feed bucket. Rattle it.", 1.4, 19),
    ),
    at(
      5,
      cut(corridor, 0.35),
      enter(SECURITY, RUN, [-30, 104], 48, 4.3),
      enter(RUNNER, RUN, [-70, 72], 47, 4.1, { motionDelay: 0.5 }),
      balloon(SECURITY, "FEAR", 1.5, "right", 1.2),
      say("SECURITY", "It works! I hate that it works!", 4.5, 19),
    ),
    at(
      11,
      cut(medlab, 0.35),
      stand(SPECIMEN, IDLE, 16, 47, { frameInterval: 0.34 }),
      enter(RUNNER, RUN, [108, 66], 47, 2.2),
      enter(SECURITY, RUN, [56, -36], 48, 2.1),
      balloon(SPECIMEN, "ANGER", 1.8, "right"),
      sound("Battle_Start"),
      novrak("Guard is clear. Lab locked. Your turn.", 2.6, 19),
    ),
  ),
  buildFarmDeckScene(
    "release-success",
    13,
    at(
      0,
      victory(farm),
      balloon(SPECIMEN, "HAPPINESS", 1.6, "right"),
      novrak("The runner is down. The flock never woke.", 1.8, 19),
    ),
    at(
      6,
      hide(RUNNER),
      enter(PROFILE, IDLE, [108, 64], 48, 2.4),
      move(SPECIMEN, 34, 2.1),
      novrak("I kept its pattern. New host on file: quadruped.", 2.6, 19),
    ),
  ),
  buildFarmDeckScene(
    "lure-success",
    13,
    at(0, victory(medlabBlood), novrak("Runner contained. The lab needs a mop.", 1.1, 20)),
    at(
      6,
      cut(farm, 0.35),
      enter(PROFILE, IDLE, [108, 58], 48, 2.5),
      stand(VET, ACT, 12, 48),
      balloon(VET, "HAPPINESS", 1.5, "right"),
      novrak("The ewe will live. New host on file: quadruped.", 2.6, 19),
    ),
  ),
  buildFarmDeckScene("release-failure", 8, defeat(farm, "Too much room to run. Recall, rest, try again.")),
  buildFarmDeckScene("lure-failure", 8, defeat(medlab, "It broke the lab door. Resetting the trap.")),
]);
