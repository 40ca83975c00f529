/*
 * Runs the economy end to end through a test client: daily chests, the prize wheel, items, play
 * rewards and the account's energy. The tests share one server and its clock, which server.pass
 * moves by a number of seconds, or back if it is negative. Each test therefore uses a player of
 * its own and depends on the time that has passed, not on a certain date.
 */
import { afterAll, expect, it } from "vitest";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const DAY = 86_400;

it("pays one chest a day, with a spin on the last day of the cycle", async () => {
  const client = await server.player("mira");
  expect(await client.getPrizeWheel()).toMatchObject({ status: { spins: 0, canSpin: false } });
  expect(await rejectionOf(client.spinPrizeWheel())).toMatchObject({ code: "NO_SPINS" });
  // The cycle day is the same before and after the claim, and moves on once the day has passed.
  for (let day = 1; day <= 7; day += 1) {
    expect(await client.getDailyReward()).toMatchObject({ status: { canClaim: true, cycleDay: day } });
    expect(await client.claimDailyReward()).toMatchObject({ claimed: true, status: { cycleDay: day } });
    expect(await client.claimDailyReward()).toMatchObject({ claimed: false });
    server.pass(DAY);
  }
  // The track adds up to 100 + 150 + 200 + 250 + 150 + 500 Bits, with one battery on day 3 and
  // another on day 6.
  expect(await client.getEconomy()).toMatchObject({ economy: { bits: 1350, inventory: { battery: 2 } } });

  const { spun, reward, status } = await client.spinPrizeWheel();
  expect([spun, status?.spins]).toEqual([true, 0]);
  // The reward carries its own position, so it must equal the entry that the day's wheel has
  // there.
  expect(status?.wheel[reward?.wheelIndex ?? -1]).toEqual(reward);
});

it("sells items for Bits and applies them to a pet", async () => {
  const client = await server.player("theo");
  const pet = await server.give(client, { name: "Tuffip", stage: 2, careMistakes: 2 });
  expect(await rejectionOf(client.purchaseWithBits("care_cleaner"))).toMatchObject({
    code: "NOT_ENOUGH_BITS",
  });
  expect(await rejectionOf(client.purchaseWithBits("bits_pack_max"))).toMatchObject({ code: "UNKNOWN_SKU" });
  expect(await rejectionOf(client.purchaseWithBits("energy_full"))).toMatchObject({ code: "ENERGY_FULL" });
  // Five chests pay 700 Bits and one battery. The cleaner then leaves 200, so it costs 500.
  for (let day = 0; day < 5; day += 1) {
    await client.claimDailyReward();
    server.pass(DAY);
  }
  const bought = await client.purchaseWithBits("care_cleaner");
  expect(bought).toMatchObject({ economy: { bits: 200, inventory: { care_cleaner: 1 } } });

  // Sends the revision from before the first use each time. That use raises the revision to 2, so
  // repeating it is refused as stale instead of being applied twice.
  const use = () => client.useItem("care_cleaner", pet.id, { stateRevision: pet.stateRevision ?? 0 });
  const used = await use();
  expect(used).toMatchObject({ pet: { state: { careMistakes: 1 }, stateRevision: 2 } });
  // The cleaner is used up. The battery comes from the third chest, and the revive backup is what
  // an account starts with.
  expect(used.economy).toHaveProperty("inventory", { battery: 1, revive_backup: 1 });
  expect(await rejectionOf(use())).toMatchObject({ code: "STALE_PET_STATE" });
  const pets = await client.listPets();
  expect(pets.pets?.[0]?.state).toMatchObject({ careMistakes: 1 });
});

