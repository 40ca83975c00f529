/*
 * Plays evolutions through a page against a scripted server, under a clock that the tests move by
 * hand. A test scripts the replies to evolution attempts and the pet that the server hands out
 * next, lets some seconds pass, and then reads the pet and the recorded requests. The cases cover
 * evolutions that the server commits, attempts that it rejects or that get lost, an identity that
 * rules out attempts, and an authorization saved with the pet.
 */
import { describe, expect, it, vi } from "vitest";
import { feedMeat } from "../../core/care/player-care";
import { queueServerEvolutionAttempt } from "../../core/evolution/attempts";
import { TEST_NOON, testRoster } from "../../core/testing";
import type { PetSaveRecord } from "../../data/save-record";
import { gamePage, petOf } from "../page-testing";
import { fakeServer, memoryStorage, type SentRequest, tokenFor } from "../testing";

const HOUR = 3_600_000;
/**
 * An attempt sends `changedAt` back as `identityChangedAt`, and no attempt is sent unless
 * `verified` is true.
 */
const IDENTITY = {
  speciesName: "Brindle",
  changedAt: "2026-01-01T00:00:00.000Z",
  evolutionReadyAt: "2026-01-02T00:00:00.000Z",
  verified: true,
};
const BRINDLE: PetSaveRecord = {
  rosterId: "test-meadow",
  name: "Brindle",
  stage: 3,
  trainingCount: 20,
  _serverStateRevision: 3,
  _serverCompetitiveIdentity: IDENTITY,
};

/** A signed-in pet that is ready to evolve into Gallowan, and a server with scripted responses. */
async function setUp(state: PetSaveRecord = BRINDLE) {
  // The page reads the time through this object, so changing `now` moves its clock without real
  // waiting.
  const clock = { now: TEST_NOON };
  const stored = { id: 7, state };
  const server = {
    stored,
    /** Responses to successive attempts; the last one repeats. */
    attempts: [] as (object | Error)[],
  };
  const reply = ({ method, path }: SentRequest) => {
    if (path.endsWith("/evolution-attempts")) {
      // Takes replies from the front but keeps the last: with A and B scripted, attempts get A, B,
      // B. With none scripted, the reply is an empty object.
      return (server.attempts.length > 1 ? server.attempts.shift() : server.attempts[0]) ?? {};
    }
    return method === "GET" && path.startsWith("/api/pets/active") ? server.stored : {};
  };
  const { fetch, sent } = fakeServer(reply);
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  const page = gamePage({ rosters: [testRoster()], storage, fetch, now: () => clock.now });
  await page.loadServerPet(stored);
  // Waits out any save started by loading, so that it does not mix with the requests a test
  // counts.
  await vi.waitUntil(() => !page.isSaving());
  const attempts = () => sent.filter(({ path }) => path.endsWith("/evolution-attempts"));
  // The server's pet after the evolution. The local pet has neither the five wins nor revision 4,
  // so finding them shows that this copy was loaded.
  const committed = (name: string) => ({
    id: 7,
    state: { ...state, name, stage: 4, _serverStateRevision: 4, wins: 5 },
  });
  /** Runs the game for some seconds. */
  async function live(seconds: number): Promise<void> {
    // Clock and game advance together, one second at a time, and saves settle before the next
    // step.
    for (let second = 0; second < seconds; second += 1) {
      clock.now += 1000;
      await page.step(1);
      await vi.waitUntil(() => !page.isSaving());
    }
  }
  return { ...page, clock, server, sent, attempts, committed, live };
}

const rejection = (code: string, details: object = {}, status = 409) =>
  Response.json({ error: "No", code, ...details }, { status });

