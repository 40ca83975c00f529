/**
 * Plays real battles and shows moments of them as strips of frames: ?battle=shot,clash or ?battle=all
 * opponent=Name picks the opponent, frames=10 and step=0.08 (seconds) shape each strip, and seed=7 is the first
 * seed tried when searching for a battle that has the moment.
 */

import { simulateSnapshotBattle } from "../src/battle/simulation";
import { loadBattleSkillCatalog } from "../src/battle/skill-catalogue";
import { installSkillTables } from "../src/battle/skill-effects";
import { buildAttackerSnapshot, opponentFromSnapshot } from "../src/battle/snapshots";
import { enterBattleScreen } from "../src/core/battles/scene";
import type { VPet } from "../src/core/vpet";
import type { ActiveBattleForm } from "../src/data/battle";
import type { BattleSceneOptions } from "../src/data/battle-scene";
import { skillEffectAssets, smallAttackBySpecies } from "../src/data/built-in/roster-tables";
import type { RosterRecord } from "../src/data/rosters";
import { createTamerPainter } from "../src/render/avatar/painter";
import { createBattleScreen } from "../src/render/battle/battle-screen";
import { CanvasRenderer } from "../src/render/canvas-renderer";
import { drawOmbrix } from "../src/render/draw-device";
import { createSurface } from "../src/render/surfaces";
import { pause } from "../src/shared/pause";

/**
 * One entry describes both which battle to search for and how to cut its strip. findMoment calls
 * begins before each tick and takes the first truthy answer, so a condition that holds for many
 * frames still marks only its first one.
 */
interface Moment {
  /** True from the moment on. */
  begins(pet: VPet): unknown;
  /** How many seconds earlier the strip starts. */
  lead?: number;
  /** Multiplies the time between two frames. */
  pace?: number;
  /**
   * Spread last into the scene options, so a key given here replaces the one startBattle computed.
   */
  options?: BattleSceneOptions;
  /**
   * Gives the attacker a battle form of this kind. The defender gets one only together with
   * bothFuse.
   */
  fusion?: ActiveBattleForm["kind"];
  /**
   * Passed on as the form's source. With it the attacker's form has two components, without it
   * three.
   */
  source?: string;
  /** The opponent fuses too, from several parts. */
  bothFuse?: boolean;
}

/**
 * Sorting makes the result independent of who attacks, so a projectile against a physical move
 * reads "physical,projectile" either way round. Without a collision both entries are undefined and
 * the result is ",", which equals none of the pairs tested below.
 */
const kinds = ({ battleCollision: collision }: VPet) =>
  [collision?.attackerMoveKind, collision?.defenderMoveKind].sort().join();
/**
 * A hit by the player's side outside a collision. Without the collision test, the moments for
 * plain hits could start in the middle of a clash.
 */
const isHit = (pet: VPet, kind: string) =>
  pet.damageActive && !pet.battleCollision && pet.battleActiveActions?.PLAYER?.moveKind === kind;
const TAMERS = {
  pvpIntro: true,
  playerTamer: { username: "Robin", avatarAppearance: {} },
  opponentTamer: { username: "Sam", avatarAppearance: { mode: "suit", suit: "Cubbet" } },
};

/**
 * The keys are the words that battle= takes and the captions of the strips. Strips appear in the
 * order of this table, whatever the order in the query.
 */
