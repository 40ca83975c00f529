/*
 * Holds the cutscenes of the crossover adventures as a list in story order, built once while the
 * module loads. Each entry gives a slug, a background, a duration and its shots; `buildStoryScene`
 * adds the common fields and looks up by slug what finishing the scene unlocks. A shot is one `at`
 * call that groups the commands of one moment, with times counted from the start of the scene.
 * Each scene opens with a `cut`, and a later `cut` clears the stage again, so actors who should
 * remain must be shown anew.
 */
import { CROSSOVER_BACKGROUNDS } from "../../data/built-in/crossover/names";
import type { EventScene, SceneCommand, SceneOutcome } from "../../data/scenes";
import {
  ACT,
  BEATEN,
  creature,
  HOLLIX,
  LYING,
  novrak,
  PET_POSES,
  PYRREL,
  person,
  SPECIMEN,
  violet,
} from "./crossover-cast";
import {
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
  hideBalloon,
  IDLE,
  move,
  RUN,
  say,
  shake,
  sound,
  stand,
  weather,
} from "./script";

const {
  ship,
  corridor,
  medlab,
  medlabBlood,
  engineer,
  trophy,
  garden,
  royal,
  nursery,
  glass,
  vents,
  watching,
} = CROSSOVER_BACKGROUNDS;

/**
 * Made with the same first argument as `ENGINEER` below, though the two look different. No scene
 * uses both. Keep it so, because `move`, `animate`, `hide` and `balloon` find their actor by
 * `actorId` alone.
 */
const CREW_ENGINEER = person("engineer");
const SECURITY = person("security");
/**
 * Two guards share the stage in the escape scene, so each needs a name of its own. The second
 * starts further out, at 146 instead of 112, and so comes into view after the first.
 */
const SECURITY_A = person("security-a");
const SECURITY_B = person("security-b");
const ASTRONAUT = person("astronaut");
/**
 * Vanishes in the blackout at 12 seconds and does not come back: the `cut` at 17 opens on an empty
 * stage, into which `PALLITH` walks.
 */
const SPECIALIST = person("specialist");
const CAPTAIN = person("captain");
/**
 * Also speaks in scenes where this actor is not on stage, such as the Engineer and Sevrath
 * acquisitions. `say` takes the speaker as plain text and needs no actor, so renaming this
 * constant does not change the spoken label.
 */
const TECHNICIAN = person("technician");
const HANDLER = person("handler");
/**
 * Takes over from `TECHNICIAN` in the watching room. The technician and `HOLLIX` are hidden at 10
 * seconds together with the blackout, and this actor lies there when the lights return at 15.
 */
const INFECTED = person("infected");
/**
 * Goes from `LYING` to `IDLE` and back to `LYING` in its acquisition scene. Those shots only
 * animate it, without a `cut` in between, so it keeps the place at 64 that the first `stand` gave
 * it.
 */
const ENGINEER = person("engineer", "Engineer.png");
/**
 * Uses the same image file as `ENGINEER` but is a character of its own. It starts beaten at x 12
 * and has to walk off to -36 in the second shot, because the specimen comes in from the same side
 * and stops at 18. `SEVRATH` clears the way in the same manner in the Rokhast scene.
 */
const WARDEN = person("warden", "Engineer.png");
const SEVRATH = person("sevrath", "Sevrath.png");
/**
 * Shares its image file with `SEVRATH`, and the two do not meet in any scene. This one is seen
 * only in the acquisition, where it yields.
 */
const LEADER = person("leader", "Sevrath.png");
/**
 * The erosion record also uses the actor id "echo", but for a copy of `PYRREL` and not for this
 * actor. The two stand in different scenes, so commands meant for one do not reach the other.
 */
const ECHO = creature("echo", "Jessal_child.png");
const DRONE = creature("drone", "Jessal_drone.png");
const YORVATH = creature("yorvath", "Yorvath.png");
const PALLITH = creature("pallith", "Pallith.png");
const SAMPLE = creature("sample", "Nembral.png");
const ROKHAST = creature("rokhast", "Rokhast.png");
/**
 * Leaves the secured royal chamber by an `enter` whose path runs outward, from 62 to 108. That is
 * past the right edge of the 96 pixel screen, so no `hide` is needed before `IMPRINT` appears near
 * her old place at 5 seconds.
 */
