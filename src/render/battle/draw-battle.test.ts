/*
 * Replays simulated battles through the pet's own update loop and checks what ends up on a
 * recording renderer. playUntil tries one seed after another until a wanted moment occurs and
 * returns the pet stopped at it. The tests then draw that pet again, read what its last frame
 * recorded, or compute shots and layouts from it. The drawn and filled arrays are shared by the
 * whole module and emptied by draw, so after a call to draw they describe that one frame.
 */
import { describe, expect, it, vi } from "vitest";
import { simulateSnapshotBattle } from "../../battle/simulation";
import { enterBattleScreen } from "../../core/battles/scene";
import { testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import type { BattleDamagePopup, BattleSceneOptions } from "../../data/battle-scene";
import { testRenderer, testTapper } from "../testing";
import { THEME } from "../theme";
import { createBattleScreen } from "./battle-screen";
import { createFightFrame } from "./combatants";
import { drawBattleScreen } from "./draw-battle";
import { popupText } from "./overlays";
import { placeStrategicShots, projectileDrawSizeFor } from "./projectiles";
import type { AvatarPainter } from "./tamers";

const { renderer, drawn, filled } = testRenderer();
const noAvatar: AvatarPainter = async () => false;
const FRAME_SECONDS = 1 / 60;
const OPPONENT = { name: "Stranger", asset: "Stranger.png", skill: 7 };

function startBattle(seed = 1, options: BattleSceneOptions = {}): VPet {
  const pet = testPet("Brindle");
  const attacker = { name: pet.name, stage: 3, power: 50 };
  const defender = { ...attacker, name: OPPONENT.name };
  const strategicResult = simulateSnapshotBattle({ attacker, defender, seed });
  // The options come last so that they can replace the simulated result. Passing strategicResult
  // as null starts a battle without one.
  enterBattleScreen(pet, OPPONENT, { strategicResult, ...options });
  return pet;
}

/** Finds a real battle that has the moment, and replays it up to there, drawing each frame. */
function playUntil(isThere: (pet: VPet) => unknown, options?: BattleSceneOptions): VPet {
  const play = (seed: number, onFrame?: (pet: VPet) => unknown) => {
    // The frame goes to onFrame before it is tested, so when the second run returns, the moment
    // itself has been drawn. Tests may therefore read filled straight after playUntil. A battle
    // that leaves its screen first gives null.
    for (const pet = startBattle(seed, options); pet.screen === "BATTLE"; pet.update(FRAME_SECONDS)) {
      onFrame?.(pet);
      if (isThere(pet)) return pet;
    }
    return null;
  };
  for (let seed = 1; seed < 200; seed += 1) {
    // The first run draws nothing and only finds out whether this seed has the moment; just a seed
    // that does is played again with drawing. This needs battles that repeat exactly for a seed
    // and a condition that changes nothing on the pet.
    const pet = play(seed) && play(seed, draw);
    if (pet) return pet;
  }
  throw new Error("No battle had this moment");
}

/** Returns the images of one frame, in order. */
function draw(pet: VPet, paintAvatar = noAvatar): string[] {
  // The renderer records into these same arrays, so they are emptied in place. A new array would
  // stay empty.
  drawn.length = 0;
  filled.length = 0;
  drawBattleScreen(renderer, pet, paintAvatar);
  return drawn.filter((file) => file !== "screen");
}

/** Collects one value per frame until the collision is over. */
function duringCollision<Value>(pet: VPet, read: () => Value): Value[] {
  // Each value is read before the update, so the first belongs to the frame the pet was handed
  // over on, and the last to the final frame that still has a collision. Afterwards the pet is
  // past the collision and cannot be used to look at it again.
  const values = [];
  for (; pet.battleCollision; pet.update(FRAME_SECONDS)) values.push(read());
  return values;
}

/**
 * Sorting makes the text independent of who attacks: a projectile against a charge and a charge
 * against a projectile both read "physical projectile". Tests that care about the side check the
 * active actions as well.
 */
const collisionOf = ({ battleCollision: collision }: VPet) =>
  collision && [collision.attackerMoveKind, collision.defenderMoveKind].sort().join(" ");
/**
 * A recorded fill is the colour, a space, then x, y, width and height joined by commas. The part
 * after the space is kept.
 */
const barFrames = () =>
  filled.filter((fill) => fill.startsWith(THEME.border)).map((fill) => fill.split(" ")[1]);
/**
 * Builds a new frame on every call, so a change made to the pet between two calls is taken into
 * account.
 */
const shotsOf = (pet: VPet) => placeStrategicShots(createFightFrame(renderer, pet));

describe("a battle frame", () => {
  it("shows only the banner at first, and requests the effects behind it", () => {
    const image = vi.spyOn(renderer, "image");
    expect(draw(startBattle())).toEqual(["battle_banner.png"]);
    expect(filled).toEqual([]);
    expect(image).toHaveBeenCalledWith("assets/common/battle/gruvo/73_0_0.png");
    image.mockRestore();
  });

  // The border lies one pixel outside the bar on each side: a bar 44 wide at x 2 has a border 46
  // wide at x 1, and the one at 50 starts at 49.
  it("frames two health bars 44 wide at x 2 and 50", () => {
    playUntil((pet) => !pet.battleBannerActive);
    expect(barFrames()).toEqual(["1,11,46,11", "49,11,46,11"]);
  });

  it("fills a classic bar in thirds", () => {
    const pet = playUntil((pet) => !pet.battleBannerActive, { strategicResult: null });
    pet.opponentVisualHP = 2;
    draw(pet);
    expect(filled.at(-1)).toMatch(/ 68,4,16,4$/);
  });

  // With no active action for the opponent, the pet is the shooter. Later images cover earlier
  // ones, so the expected order is target, shot, shooter.
  it("draws a shot over its target and behind its shooter", () => {
    const pet = playUntil((pet) => pet.battleProjectileVisible && !pet.battleActiveActions?.OPPONENT);
    const [target, shot, shooter] = draw(pet);
    expect([target, shooter]).toEqual(["Stranger.png", pet.asset]);
    expect(shot).toMatch(/^\d+\.png$/);
  });

  it("draws a miss behind its target", () => {
    const pet = playUntil(
      (pet) => pet.battleProjectileVisible && pet.battleActiveActions?.PLAYER?.missesScreen,
    );
    expect(draw(pet)[0]).toMatch(/^\d+\.png$/);
  });

  // The first two images are the combatants, which slice(2) skips. The popup is marked critical by
  // hand, so the simulation need not produce a hit that is both guarded and critical.
  it("shows the shield and the Guard badge for a guarded hit, even a critical one", () => {
    const pet = playUntil((pet) => pet.battleDamagePopup?.guarded && !pet.battleCollision);
    Object.assign(pet.battleDamagePopup ?? {}, { critical: true });
    expect(draw(pet).slice(2)).toEqual(["73_0_0.png", "Hit.png", "Guard.png"]);
  });

  it("draws a placeholder for an opponent without a sheet, but not while the sheet loads", () => {
    const pet = playUntil((pet) => !pet.battleBannerActive);
    // An array is truthy even when empty, so the && merely makes draw run before the fills are
    // read.
    const hasPlaceholder = () => draw(pet) && filled.some((fill) => fill.startsWith(THEME.textDim));
    // The renderer is shared with the other tests, so both spies have to be restored at the end,
    // or later battles would be drawn without sheets.
    const imageAt = vi.spyOn(renderer.assets, "imageAt").mockReturnValue(null);
    expect(hasPlaceholder()).toBe(true);
    const isLoading = vi.spyOn(renderer.assets, "isLoading").mockReturnValue(true);
    expect(hasPlaceholder()).toBe(false);
    imageAt.mockRestore();
    isLoading.mockRestore();
  });

  it("draws a helper in the pet's place", () => {
    const attackerSnapshot = { name: "Helper", asset: "Helper.png", battleRole: { kind: "quest-assisted" } };
    const pet = playUntil((pet) => !pet.battleBannerActive, { attackerSnapshot });
    expect(draw(pet)).toEqual(["Helper.png", "Stranger.png"]);
  });

  // Guarding takes precedence over the number, so a guarded hit of 3 reads GUARD. Healing is
  // rounded, from 12.4 to 12, and a popup with no damage, healing or guard counts as a miss.
  it.each([
    [{ damage: 15, critical: true }, "15!"],
    [{ healing: true, amount: 12.4 }, "+12"],
    [{ damage: 3, guarded: true }, "GUARD"],
    [{}, "MISS"],
  ])("labels the popup %o", (popup, text) => {
    expect(popupText({ damage: 0, ...popup } as BattleDamagePopup)).toBe(text);
  });
});

describe("shots and collisions", () => {
  // The same 24-pixel art is drawn at 16 for an ordinary shot and at 96 for a special one. Art
  // from the xelcord folder, or a shooter whose effectAssetRef points there, gives 48, exactly
  // twice its size.
  it.each([
    [{}, "assets/Skills/4.png", 16],
    [{ special: true }, "assets/Skills/4.png", 96],
    [{ special: true }, "assets/Skills/xelcord/atk_s_04.png", 48],
    [{ effectAssetRef: "skill/xelcord/4" }, "assets/Skills/4.png", 48],
  ])("sizes 24-pixel art of %o at %s", (shooter, path, size) => {
    expect(projectileDrawSizeFor({ width: 24, height: 24 }, shooter, path)).toBe(size);
  });

  it("keeps a shot on its path when the shooter moves", () => {
    const pet = playUntil((pet) => pet.battleProjectileVisible && !pet.battleActiveActions?.OPPONENT);
    const before = shotsOf(pet);
    pet.playerBattleXOffset += 9;
    expect(shotsOf(pet)).toEqual(before);
  });

  it("stops two shots where their fronts touch, and marks the impact there", () => {
    const pet = playUntil(
      (pet) => collisionOf(pet) === "projectile projectile" && !pet.battleCollision?.large,
    );
    // The player's shot flies right, so its front is half its size to the right of its centre; for
    // the opponent it is to the left. Shots 16 wide centred at 40 and 56 would both have their
    // front at 48.
    const fronts = shotsOf(pet).map(
      ({ side, centerX, size }) => centerX + (side === "PLAYER" ? size : -size) / 2,
    );
    expect(fronts.map(Math.round)).toEqual([pet.battleCollision?.impactX, pet.battleImpactX]);
    expect(fronts[0]).toBeCloseTo(fronts[1] ?? Number.NaN);
  });

  it("stops a shot at a charging combatant, and never sends it back to its shooter", () => {
    const pet = playUntil(
      (pet) =>
        collisionOf(pet) === "physical projectile" &&
        pet.battleActiveActions?.PLAYER?.moveKind === "projectile",
    );
    const { x: front } = createFightFrame(renderer, pet).layout.OPPONENT;
    expect(pet.battleCollision?.impactX).toBe(front);
    const centers = duringCollision(pet, () => shotsOf(pet).map(({ centerX }) => centerX)).flat();
    // The player's shot flies right, so a centre below the front would mean it had turned back. If
    // no shot were drawn at all, the minimum would be Infinity and the test would fail too.
    expect(Math.min(...centers)).toBe(front);
  });

  it("bursts, then loops the struggle for as long as a large collision lasts", () => {
    const pet = playUntil((pet) => pet.battleCollision?.large);
    const effects = duringCollision(pet, () =>
      draw(pet)
        .find((file) => /^(69|72)_/.test(file))
        ?.slice(0, 4),
    );
    // Runs of equal frames collapse into one entry. The first is kept because the element before
    // it is undefined. The eight entries checked next are three of the burst, four of the
    // struggle, and the struggle's first again, which proves the loop.
    const changes = effects.filter((effect, index) => effect !== effects[index - 1]);
    expect(changes.slice(0, 8)).toEqual(["72_0", "72_1", "72_2", "69_0", "69_1", "69_2", "69_3", "69_0"]);
    expect(effects).not.toContain(undefined);
  });

  it("keeps two charging combatants apart, and brings them home without a jump", () => {
    const pet = playUntil(
      (pet) =>
        collisionOf(pet) === "physical physical" &&
        pet.battleCollision?.outcome === "CLASH" &&
        pet.battleCollision.large,
    );
    const layouts = duringCollision(pet, () => createFightFrame(renderer, pet).layout);
    expect(Math.min(...layouts.map(({ PLAYER, OPPONENT }) => OPPONENT.x - PLAYER.x))).toBeGreaterThanOrEqual(
      26,
    );
    // The last layout of the collision must already be within 2 pixels of x 5. If there were no
    // layouts, the fallback of 0 would be 5 away and fail, whereas the minimum above would be
    // Infinity and pass.
    expect(Math.abs((layouts.at(-1)?.PLAYER.x ?? 0) - 5)).toBeLessThanOrEqual(2);
  });
});

describe("the intro", () => {
  it("shows a silhouette until a tamer's avatar is painted, and the banner near its end", async () => {
    const pet = startBattle(1, {
      pvpIntro: true,
      playerTamer: { username: "Robin", avatarAppearance: { hair: 2 } },
    });
    const paint = vi.fn<AvatarPainter>(async () => true);
    // One silhouette takes two fills of this colour, hence the division.
    const silhouettes = () => filled.filter((fill) => fill.startsWith("#071019")).length / 2;
    expect(draw(pet, paint)).not.toContain("battle_banner.png");
    // Painting is asynchronous, so the first draw shows both silhouettes even though the painter
    // will succeed. The opponent has no appearance, so the painter is not called for it and its
    // silhouette remains.
    expect(silhouettes()).toBe(2);
    expect(paint.mock.calls.map(([, appearance]) => appearance)).toEqual([{ hair: 2 }]);

    await vi.waitFor(() => expect(draw(pet, paint) && silhouettes()).toBe(1));
    pet.battleIntroTimer = 1;
    expect(draw(pet, paint).at(-1)).toBe("battle_banner.png");
  });
});

describe("the battle screen", () => {
  const screen = createBattleScreen(noAvatar);

  it("keeps drawing while its code loads", async () => {
    const pet = playUntil((pet) => !pet.battleBannerActive);
    // screen.draw does not go through the draw helper, so the list has to be emptied by hand. The
    // retries below do not empty it, which is why they look for the opponent anywhere in it.
    drawn.length = 0;
    screen.draw(renderer, pet);
    expect(drawn).toEqual(["battle_banner.png"]);
    await vi.waitFor(() => {
      screen.draw(renderer, pet);
      expect(drawn).toContain("Stranger.png");
    });
  });

  it("ignores taps until the result, which a tap closes", () => {
    const { tap } = testTapper({ BATTLE: screen }, renderer);
    const fighting = playUntil((pet) => pet.damageActive);
    expect(tap(fighting, 48, 48).handled).toBe(false);

    const pet = playUntil((pet) => pet.battlePlayerWon === false);
    // The result emojis are drawn before the combatants, the player's first. After a loss the
    // pet's is Mad and the opponent gets the opposite.
    expect(draw(pet).slice(0, 2)).toEqual(["Mad.png", "Happy.png"]);
    expect(screen.speak?.(pet, renderer)).toBe("Lost against Stranger");
    tap(pet, 48, 48);
    expect(pet.screen).not.toBe("BATTLE");
  });
});
