/*
 * Builds the two cancelable scenes of the episode, the long opening and the short cliff fall, as
 * lists of beats timed in seconds. Small helpers turn teams and columns into stage commands, `at`
 * gives a group of commands its time, and buildEpisodeScene adds the id, title and fade. A beat
 * that starts with a shot places its actors again, while a beat without one goes on from the
 * earlier staging and hides whoever has to leave. The seven evolutions are generated from a table
 * and spliced into the opening, so their times must agree with the handwritten beats around them.
 */
import { EPISODE_TITLES } from "../../data/built-in/episodes";
import type { EventScene, SceneActor, SceneCommand } from "../../data/scenes";
import {
  type Actor,
  animate,
  at,
  BLACKOUT,
  balloon,
  buildScene,
  cut,
  enter,
  flash,
  hide,
  hideBalloon,
  IDLE,
  move,
  type Pose,
  say,
  shake,
  sound,
  stand,
  weather,
} from "./script";

/** The first episode of the island expedition. The page imports this module on demand. */

const CAMP = "adventures/bazok/backgrounds/ForestDay.png";
const JUNGLE = "adventures/gruvo/backgrounds/JungleTroop.png";
const CLIFF = "adventures/bazok/backgrounds/MountainsDay.png";
const LAKE = "adventures/gruvo/backgrounds/gruvo-zabro-island/02-lake.png";
const EVOLUTION = "adventures/gruvo/evolution/1309_0_0.png";

const CUT_FADE_SECONDS = 0.35;
/**
 * The generated beats fill the time from 95 to 123: seven evolutions of 4 seconds each, 95 + 7 * 4
 * = 123, which is exactly where the next handwritten cliff shot starts. Another entry in
 * EVOLUTIONS, or a longer turn, would run into that shot unless all later beats and the scene's
 * duration move too.
 */
const EVOLUTIONS_START = 95;
const EVOLUTION_SECONDS = 4;

/**
 * The same frames as ATTACK, but for the other kind of sheet: here LYING and STAGGER are given to
 * humans, while ATTACK, HURT and ANGRY are given to partners, Skarrib and the player's pet. The
 * frame order differs between the two, so a pose must not cross over.
 */
const LYING: Pose = [6, 7];
const STAGGER: Pose = [8, 9];
const ATTACK: Pose = [6, 7];
const HURT: Pose = [13, 14];
const ANGRY: Pose = [3, 0];
/**
 * Spread into the look of an actor, or into a balloon, to shrink it where a shot holds many
 * figures.
 */
const SMALL = { drawSize: 16 };

/** A speaking member of the cast. */
type Member = Actor & { name: string };

/**
 * The name is used in two spellings: "Lorvek" gives the actor id "lorvek", but the file name keeps
 * its capital, as in Adventure/Lorvek.png.
 */
function tamer(name: string): Member {
  const asset = `tamer/characters/Adventure/${name}.png`;
  return { actorId: name.toLowerCase(), name, asset, format: "Actor2x5", frameInterval: 0.34 };
}

/**
 * Here the file name is in lower case, unlike a tamer's: "Tuffip" of "bazok-v1" gives
 * rosters/bazok-v1/tuffip.png. No format is set, and the frames change faster than a human's, at
 * 0.24 against 0.34 seconds.
 */
function partner(name: string, rosterId: string): Member {
  const actorId = name.toLowerCase();
  return { actorId, name, asset: `rosters/${rosterId}/${actorId}.png`, rosterId, frameInterval: 0.24 };
}

/** Each human with the two forms of their partner. */
const team = (name: string, baby: Member, grown: Member) => ({ human: tamer(name), baby, grown });

/**
 * The baby and the grown form may come from different rosters, as with Tammik and Brissa, so the
 * roster id is given for each form and not once for the team.
 */
