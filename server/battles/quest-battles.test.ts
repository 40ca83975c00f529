/*
 * Exercises quest battles and reward claims through a client and compares the responses with what
 * the server has stored. `quester` makes a new player with one pet, and its `fight` starts a
 * battle and adds a `claim` bound to that encounter and attempt. Except for the seed test, the
 * cases share one server, so they use players of their own to keep pets and economies apart. Days
 * are passed and economies set on the server itself, which lets a test meet the payment limits one
 * at a time.
 */
import { afterAll, expect, it, onTestFinished, vi } from "vitest";
import { buildRosterCatalog } from "../../src/core/catalogue/roster-catalogue";
import { areaEncounters } from "../../src/core/quests/encounters";
import { buildInitialSave } from "../../src/core/saving/initial-save";
import { canonicalRosters } from "../../src/data/built-in/canonical-rosters";
import { areaFRules } from "../../src/data/built-in/roster-tables";
import { SKU } from "../../src/data/economy";
import type { Identity } from "../pets/pets";
import type { PetSeed } from "../seeding";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

/**
 * In seconds: 24 × 3,600 = 86,400.
 */
const DAY = 86_400;
const ISLAND = "bazok-zabro-island";
/** Wins every battle of the first areas. */
const CHAMPION = { name: "Torvanax" };
const TRAINED = {
  strength: 4,
  hunger: 4,
  effort: 4,
  careScore: 100,
  trainingCount: 99,
  trainingMastery: 999,
};
/**
 * The progress list starts with area 1, so `at(1, [3])` means three wins in area 1, which leaves
 * its encounter 3 as the next one. `at(2, [4, 1])` means four wins in area 1 and one in area 2.
 */
const at = (areaIndex: number, progress: number[]): PetSeed => ({
  questAdventureProgress: { [ISLAND]: progress },
  questAreaUnlocks: { [ISLAND]: areaIndex },
});

let count = 0;
async function quester(seed: PetSeed) {
  // Keeps player names distinct: quester1, quester2 and so on.
  count += 1;
  const client = await server.player(`quester${count}`);
  const { id: petId } = await server.give(client, seed);
  const place = (areaIndex: number, encounterIndex: number) => ({
    petId,
    adventureId: ISLAND,
    areaIndex,
    encounterIndex,
  });
  return {
    client,
    petId,
    place,
    // A test that passes its own `requestKey` can send the same request twice; see the test of
    // repeated requests.
    async fight(area: number, encounter: number, requestKey = "") {
      const battle = await client.startQuestBattle({ ...place(area, encounter), requestKey });
      const attemptId = battle.attempt?.id ?? "";
      return {
        ...battle,
        attemptId,
        // A function rather than a result, so a test can claim late or repeatedly with the same
        // attempt id.
        claim: () => client.claimQuestBattleReward({ ...place(area, encounter), attemptId }),
      };
    },
    stored: async () => (await client.getActivePet()).state,
  };
}

it("does not draw its seeds with Math.random, whose next numbers could be computed from them", async () => {
  // A seed taken from the mocked function would be the same in both battles, so two different
  // seeds show that they come from another source.
  vi.spyOn(Math, "random").mockReturnValue(0);
  const unseeded = testServer({ isSeeded: false });
  // Registered before the first request, so that a failing assertion cannot leave `Math.random`
  // mocked for the tests that follow.
  onTestFinished(() => {
    unseeded.close();
    vi.restoreAllMocks();
  });
  const client = await unseeded.player("mira");
  const { id: petId } = await unseeded.give(client, CHAMPION);
  const seedOf = async () =>
    (await client.startQuestBattle({ petId, adventureId: ISLAND, areaIndex: 1, encounterIndex: 0 })).result
      ?.seed;
  expect(await seedOf()).not.toBe(await seedOf());
});

it("keeps a map locked when a save names it under another campaign", async () => {
  const { client, petId, place, stored } = await quester(CHAMPION);
  const adventureId = "quorl-loader-map-2";
  // The save claims to be on the locked map already, but names the family of the island campaign.
  // The battle must still be refused.
  const cursor = { questAdventureId: adventureId, questAdventureFamily: "zabro-island" };
  await client.savePetState(petId, { ...(await stored()), ...cursor });
  const battle = client.startQuestBattle({ ...place(1, 0), adventureId, requestKey: "" });
  expect(await rejectionOf(battle)).toMatchObject({ code: "QUEST_LOCKED" });
});

