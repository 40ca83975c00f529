/*
 * Checks how a page's pending changes are rebased onto the server's copy of a pet, and which
 * revision may replace another. Most cases pass two small records to `reconcileStaleState` and
 * read back the merged state and the retry flag. Without `_serverCareAuthority` in the remote
 * record, queued care makes the merge compare both sides' values; with it, the unsettled care is
 * first replayed onto the server's numbers. The cases share no state, so their order is free.
 */
import { describe, expect, it } from "vitest";
import { TEST_NOON } from "../testing";
import { canReplaceState, inheritServerStateRevision, reconcileStaleState } from "./reconciliation";

describe("a local state rebased onto a newer server state", () => {
  it("keeps its command fields and takes the rest from the server", () => {
    const local = {
      id: 7,
      _serverStateRevision: 15,
      hunger: 1,
      battleHits: 2,
      _careActionSequence: 7,
      _careSyncRequired: true,
      _pendingCareActions: [
        { id: "a", sequence: 5, payload: { hunger: 2 } },
        { id: "b", sequence: 6 },
        { id: " ", sequence: 7 },
      ],
      _pendingStoryEvolution: null,
    };
    // The sequence becomes the larger of 7 and 9, and `hunger` stays 3, since the queued entries
    // have no type that would select a care merge.
    const remote = {
      cloudPetId: 7,
      stateRevision: 12,
      hunger: 3,
      trainingDifficulty: 2,
      _careActionSequence: 9,
      _careSyncRequired: false,
      _pendingCareActions: [{ id: "a", sequence: 5, payload: {} }],
    };
    const result = reconcileStaleState(local, remote);
    // The revision is the server's 12 although the page had 15. Entry "a" keeps the local payload,
    // and the entry with a blank id is dropped.
    expect(result).toEqual({
      shouldRetry: true,
      state: {
        ...remote,
        id: 7,
        _serverStateRevision: 12,
        _careSyncRequired: true,
        _pendingCareActions: local._pendingCareActions.slice(0, 2),
        _pendingStoryEvolution: null,
        battleHits: 2,
      },
    });
    // The merge works on a copy, so the caller's remote queue must not grow.
    expect(remote._pendingCareActions).toHaveLength(1);
  });

  // In the second case the server's hunger of 4 wins, yet a retry is due because the queued action
  // is still missing from the server's copy.
  it.each([
    { care: "feed-meat", localFields: { hunger: 3 }, remoteFields: { hunger: 2 }, merged: { hunger: 3 } },
    { care: "feed-meat", localFields: { hunger: 3 }, remoteFields: { hunger: 4 }, merged: { hunger: 4 } },
    {
      care: "clean",
      localFields: { poopCount: 0, poopPositions: [] },
      remoteFields: { poopCount: 1, poopPositions: [{ x: 9 }] },
      merged: { poopCount: 0, poopPositions: [] },
    },
    {
      care: "heal",
      localFields: { isSick: false },
      remoteFields: { isSick: true },
      merged: { isSick: false },
    },
    {
      care: "set-lights",
      localFields: { lightsOn: false },
      remoteFields: { lightsOn: true },
      merged: { lightsOn: false },
    },
  ])("keeps the effect of an unsent $care", ({ care, localFields, remoteFields, merged }) => {
    const action = { id: "a", sequence: 1, type: care, occurredAt: 1, payload: {} };
    const result = reconcileStaleState(
      { id: 7, ...localFields, _pendingCareActions: [action] },
      { id: 7, ...remoteFields },
    );
    expect(result).toMatchObject({ shouldRetry: true, state: merged });
    // Without a queued action, nothing backs the local value and the server's stands.
    expect(reconcileStaleState({ id: 7, ...localFields }, { id: 7, ...remoteFields }).state).toMatchObject(
      remoteFields,
    );
  });

  // Food adds to the server's number: 3 + 1 gives 4 hearts, while 4 + 1 is capped at 4 and the
  // weight still rises. Settling "1" covers the earlier "0" as well, so no gain is left; settling
  // "0" leaves one.
  it.each([
    {
      care: ["feed-meat"],
      settled: [],
      remoteFields: { hunger: 3, weight: 9 },
      merged: { hunger: 4, weight: 10 },
    },
    {
      care: ["feed-meat"],
      settled: [],
      remoteFields: { hunger: 4, weight: 9 },
      merged: { hunger: 4, weight: 10 },
    },
    {
      care: ["feed-protein", "feed-protein"],
      settled: [],
      remoteFields: { strength: 1 },
      merged: { strength: 3 },
    },
    { care: ["feed-meat", "feed-meat"], settled: ["1"], remoteFields: { hunger: 2 }, merged: { hunger: 2 } },
    { care: ["feed-meat", "feed-meat"], settled: ["0"], remoteFields: { hunger: 2 }, merged: { hunger: 3 } },
  ])(
    "replays $care after the settled actions $settled onto $remoteFields",
    ({ care, settled, remoteFields, merged }) => {
      const actions = care.map((type, index) => ({
        id: String(index),
        sequence: index + 1,
        type,
        occurredAt: 1,
        payload: {},
      }));
      // The local values are low so that a merged number can only come from the replay.
      const local = { id: 7, hunger: 1, strength: 1, weight: 1, _pendingCareActions: actions };
      const remote = { id: 7, ...remoteFields, _serverCareAuthority: { settledActionIds: settled } };
      expect(reconcileStaleState(local, remote)).toMatchObject({ shouldRetry: true, state: merged });
    },
  );

  // Age is measured back from the server's `lastPlayed`. One minute is within the allowed overlap,
  // so 2 + 1 gives 3; after two days the entry goes, and the local hunger of 3 with it.
  it.each([
    ["just before the server's last tick is replayed", TEST_NOON - 60_000, { hunger: 3, queued: 1 }],
    ["days ago is dropped", TEST_NOON - 2 * 86_400_000, { hunger: 2, queued: 0 }],
  ])("care given %s", (_, occurredAt, { hunger, queued }) => {
    const action = { id: "a", sequence: 1, type: "feed-meat", occurredAt, payload: {} };
    const authority = { settledActionIds: [] };
    const remote = { id: 7, hunger: 2, lastPlayed: TEST_NOON, _serverCareAuthority: authority };
    const { state } = reconcileStaleState({ id: 7, hunger: 3, _pendingCareActions: [action] }, remote);
    expect(state.hunger).toBe(hunger);
    expect(state._pendingCareActions).toHaveLength(queued);
  });

  it("keeps what an event battle fought on the page has won", () => {
    const pet = { id: 7, rosterId: "gilov-xa" };
    const won = { wins: 1, gilovSpecialEncounterCleared: true, gilovUnlockedSpecies: ["Slagget"] };
    const remote = { ...pet, wins: 0, gilovCompletedEvents: ["first"], gilovUnlockedSpecies: [] };
    const { state } = reconcileStaleState({ ...pet, ...won, gilovCompletedEvents: ["second"] }, remote);
    // The lists are united with the server's entries first, hence "first" before "second".
    expect(state).toMatchObject({ ...won, gilovCompletedEvents: ["first", "second"] });
  });

  // `waveX` is kept from the page but does not count towards a retry, and `battleArea` is equal on
  // both sides.
  it("needs no new save when only the screen differs", () => {
    const result = reconcileStaleState(
      { id: 7, waveX: 3, battleArea: 2 },
      { id: 7, waveX: 9, battleArea: 2 },
    );
    expect(result).toMatchObject({
      shouldRetry: false,
      state: { waveX: 3 },
    });
  });

  // Text and null yield no pet id, so they match 7 as little as 8 does, and the local `battleArea`
  // is lost.
  it.each([[8], ["single_save"], [null]])("is dropped when the server has a different pet (%s)", (id) => {
    const remote = { id: 7, battleArea: 1 };
    expect(reconcileStaleState({ id, battleArea: 4 }, remote)).toMatchObject({
      state: remote,
      shouldRetry: false,
    });
  });
});