const LORVEK = team("Lorvek", partner("Tuffip", "bazok-v1"), partner("Pyrrel", "bazok-v1"));
const NERRIT = team("Nerrit", partner("Snebap", "bazok-v2"), partner("Dunnik", "bazok-v2"));
const TAMMIK = team("Tammik", partner("Budlip", "quac-fwn"), partner("Bouldrel", "bazok-v4"));
const OVELLE = team("Ovelle", partner("Puttlo", "quac-bvn"), partner("Ottrin", "quac-bvn"));
const BRISSA = team("Brissa", partner("Grittap", "bazok-v4"), partner("Posykin", "quac-fwn"));
const DORRICK = team("Dorrick", partner("Finnub", "quac-kdt"), partner("Eelip", "quac-kdt"));
const YSELLE = team("Yselle", partner("Nuddub", "bazok-v3"), partner("Hartil", "bazok-v3"));
type Team = typeof LORVEK;

/**
 * The order matters beyond this list: the cliff line-ups and the lift-off pick columns by
 * position, so moving a team here moves its members on the stage. It is not the order of
 * evolution, which EVOLUTIONS sets for itself.
 */
const TEAMS = [LORVEK, NERRIT, TAMMIK, OVELLE, BRISSA, DORRICK, YSELLE];
const BABIES = TEAMS.map(({ baby }) => baby);
const GROWN = TEAMS.map(({ grown }) => grown);

const SKARRIB = partner("Skarrib", "bazok-v4");
/**
 * Drawn from the player's own pet, so it has a source instead of an asset. The name is what speak
 * shows, in capitals, as the speaker.
 */
const PLAYER: Member = { actorId: "player-partner", name: "Partner", source: "pet" };
const image = (actorId: string, asset: string): Actor => ({ actorId, asset, format: "StaticImage" });

/** In the order in which the partners evolve, with what each calls out to its human first. */
const EVOLUTIONS: readonly (readonly [Team, string])[] = [
  [LORVEK, "stand back. I'm heating up!"],
  [TAMMIK, "get behind me. Yes, me!"],
  [OVELLE, "don't stop to take notes!"],
  [NERRIT, "cover your eyes!"],
  [YSELLE, "let go. I need the room!"],
  [DORRICK, "don't touch anything metal!"],
  [BRISSA, "duck. And stay ducked!"],
];

/**
 * Speed comes before delay here, the reverse of `say` and `novrak`, so that most lines can leave
 * the delay out. Both are plain numbers, so the compiler won't notice a swap. A call ending in 24,
 * 0.8 waits 0.8 seconds and then types 24 characters a second. The delay often equals the length
 * of a balloon or an entrance in the same beat, so that the words follow it.
 */
const speak = ({ name }: Member, text: string, speed: number, delay = 0) =>
  say(name.toUpperCase(), text, delay, speed);
const shot = (background: string, fadeSeconds = CUT_FADE_SECONDS) => cut(background, fadeSeconds);
/**
 * One command object shared by the camp shots at 0, 4 and 8. Each of them lists it again after its
 * cut.
 */
const snow = weather("snow", 24, 0.82);

/** Places actors at the given columns, in one row or each in its own. */
function lineUp(
  actors: Actor[],
  xs: number[],
  y: number | number[],
  look: Partial<SceneActor> = {},
): SceneCommand[] {
  // Columns and rows are matched to actors by position. A list that is too short does not fail but
  // puts the remaining actors at 0, and surplus numbers are ignored. With xs [0, 64] and y 54, the
  // first two actors stand at (0, 54) and (64, 54), and a third would land on top of the first at
  // (0, 54).
  return actors.map((actor, place) =>
    stand(actor, IDLE, xs[place] ?? 0, Array.isArray(y) ? (y[place] ?? 0) : y, look),
  );
}

/** Two humans with their partners between them. */
function pair(left: Team, right: Team, form: "baby" | "grown" = "baby"): SceneCommand[] {
  // For Lorvek and Ovelle the columns read Lorvek 0, Tuffip 32, Puttlo 48, Ovelle 64, so each
  // partner is on its own human's side. The humans keep their normal size; only the partners are
  // small and stand lower.
  return [
    ...lineUp([left.human, right.human], [0, 64], 54),
    ...lineUp([left[form], right[form]], [32, 48], 70, SMALL),
  ];
}

