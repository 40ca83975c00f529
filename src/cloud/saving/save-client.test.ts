/*
 * Tests how saves pass through a worker and what that worker sends to the server. FakeWorker keeps
 * each request until a test calls reply, so the test decides when a save ends and which others are
 * still waiting. Timers are faked, which lets promises settle without time passing and makes a
 * timeout a matter of moving the clock. The last group leaves the worker out and calls sendSave
 * against a fake server.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { pageScheduler } from "../scheduler";
import { fakeServer } from "../testing";
import { createCloudSaveClient, type SaveWorker } from "./save-client";
import { type SaveDevice, type SaveWorkerReply, type SaveWorkerRequest, sendSave } from "./save-messages";

const DEVICE: SaveDevice = { id: "d", type: "web" };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A worker that replies only when told to. */
class FakeWorker extends EventTarget implements SaveWorker {
  readonly requests: SaveWorkerRequest[] = [];
  isTerminated = false;
  postMessage(request: SaveWorkerRequest): void {
    this.requests.push(request);
  }
  terminate(): void {
    this.isTerminated = true;
  }
  /**
   * Answers the latest request unless an earlier one is passed in.
   */
  reply(response: Partial<SaveWorkerReply>, { requestId } = this.requests.at(-1) ?? { requestId: 0 }): void {
    this.dispatchEvent(new MessageEvent("message", { data: { requestId, ...response } }));
  }
}

function setUp() {
  const workers: FakeWorker[] = [];
  const direct = vi.fn(async () => ({ stateRevision: 1 }));
  const client = createCloudSaveClient({
    // push returns the new length, so the index is that of the worker just added: the first push
    // returns 1 and gives workers[0]. A replacement thus appears as workers[1].
    startWorker: () => workers[workers.push(new FakeWorker()) - 1] ?? null,
    sendDirectly: direct,
    scheduler: pageScheduler,
  });
  const save = (
    hunger: number,
    { petId = 5, revision = 0, ...fields }: Partial<Record<"petId" | "revision" | "lastPlayed", number>> = {},
  ) => {
    const record = { hunger, ...fields, _serverStateRevision: revision };
    // A failure becomes the resolved value, so a test can await the error and an ignored save
    // leaves no unhandled rejection.
    return client.save(petId, record, "token", DEVICE).catch((error) => error);
  };
  const sent = () => workers.flatMap(({ requests }) => requests.map(({ state }) => state));
  // Moves the clock by nothing, but lets pending promise callbacks run.
  const settled = () => vi.advanceTimersByTimeAsync(0);
  return { client, workers, direct, save, sent, settled };
}

describe("the saves of one pet", () => {
  it("are sent in order even if one fails, without blocking other pets", async () => {
    const { workers, save, sent, settled } = setUp();
    const first = save(1);
    void save(2);
    void save(3);
    void save(4, { petId: 6 });
    await settled();
    // Saves 2 and 3 wait behind 1, while 4 belongs to another pet and goes out at once.
    expect(sent().map(({ hunger }) => hunger)).toEqual([1, 4]);
    const rejection = { ok: false, error: "NO", status: 400, code: "X", details: { code: "X" } } as const;
    // Pet 6's save was posted last, so the request to be refused has to be named.
    workers[0]?.reply(rejection, workers[0].requests[0]);
    expect(await first).toMatchObject({ message: "NO", status: 400, code: "X", details: { code: "X" } });
    await settled();
    // The latest request is now save 2; its answer lets save 3 go.
    workers[0]?.reply({ ok: true, payload: {} });
    await settled();
    expect(sent().map(({ hunger }) => hunger)).toEqual([1, 4, 2, 3]);
  });

  it("never use a revision older than the server's latest", async () => {
    const { workers, save, sent, settled } = setUp();
    for (const [revision, replied] of [
      [1, 42],
      [40, 41],
      [50, 50],
      [7, 51],
    ] as const) {
      void save(1, { revision });
      await settled();
      workers[0]?.reply({ ok: true, payload: { stateRevision: replied } });
      await settled();
    }
    // The 40 is raised to the 42 from the first answer, 50 is already higher and stays, and 7 is
    // raised to 50.
    expect(sent().map(({ _serverStateRevision }) => _serverStateRevision)).toEqual([1, 42, 50, 50]);
  });

  it("do not pass off an older copy of the pet as the latest", async () => {
    const { workers, save, sent, settled } = setUp();
    // This save has the later lastPlayed. The two after it hold an older copy, so they keep
    // revision 7 although the server has answered 8; with 8 they would look current.
    void save(4, { revision: 7, lastPlayed: 2000 });
    // Meanwhile a slow response has replaced the pet.
    for (const _repeat of [1, 2]) void save(1, { revision: 7, lastPlayed: 1000 });
    // Each answer releases the next waiting save, so two are needed before all three are sent.
    for (const _response of [1, 2]) {
      await settled();
      workers[0]?.reply({ ok: true, payload: { stateRevision: 8 } });
    }
    await settled();
    expect(sent().map(({ _serverStateRevision }) => _serverStateRevision)).toEqual([7, 7, 7]);
  });
});

