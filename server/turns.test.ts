/*
 * Checks how createTurns shares the server between accounts. The tests start many requests at the
 * same moment and then look at the order in which the work ran, or at the statuses that came back.
 * Bodies are imitated by readers that report sizes to count, since those sizes alone decide queue
 * and limits.
 */
import { once } from "node:events";
import { type AddressInfo, connect, createServer } from "node:net";
import { expect, it } from "vitest";
import { errorStatus } from "../src/shared/errors";
import { createTurns } from "./turns";

const MEGABYTE = Buffer.alloc(1024 * 1024);

type Count = (bytes: number) => void;

async function readMegabyte(count: Count): Promise<Buffer> {
  count(MEGABYTE.length);
  return MEGABYTE;
}

it("handles one request of each account before the next of one that sent many", async () => {
  const { take } = createTurns();
  const order: string[] = [];
  const send = (accountId: number, name: string) =>
    take(accountId, async () => {
      order.push(name);
      // Keeps the request unfinished for a turn of the event loop, so that an overlap within
      // account 1 would put a2 before a1 done.
      await new Promise(setImmediate);
      order.push(`${name} done`);
    });
  await Promise.all([send(1, "a1"), send(1, "a2"), send(1, "a3"), send(2, "b1"), send(3, "c1")]);
  expect(order.slice(0, 3)).toEqual(["a1", "b1", "c1"]);
  const own = order.filter((name) => name.startsWith("a"));
  expect(own.join(", ")).toBe("a1, a1 done, a2, a2 done, a3, a3 done");
});

it("handles small requests before the large ones of many accounts", async () => {
  const { take } = createTurns();
  const order: string[] = [];
  const send = (accountId: number, name: string, body: Buffer) =>
    take(
      accountId,
      async () => void order.push(name),
      async (count) => {
        // The counted size picks the queue, not the length of the returned body. A slice starts
        // one large request and then small ones.
        count(body.length);
        return body;
      },
    );
  const large = Array.from({ length: 9 }, (_, place) => send(place, "large", MEGABYTE));
  await Promise.all([...large, send(10, "small", Buffer.alloc(10))]);
  expect(order.indexOf("small")).toBeLessThan(2);
});

it.each([
  ["small requests of one account", [1, 1], undefined],
  ["large requests of two accounts", [1, 2], readMegabyte],
])("accepts everybody's connections between two %s", async (_, accounts, readBody) => {
  const { take } = createTurns();
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  let accepted = 0;
  server.on("connection", () => (accepted += 1));
  const { port } = server.address() as AddressInfo;
  const sockets = Array.from({ length: 20 }, () => connect(port, "127.0.0.1"));
  const counts: number[] = [];
  // The second request must fall into a later slice: in the first row it waits for its own
  // account, in the second a slice starts just one large body. The 32 free turns between them have
  // room for 20 connections.
  await Promise.all(accounts.map((account) => take(account, async () => counts.push(accepted), readBody)));
  expect(counts[0]).toBeLessThan(20);
  expect(counts[1]).toBe(20);
  for (const socket of sockets) socket.destroy();
  server.close();
});

it.each([
  ["requests", 150, undefined, 100],
  ["bytes", 6, readMegabyte, 4],
])("refuses more than one account may have waiting: %s", async (_, sent, readBody, accepted) => {
  const { take } = createTurns();
  // With megabyte bodies, the fourth brings the account to exactly 4 MB, which is still allowed.
  // The fifth and sixth get a 429.
  const answers = () =>
    Promise.all(Array.from({ length: sent }, () => take(1, async () => 200, readBody).catch(errorStatus)));
  const [first, other] = await Promise.all([answers(), take(2, async () => 200, readBody)]);
  expect(first.filter((status) => status === 200)).toHaveLength(accepted);
  expect(new Set(first)).toEqual(new Set([200, 429]));
  expect(other).toBe(200);
  expect(await take(1, async () => 200, readBody)).toBe(200);
});

it("counts what has arrived of uploads that stall, without refusing the saves of others", async () => {
  const { take } = createTurns();
  const answer = (accountId: number, bytes: number, rest: Promise<Buffer>) =>
    take(
      accountId,
      async () => 200,
      (count) => {
        count(bytes);
        return rest;
      },
    ).catch(errorStatus);
  const stalled = new Promise<Buffer>(() => {});
  const received = Promise.resolve(MEGABYTE);
  // These never settle, so their 4 MB stay counted, and one more byte from this account is too
  // much.
  for (let upload = 0; upload < 4; upload += 1) void answer(1, MEGABYTE.length, stalled);
  expect(await answer(1, 1, received)).toBe(429);
  expect(await answer(2, MEGABYTE.length, received)).toBe(200);

  // With the 4 MB of account 1, the first 252 uploads make exactly 256 MB. The last four are
  // refused and give their bytes back at once. Another megabyte then exceeds the total, while 6000
  // bytes pass because they are no large body.
  for (let upload = 0; upload < 256; upload += 1) void answer(3 + upload, MEGABYTE.length, stalled);
  expect(await answer(2, MEGABYTE.length, received)).toBe(429);
  expect(await answer(2, 6000, received)).toBe(200);
});