const MOMENTS: Record<string, Moment> = {
  start: { begins: (pet) => !pet.battleBannerActive, lead: 0.3 },
  shot: { begins: (pet) => isHit(pet, "projectile"), lead: 0.5 },
  strike: { begins: (pet) => isHit(pet, "physical"), lead: 0.4 },
  miss: { begins: (pet) => pet.dodgeActive && pet.battleActiveActions?.PLAYER?.missesScreen, lead: 0.3 },
  guard: { begins: (pet) => pet.battleDamagePopup?.guarded, lead: 0.2 },
  critical: { begins: (pet) => pet.battleDamagePopup?.critical && !pet.battleCollision, lead: 0.2 },
  clash: {
    // Shares its pair of kinds with struggle; the large flag alone decides which of the two a
    // collision counts as.
    begins: (pet) => kinds(pet) === "projectile,projectile" && !pet.battleCollision?.large,
    lead: 0.25,
  },
  intercept: { begins: (pet) => kinds(pet) === "physical,projectile", lead: 0.3 },
  struggle: {
    begins: (pet) => kinds(pet) === "projectile,projectile" && pet.battleCollision?.large,
    lead: 0.25,
    pace: 1.6,
  },
  brawl: {
    begins: (pet) => kinds(pet) === "physical,physical" && pet.battleCollision?.large,
    lead: 0.25,
    pace: 1.6,
  },
  "cut-in": { begins: (pet) => pet.battleSpecialPortrait?.side === "PLAYER", pace: 2.5 },
  "rival-cut-in": { begins: (pet) => pet.battleSpecialPortrait?.side === "OPPONENT", pace: 2.5 },
  won: { begins: (pet) => pet.battlePlayerWon === true, lead: 0.4, pace: 2.5 },
  lost: { begins: (pet) => pet.battlePlayerWon === false, lead: 0.4, pace: 2.5 },
  classic: { begins: (pet) => pet.battleProjectileVisible, lead: 0.1, options: { strategicResult: null } },
  intro: { begins: () => true, pace: 2, options: TAMERS },
  fusion: { begins: () => true, pace: 7, options: TAMERS, fusion: "ombrimemory" },
  pair: { begins: () => true, pace: 4, fusion: "ombriquorl", source: "kinvex" },
  multi: { begins: () => true, pace: 3, fusion: "ombriquorl" },
  "pair-online": {
    begins: () => true,
    pace: 4,
    options: TAMERS,
    fusion: "ombriquorl",
    source: "kinvex",
    bothFuse: true,
  },
  fused: { begins: (pet) => isHit(pet, "physical"), lead: 0.4, fusion: "ombriquorl" },
};

/**
 * The search and the drawn replay must tick by the same step, or the time found by one would not
 * point at the same frame in the other.
 */
const FRAME_SECONDS = 1 / 60;
/**
 * The limit applies to each moment separately: with seed=7 the search covers seeds 7 to 406.
 */
const MAX_SEEDS = 400;
const BENCH_BATTLES = 5;
// Both steps run once on import, and the top-level await holds back importing modules until the
// catalogue is there. The arrow calls fetch as a plain function, because browsers reject it when
// it is called as a method of another object.
installSkillTables({ skillEffectAssets, smallAttackBySpecies });
await loadBattleSkillCatalog({ fetch: (...request) => fetch(...request), logger: console });

/**
 * All strips and the measurement share one renderer, its loaded images and one clock, so battles
 * must be played one after another.
 */