describe("state revisions", () => {
  // An equal revision is enough unless local changes are preserved, when it must be higher. A
  // different pet replaces the current one even at revision 1.
  it.each([
    [{ id: 7, _serverStateRevision: 4 }, {}, true],
    [{ id: 7, _serverStateRevision: 4 }, { preserveLocal: true }, false],
    [{ id: 7, _serverStateRevision: 5 }, { preserveLocal: true }, true],
    [{ id: 7, stateRevision: 3 }, {}, false],
    [{ id: 8, stateRevision: 1 }, { preserveLocal: true }, true],
  ])("lets %j replace revision 4 with %j: %s", (candidate, options, expected) => {
    // The id is text here, yet it must match the numeric 7, or revision 3 would be accepted as
    // another pet's.
    expect(canReplaceState(candidate, { cloudPetId: "7", _serverStateRevision: 4 }, options)).toBe(expected);
  });

  // A missing, negative or non-numeric revision counts as 0, so 5 stays 5 and -2 becomes 0.
  it.each([
    [5, { stateRevision: 7 }, 7],
    [5, {}, 5],
    [-2, { _serverStateRevision: "x" }, 0],
  ])("raises revision %d by %j to %d", (_serverStateRevision, source, expected) => {
    const state = { _serverStateRevision };
    inheritServerStateRevision(state, source);
    expect(state._serverStateRevision).toBe(expected);
  });
});
