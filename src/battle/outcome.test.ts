/*
 * Checks what a finished quest battle does to the pet's counts, care score, opponent list and
 * path, and the hit chance of the three-hit battle. The outcome cases pass a plain object as the
 * pet and fix its random draw, so each care change is an exact number.
 */
import { describe, expect, it } from "vitest";
import { classicHitChance } from "./classic-hit";
import { applyInteractiveBattleResult, type BattleOutcomePet } from "./outcome";

/**
 * A pet that wins by default: no winner is recorded, so its three hits decide. The given fields
 * replace the defaults.
 */
function createPet(
  draw: number,
  fields: Partial<BattleOutcomePet> = {},
): BattleOutcomePet & { careScore: number } {
  return {
    battlePlayerWon: null,
    battlePlayerSnapshot: null,
    battleHits: 3,
    opponent: null,
    opponentPreview: { name: " Bog-Imp " },
    battles: 0,
    wins: 0,
    winRatio: 0,
    stageBattles: 0,
    stageWins: 0,
    stageBattleOpponents: [],
    environment: { random: () => draw, now: () => 0, createId: () => "", logger: console },
    careScore: 50,
    // Works through "this", so the code under test must call it as a method of the pet.
    updateCareScore(delta) {
      this.careScore += delta;
    },
    _needsSave: false,
    ...fields,
  };
}

const won = () => ({ pathProgressed: true, pathUnlocked: false });

describe("a finished quest battle", () => {
  it("counts a win, raises the care score and advances the path", () => {
    // The draw 0.999 gives floor(2.997) = 2, so the win earns the highest change, 3 + 2 = 5.
    const pet = createPet(0.999);
    expect(applyInteractiveBattleResult(pet, won)).toEqual({
      won: true,
      careDelta: 5,
      pathProgressed: true,
      pathUnlocked: false,
      winRatio: 100,
    });
    expect(pet).toMatchObject({
      battles: 1,
      stageBattles: 1,
      wins: 1,
      stageWins: 1,
      stageBattleOpponents: ["Bog-Imp"],
      careScore: 55,
      _needsSave: true,
    });
  });

  it("counts a loss without advancing the path, and lists an opponent once in any spelling", () => {
    // The recorded loss outranks the three hits. Draw 0 gives the mildest loss, -1, and 29 wins in
    // 100 battles must give exactly 29. "Bog-Imp" has the same key as "BOG IMP", so the list keeps
    // its old entry.
    const pet = createPet(0, {
      battlePlayerWon: false,
      battles: 99,
      wins: 29,
      stageBattleOpponents: ["BOG IMP"],
    });
    expect(applyInteractiveBattleResult(pet, won)).toMatchObject({
      won: false,
      careDelta: -1,
      pathProgressed: false,
      winRatio: 29,
    });
    expect(pet).toMatchObject({ battles: 100, wins: 29, careScore: 49, stageBattleOpponents: ["BOG IMP"] });
  });

  // The ratio of 40 comes straight from the pet; recomputing it from zero battles would not give
  // that value.
  it("leaves the pet unchanged after an assisted battle", () => {
    const pet = createPet(0, {
      battlePlayerSnapshot: { battleRole: { kind: "quest-assisted" } },
      winRatio: 40,
    });
    expect(applyInteractiveBattleResult(pet, won)).toMatchObject({ won: true, careDelta: 0, winRatio: 40 });
    expect(pet).toMatchObject({ battles: 0, careScore: 50, _needsSave: false });
  });
});

describe("a shot of the three-hit battle", () => {
  // The first row equals the attacker's share of the total power, 30 / 40, and the second takes 8
  // off. Shares of 0.1 and 99.9 percent come out as 5 and 99, two powers of 0 as an even 50. The
  // last row shows the attributes pulling equal powers down to 18.
  it.each([
    { powers: [30, 10], attributes: ["Free", "Free"], deviceType: "bazok", modifier: 0, chance: 75 },
    { powers: [30, 10], attributes: ["Free", "Free"], deviceType: "gilov", modifier: -8, chance: 67 },
    { powers: [0, 0], attributes: ["Free", "Free"], deviceType: "bazok", modifier: 0, chance: 50 },
    { powers: [1, 999], attributes: ["Free", "Free"], deviceType: "bazok", modifier: 0, chance: 5 },
    { powers: [999, 1], attributes: ["Free", "Free"], deviceType: "wendal-x", modifier: 0, chance: 99 },
    { powers: [50, 50], attributes: ["Virus", "Vaccine"], deviceType: "gilov", modifier: 0, chance: 18 },
  ])("lands $chance times in 100 on $deviceType for $powers", ({ powers, attributes, chance, ...rest }) => {
    // The defaults satisfy the type checker; each row has two values.
    const [attackerPower = 0, defenderPower = 0] = powers;
    const [attackerAttribute = "", defenderAttribute = ""] = attributes;
    const shot = { attackerPower, defenderPower, attackerAttribute, defenderAttribute };
    expect(classicHitChance({ ...shot, ...rest, hitRateModifier: rest.modifier })).toBe(chance);
  });
});