/** Three humans with their babies, seen from afar. */
function trio(teams: Team[], humanPose = IDLE, babyPose = IDLE): SceneCommand[] {
  // Built for exactly three teams, since there are three columns for each row; a fourth team would
  // fall back to column 0. The poses travel as `frames` in the look because lineUp itself hands
  // IDLE to `stand`, so this relies on the look overriding that pose.
  return [
    ...lineUp(
      teams.map(({ human }) => human),
      [4, 40, 76],
      52,
      { ...SMALL, frames: humanPose },
    ),
    ...lineUp(
      teams.map(({ baby }) => baby),
      [16, 52, 68],
      76,
      { ...SMALL, frames: babyPose },
    ),
  ];
}

/**
 * Three partners stand in the back row at 16, 64 and 80, and four in front. The gap in the back
 * row is where skarribAt(32, 44) puts Skarrib in the shots at 123 and 143. Because the caller's
 * look is spread after SMALL, it can add a pose or even replace the size.
 */
const grownLine = (look = {}) =>
  lineUp(GROWN, [16, 64, 80, 16, 32, 48, 64], [48, 48, 48, 78, 78, 78, 78], { ...SMALL, ...look });
/**
 * Changes frames only and leaves everyone in place, so the actors should already have been placed
 * by an earlier beat.
 */
const animateAll = (actors: Actor[], pose: Pose, interval: number) =>
  actors.map((actor) => animate(actor, pose, interval));
/**
 * The callers place Skarrib at column 32 or 64. The fixed faceX of 40 lies between the two, so one
 * value serves both sides of the stage.
 */
const skarribAt = (x: number, y: number, pose = ANGRY, frameInterval = 0.24) =>
  stand(SKARRIB, pose, x, y, { faceX: 40, frameInterval });
/**
 * Always stops at column 64, row 42. In the cliff-fall scene the next beat stands Skarrib at
 * exactly that spot, so it goes on without a jump; change the two together.
 */
const skarribCharges = (fromX: number) =>
  enter(SKARRIB, ATTACK, [fromX, 64], 42, 1.2, { frameInterval: 0.12 });
/**
 * Start and end column are the same, so the motion is purely vertical. A toY smaller than fromY
 * rises, as in the lift-off, and a larger one falls, as over the lake.
 */
const fly = (actor: Actor, pose: Pose, x: number, fromY: number, toY: number, seconds: number, look = {}) =>
  enter(actor, pose, [x, x], fromY, seconds, { toY, ...look });

/**
 * The first four humans start in row 72 at columns 8, 32, 56 and 80, the other three in row 88 at
 * 20, 44 and 68, between those above. The end heights cycle through -30, -36 and -42, so that they
 * don't rise as one flat line. The flight starts at 10 and takes 3.4 seconds, which ends it just
 * before the blackout at 13.5.
 */
const LIFT_OFF = TEAMS.map(({ human }, place) => {
  const [x, fromY] = place < 4 ? [8 + 24 * place, 72] : [20 + 24 * (place - 4), 88];
  return fly(human, LYING, x, fromY, -30 - 6 * (place % 3), 3.4, { ...SMALL, frameInterval: 0.16 });
});

/**
 * Returns two beats for each entry of EVOLUTIONS, flattened into one list that the opening spreads
 * between its beats at 91 and 123.
 */
