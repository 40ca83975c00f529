/*
 * Plays story encounters and host choices through player clients on one shared server, so each
 * test signs in under names of its own. A test gives a pet prepared progress, sends requests that
 * must be refused, and then one that must succeed. That order matters: the success at the end also
 * shows that the refusals changed nothing it depends on.
 */
import { afterAll, expect, it } from "vitest";
import { rejectionOf, testServer } from "../testing";

const server = testServer();
afterAll(server.close);

const rosterId = "alien-crossover";
/**
 * A larva whose first contact is on record. Tests that leave the record out show what the server
 * withholds without it.
 */
const NILVASK = {
  rosterId,
  name: "Nilvask",
  questStoryRecords: {
    "alien-crossover:first-contact": { unlocked: true, completed: true, replayable: true },
  },
};

it("resolves only a story that the pet has reached", async () => {
  const client = await server.player("mira");
  const adventureId = "alien-little-shadow";
  const { id: petId } = await server.give(client, {
    rosterId,
    name: "Jessal Child",
    questAdventureProgress: { "alien-incident-records": [1] },
  });
  // Valid as it stands. Each case below spoils a few fields, and the last call sends it unchanged.
  const story = {
    petId,
    adventureId,
    areaIndex: 1,
    encounterIndex: 0,
    choices: [],
    stateRevision: 1,
    encounterId: `${adventureId}:area-1:story-little-shadow`,
  };
  const farmDeck = "alien-host-frontier-pastoral";
  for (const [wrong, code] of [
    [{ areaIndex: 0 }, "UNKNOWN_ENCOUNTER"],
    [{ encounterId: "other" }, "UNKNOWN_ENCOUNTER"],
    [{ adventureId: "other" }, "UNKNOWN_ENCOUNTER"],
    [
      { areaIndex: 2, encounterIndex: 1, encounterId: `${adventureId}:area-2:battle-jessal-child-echo` },
      "UNKNOWN_ENCOUNTER",
    ],
    [
      { areaIndex: 3, encounterIndex: 2, encounterId: `${adventureId}:area-3:story-return-signal` },
      "BAD_QUEST_BATTLE_REWARD",
    ],
    [{ adventureId: farmDeck, encounterId: `${farmDeck}:area-1:event-sheep-born-runner` }, "QUEST_LOCKED"],
    [{ stateRevision: 0 }, "STALE_PET_STATE"],
  ] as const) {
    expect(await rejectionOf(client.resolveQuestStoryEncounter({ ...story, ...wrong }))).toMatchObject({
      code,
    });
  }
  // The refusals left the revision at 1, so this call is still current and moves it to 2. One
  // encounter done in area 1 opens area 2.
  expect(await client.resolveQuestStoryEncounter(story)).toMatchObject({
    stateRevision: 2,
    result: {
      projection: {
        questAdventureProgress: { [adventureId]: [1, 0, 0] },
        questAreaUnlocks: { [adventureId]: 2 },
      },
    },
  });
});

it("fights the farm deck's battle where the choice puts it, and not without a choice", async () => {
  const client = await server.player("noor");
  const adventureId = "alien-host-frontier-pastoral";
  const { id: petId } = await server.give(client, {
    rosterId,
    name: "Queen",
    questAdventureProgress: { "alien-little-shadow": [1, 2, 3] },
  });
  const story = {
    petId,
    adventureId,
    areaIndex: 1,
    encounterIndex: 0,
    stateRevision: 1,
    encounterId: `${adventureId}:area-1:event-sheep-born-runner`,
  };
  // The path stops at the missing choice before it reaches the battle, so no energy is spent here.
  expect(await rejectionOf(client.resolveQuestStoryEncounter({ ...story, choices: [] }))).toMatchObject({
    code: "UNKNOWN_CHOICE",
  });
  const choices = [{ choiceId: "farmDeckResponse", optionId: "lure" }];
  expect((await client.resolveQuestStoryEncounter({ ...story, choices })).result?.battle).toMatchObject({
    background: "eidolon-medlab.png",
    defenderSnapshot: { name: "SHEEP-BORN RUNNER" },
    economy: { energy: 19 },
  });
});