describe("an evolution committed by the server", () => {
  it("plays its animation and continues with the server's pet", async () => {
    const { server, committed, state, live, attempts, sent, saveGame, album } = await setUp();
    server.attempts = [
      { id: "a1", petId: 7, outcome: "authorized", targetName: "Gallowan", committed: true },
    ];
    server.stored = committed("Gallowan");
    await live(1);
    expect(attempts()[0]?.body).toEqual({
      sourceName: "Brindle",
      targetName: "Gallowan",
      identityChangedAt: IDENTITY.changedAt,
      stateRevision: 3,
      trigger: "automatic",
    });
    expect(state.pet?.isEvolving).toBe(true);
    const before = sent.length;
    // During the animation a save returns this marker and sends nothing.
    expect(await saveGame(true)).toEqual({ evolutionCommitPending: true });
    await live(4);
    expect(state.pet).toMatchObject({ name: "Gallowan", wins: 5, _serverStateRevision: 4 });
    expect([...album]).toEqual(["Brindle", "Gallowan"]);
    // A PATCH here would carry the pet from before the evolution to a server that already holds
    // its successor.
    expect(sent.slice(before).filter(({ method }) => method === "PATCH")).toEqual([]);
    await saveGame(true);
    expect(sent.at(-1)).toMatchObject({ method: "PATCH", path: "/api/pets/7/state" });
  });

  it("goes on without its animation if that ends early, so that the pet can be saved again", async () => {
    const { server, committed, state, live, sent, saveGame } = await setUp();
    server.attempts = [
      { id: "a1", petId: 7, outcome: "authorized", targetName: "Gallowan", committed: true },
    ];
    server.stored = committed("Gallowan");
    await live(1);
    // As after a birth scene that failed. Unsent care then rules out another attempt.
    petOf({ state }).isEvolving = false;
    feedMeat(petOf({ state }));
    await live(10);
    // The server's pet still arrives, although the animation flag was cleared and no new attempt
    // could bring it.
    expect(state.pet).toMatchObject({ name: "Gallowan", wins: 5 });
    await saveGame(true);
    expect(sent.at(-1)).toMatchObject({ method: "PATCH", path: "/api/pets/7/state" });
  });

  it("blocks saves while the request is pending", async () => {
    const { server, committed, state, step, sent, saveGame, isSaving, attempts } = await setUp();
    let respond = (_: object) => {};
    // Keeps the request open until the test calls `respond`. The executor runs at once, so the
    // placeholder above is already replaced here.
    server.attempts = [new Promise<object>((resolve) => (respond = resolve))];
    server.stored = committed("Gallowan");
    // Not awaited yet, because the attempt it sends has no answer until `respond` is called.
    const asked = step(1);
    // Leaving a minigame triggers a save while the attempt is being prepared.
    void saveGame(true);
    await vi.waitUntil(() => attempts().length > 0);
    expect(isSaving()).toBe(false);
    const before = sent.length;
    // Asked for while the attempt is open, this save has to wait for the outcome. It then returns
    // the pending marker, and the only request that follows is the GET for the evolved pet.
    const saved = saveGame(true);
    respond({ id: "a1", petId: 7, outcome: "authorized", targetName: "Gallowan", committed: true });
    await asked;
    expect(await saved).toEqual({ evolutionCommitPending: true });
    expect(sent.slice(before).map(({ method }) => method)).toEqual(["GET"]);
    expect(state.pet?.isEvolving).toBe(true);
  });

  it("into an unknown species is reported, and the player can choose another pet", async () => {
    const { server, committed, state, live, evolution, notices } = await setUp();
    server.attempts = [{ id: "a1", outcome: "authorized", targetName: "Novelty", committed: true }];
    server.stored = committed("Novelty");
    await live(6);
    expect(notices).toEqual(["cannot show Novelty"]);
    // Both are cleared, so no pending evolution is left to hold up the next pet.
    expect([state.pet, evolution.authorization]).toEqual([null, null]);
  });

  it("loads the server's pet if it evolved into something else", async () => {
    const { server, committed, state, live } = await setUp();
    server.attempts = [{ id: "a1", outcome: "authorized", targetName: "Gallowan", committed: true }];
    // The authorization says Gallowan but the stored pet is Slouch. The server's copy wins, and it
    // shows within the first second instead of after an animation.
    server.stored = committed("Slouch");
    await live(1);
    expect(state.pet?.name).toBe("Slouch");
  });
});

