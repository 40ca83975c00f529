/*
 * Tests how dead pets become memories on an account's cards, and how these are replaced, erased,
 * bought and used in battle. All tests share one server, so each calls `tamer` for a fresh account
 * with helpers to give it pets and archive them. Accounts start with a single card, which is why a
 * second memory needs either a replacement or a purchase.
 */
import { afterAll, expect, it } from "vitest";
import type { PetSeed } from "../seeding";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

/**
 * Can be archived as it stands. Being dead is not enough, as the refusal tests show.
 */
const DEAD = { name: "Torvanax", isDead: true, battles: 4, winRatio: 75, trainingMastery: 60, strength: 4 };

let count = 0;
async function tamer() {
  // Usernames must differ, because the accounts of earlier tests are still on the server.
  count += 1;
  const client = await server.player(`keeper${count}`);
  async function give(seed: PetSeed = DEAD) {
    // Moves the clock on, so no two pets are given at the same moment.
    server.pass(1);
    return (await server.give(client, seed)).id;
  }
  // Returns the memories after archiving. A response without an inventory also gives an empty
  // list.
  const archive = async (petId: number, replaceMemoryId?: string) =>
    (await client.archiveOmbriMemory(petId, { replaceMemoryId })).ombriMemoryInventory?.memories ?? [];
  return { client, give, archive };
}

it("records a death once, and shows the memory with every pet of the account", async () => {
  const { client, give, archive } = await tamer();
  const petId = await give();
  const memories = await archive(petId);
  expect(memories).toMatchObject([{ name: "Torvanax", battleSnapshot: { battles: 4, winRatio: 75 } }]);
  // Archiving the same pet again must return the same memory and not ask for another card.
  expect(await archive(petId)).toEqual(memories);
  // The memory belongs to the account, so the state of a new, living pet shows it too.
  await give({});
  expect((await client.getActivePet()).state).toMatchObject({ ombriMemoryInventory: { memories } });
});

it.each([
  ["a living pet", { ...DEAD, isDead: false }],
  ["a pet below stage 3", { isDead: true }],
])("refuses %s", async (_, seed) => {
  const { give, archive } = await tamer();
  expect(await rejectionOf(archive(await give(seed)))).toMatchObject({ code: "BAD_OMBRI_MEMORY" });
});

it("overwrites or erases only a memory of the account that the request names", async () => {
  const { client, give, archive } = await tamer();
  const [first] = await archive(await give());
  const petId = await give({ ...DEAD, rosterId: "bazok-v2", name: "Heliorax" });
  // The only card is taken, and the request names no memory to overwrite.
  expect(await rejectionOf(archive(petId))).toMatchObject({ code: "OMBRI_MEMORY_CARD_REQUIRED" });
  const other = await tamer();
  // The memory exists but belongs to another account, so it must be reported just like an unknown
  // id.
  const stolen = other.client.eraseOmbriMemory(await other.give(), first?.id ?? "");
  // `rejectionOf` is applied to both requests before the first await, so neither rejection is left
  // unhandled meanwhile.
  for (const request of [stolen, archive(petId, "gone")].map(rejectionOf)) {
    expect(await request).toMatchObject({ code: "OMBRI_MEMORY_NOT_FOUND" });
  }
  const memories = await archive(petId, first?.id);
  expect(memories).toMatchObject([{ name: "Heliorax" }]);
  expect(
    (await client.eraseOmbriMemory(petId, memories[0]?.id ?? "")).ombriMemoryInventory?.memories,
  ).toEqual([]);
});

it("sells a card for Bits, once however often the request is repeated", async () => {
  const { client } = await tamer();
  server.setEconomy(client, { bits: 199_999 });
  // The argument is the capacity to reach, not a number of cards to add. That makes a repeat
  // harmless: 199,999 Bits drop to 99,999 once, and the second call finds capacity 2 already
  // reached.
  await client.buyOmbriMemoryCardWithBits(2);
  expect(await client.buyOmbriMemoryCardWithBits(2)).toMatchObject({
    economy: { bits: 99_999 },
    ombriMemoryInventory: { capacity: 2 },
  });
  expect(await rejectionOf(client.buyOmbriMemoryCardWithBits(3))).toMatchObject({ code: "NOT_ENOUGH_BITS" });
});

it("lets a pet fight with the power of a memory that its account holds", async () => {
  const { client, give, archive } = await tamer();
  const [memory] = await archive(await give());
  const petId = await give({ rosterId: "wendal", name: "Crestel" });
  const fight = (battleForm: string) =>
    client.startQuestBattle({
      petId,
      adventureId: "quorl-loader-map-1",
      areaIndex: 1,
      encounterIndex: 0,
      battleForm,
    });
  // A well-formed id that the account lacks and a form of an unknown kind give different errors.
  expect(await rejectionOf(fight("ombrimemory:gone"))).toMatchObject({ code: "BAD_OMBRI_MEMORY" });
  expect(await rejectionOf(fight("Torvanax"))).toMatchObject({ code: "BAD_BATTLE_FORM" });
  // The prefix also works in capitals.
  expect(await fight(`OMBRIMEMORY:${memory?.id}`)).toMatchObject({
    economy: { energy: 19 },
    attackerSnapshot: { name: "Torvanax", power: memory?.battleSnapshot.power },
  });
  // The memory lends its name and power to the battle only. The pet keeps its own name.
  expect((await client.getActivePet()).state).toMatchObject({ name: "Crestel" });
});