function buildPartnerEvolutionBeats(): SceneCommand[][] {
  return EVOLUTIONS.flatMap(([{ human, baby, grown }, warning], turn) => {
    // Tammik, with turn 1, starts at 95 + 4 * 1 = 99, and his partner's grown form appears at 101.
    const start = EVOLUTIONS_START + EVOLUTION_SECONDS * turn;
    // The picture depends on the turn and not on the team: turn 5 uses 1311_1_5.png, because 5 % 4
    // is 1. Reordering EVOLUTIONS therefore gives the partners different pictures. The turn in the
    // actor id keeps the effects apart.
    const effect = image(
      `evolution-effect-${turn}`,
      `adventures/gruvo/evolution/1311_${turn % 4}_${turn}.png`,
    );
    // Both halves of a turn share this layout, so only the form, its row, the human's pose and the
    // balloon differ. The layers keep the effect at the back, the partner in front of it and the
    // human on top, whatever the order of the commands.
    const stage = (form: Member, y: number, pose: Pose, emotion: string, seconds: number) => [
      stand(effect, [0], 0, 24, { drawWidth: 96, drawHeight: 48, layer: 0 }),
      stand(human, pose, 4, 52, { frameInterval: 0.28, layer: 2 }),
      stand(form, IDLE, 46, y, { frameInterval: 0.16, layer: 1 }),
      { ...balloon(human, emotion, seconds, "right"), ...SMALL },
    ];
    return [
      at(
        start,
        shot(EVOLUTION),
        stage(baby, 48, IDLE, "EXCLAMATION", 0.65),
        speak(baby, `${human.name}, ${warning}`, 28, 0.65),
      ),
      at(
        start + 2,
        hide(baby),
        stage(grown, 44, STAGGER, "HAPPINESS", 0.55),
        flash("#ffffff", 0.82, 0.28),
        sound("Evolution"),
        speak(grown, `I was ${baby.name}. Call me ${grown.name} now.`, 30),
      ),
    ];
  });
}

/**
 * The slug must be a key of EPISODE_TITLES, so a misspelt one does not compile. It supplies both
 * the title and the id, for example adventure:episode-01:cliff-fall. The duration is not derived
 * from the shots: both callers end 4 seconds after their last beat, and it has to be raised by
 * hand when beats are added.
 */
function buildEpisodeScene(
  slug: keyof typeof EPISODE_TITLES,
  background: string,
  duration: number,
  ...shots: SceneCommand[][]
): EventScene {
  const names = { id: `adventure:episode-01:${slug}`, name: `EPISODE 01 · ${EPISODE_TITLES[slug]}` };
  return buildScene(
    { ...names, background, duration, fadeSeconds: CUT_FADE_SECONDS, cancelable: true },
    ...shots,
  );
}

/**
 * Beats build on each other where there is no shot between them. The one at 22 moves Lorvek and
 * Tuffip to columns 0 and 32 and brings Puttlo and Ovelle to 48 and 64, which are the columns of
 * `pair`, so the cut at 26 finds everyone where they were. Likewise Skarrib's entrance at 30 stops
 * at (64, 42), where the beat at 34 starts its attack. When changing a position, check the
 * neighbouring beats for the same numbers.
 */