it("takes from a save only a host that is unlocked, and only once", async () => {
  const client = await server.player("odile");
  let { id, state } = await server.give(client, {
    ...NILVASK,
    questStoryUnlocks: { [rosterId]: ["host:engineer"] },
  });
  // The cases build on each other, and the third value is the host that the pet has after the
  // save. "human" with `royal` asks for "human-royal", which is not on offer. Once the engineer is
  // taken, even a plain "human" changes nothing.
  for (const [host, royal, kept] of [
    ["sevrath", false, null],
    ["pyrrel", false, null],
    ["human", true, null],
    ["engineer", false, "engineer"],
    ["human", false, "engineer"],
  ] as const) {
    // Besides the host, the save claims another origin and unlocks that the pet never earned. Both
    // must come back as the server had them.
    const forged = {
      alienLineage: { origin: "spore", host, royal, succession: null },
      questStoryUnlocks: { [rosterId]: ["host:sevrath", "royal-chamber"] },
    };
    await client.savePetState(id, { ...state, ...forged });
    // Reads back what the server kept, so that the next save starts from it and not from the
    // forged state.
    ({ state } = await client.getActivePet());
    expect(state.alienLineage).toMatchObject({ origin: "lunnoch", host: kept, royal: false });
    expect(state.questStoryUnlocks).toEqual({ [rosterId]: ["host:engineer"] });
  }
});

// All three saves keep the host that they name and differ only in whether the wait ends.
it.each([
  ["Nilvask", "human", NILVASK, true],
  ["Nilvask", "human", {}, false],
  ["Hollix", "cat", NILVASK, false],
])(
  "a save that names a host for %s (%s) ends its wait only if the story says so (%#)",
  async (name, host, story, isReady) => {
    // The number of story fields tells the two Nilvask rows apart: "hostNilvask3" and
    // "hostNilvask0".
    const client = await server.player(`host${name}${Object.keys(story).length}`);
    const { id, state } = await server.give(client, { ...story, rosterId, name });
    const saved = await client.savePetState(id, { ...state, alienLineage: { ...state.alienLineage!, host } });
    expect(saved.state?.alienLineage?.host).toBe(host);
    // Without a date this is NaN, and NaN <= now is false, so a missing date counts as not ready.
    const readyAt = Date.parse(saved.state?._serverCompetitiveIdentity?.evolutionReadyAt ?? "");
    expect(readyAt <= server.now()).toBe(isReady);
  },
);

it("consumes only the account's own stored Pyrrel, for a larva without a host", async () => {
  const [client, stranger] = [await server.player("pia"), await server.player("quinn")];
  const foreign = await server.give(stranger, { name: "Pyrrel" });
  const [other, host, spare] = [
    await server.give(client, { name: "Moggurn" }),
    await server.give(client, { name: "Pyrrel" }),
    await server.give(client, { name: "Pyrrel" }),
  ];
  // In the first cycle, the story offers no host but the human.
  let { id } = await server.give(client, { rosterId, name: "Nilvask" });
  // Reads `id` at each call, so it follows the larva that is given later. The default revision 0
  // is accepted for any state, unlike the 99 below.
  const consume = ({ id: storedPetId }: { id: number }, expectedRevision = 0) =>
    client.consumeStoredHost(id, { storedPetId, expectedRevision });
  expect(await rejectionOf(consume(host))).toMatchObject({ code: "HOST_NOT_NEEDED" });
  await client.deletePet(id);

  ({ id } = await server.give(client, NILVASK));
  expect(await rejectionOf(consume(foreign))).toMatchObject({ status: 404 });
  expect(await rejectionOf(consume(other))).toMatchObject({ code: "BAD_HOST" });
  expect(await rejectionOf(consume(host, 99))).toMatchObject({ code: "STALE_SIMULATION_STATE" });
  expect((await consume(host)).activePet?.state.alienLineage?.host).toBe("pyrrel");
  expect(await rejectionOf(consume(spare))).toMatchObject({ code: "HOST_NOT_NEEDED" });
  // Only the consumed Pyrrel is gone. The spare outlived its refusal.
  expect((await client.listPets()).pets?.map((pet) => pet.id).sort()).toEqual(
    [other.id, spare.id, id].sort(),
  );
});
