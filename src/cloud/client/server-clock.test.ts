import { expect, it } from "vitest";
import { createServerClock } from "./server-clock";

const HOUR = 3_600_000;

it("measures the server's clock whatever the connection, and notices a changed one", () => {
  const clock = createServerClock();
  let device = 1000 * HOUR;
  let aheadMs = 5000;
  /** A response whose request and answer take this long. */
  function respond(sending: number, answering: number): number | null {
    const sentAt = device;
    const serverNow = sentAt + sending + aheadMs;
    device += sending + answering;
    clock.observe(new Headers({ "X-Zelvo-Server-Time": String(serverNow) }), sentAt, device);
    return clock.aheadMs();
  }
  clock.observe(new Headers(), device, device);
  expect(clock.aheadMs()).toBeNull();
  expect(respond(20, 30)).toBe(5020);
  // Slow answers, and a computer that sleeps before the request or the response gets through.
  for (const [sending, answering] of [
    [10, 19_000],
    [0, 8 * HOUR],
    [8 * HOUR, 10],
  ] as const) {
    expect(Math.abs((respond(sending, answering) ?? 0) - 5000)).toBeLessThanOrEqual(20);
  }
  device += HOUR;
  aheadMs -= HOUR;
  expect(respond(20, 30)).toBe(5020 - HOUR);
});