it("refuses a request that arrives minutes after the press, unless that battle has been fought", async () => {
  const { client, place, stored } = await quester(CHAMPION);
  // `askedAt` is in milliseconds: a delay of 180 puts the press 180,000 ms before the server's
  // time.
  const start = (requestKey: string, delaySeconds: number) =>
    client.startQuestBattle({ ...place(1, 0), requestKey, askedAt: server.now() - delaySeconds * 1000 });
  expect(await rejectionOf(start("battle:quest:1", 180))).toEqual({ status: 410, code: "REQUEST_LAPSED" });
  // The refusal must come before the battle is counted and before energy is spent.
  expect(await stored()).toMatchObject({ battles: 0, energy: 20 });
  const { result } = await start("battle:quest:1", 60);
  // The key was used by the battle just fought, so its result is returned although the press now
  // seems two hours old. The counts below show that no second battle took place.
  expect(await start("battle:quest:1", 7200)).toMatchObject({ result });
  expect(await stored()).toMatchObject({ battles: 1, energy: 19 });
});

it("fights a repeated request once, and reports the present economy with it", async () => {
  const { client, fight, stored } = await quester(CHAMPION);
  const { careScore } = await stored();
  const first = await fight(1, 0, "battle:quest:1");
  expect(first).toMatchObject({ economy: { energy: 19 }, defenderSnapshot: { name: "Hartil", power: 10 } });
  // The repeat has to be answered from stored data, not from the memory of the process that fought
  // the battle.
  server.restart();
  // Changing the bits between the two requests tells the stored battle from the current economy:
  // the repeat returns the old result with 77 bits, and energy stays at 19 instead of falling to
  // 18.
  server.setEconomy(client, { bits: 77 });
  const again = await fight(1, 0, "battle:quest:1");
  expect(again).toMatchObject({
    result: first.result,
    attempt: first.attempt,
    economy: { energy: 19, bits: 77 },
  });
  const state = await stored();
  // `careScore` is unchanged because the server leaves the care effects of a battle to the page.
  expect(state).toMatchObject({ battles: 1, wins: 1, careScore });
  expect(state.questAdventureProgress?.[ISLAND]?.[0]).toBe(1);
});

it("opens the next area after a boss, and pays for it once in each life", async () => {
  const { client, petId, fight, stored } = await quester({ ...CHAMPION, ...at(1, [3]) });
  const boss = await fight(1, 3);
  expect(boss.attempt?.pathUnlocked).toBe(true);
  const paid = await boss.claim();
  expect(paid).toMatchObject({ claimed: true, reward: { encounterName: "Tinderkit", batteries: 1 } });
  expect(paid.economy).toMatchObject({ bits: paid.reward?.bits, inventory: { [SKU.BATTERY]: 1 } });
  // The first repeat claims the same attempt again, the second a new win over the same boss.
  // Neither may add bits.
  for (const repeat of [boss, await fight(1, 3)]) {
    expect(await repeat.claim()).toMatchObject({ claimed: false, economy: { bits: paid.reward?.bits } });
  }

  // The grown state is kept so that it can be put back after the rebirth; the new life then has a
  // pet that is able to beat the boss again.
  const grown = await stored();
  const { stateRevision } = server.changePet(client, petId, { isDead: true });
  const egg = buildInitialSave(canonicalRosters, "bazok-v1", {}, server.now());
  await client.savePetState(petId, { ...egg, _serverStateRevision: stateRevision }, { rebirth: true });
  const identity = grown._serverCompetitiveIdentity as Identity;
  server.changePet(client, petId, { ...grown, authority: { identity } });
  // The new life has no reward recorded for this boss, but the account was already paid for it
  // today. Once a day has passed, neither rule stands in the way.
  const sameDay = await fight(1, 3);
  expect(await sameDay.claim()).toMatchObject({ claimed: false });
  server.pass(DAY);
  expect((await (await fight(1, 3)).claim()).claimed).toBe(true);
});