const QUEEN = creature("queen", "queen.png");
/**
 * Appears at 7 seconds in the royal chamber and stays for the shot at 14, which only animates it.
 * A `cut` added between those two shots would remove it, and it would need another `stand`.
 */
const IMPRINT = creature("imprint", "Egg_queen.png");
/**
 * In the first nursery scene it comes from the right to 62 and then moves on to 48, towards the
 * queen at 16. In the second it walks out to 108.
 */
const NEWBORN = creature("newborn", "Newborn.png");
const HOLLIX_SHEEP = creature("sheep", "Hollix_sheep.png");
/**
 * Starts at -18 and not further out like the others. A sprite 32 pixels wide then already shows 14
 * pixels, so the cat is partly in view from the first moment.
 */
const CAT = creature("cat", "Hollix_cat.png");
/**
 * Shown with `GLITCHING` in both of its scenes. The flag has to be passed again with each new
 * `enter` or `stand`, because it belongs to that call and not to this constant.
 */
const ERODED = creature("eroded", "eroded_pyrrel.png");

/**
 * Passed as the `look` of `stand` or `enter`, it marks one actor. The `glitch` command is
 * something else: it names no actor and takes a strength and a color.
 */
const GLITCHING = { glitch: true };

/**
 * Puts the specimen in place without a walk, mostly right after a `cut` has cleared the stage. It
 * uses height 47 like `specimenEnters`, so switching between the two causes no vertical jump.
 * `stand` turns it towards the middle: at 20 it looks right. If the interval is left out, the key
 * is still passed with the value undefined.
 */
const specimenAt = (x: number, frameInterval?: number) => stand(SPECIMEN, IDLE, x, 47, { frameInterval });
/**
 * Walks in from -34, where a sprite 32 pixels wide ends at -2 and is still hidden. With x 24 and
 * 3.4 seconds it covers 58 pixels. The return scene writes its own `enter`, since there the
 * specimen comes from the right. When a walk has ended, `buildScene` swaps the frames for `IDLE`
 * only if they equal `RUN`; any other walking pose goes on until an `animate` changes it.
 */
const specimenEnters = (x: number, seconds: number) => enter(SPECIMEN, PET_POSES.run, [-34, x], 47, seconds);
/**
 * Reuses the "snow" weather with a fixed color, so only density and opacity vary. The values
 * follow the story: 15 at first, 18 when `PALLITH` enters, and 12 once it is beaten and the air
 * clears.
 */
const spores = (count: number, alpha: number) => weather("snow", count, alpha, "#d7eee5");

/**
 * The `background` argument becomes the field of the scene that the quest menu's background is
 * tested against; it need not be the first one seen. The royal chamber passes `royal` but opens
 * with a `cut` to the corridor, and the last erosion scene passes `medlab` but opens on
 * `medlabBlood`. Each shot needs a start time below `duration`, and a walk should end before the
 * next shot moves or removes its actor.
 */
function buildStoryScene(
  slug: string,
  background: string,
  duration: number,
  ...shots: SceneCommand[][]
): EventScene {
  // The prefix is added here, so the slug "white-garden-secured" becomes the id
  // "alien-white-garden-secured". Anything that looks up a scene by id needs the prefixed form,
  // while `OUTCOMES` is keyed by the bare slug.
  const fields = { id: `alien-${slug}`, background, duration, fadeSeconds: 0.4, cancelable: true };
  // A slug without a row gets an empty list and unlocks nothing. A misspelt key in `OUTCOMES`
  // therefore raises no error; the reward is simply absent. The table is a constant read while the
  // scene list is being built, so it must stay above that list, or loading the module would throw.
  return buildScene({ ...fields, outcomes: OUTCOMES[slug] ?? [] }, ...shots);
}

