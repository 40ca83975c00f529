/*
 * Covers the checks on training challenges and transcripts, and the journal that keeps an open
 * training in storage. The journal runs on a real key-value store over an in-memory map, so a test
 * can inspect the keys, share the items between players or plant a damaged entry.
 */
import { describe, expect, it } from "vitest";
import type { TrainingJournalEntry } from "../../data/training";
import { createKeyValueStore } from "../../shared/storage";
import { validateTrainingChallenge, validateTrainingTranscript } from "./challenge";
import { createTrainingChallengeStore } from "./challenge-store";
import { TRAINING_PROTOCOL_VERSION, TRAINING_RULES_VERSION } from "./constants";

/**
 * The padded id and capitalised mode must come out normalised, and the zeros must not be mistaken
 * for absent values.
 */
const sent = { id: " c1 ", mode: "Hard", difficulty: 0, seed: 0 };

describe("a training challenge", () => {
  it("may omit its versions and carry unknown fields", () => {
    expect(validateTrainingChallenge({ ...sent, petId: 7 })).toEqual({
      id: "c1",
      mode: "hard",
      difficulty: 0,
      seed: 0,
      petId: 7,
      protocolVersion: TRAINING_PROTOCOL_VERSION,
      rulesVersion: TRAINING_RULES_VERSION,
    });
  });

  it.each([
    [null, "Invalid training challenge"],
    [{ ...sent, mode: "extreme" }, "Invalid training challenge"],
    [{ ...sent, difficulty: 1.5 }, "Invalid training challenge difficulty"],
    [{ ...sent, seed: -1 }, "Invalid training challenge seed"],
    [{ ...sent, rulesVersion: "older" }, "Unsupported training challenge version"],
  ])("is rejected when invalid: %j", (response, message) => {
    // An error object makes the whole message count, where a plain string would also match a part
    // of it. This tells the general message from the longer ones that begin with it.
    expect(() => validateTrainingChallenge(response)).toThrow(new Error(message));
  });
});

describe("a training transcript", () => {
  const tap = { sequence: 1, offsetMs: 5, type: "tap" };

  it("is stripped of unknown fields", () => {
    const events = [tap, { sequence: 2, offsetMs: 6, type: "choice", value: "up" }];
    expect(validateTrainingTranscript({ events: events.map((event) => ({ ...event, power: 100 })) })).toEqual(
      { events },
    );
  });

  // Each row breaks one rule. The long list has 513 events, one over the limit, with sequences and
  // times that are otherwise in order.
  it.each([
    ["no list", undefined],
    ["too many events", Array.from({ length: 513 }, (_, at) => ({ ...tap, sequence: at + 1, offsetMs: at }))],
    ["a gap", [{ ...tap, sequence: 2 }]],
    ["two events at the same time", [tap, { ...tap, sequence: 2 }]],
    ["an unknown lane", [{ ...tap, type: "choice", value: "left" }]],
  ])("is rejected with %s", (_name, events) => {
    expect(() => validateTrainingTranscript({ events })).toThrow("Invalid training transcript");
  });
});

describe("the journal of open trainings", () => {
  const entry: TrainingJournalEntry = {
    kind: "issue",
    petId: 12,
    request: { mode: "easy", difficulty: 1, rulesVersion: TRAINING_RULES_VERSION },
    requestKey: "training:issue:1",
    generationChangedAt: "",
  };

  // Passing the same `items` to a second store lets two players share one storage.
  function openStore(userId: string | null, items = new Map<string, string>()) {
    const storage = createKeyValueStore(() => ({
      getItem: (key) => items.get(key) ?? null,
      setItem: (key, value) => {
        // There is room for a single key: overwriting it works, while a second key fails as a full
        // storage would.
        if (items.size >= 1 && !items.has(key)) throw new Error("full");
        items.set(key, value);
      },
      removeItem: (key) => void items.delete(key),
    }));
    return { items, store: createTrainingChallengeStore({ storage, getUserId: () => userId }) };
  }

  it("is scoped to one player and pet, and reports failed writes", () => {
    const { items, store } = openStore("a b");
    expect(store.write(entry)).toBe(true);
    expect([...items.keys()]).toEqual(["zelvo_training_v1:a%20b:12"]);
    expect(store.read("12")).toMatchObject(entry);
    // Neither another pet nor another player sees the entry, although the storage is the same.
    expect([store.read(13), openStore("c", items).store.read(12)]).toEqual([null, null]);
    // Pet 12 still holds the only place, so this write fails and must return false instead of
    // throwing.
    expect(store.write({ ...entry, petId: 13 })).toBe(false);
    store.clear(12);
    expect(store.read(12)).toBeNull();
    expect(openStore(null).store.write(entry)).toBe(false);
  });

  it.each([
    ["of another version", { version: 2 }],
    ["of another pet", { petId: 11 }],
    ["without its request", { request: null }],
  ])("ignores an entry %s", (_name, change) => {
    // The change is spread last, so it spoils one field of an otherwise valid entry. The key stays
    // that of pet 12, which shows that the content is checked too.
    const text = JSON.stringify({ version: 1, ...entry, ...change });
    const { store } = openStore("u", new Map([["zelvo_training_v1:u:12", text]]));
    expect(store.read(12)).toBeNull();
  });
});