it("pays an account once a day for each encounter, whichever of its pets wins", async () => {
  const { client, fight, place } = await quester(CHAMPION);
  const paid = await (await fight(1, 0)).claim();
  const { id: petId } = await server.give(client, CHAMPION);
  const claimNext = async (encounter: number) => {
    // `petId` comes last so that it replaces the first pet's id from `place`.
    const position = { ...place(1, encounter), petId };
    const { attempt } = await client.startQuestBattle(position);
    return client.claimQuestBattleReward({ ...position, attemptId: attempt?.id ?? "" });
  };
  // The second pet is refused by the account's daily list, before anything is recorded for the pet
  // itself. That is why the same encounter can pay it on the next day.
  expect(await claimNext(0)).toMatchObject({ claimed: false, economy: { bits: paid.reward?.bits } });
  expect(await claimNext(1)).toMatchObject({ claimed: true });
  server.pass(DAY);
  expect(await claimNext(0)).toMatchObject({ claimed: true });
});

it("makes the day's roll itself, whatever a save says", async () => {
  const { client, petId, place, stored } = await quester({ rosterId: "gilov-xa", name: "Furnadon" });
  const rollOf = async (): Promise<number> =>
    (await client.startQuestBattle({ ...place(1, 0), requestKey: "" })).attackerSnapshot?.gilovQuestWubo ?? 0;
  const roll = await rollOf();
  // Differs from the real roll whatever that is: 3 gives 4, and 7 gives 1. A server that accepted
  // the saved value would therefore show a different number.
  const forged = { gilovQuestWubo: (roll % 7) + 1 };
  // From the earliest time zone to the latest, in which it is another day.
  for (const _playerTimezoneOffsetMinutes of [-840, -420, 0, 420, 720]) {
    await client.savePetState(petId, { ...(await stored()), ...forged, _playerTimezoneOffsetMinutes });
    expect(await rollOf()).toBe(roll);
  }
});

it("pays nothing for a win by a keepsake", async () => {
  const { fight } = await quester({ ...CHAMPION, authority: { imported: true } });
  const { result, claim } = await fight(1, 0);
  // The win itself has to be real, or the unpaid claim would prove nothing about keepsakes.
  expect(result?.attackerWon).toBe(true);
  expect(await claim()).toMatchObject({ claimed: false, economy: { bits: 0 } });
});

it("keeps the rewards of an earlier life only as long as its battles", async () => {
  const { client, petId, fight } = await quester(CHAMPION);
  // Reads the table directly, because no response tells which lives still have reward records.
  const livesPaid = () =>
    server.database().all("SELECT life FROM quest_rewards WHERE pet_id = ? ORDER BY life", petId);
  // Both attempts belong to life 0, but only the first is claimed. The other stays behind as a
  // possible late claim.
  const [paid, unpaid] = [await fight(1, 0), await fight(1, 0)];
  await paid.claim();
  server.changePet(client, petId, { authority: { life: 1 } });
  // Without a new day, the account's daily limit would refuse the claim in life 1, and no record
  // would be made for it.
  server.pass(DAY);
  await (await fight(1, 0)).claim();
  expect(livesPaid()).toEqual([{ life: 0 }, { life: 1 }]);
  expect((await unpaid.claim()).claimed).toBe(false);
  server.setEconomy(client, { energy: 20 });
  // An attempt list holds 20 per pet, so these battles push out those of life 0. The oldest life
  // left is then 1, and the reward record of life 0 goes too.
  for (let battle = 0; battle < 20; battle += 1) await fight(1, 0);
  expect(livesPaid()).toEqual([{ life: 1 }]);
  // The late claim now fails because its attempt is gone, so dropping the record of life 0 does
  // not open a second payment.
  expect((await unpaid.claim()).claimed).toBe(false);
});

it("pays nothing for a loss, for another encounter or for another player's attempt", async () => {
  const loser = await quester({ name: "Pyrrel", ...at(16, []) });
  const lost = await loser.fight(16, 0);
  expect(await lost.claim()).toMatchObject({ claimed: false, projection: { battles: 1, wins: 0 } });

  const winner = await quester(CHAMPION);
  const { attemptId } = await winner.fight(1, 0);
  // The attempt is the winner's own, but it was fought at 1:0 and is claimed for 1:3.
  expect((await winner.client.claimQuestBattleReward({ ...winner.place(1, 3), attemptId })).claimed).toBe(
    false,
  );
  // Here the encounter matches, but attempts are looked up together with the pet's id, and the
  // loser's pet has no such attempt.
  expect((await loser.client.claimQuestBattleReward({ ...loser.place(1, 0), attemptId })).claimed).toBe(
    false,
  );
  // Naming the winner's pet does not help either: a pet is loaded for the account that asks, so
  // this is an error and not just an unpaid claim.
  const stolen = loser.client.claimQuestBattleReward({ ...winner.place(1, 0), attemptId });
  expect(await rejectionOf(stolen)).toMatchObject({ status: 404 });
});