export function createBattleGallery(
  option: (name: string, fallback: string) => string,
  roster: RosterRecord | null,
  makePet: () => VPet,
) {
  // Milliseconds of battle time, set by play. The renderer reads this instead of real time, so
  // animations match the tick however long drawing takes.
  let now = 0;
  const renderer = new CanvasRenderer(createSurface(1, 1).canvas, createSurface(1, 1).canvas, {
    now: () => now,
  });
  renderer.setRosterSettings(roster);
  renderer.setViewMode("frameless");
  const painter = createTamerPainter({ loadImage: renderer.assets.loadFresh, logger: console });
  const content = { screens: { BATTLE: createBattleScreen(painter.paintTamerAvatar) }, popups: [] };

  // Enters a battle on a new pet and leaves it before its first tick. Searching, loading and
  // drawing each start their own copy with the same seed and rely on the copies running alike.
  function startBattle(seed: number, { options, fusion, source, bothFuse }: Partial<Moment> = {}): VPet {
    const pet = makePet();
    const wanted = option("opponent", "");
    // A requested name may belong to any stage. Otherwise the first other species of the pet's own
    // stage is taken.
    const rival = pet.ombrixData.find(({ name, stage }) =>
      wanted ? name === wanted : stage === pet.stage && name !== pet.name,
    );
    if (!rival) throw new Error("This opponent is not in the roster.");
    // The base of both sides: the defender below keeps these values except for the rival's name,
    // asset, skill fields and its own form.
    const own = buildAttackerSnapshot(pet);
    const { name, asset, skill, skillId, effectAssetRef } = rival;
    const parts = pet.ombrixData.filter(({ stage }) => stage >= 3).map((part) => ({ name: part.name }));
    // Takes the first species of stage 3 or higher, in roster order. Without a fusion kind it
    // yields undefined, so the side fights unfused.
    const formOf = (count: number, from?: string) =>
      fusion && ({ kind: fusion, source: from, components: parts.slice(0, count) } as ActiveBattleForm);
    const defender = {
      ...own,
      name,
      asset,
      skill,
      skillId,
      effectAssetRef,
      battleForm: bothFuse ? formOf(3) : null,
    };
    const attacker = { ...own, battleForm: formOf(source ? 2 : 3, source) };
    // The moment's options must come last: the classic moment relies on its null replacing the
    // simulated result.
    enterBattleScreen(pet, opponentFromSnapshot(defender), {
      strategicResult: simulateSnapshotBattle({ attacker, defender, seed }),
      attackerSnapshot: attacker,
      defenderSnapshot: defender,
      ...options,
    });
    return pet;
  }

  // Ticks whole battles without drawing them, which keeps hundreds of seeds affordable. As begins
  // is asked before the first tick, a moment that is always true returns the first seed at 0
  // seconds.
  function findMoment(moment: Moment): { seed: number; seconds: number } | null {
    const firstSeed = Number(option("seed", "1"));
    for (let seed = firstSeed; seed < firstSeed + MAX_SEEDS; seed += 1) {
      const pet = startBattle(seed, moment);
      for (let seconds = 0; pet.screen === "BATTLE"; seconds += FRAME_SECONDS) {
        if (moment.begins(pet)) return { seed, seconds };
        pet.update(FRAME_SECONDS);
      }
    }
    return null;
  }

  /** Draws every frame of the battle. Returns their number. */
  function play(pet: VPet, onFrame: (seconds: number) => void = () => {}): number {
    let frames = 0;
    for (; pet.screen === "BATTLE"; frames += 1) {
      // The clock is set before drawing and the pet ticks last, so onFrame finds the picture of
      // exactly the time it is given.
      now = 1000 * frames * FRAME_SECONDS;
      drawOmbrix(renderer, pet, content);
      onFrame(frames * FRAME_SECONDS);
      pet.update(FRAME_SECONDS);
    }
    return frames;
  }

  /** Replays the battle until it requests nothing new, as code and images arrive between frames. */
  async function loadArt(start: () => VPet): Promise<void> {
    const requests = () => performance.getEntriesByType("resource").length;
    // A full buffer takes no more entries, so the count would stand still while requests go on and
    // the loop below would stop too early.
    performance.setResourceTimingBufferSize(10_000);
    // Starting at -1 forces a first round. With 30 requests before it and 42 after it, a second
    // round runs, and if that still ends at 42, loading is done.
    for (let known = -1; known !== requests(); ) {
      known = requests();
      play(start());
      await pause(200);
    }
  }

  async function showStrip(name: string, moment: Moment): Promise<void> {
    const figure = document.body.appendChild(document.createElement("figure"));
    const found = findMoment(moment);
    figure.append(found ? `${name}, seed ${found.seed}` : `${name}: not in these battles`);
    if (!found) return;
    await loadArt(() => startBattle(found.seed, moment));
    const count = Number(option("frames", "10"));
    // With the default step and a pace of 2.5, frames lie 0.2 seconds apart, so ten of them span
    // 1.8 seconds.
    const step = Number(option("step", "0.08")) * (moment.pace ?? 1);
    // Read only after loadArt, whose drawing has brought the buffer from its initial 1 by 1 to its
    // real size.
    const { width, height } = renderer.bufferCanvas;
    const { canvas, context } = createSurface(count * (width + 2), height);
    let shown = 0;
    play(startBattle(found.seed, moment), (seconds) => {
      // For a moment at 3 seconds with a lead of 0.5 and a step of 0.08, frames are taken from
      // 2.5, 2.58, 2.66 and so on. The battle plays on after the last one, but later copies land
      // beyond the right edge and leave no trace.
      if (seconds < found.seconds - (moment.lead ?? 0) + shown * step) return;
      context.drawImage(renderer.bufferCanvas, shown * (width + 2), 0);
      shown += 1;
    });
    canvas.style.cssText = `position: static; display: block; width: ${canvas.width * Number(option("scale", "2"))}px`;
    figure.append(canvas);
  }

  return {
    async show(): Promise<void> {
      const wanted = option("battle", "").split(",");
      for (const [name, moment] of Object.entries(MOMENTS)) {
        if (wanted.includes(name) || wanted.includes("all")) await showStrip(name, moment);
      }
    },

    /** Measures whole battles, including rasterization and the pet's tick. */
    async measure(): Promise<string> {
      const seeds = Array.from({ length: BENCH_BATTLES }, (_, index) => index + 1);
      // Every battle is played beforehand so that loading stays out of the measured time.
      for (const seed of seeds) await loadArt(() => startBattle(seed));
      // Battles are also simulated and entered before the clock starts; only drawing and ticking
      // count.
      const pets = seeds.map((seed) => startBattle(seed));
      const start = performance.now();
      const frames = pets.reduce((sum, pet) => sum + play(pet), 0);
      // Waits for the queued canvas commands, which would otherwise be missing from the time.
      await createImageBitmap(renderer.gameCanvas);
      return `BATTLE, ${frames} frames: ${((performance.now() - start) / frames).toFixed(3)} ms per frame`;
    },
  };
}
