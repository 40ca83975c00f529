import { expect, it } from "vitest";
import type { GameAccessRecord } from "../client/endpoints";
import { memoryStorage } from "../testing";
import { startUsageAnalytics, type UsageDeps } from "./usage";

const MINUTE = 60_000;

function visit({ tabStorage = memoryStorage(), startAt = 1_000_000 } = {}) {
  const reports: GameAccessRecord[] = [];
  let time = startAt;
  let heartbeat = () => {};
  const document = Object.assign(new EventTarget(), { hidden: false, hasFocus: () => true });
  const location = { pathname: "/" };
  const go = (_state: unknown, _title: string, url: string) => Object.assign(location, { pathname: url });
  const window = Object.assign(new EventTarget(), {
    document,
    location,
    history: { pushState: go, replaceState: go },
    innerWidth: 390,
    setInterval(run: () => void) {
      heartbeat = run;
    },
  });
  startUsageAnalytics({
    send: async (report) => reports.push(report),
    window: window as unknown as UsageDeps["window"],
    storage: memoryStorage(),
    tabStorage,
    now: () => time,
    logger: console,
  });
  return {
    window,
    reports,
    heartbeat,
    summary: () => reports.map(({ event, activeSeconds }) => `${event} ${activeSeconds}`),
    fire: (type: string) => window.dispatchEvent(new Event(type)),
    pass(ms: number) {
      time += ms;
    },
  };
}

it("counts a minute after the last interaction, and carries over what exceeds one report", () => {
  const { pass, fire, heartbeat, summary } = visit();
  for (const ms of [35_000, 35_000]) {
    pass(ms);
    fire("keydown");
  }
  pass(5 * MINUTE);
  for (let beat = 0; beat < 3; beat += 1) heartbeat();
  expect(summary()).toEqual(["start 0", "heartbeat 60", "heartbeat 60", "heartbeat 10"]);
});

it("counts nothing while hidden, and reports nothing between the end and a new start", () => {
  const { window, pass, fire, heartbeat, summary } = visit();
  pass(5000);
  window.document.hidden = true;
  window.document.dispatchEvent(new Event("visibilitychange"));
  pass(5000);
  fire("pagehide");
  heartbeat();
  fire("pageshow");
  expect(summary()).toEqual(["start 0", "heartbeat 5", "end 0", "start 0"]);
});

it("reports a change of the path", () => {
  const { window, reports } = visit();
  window.history.pushState(null, "", "/tamers/ana");
  window.history.replaceState(null, "", "/tamers/ana");
  expect(reports.slice(1)).toMatchObject([{ event: "pageview", path: "/tamers/ana" }]);
});

it("keeps a valid session for half an hour after its last report", () => {
  const tabStorage = memoryStorage();
  tabStorage.set("zelvo_game_access_session_id", "abc");
  const ids = [1, 30, 61].map(
    (minute) => visit({ tabStorage, startAt: minute * MINUTE }).reports[0]?.sessionId,
  );
  expect(ids[0]).toMatch(/^session_\w{36}$/);
  expect(ids.map((id) => id === ids[0])).toEqual([true, true, false]);
});