// With one win in area 2, the open encounter is 2:1. The first row skips ahead within that area
// and the second goes to a later area; both must be directed to 2:1.
it.each([
  [2, 2, 2, 1],
  [5, 0, 2, 1],
])(
  "names the next open encounter instead of fighting %i:%i",
  async (area, encounter, nextAreaIndex, nextEncounterIndex) => {
    const { fight } = await quester({ ...CHAMPION, ...at(2, [4, 1]) });
    await expect(fight(area, encounter)).rejects.toMatchObject({
      code: "BAD_QUEST_BATTLE_REWARD",
      details: { nextAreaIndex, nextEncounterIndex },
    });
  },
);

// The columns are the expected code, the pet, the changes to a request for 1:0, and the energy
// before it. Only the energy case starts at 0, so the other rows cannot be refused for lack of
// energy.
it.each<[string, PetSeed, object, number]>([
  ["PET_CANNOT_BATTLE", { name: "Tuffip" }, {}, 5],
  ["PET_CANNOT_BATTLE", { ...CHAMPION, isDead: true }, {}, 5],
  ["NOT_ENOUGH_ENERGY", CHAMPION, {}, 0],
  ["UNKNOWN_ENCOUNTER", CHAMPION, { adventureId: "nowhere" }, 5],
  ["UNKNOWN_ENCOUNTER", CHAMPION, { areaIndex: 0 }, 5],
  ["BAD_BATTLE_FORM", CHAMPION, { battleForm: "Aurothane" }, 5],
])("refuses with %s and takes no energy", async (code, seed, request, energy) => {
  const { client, place } = await quester(seed);
  server.setEconomy(client, { energy });
  expect(await rejectionOf(client.startQuestBattle({ ...place(1, 0), ...request }))).toMatchObject({ code });
  expect(await client.getEconomy()).toMatchObject({ economy: { energy } });
});

it.each([false, true])("each win over the sky makes an evolution due (keepsake: %s)", async (imported) => {
  const rosterId = "quac-qmr";
  const { sources = [], target } = areaFRules[rosterId] ?? {};
  const adventureId = "quac-qasseth-sky";
  const adventures =
    buildRosterCatalog({ canonicalRosters, legacyRosters: [] }).rosters.find(({ id }) => id === rosterId)
      ?.questAdventures ?? [];
  // Counts the encounters of each area, which gives progress with every area of every adventure
  // cleared.
  const cleared = adventures.map(
    ({ id, areas }) => [id, areas.map((area) => areaEncounters(area).length)] as const,
  );
  const questAdventureProgress = Object.fromEntries(cleared);
  const { client, petId, stored } = await quester({
    rosterId,
    name: sources[0],
    questAdventureProgress,
    authority: { imported },
    ...TRAINED,
  });
  // Points at the last encounter of area 1: with four encounters, the index is 3.
  const place = {
    petId,
    adventureId,
    areaIndex: 1,
    encounterIndex: (questAdventureProgress[adventureId]?.[0] ?? 0) - 1,
  };

  const claims = [];
  // Battles can be lost, so this repeats until two wins are claimed, with 200 tries as a stop.
  // Energy is refilled each time because each battle takes some.
  for (let battle = 0; battle < 200 && claims.length < 2; battle += 1) {
    server.setEconomy(client, { energy: 1 });
    const { attempt, result } = await client.startQuestBattle(place);
    if (result?.attackerWon)
      claims.push(await client.claimQuestBattleReward({ ...place, attemptId: attempt?.id ?? "" }));
  }
  // The first claim pays unless the pet is a keepsake, and the second falls under the daily limit.
  // Both must name the evolution, which does not depend on payment.
  expect(claims).toMatchObject(
    [!imported, false].map((claimed) => ({ claimed, evolution: { targetName: target } })),
  );
  const { _quacAreaFImmediateTarget, _serverCompetitiveIdentity: identity } = await stored();
  expect(_quacAreaFImmediateTarget).toBe(target);
  expect(Date.parse(identity?.evolutionReadyAt ?? "")).toBeLessThanOrEqual(server.now());
});