describe("an attempt that fails", () => {
  it("with a network error is retried after 5 s with the same key", async () => {
    const { server, live, attempts } = await setUp();
    server.attempts = [new TypeError("lost")];
    // The first attempt goes out in second 1, so only four seconds have passed since. Second 6
    // completes the five.
    await live(5);
    expect(attempts()).toHaveLength(1);
    await live(1);
    // An equal key and body let the server recognize the repeat as the same attempt, in case the
    // first did arrive.
    const [first, second] = attempts().map(({ headers, body }) => [headers.get("Idempotency-Key"), body]);
    expect(first?.[0]).toMatch(/^evolution:/);
    expect(second).toEqual(first);
  });

  it("an hour early is not retried for an hour, and does not delay another pet", async () => {
    const { server, clock, live, attempts, loadServerPet } = await setUp();
    const nextAttemptAt = new Date(TEST_NOON + 1000 + HOUR).toISOString();
    server.attempts = [rejection("PET_EVOLUTION_TOO_EARLY", { nextAttemptAt }), new TypeError("lost")];
    await live(1);
    // The attempt was made at noon plus 1 s and may be repeated an hour later. This jump and four
    // more seconds end 1 s short of that; the next two seconds pass it.
    clock.now += HOUR - 5000;
    await live(4);
    expect(attempts()).toHaveLength(1);
    await live(2);
    expect(attempts()).toHaveLength(2);

    // The pending retry meets this far-off time within six seconds, which parks pet 7. Pet 8 must
    // still get its attempt at once, so the delay has to belong to the pet and not to the page.
    server.attempts = [rejection("PET_EVOLUTION_TOO_EARLY", { nextAttemptAt: "2099-01-01T00:00:00Z" })];
    await live(6);
    const before = attempts().length;
    await loadServerPet({ id: 8, state: BRINDLE });
    await live(2);
    expect(attempts()[before]?.path).toBe("/api/pets/8/evolution-attempts");
  });

  it.each([
    { code: "PET_EVOLUTION_REQUIREMENTS_CONFLICT", reason: "requirements", parkedSeconds: 0 },
    { code: "PET_EVOLUTION_CHANCE_FAILED", reason: "chance", parkedSeconds: 14_400 },
    { code: "EVOLUTION_RNG_UNAVAILABLE", reason: "chance", parkedSeconds: 30 },
  ])("with $code makes the pet wait", async ({ code, reason, parkedSeconds }) => {
    const { server, clock, state, live, attempts } = await setUp();
    server.attempts = [rejection(code)];
    await live(1);
    expect(state.pet?._evolutionWaitReason).toBe(reason);
    // For 0 the expression yields 0 itself, meaning no parking time, rather than the current time.
    expect(state.pet?._evolutionParkedUntilMs).toBe(parkedSeconds && clock.now + parkedSeconds * 1000);
    // Twenty seconds is less than the shortest parking time of 30. The requirements case has no
    // parking time at all and still must not ask again.
    await live(20);
    expect(attempts()).toHaveLength(1);
  });

  it("with stale state reloads the pet and retries", async () => {
    const { server, state, live, attempts } = await setUp();
    // The second reply is a network error, whose 5 s delay keeps a third attempt out of the two
    // seconds played.
    server.attempts = [rejection("STALE_PET_STATE"), new TypeError("lost")];
    server.stored = { id: 7, state: { ...BRINDLE, wins: 3, _serverStateRevision: 9 } };
    await live(2);
    expect(state.pet?.wins).toBe(3);
    // The retry carries revision 9 from the reloaded pet; repeating 3 would be just as stale.
    expect(attempts().map(({ body }) => body["stateRevision"])).toEqual([3, 9]);
  });
});

it("sends no attempt for a pet with an unverified identity", async () => {
  const identity = { ...IDENTITY, verified: false };
  const { attempts, state, live } = await setUp({ ...BRINDLE, _serverCompetitiveIdentity: identity });
  // Queued by hand, so that the unverified identity is what holds the attempt back and not a lack
  // of anything to send.
  if (state.pet) queueServerEvolutionAttempt(state.pet, "Gallowan");
  await live(1);
  expect([attempts(), state.pet?._evolutionWaitReason]).toEqual([[], "chance"]);
});

it("resumes an evolution authorized before the page was opened", async () => {
  // Matches the pet by revision and change time, and by name despite the lower case. The target is
  // Slouch, while this pet picks Gallowan by itself, so the request shows that the saved
  // authorization was used.
  const allowed = {
    id: "a1",
    outcome: "authorized",
    petId: 7,
    sourceName: "brindle",
    targetName: "Slouch",
    stateRevision: 3,
    generationChangedAt: IDENTITY.changedAt,
  };
  const { attempts, live } = await setUp({
    ...BRINDLE,
    ...{ _serverPendingEvolutionAuthorization: allowed },
  });
  await live(1);
  expect(attempts()[0]?.body).toMatchObject({ targetName: "Slouch" });
});
