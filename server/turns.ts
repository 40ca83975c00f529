import { chainByKey } from "../src/shared/flight";
import { tooManyRequestsError } from "./errors";

/** Per account. A page sends 33 requests in its first seconds, and a browser only some of them at once. */
const MAX_OPEN_REQUESTS = 100;
/** Per account, for the bodies of waiting requests, whether complete or not. Twice the largest one. */
const MAX_WAITING_BYTES = 4 * 1024 * 1024;
/** For all accounts together. Beyond it only large bodies are refused, so that nobody can keep others from saving. */
const MAX_TOTAL_BYTES = 256 * 1024 * 1024;
const RETRY_SECONDS = 1;
const EMPTY_BODY = Buffer.alloc(0);

/** Call `count` with the size of each part as it arrives, and pass on what it throws. */
type ReadBody = (count: (bytes: number) => void) => Promise<Buffer>;

/** How long requests may start one after another before the event loop gets its free turns. */
const MAX_SLICE_MS = 20;
/** A save has 6 KB. One with days of play takes as long as fifty others. */
const LARGE_BODY_BYTES = 64 * 1024;
/**
 * The event loop accepts one connection in each turn, and a proxy may open one for every request. Without free turns
 * between the slices, everybody's connections would wait for somebody's requests.
 */
const FREE_TURNS = 32;
/** Turns are long while many files are sent, which must not hold up the accounts. */
const MAX_PAUSE_MS = 20;

/**
 * Handles the requests of each account one after another, and goes round the accounts that wait. So a player waits for
 * one request of each other player at most, however many somebody sends.
 */
export function createTurns() {
  const runInOrder = chainByKey<number>();
  const open = new Map<number, { requests: number; bytes: number }>();
  let totalBytes = 0;
  /** These start the next request of each account that waits. */
  const starts: (() => void)[] = [];
  const largeStarts: (() => void)[] = [];
  /** Whether a slice is due, at the latest after the event loop's free turns. */
  let isScheduled = false;

  function schedule(): void {
    if (isScheduled || starts.length + largeStarts.length === 0) return;
    isScheduled = true;
    setImmediate(runSlice);
  }

  function runSlice(): void {
    const end = performance.now() + MAX_SLICE_MS;
    largeStarts.shift()?.();
    while (starts.length > 0 && performance.now() < end) starts.shift()?.();
    // This runs after the commit of what has just started.
    setImmediate(() => pause(FREE_TURNS, performance.now() + MAX_PAUSE_MS));
  }

  function pause(turns: number, end: number): void {
    if (turns > 0 && performance.now() < end) {
      setImmediate(pause, turns - 1, end);
    } else {
      isScheduled = false;
      schedule();
    }
  }

  const whenDue = <Result>(size: number, work: () => Promise<Result>) =>
    new Promise<Result>((resolve) => {
      const queue = size > LARGE_BODY_BYTES ? largeStarts : starts;
      queue.push(() => resolve(work()));
      schedule();
    });

  return {
    /**
     * Calls `work` when the account's earlier requests are done. The body is read before, so that a slow upload holds up
     * nothing. Throws a 429 if too much is waiting already.
     */
    async take<Result>(
      accountId: number,
      work: (body: Buffer) => Promise<Result>,
      readBody: ReadBody = async () => EMPTY_BODY,
    ): Promise<Result> {
      const own = open.get(accountId) ?? { requests: 0, bytes: 0 };
      if (own.requests >= MAX_OPEN_REQUESTS) throw busyError();
      open.set(accountId, own);
      own.requests += 1;
      let size = 0;
      function count(bytes: number): void {
        size += bytes;
        own.bytes += bytes;
        totalBytes += bytes;
        const isFull = totalBytes > MAX_TOTAL_BYTES && size > LARGE_BODY_BYTES;
        if (isFull || own.bytes > MAX_WAITING_BYTES) throw busyError();
      }
      try {
        const body = await readBody(count);
        return await runInOrder(accountId, () => whenDue(size, () => work(body)));
      } finally {
        own.bytes -= size;
        totalBytes -= size;
        own.requests -= 1;
        if (own.requests === 0) open.delete(accountId);
      }
    },
  };
}

const busyError = () =>
  tooManyRequestsError("Too many requests at once. Try again in a moment.", RETRY_SECONDS);