it("pays each bubble level once a day, capped at the number of bubbles spawned", async () => {
  const client = await server.player("alma");
  expect(await client.claimPlayLevelReward(10, 37)).toMatchObject({ claimed: true, reward: { bits: 15 } });
  // The second claim leaves the balance at the 15 Bits of the first.
  expect(await client.claimPlayLevelReward(10, 37)).toMatchObject({ claimed: false, economy: { bits: 15 } });
  // A level that pays nothing still counts as claimed.
  expect(await client.claimPlayLevelReward(7, 50)).toMatchObject({ claimed: true, reward: { bits: 0 } });
  // A billion reported pops are cut down to what the level can spawn.
  const { reward } = await client.claimPlayLevelReward(20, 1e9);
  expect(reward?.bits).toBeLessThan(30);
  server.pass(DAY);
  expect(await client.claimPlayLevelReward(10, 10)).toMatchObject({ claimed: true, reward: { bits: 5 } });
});

it("keeps a battery's energy even if the page closes before its next save", async () => {
  const client = await server.player("bea");
  server.setEconomy(client, { energy: 3, inventory: { battery: 1 } });
  const pet = await server.give(client, { name: "Torvane", energy: 3 });
  const used = await client.useItem("battery", pet.id, { stateRevision: pet.state._serverStateRevision });
  // The battery changes the account's energy, so the response brings no new pet state.
  expect(used.pet).toBeUndefined();
  server.pass(600);
  // The pet was given 3 energy and never saved since, so the catch-up has to take the battery into
  // account.
  expect((await client.getActivePet({ catchUp: true })).state.energy).toBe(20);
  expect((await client.getEconomy()).economy).toMatchObject({ energy: 20 });
});

it("restores spent energy during sleep, even if the page closed before its next save", async () => {
  const client = await server.player("noa");
  await server.give(client, { name: "Torvane" });
  await client.spendEnergy(1);
  // No save reports any sleep here, so the catch-up itself must restore the point that was spent.
  server.pass(24 * 3600);
  expect((await client.getActivePet({ catchUp: true })).state.energy).toBe(20);
});

it("keeps bought energy until the page has seen it, however late it saves", async () => {
  const client = await server.player("una");
  server.setEconomy(client, { energy: 3, bits: 200 });
  const pet = await server.give(client, { name: "Torvane", energy: 3 });
  let { state } = pet;
  // Saves a minute later with the energy that the page believes it has, then continues from the
  // state that the server returned.
  async function saveLater(energy: number) {
    server.pass(60);
    const response = await client.savePetState(pet.id, { ...state, energy });
    state = response.state ?? state;
    return response.economy;
  }
  // Both responses are lost.
  await client.purchaseWithBits("energy_one");
  await client.purchaseWithBits("energy_one");
  // The page still reports 3, but a saved state can't lower the account's energy, so both bought
  // points remain.
  expect(await saveLater(3)).toMatchObject({ energy: 5, bits: 0 });
  // Now the page reports the 5 it was told of, which must not be added as a gain.
  expect(await saveLater(5)).toMatchObject({ energy: 5 });
});

it("restores energy during sleep although the server's clock ran ahead for a while", async () => {
  // The account is created while the clock is ahead, so the time up to which its sleep is settled
  // lies 30 days in the future once the clock returns.
  server.pass(30 * DAY);
  const client = await server.player("ida");
  const { id, state } = await server.give(client, { name: "Torvane" });
  await client.spendEnergy(15);
  server.pass(-30 * DAY);
  // This read pulls that time back to the present. If it came after the hour of sleep below, that
  // hour would not count.
  await client.getEconomy();
  // Takes a running total of points restored, not a gain: after 3, a total of 6 adds another 3.
  const sleepUntil = async (points: number) => {
    const { stateRevision = 0 } = await client.getActivePet();
    const slept = { _sleepEnergyTotalPoints: points, _serverStateRevision: stateRevision };
    return (await client.savePetState(id, { ...state, ...slept, lastPlayed: server.now() })).economy;
  };
  server.pass(3600);
  // 20 energy less the 15 spent leaves 5, and 3 points of sleep make 8.
  expect(await sleepUntil(3)).toMatchObject({ energy: 8 });
  server.pass(3600);
  expect(await sleepUntil(6)).toMatchObject({ energy: 11 });
});