describe("the worker", () => {
  it("is replaced after a timeout or an error", async () => {
    const { workers, save, settled } = setUp();
    const silent = save(1);
    // Long enough for the client to give up on a worker that never replies.
    await vi.advanceTimersByTimeAsync(20_000);
    expect(await silent).toMatchObject({ code: "REQUEST_TIMEOUT", status: 0 });
    const replied = save(2);
    await settled();
    workers[1]?.reply({ ok: true, payload: { id: 5 } });
    expect(await replied).toEqual({ id: 5 });
    const broken = save(3);
    await settled();
    // This worker has answered before it breaks, and a third one takes its place. In the next test
    // the worker breaks before any answer, and the client turns to direct requests.
    workers[1]?.dispatchEvent(Object.assign(new Event("error"), { message: "out of memory" }));
    expect(await broken).toMatchObject({ message: "out of memory" });
    void save(4);
    await settled();
    expect(workers.map(({ isTerminated }) => isTerminated)).toEqual([true, true, false]);
  });

  it("falls back to direct requests if it cannot start", async () => {
    const { workers, direct, save, settled } = setUp();
    const lost = save(1);
    await settled();
    workers[0]?.dispatchEvent(new Event("error"));
    // Lets the client finish with the failed worker before the next save.
    await lost;
    expect(await save(2)).toEqual({ stateRevision: 1 });
    // The direct sender gets the pet's id, the record and the device, but not the token.
    expect(direct).toHaveBeenCalledWith(5, { hunger: 2, _serverStateRevision: 0 }, DEVICE);
  });
});

describe("what the worker sends", () => {
  // The rebirth option travels with the device fields, yet it must end up in the body, while id
  // and type become headers.
  const request = {
    requestId: 3,
    petId: 7,
    state: { hunger: 1 },
    token: "t",
    device: { ...DEVICE, rebirth: true },
  };

  it("matches the page's own save request", async () => {
    const { fetch, sent } = fakeServer(() => ({ stateRevision: 2 }));
    expect(await sendSave(request, fetch)).toEqual({ requestId: 3, ok: true, payload: { stateRevision: 2 } });
    expect(sent[0]).toMatchObject({
      method: "PATCH",
      path: "/api/pets/7/state",
      body: { state: { hunger: 1 }, rebirth: true },
    });
    expect(Object.fromEntries(sent[0]?.headers ?? [])).toMatchObject({
      authorization: "Bearer t",
      "x-zelvo-device-id": "d",
      "x-zelvo-device-type": "web",
    });
  });

  // A JSON refusal keeps its code and passes activePetId on in the details. An error page without
  // JSON gets a message made from its status. A 200 whose body is not JSON still counts as a
  // failure, and a request that never got an answer has a null status.
  it.each([
    {
      response: Response.json({ error: "Old", code: "STALE_PET_STATE", activePetId: 1 }, { status: 409 }),
      reply: { error: "Old", status: 409, code: "STALE_PET_STATE", details: { activePetId: 1 } },
    },
    {
      response: new Response("<h1>", { status: 500 }),
      reply: { error: "Request failed: 500", status: 500, code: null, details: {} },
    },
    {
      response: new Response("<h1>Welcome to our hotel"),
      reply: { code: "INVALID_JSON_RESPONSE", status: 200 },
    },
    {
      response: new TypeError("Failed to fetch"),
      reply: { error: expect.stringContaining("cannot be reached"), status: null, code: null },
    },
  ])("fails unless the server confirms it: $reply.error", async ({ response, reply }) => {
    const { fetch } = fakeServer(() => response);
    expect(await sendSave(request, fetch)).toMatchObject({ requestId: 3, ok: false, ...reply });
  });
});