export const ADVENTURE_SKARRIB_OPENING_SCENE = buildEpisodeScene(
  "complete-opening",
  CAMP,
  159,
  at(
    0,
    cut(CAMP),
    lineUp([LORVEK.human, TAMMIK.human, OVELLE.human], [0, 32, 64], 56),
    snow,
    speak(LORVEK.human, "Last tree to measure, then we go home.", 25),
  ),
  at(
    4,
    shot(CAMP),
    lineUp([NERRIT.human, YSELLE.human, DORRICK.human], [0, 32, 64], 56),
    snow,
    speak(DORRICK.human, "This snow is warm. Is that bad? It feels bad.", 25),
  ),
  at(
    8,
    shot(CAMP),
    stand(OVELLE.human, IDLE, 4, 54),
    stand(image("ombricase", "common/app/ombricase.png"), [0], 62, 50),
    balloon(OVELLE.human, "QUESTION", 0.8, "right"),
    snow,
    flash("#8fefff", 0.55, 0.5),
    speak(OVELLE.human, "That's not our gear. It's counting us.", 24, 0.8),
  ),
  at(
    10,
    shot(CAMP),
    LIFT_OFF,
    weather("transport", 32, 0.82, "#8fefff"),
    flash("#8fefff", 0.82, 0.45),
    speak(LORVEK.human, "Grab a branch! Any branch!", 28),
  ),
  at(13.5, BLACKOUT, sound("Event")),
  at(
    14,
    shot(JUNGLE, 0.45),
    stand(LORVEK.human, LYING, 30, 56, { frameInterval: 0.5 }),
    balloon(LORVEK.human, "SLEEPING", 1.4, "above"),
  ),
  at(15.5, animate(LORVEK.human, IDLE, 0.18), balloon(LORVEK.human, "EXCLAMATION", 0.9, "above")),
  at(
    16.5,
    hideBalloon(LORVEK.human),
    move(LORVEK.human, 24, 0.5, { toY: 54, faceX: 0 }),
    speak(LORVEK.human, "I know every tree in that wood. Not these.", 27),
  ),
  at(
    18,
    move(LORVEK.human, 30, 0.55, { faceX: 96 }),
    enter(LORVEK.baby, IDLE, [110, 64], 58, 1.2),
    balloon(LORVEK.baby, "HAPPINESS", 1, "left"),
    speak(LORVEK.baby, "You landed on my lunch. You owe me one.", 25, 1.2),
  ),
  at(
    22,
    stand(LORVEK.human, IDLE, 0, 54),
    stand(LORVEK.baby, IDLE, 32, 70, { ...SMALL, faceX: 22 }),
    enter(OVELLE.human, IDLE, [118, 64], 52, 1.2),
    enter(OVELLE.baby, IDLE, [110, 48], 70, 1.2, SMALL),
    speak(OVELLE.human, "Yours talks too? Mine corrects my spelling.", 24, 1.2),
  ),
  at(
    26,
    shot(JUNGLE),
    pair(LORVEK, OVELLE),
    speak(OVELLE.human, "My compass is following something. Something close.", 23),
  ),
  at(
    30,
    shot(JUNGLE),
    stand(LORVEK.baby, IDLE, 0, 54),
    enter(SKARRIB, ANGRY, [112, 64], 42, 1.2, { frameInterval: 0.16 }),
    balloon(SKARRIB, "EXCLAMATION", 1, "left"),
    speak(LORVEK.baby, "Skarrib. It eats metal. Got any metal?", 27, 1),
  ),
  at(
    34,
    skarribAt(64, 42, ATTACK, 0.12),
    hide(LORVEK.baby),
    enter(LORVEK.human, IDLE, [0, -64], 54, 1.2),
    enter(OVELLE.human, IDLE, [32, -32], 54, 1.2),
    shake(2, 0.6),
    sound("Battle_Impact"),
    speak(LORVEK.human, "Forty tent pegs. Run!", 30),
  ),
  at(
    38,
    shot(JUNGLE),
    pair(LORVEK, TAMMIK),
    balloon(TAMMIK.baby, "HAPPINESS", 0.7, "right"),
    speak(TAMMIK.human, "I watered it, and now it won't leave.", 26, 0.7),
  ),
  at(
    43,
    shot(JUNGLE),
    pair(NERRIT, YSELLE),
    balloon(YSELLE.baby, "HAPPINESS", 0.7, "right"),
    speak(YSELLE.human, "Nerrit screamed. Then Snebap screamed. Friends!", 25, 0.7),
  ),
  at(
    48,
    shot(JUNGLE),
    pair(DORRICK, LORVEK),
    balloon(DORRICK.baby, "HAPPINESS", 0.7, "right"),
    speak(DORRICK.human, "This one was in my boot. I was in my boot.", 24, 0.7),
  ),
  at(
    53,
    shot(JUNGLE),
    enter(BRISSA.human, IDLE, [120, 64], 54, 1.2),
    enter(BRISSA.baby, IDLE, [112, 32], 60, 1.2),
    stand(TAMMIK.human, IDLE, 0, 54),
    balloon(BRISSA.baby, "FEAR", 0.7, "left", 0.7),
    speak(BRISSA.human, "Something just ate the ladder. While I was on it.", 25, 1.2),
  ),
  at(
    58,
    shot(JUNGLE),
    trio([LORVEK, TAMMIK, BRISSA]),
    speak(LORVEK.human, "Nerrit, Tammik, Ovelle, Brissa, Dorrick, Yselle.", 25),
  ),
  at(61, speak(LORVEK.human, "Seven signed out, seven sign back in. Uphill.", 25)),
  at(
    65,
    shot(JUNGLE, 0.3),
    enter(TAMMIK.human, IDLE, [68, -34], 52, 3.2),
    enter(BRISSA.human, IDLE, [104, 2], 54, 3.2),
    enter(TAMMIK.baby, IDLE, [87, -15], 72, 3.2, SMALL),
    enter(BRISSA.baby, IDLE, [119, 36], 72, 3.2, SMALL),
    enter(SKARRIB, ANGRY, [124, 62], 36, 2.6, { frameInterval: 0.16, motionDelay: 0.6 }),
    speak(TAMMIK.human, "I dropped the pegs! Now it wants the zips!", 29),
  ),
  at(
    70,
    shot(CLIFF),
    trio([LORVEK, TAMMIK, NERRIT]),
    speak(NERRIT.human, "Good news: the top. Bad news: the edge.", 27),
  ),
  at(
    75,
    shot(CLIFF),
    lineUp(BABIES, [0, 16, 64, 80, 16, 40, 64], [50, 50, 50, 50, 78, 78, 78], SMALL),
    skarribAt(32, 42),
    speak(LORVEK.baby, "Not this one. This one owes me lunch.", 27),
  ),
  at(
    79,
    animateAll(BABIES, ATTACK, 0.14),
    stand(LORVEK.human, IDLE, 0, 78, SMALL),
    flash("#dffaff", 0.65, 0.22),
    sound("Battle_Projectile"),
    speak(LORVEK.human, "Come back! You're the size of its foot!", 29),
  ),
  at(
    83,
    animate(SKARRIB, ATTACK, 0.12),
    animateAll(BABIES, HURT, 0.42),
    stand(TAMMIK.human, IDLE, 80, 78, SMALL),
    shake(2, 0.65),
    flash("#ff694f", 0.58, 0.2),
    speak(TAMMIK.human, "One swipe. That was one swipe.", 28),
  ),
  at(
    87,
    shot(CLIFF),
    trio([LORVEK, OVELLE, YSELLE], LYING, HURT),
    speak(LORVEK.human, "I counted wrong. We're fourteen. Nobody stays.", 24),
  ),
  at(
    91,
    animateAll([LORVEK.baby, OVELLE.baby, YSELLE.baby], IDLE, 0.18),
    speak(LORVEK.baby, "Nobody ever counted us before.", 27),
  ),
  ...buildPartnerEvolutionBeats(),
  at(
    123,
    shot(CLIFF),
    grownLine(),
    skarribAt(32, 44),
    stand(LORVEK.human, IDLE, 0, 48, SMALL),
    speak(LORVEK.human, "You fitted in my pocket a minute ago.", 25),
  ),
  at(
    127,
    animateAll(GROWN, ATTACK, 0.12),
    flash("#fff4aa", 0.82, 0.28),
    shake(2, 0.6),
    sound("Battle_Projectile"),
    speak(TAMMIK.grown, "Aim for the hinges. All at once!", 30),
  ),
  at(
    131,
    move(SKARRIB, 112, 1.3, { toY: 20 }),
    animate(SKARRIB, HURT, 0.34),
    hide(LORVEK.human),
    stand(OVELLE.human, IDLE, 0, 48, SMALL),
    speak(OVELLE.human, "Sixty metres, at least. I'm writing that down.", 28),
  ),
  at(135, shot(CLIFF), pair(LORVEK, TAMMIK, "grown"), speak(LORVEK.human, "Did anyone hear it land?", 29)),
  at(
    139,
    shot(CLIFF),
    stand(TAMMIK.human, IDLE, 0, 54),
    stand(TAMMIK.grown, IDLE, 32, 54, { faceX: 96 }),
    skarribCharges(116),
    balloon(TAMMIK.grown, "EXCLAMATION", 0.9, "right"),
    speak(TAMMIK.human, "It has wings. Of course it has wings.", 30, 0.9),
  ),
  at(
    143,
    shot(CLIFF),
    grownLine({ frames: HURT, frameInterval: 0.45 }),
    skarribAt(32, 44, ATTACK, 0.12),
    stand(LORVEK.human, IDLE, 0, 48, SMALL),
    shake(4, 0.9),
    flash("#ff513d", 0.78, 0.22),
    sound("Battle_Impact"),
    speak(LORVEK.human, "Stay down! You've done enough!", 31, 0.35),
  ),
  at(
    147,
    shot(CLIFF),
    lineUp([LORVEK.grown, TAMMIK.grown, NERRIT.grown], [32, 48, 64], 80, {
      ...SMALL,
      frames: HURT,
      frameInterval: 0.5,
    }),
    stand(LORVEK.human, LYING, 64, 46),
    enter(PLAYER, IDLE, [-34, 0], 46, 1.5, { frameInterval: 0.18 }),
    speak(PLAYER, "I followed a trail of tent pegs. Yours?", 25, 1.5),
  ),
  at(
    151,
    enter(SKARRIB, ANGRY, [112, 61], 32, 1.2),
    hide(LORVEK.grown, TAMMIK.grown, NERRIT.grown),
    move(LORVEK.human, 64, 0.45, { toY: 64 }),
    stand(PLAYER, ATTACK, 0, 64, { frameInterval: 0.14 }),
    balloon(LORVEK.human, "QUESTION", 0.8, "left"),
    flash("#fff1a6", 0.62, 0.2),
    sound("Battle_Projectile"),
    speak(LORVEK.human, "You're not on my list.", 31),
  ),
  at(
    155,
    hideBalloon(LORVEK.human),
    animateAll([PLAYER, SKARRIB], [3, 0, 3, 1], 0.16),
    sound("Battle_Start"),
    speak(PLAYER, "Then make it fifteen.", 28),
  ),
);