/**
 * The discovery id is written out because it often differs from the slug: "glass-feed-recovered"
 * unlocks "glass-menagerie", and "little-shadow-return" unlocks "little-shadow-trained". Do not
 * derive one from the other.
 */
const discovery = (id: string) => ({ type: "unlock-discovery", id });

/** What the last scene of an adventure unlocks. */
const OUTCOMES: Readonly<Record<string, SceneOutcome[]>> = {
  "little-shadow-return": [discovery("little-shadow-trained")],
  "acquire-engineer-cinematic": [{ type: "unlock-host", id: "engineer" }],
  "white-garden-secured": [discovery("white-garden"), { type: "unlock-origin", id: "spore" }],
  "acquire-sevrath-cinematic": [{ type: "unlock-host", id: "sevrath" }],
  "royal-chamber-secured": [discovery("royal-chamber")],
  "genetic-nursery-secured": [discovery("genetic-nursery")],
  "glass-feed-recovered": [discovery("glass-menagerie"), { type: "unlock-origin", id: "hollix" }],
  "digital-erosion-stabilized": [discovery("digital-erosion-stabilized")],
};

/** The scenes of the crossover adventures, in the order of the story. */
export const CROSSOVER_STORY_SCENES: readonly EventScene[] = [
  buildStoryScene(
    "little-shadow-escape",
    medlab,
    24,
    at(
      0,
      cut(medlab),
      specimenAt(20, 0.42),
      stand(CREW_ENGINEER, ACT, 64, 48),
      say("CONTAINMENT ENGINEER", "It watches my hands when I type the code.", 0.8, 19),
    ),
    at(
      5,
      move(SPECIMEN, 104, 3.2),
      animate(SPECIMEN, PET_POSES.run, 0.18),
      glitch(2, "rgba(90, 224, 210, 0.24)"),
      balloon(CREW_ENGINEER, "EXCLAMATION", 1.2, "left"),
      sound("Event"),
      novrak("Cell opened with your code. First try.", 3.4, 19),
    ),
    at(
      11,
      cut(corridor, 0.35),
      specimenEnters(24, 3.4),
      enter(SECURITY_A, ACT, [112, 56], 48, 2.4),
      enter(SECURITY_B, ACT, [146, 74], 48, 2.6),
      balloon(SPECIMEN, "QUESTION", 1.5, "right", 3.2),
      say("SECURITY", "It isn't hiding. It's looking for something.", 4.8, 19),
    ),
    at(
      18,
      cut(ship, 0.35),
      specimenAt(40, 0.4),
      stand(SECURITY_A, IDLE, 8, 48),
      stand(SECURITY_B, IDLE, 70, 48),
      stand({ ...HOLLIX, actorId: "hollix-signal" }, IDLE, 76, 36, { ...GLITCHING, drawSize: 16, layer: 2 }),
      glitch(1, violet(0.18)),
      balloon(SPECIMEN, "CONFUSION", 1.6, "left"),
      novrak("It sees something at the window. I do not.", 1.8, 18),
    ),
  ),
  buildStoryScene(
    "little-shadow-calibration",
    medlab,
    14,
    at(
      0,
      cut(medlab),
      specimenAt(14, 0.42),
      stand(ECHO, IDLE, 66, 47, GLITCHING),
      glitch(1, "rgba(84, 218, 207, 0.22)"),
      novrak("I made you a playmate out of your own scans.", 0.8, 18),
    ),
    at(
      6,
      move(ECHO, 52, 2.1),
      animate(ECHO, ACT, 0.22),
      animate(SPECIMEN, PET_POSES.threaten, 0.22),
      balloon(SPECIMEN, "ANGER", 1.5, "right"),
      novrak("It knows all that you know. Learn something.", 1.7, 19),
    ),
  ),
  buildStoryScene(
    "little-shadow-return",
    corridor,
    18,
    at(
      0,
      cut(corridor),
      enter(SPECIMEN, PET_POSES.run, [106, 54], 47, 2.8),
      stand(SECURITY, BEATEN, 8, 51),
      novrak("That is enough. Come home, little shadow.", 0.7, 20),
    ),
    at(
      5,
      animate(SPECIMEN, IDLE, 0.46),
      balloon(SPECIMEN, "QUESTION", 1.5, "left"),
      say("SECURITY", "It stopped. Since when does it listen to you?", 1.7, 20),
    ),
    at(
      10,
      cut(medlab, 0.35),
      specimenEnters(20, 2.7),
      stand(CREW_ENGINEER, IDLE, 65, 48),
      balloon(CREW_ENGINEER, "HAPPINESS", 1.4, "left", 2.5),
      novrak("It shut the cell behind itself. I kept the code.", 4.1, 19),
    ),
  ),
  buildStoryScene(
    "pale-moon-approach",
    ship,
    17,
    at(
      0,
      cut(ship),
      specimenEnters(14, 2.7),
      enter(ASTRONAUT, RUN, [-70, 54], 48, 3.4),
      novrak("The moon below is humming our specimen's tune.", 3.6, 19),
    ),
    at(
      7,
      cut(engineer, 0.4),
      stand(ENGINEER, IDLE, 68, 46),
      specimenAt(16),
      balloon(ENGINEER, "EXCLAMATION", 1.4, "left", 1.1),
      novrak("I logged that as a statue. It has turned around.", 2.7, 18),
    ),
  ),
  buildStoryScene(
    "pale-moon-yorvath-reveal",
    engineer,
    13,
    at(
      0,
      cut(engineer),
      stand(WARDEN, BEATEN, 12, 50),
      enter(YORVATH, IDLE, [108, 66], 47, 2.5),
      shake(1.5, 0.8),
      balloon(YORVATH, "ANGER", 1.5, "left", 2.2),
      novrak("The warden was not keeping us out.", 3.9, 18),
    ),
    at(
      7,
      move(WARDEN, -36, 1.5),
      specimenEnters(18, 2.4),
      animate(YORVATH, ACT, 0.22),
      novrak("Same tune, far older. Do not let it finish.", 2.6, 19),
    ),
  ),
  buildStoryScene(
    "acquire-engineer-cinematic",
    engineer,
    17,
    at(
      0,
      cut(engineer),
      specimenEnters(16, 2.7),
      stand(ENGINEER, LYING, 64, 50),
      novrak("The last keeper has put down its keys.", 2.9, 18),
    ),
    at(
      7,
      animate(ENGINEER, IDLE, 0.55),
      animate(SPECIMEN, IDLE, 0.45),
      balloon(ENGINEER, "QUESTION", 1.5, "left"),
      say("TECHNICIAN", "I think it's asking if its shift is over.", 1.8, 19),
    ),
    at(
      12,
      fade(0.35),
      animate(ENGINEER, LYING, 0.7),
      novrak("I said yes. New host on file: engineer.", 0.8, 18),
    ),
  ),
  buildStoryScene(
    "white-garden-cinematic",
    garden,
    22,
    at(
      0,
      cut(garden),
      enter(SPECIALIST, RUN, [-34, 25], 48, 3.1),
      spores(15, 0.45),
      novrak("This greenhouse was green on Tuesday.", 3.3, 18),
    ),
    at(
      7,
      animate(SPECIALIST, ACT, 0.35),
      glitch(1, "rgba(220, 235, 210, 0.24)"),
      balloon(SPECIALIST, "QUESTION", 1.5, "right"),
      say("QUARANTINE SPECIALIST", "The fans are off. So why is it drifting at me?", 1.7, 19),
    ),
    at(12, hide(SPECIALIST), BLACKOUT, novrak("Camera lost. Something has grown over it.", 0.7, 18)),
    at(
      17,
      cut(garden, 0.35),
      enter(PALLITH, RUN, [108, 64], 47, 2.4),
      specimenEnters(16, 2.5),
      spores(18, 0.55),
      balloon(PALLITH, "ANGER", 1.4, "left", 2.1),
      novrak("There is the gardener. Hold your breath.", 3.7, 18),
    ),
  ),
  buildStoryScene(
    "white-garden-secured",
    garden,
    10,
    at(
      0,
      cut(garden),
      stand(PALLITH, BEATEN, 66, 50),
      specimenAt(16),
      spores(12, 0.38),
      novrak("The air is clearing. I can see one tomato.", 0.9, 18),
    ),
    at(
      5,
      enter(SAMPLE, IDLE, [108, 42], 48, 2.2),
      balloon(SPECIMEN, "QUESTION", 1.3, "right"),
      novrak("It left a seedling. New egg on file: Zodiv Adi.", 1.5, 20),
    ),
  ),
  buildStoryScene(
    "hunter-vessel-boarding",
    ship,
    18,
    at(
      0,
      cut(ship),
      enter(SEVRATH, RUN, [108, 68], 46, 2.5, GLITCHING),
      specimenAt(16),
      glitch(1, "rgba(104, 184, 173, 0.18)"),
      balloon(SPECIMEN, "QUESTION", 1.5, "right"),
      novrak("The airlock is empty. It also weighs 200 kilos.", 2.7, 18),
    ),
    at(
      7,
      cut(trophy, 0.35),
      stand(SEVRATH, ACT, 66, 46),
      specimenEnters(16, 2.5),
      balloon(SEVRATH, "ANGER", 1.5, "left"),
      novrak("Collectors. One shelf already has your name.", 1.7, 19),
    ),
  ),
  buildStoryScene(
    "hunter-vessel-rokhast",
    trophy,
    14,
    at(
      0,
      cut(trophy),
      stand(SEVRATH, BEATEN, 12, 50),
      enter(ROKHAST, RUN, [108, 65], 46, 2.6),
      shake(1.5, 0.7),
      balloon(ROKHAST, "ANGER", 1.4, "left", 2.3),
      novrak("Their best exhibit was only holding still.", 3.9, 18),
    ),
    at(
      7,
      move(SEVRATH, -36, 1.5),
      specimenEnters(17, 2.5),
      novrak("It has had years to study how they fight.", 2.7, 17),
    ),
  ),
  buildStoryScene(
    "acquire-sevrath-cinematic",
    trophy,
    16,
    at(
      0,
      cut(trophy),
      stand(LEADER, LYING, 64, 50),
      specimenAt(16),
      novrak("Their leader yields. They have a rule for this.", 0.9, 18),
    ),
    at(
      6,
      animate(LEADER, IDLE, 0.5),
      animate(SPECIMEN, IDLE, 0.44),
      balloon(LEADER, "EXCLAMATION", 1.3, "left"),
      say("TECHNICIAN", "The loser joins the winner's collection?", 1.6, 18),
    ),
    at(11, animate(LEADER, LYING, 0.65), novrak("It insists. New host on file: Sevrath.", 0.8, 19)),
  ),
  buildStoryScene(
    "royal-chamber-cinematic",
    royal,
    21,
    at(
      0,
      cut(corridor),
      enter(CAPTAIN, ACT, [108, 65], 48, 2.6),
      specimenEnters(16, 2.7),
      say("PURGE TEAM CAPTAIN", "Go on, then. That room isn't on any of our plans.", 2.9, 18),
    ),
    at(
      7,
      cut(royal, 0.4),
      enter(DRONE, RUN, [-34, 18], 47, 2.4),
      stand(IMPRINT, IDLE, 64, 47),
      balloon(DRONE, "EXCLAMATION", 1.3, "right", 2.1),
      novrak("They built it inside me, and I never felt it.", 3.6, 18),
    ),
    at(
      14,
      specimenAt(15),
      move(DRONE, -34, 2.5),
      animate(IMPRINT, IDLE, 0.32),
      balloon(SPECIMEN, "QUESTION", 1.5, "right"),
      novrak("The small one is singing. It has chosen you.", 2.1, 17),
    ),
  ),
  buildStoryScene(
    "rival-queen-reveal",
    royal,
    13,
    at(
      0,
      cut(royal),
      enter(QUEEN, RUN, [108, 62], 45, 2.7),
      specimenAt(15),
      shake(1.5, 0.8),
      balloon(QUEEN, "ANGER", 1.6, "left", 2.4),
      novrak("Every lamp aboard just dimmed for her.", 4.1, 18),
    ),
    at(7, animate(SPECIMEN, PET_POSES.threaten, 0.22), novrak("All but yours. She has noticed.", 1.2, 18)),
  ),
  buildStoryScene(
    "royal-chamber-secured",
    royal,
    10,
    at(
      0,
      cut(royal),
      enter(QUEEN, RUN, [62, 108], 45, 2.8),
      specimenAt(16),
      novrak("She is leaving. The lamps are turning to you.", 2.9, 19),
    ),
    at(
      5,
      stand(IMPRINT, IDLE, 64, 47),
      balloon(SPECIMEN, "HAPPINESS", 1.4, "right"),
      novrak("Imprint saved. Your next life may be royal.", 1.6, 19),
    ),
  ),
  buildStoryScene(
    "genetic-nursery-cinematic",
    nursery,
    20,
    at(
      0,
      cut(nursery),
      stand(CREW_ENGINEER, ACT, 68, 48),
      enter(QUEEN, IDLE, [-34, 16], 45, 2.8),
      balloon(CREW_ENGINEER, "FEAR", 1.4, "left", 2.5),
      novrak("The crew tried to grow an heir. Nobody asked her.", 4.1, 18),
    ),
    at(
      7,
      move(CREW_ENGINEER, -36, 2, { frames: RUN }),
      hideBalloon(CREW_ENGINEER),
      enter(NEWBORN, IDLE, [108, 62], 47, 2.6),
      animate(QUEEN, IDLE, 0.48),
      balloon(NEWBORN, "QUESTION", 1.5, "left", 2.3),
      say("TECHNICIAN", "Tank six wasn't due until spring.", 4, 18),
    ),
    at(
      14,
      move(NEWBORN, 48, 2.2),
      animate(QUEEN, ACT, 0.28),
      balloon(QUEEN, "ANGER", 1.4, "right"),
      novrak("It sings her song backwards. It hurts them both.", 1.7, 18),
    ),
  ),
  buildStoryScene(
    "genetic-nursery-secured",
    nursery,
    10,
    at(
      0,
      cut(nursery),
      stand(NEWBORN, BEATEN, 64, 50),
      stand(QUEEN, IDLE, 16, 45),
      novrak("Quiet at last. She is teaching it the first note.", 0.9, 18),
    ),
    at(
      5,
      move(NEWBORN, 108, 2.6),
      balloon(QUEEN, "QUESTION", 1.4, "right"),
      novrak("She learned one too. A queen can now be more.", 1.6, 19),
    ),
  ),
  buildStoryScene(
    "glass-blind-cameras-cinematic",
    glass,
    14,
    at(
      0,
      cut(glass),
      enter(TECHNICIAN, RUN, [-34, 18], 48, 2.7),
      glitch(2, violet(0.25)),
      novrak("My cameras work. The pictures go to someone else.", 2.9, 20),
    ),
    at(
      6,
      animate(TECHNICIAN, ACT, 0.36),
      enter(HOLLIX, IDLE, [108, 70], 46, 2.3, GLITCHING),
      balloon(TECHNICIAN, "QUESTION", 1.5, "right"),
      say("TECHNICIAN", "A kite? There's no wind on this deck.", 2.5, 18),
    ),
  ),
  buildStoryScene(
    "glass-observation-pen-cinematic",
    glass,
    15,
    at(
      0,
      cut(glass),
      stand(HOLLIX_SHEEP, IDLE, 65, 47),
      enter(HANDLER, RUN, [-34, 18], 48, 2.7),
      novrak("That sheep has been reading the door codes.", 2.9, 19),
    ),
    at(
      6,
      move(HOLLIX_SHEEP, 43, 2.2),
      animate(HOLLIX_SHEEP, RUN, 0.2),
      glitch(2, violet(0.28)),
      balloon(HANDLER, "FEAR", 1.5, "right"),
      say("INFECTED HANDLER", "I can see myself. From down there.", 1.7, 18),
    ),
  ),
  buildStoryScene(
    "glass-ventilation-maze-cinematic",
    vents,
    15,
    at(
      0,
      cut(vents),
      enter(CAT, RUN, [-18, 62], 46, 3.1),
      glitch(1, violet(0.23)),
      novrak("The cat has walked every duct. Once each.", 3.3, 17),
    ),
    at(
      7,
      enter(SECURITY, ACT, [108, 72], 48, 2.2),
      move(CAT, 43, 1.8),
      balloon(SECURITY, "EXCLAMATION", 1.4, "left"),
      novrak("It is not lost. It is drawing a map.", 1.7, 17),
    ),
  ),
  buildStoryScene(
    "glass-watching-room-cinematic",
    watching,
    22,
    at(
      0,
      cut(watching),
      stand(HOLLIX, IDLE, 66, 45, GLITCHING),
      stand(TECHNICIAN, ACT, 16, 48),
      glitch(2, violet(0.3)),
      novrak("Every stolen picture ends in this room.", 0.9, 20),
    ),
    at(
      5,
      move(HOLLIX, 54, 1.8),
      balloon(TECHNICIAN, "FEAR", 1.4, "right"),
      say("TECHNICIAN", "I've shut my eyes. Why can I still see it?", 1.6, 19),
    ),
    at(
      10,
      hide(HOLLIX, TECHNICIAN),
      BLACKOUT,
      novrak("Lights off. It cannot take what nobody sees.", 0.8, 18),
    ),
    at(
      15,
      cut(watching, 0.35),
      stand(INFECTED, LYING, 58, 49),
      specimenEnters(16, 2.6),
      glitch(2, violet(0.28)),
      say("INFECTED ASTRONAUT", "How kind. You brought your own light.", 2.8, 20),
    ),
  ),
  buildStoryScene(
    "glass-feed-recovered",
    watching,
    11,
    at(
      0,
      cut(watching),
      stand(HOLLIX, BEATEN, 64, 50),
      specimenAt(16),
      glitch(1, violet(0.2)),
      novrak("I have my eyes back. It only wanted to see us.", 0.9, 19),
    ),
    at(
      5,
      move(HOLLIX, 108, 2.5),
      balloon(SPECIMEN, "CONFUSION", 1.4, "right"),
      novrak("It may keep one camera. New egg on file: Hollix.", 1.7, 17),
    ),
  ),
  buildStoryScene(
    "digital-erosion-record",
    medlab,
    22,
    at(
      0,
      cut(medlab),
      stand({ ...PYRREL, actorId: "echo" }, IDLE, 18, 47, GLITCHING),
      glitch(2, violet(0.28)),
      novrak("I promised to keep the Pyrrel's trace. It is fading.", 0.9, 18),
    ),
    at(
      7,
      cut(medlabBlood, 0.35),
      enter(ERODED, RUN, [108, 64], 47, 2.6, GLITCHING),
      specimenAt(15),
      balloon(SPECIMEN, "CONFUSION", 1.5, "right"),
      novrak("I patched the gaps with you. That was a mistake.", 1.7, 17),
    ),
    at(
      14,
      animate(ERODED, ACT, 0.22),
      animate(SPECIMEN, PET_POSES.threaten, 0.22),
      glitch(3, violet(0.32)),
      novrak("It cannot tell which of you is real. Show it.", 1.2, 18),
    ),
  ),
  buildStoryScene(
    "digital-erosion-stabilized",
    medlab,
    11,
    at(
      0,
      cut(medlabBlood),
      stand(ERODED, BEATEN, 64, 50, GLITCHING),
      specimenAt(16),
      glitch(1, violet(0.18)),
      novrak("It remembers being fed. I will keep that part.", 0.9, 17),
    ),
    at(
      6,
      cut(medlab, 0.35),
      specimenAt(32),
      balloon(SPECIMEN, "HAPPINESS", 1.4, "right"),
      novrak("Archive closed. Leave your light on for me.", 1.6, 20),
    ),
  ),
];