/**
 * The beats at 8 and 10 go on from the shot at 4, so the player can take Bouldrel's place at (32,
 * 72) only after Bouldrel is hidden. After the blackout, the three fall past the lake from above
 * row 0 to below row 100. Starting at 16 and taking 2.8 seconds, they are through at 18.8, before
 * the scene ends at 20.
 */
export const ADVENTURE_SKARRIB_AFTER_SCENE = buildEpisodeScene(
  "cliff-fall",
  CLIFF,
  20,
  at(
    0,
    cut(CLIFF),
    lineUp([LORVEK.human, TAMMIK.human], [0, 64], 44),
    lineUp([LORVEK.grown, TAMMIK.grown, PLAYER], [24, 40, 56], 80, SMALL),
    speak(LORVEK.human, "Fifteen, all standing. Now we find a way down.", 29),
  ),
  at(
    4,
    shot(CLIFF),
    stand(TAMMIK.human, IDLE, 0, 54),
    stand(TAMMIK.grown, IDLE, 32, 72, SMALL),
    skarribCharges(118),
    balloon(TAMMIK.grown, "EXCLAMATION", 0.8, "right"),
    speak(TAMMIK.human, "Why is it chewing the ground?", 29, 0.8),
  ),
  at(
    8,
    skarribAt(64, 42, ATTACK, 0.1),
    hideBalloon(TAMMIK.grown),
    stand(LORVEK.grown, IDLE, 48, 72, { ...SMALL, faceX: 64 }),
    shake(5, 1.5),
    flash("#ff6b50", 0.65, 0.2),
    sound("Battle_Impact"),
    balloon(LORVEK.grown, "EXCLAMATION", 0.55, "right"),
    speak(LORVEK.grown, "Iron ore. We're standing on its dinner!", 31, 0.55),
  ),
  at(
    10,
    hide(TAMMIK.grown),
    stand(PLAYER, IDLE, 32, 72, SMALL),
    balloon(PLAYER, "FEAR", 0.6, "right"),
    speak(PLAYER, "Can you all swim? Answer quickly.", 31, 0.6),
  ),
  at(13, BLACKOUT, sound("Event")),
  at(
    16,
    shot(LAKE, 0.25),
    fly(LORVEK.human, LYING, 4, -34, 104, 2.8),
    fly(LORVEK.grown, HURT, 34, -32, 106, 2.8),
    fly(PLAYER, HURT, 64, -38, 108, 2.8),
    speak(LORVEK.human, "Found a way down!", 29),
  ),
);
