import { afterEach, expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { CodedError } from "../../shared/errors";
import type { BattleInvitationResponse } from "../client/responses";
import { pageScheduler } from "../scheduler";
import { createBattleHandshake } from "./battle-handshake";

afterEach(() => vi.useRealTimers());

const synced = (battleStartAt: string) => ({
  id: 1,
  handshake: { synced: true, battleStartAt, serverNow: "2026-01-01T00:00:00.000Z" },
});
const WAITING = { id: 1, handshake: { synced: false, readyCount: 1 } };
const failure = (status: number) => new CodedError("Failed", { status });

it.each<[string, (BattleInvitationResponse | Error)[], number]>([
  ["a second after readying", [synced("2026-01-01T00:00:00.300Z")], 1000],
  ["at the server's start time", [WAITING, synced("2026-01-01T00:00:00.300Z")], 2300],
  ["after retrying a failed call", [failure(503), synced("")], 2000],
  ["on a final refusal", [WAITING, failure(409)], 2000],
  ["after 30 s without the opponent", [], 30_000],
])("releases the banner %s", async (_, replies, releasedAt) => {
  vi.useFakeTimers({ now: 0 });
  const pet = Object.assign(testPet(), {
    screen: "BATTLE",
    battleBannerActive: true,
    battleBannerHold: true,
  });
  async function markBattleInvitationReady() {
    const reply = replies.shift() ?? WAITING;
    if (reply instanceof Error) throw reply;
    return reply;
  }
  const cloudClient = { markBattleInvitationReady };
  createBattleHandshake({
    cloudClient,
    getPet: () => pet,
    scheduler: pageScheduler,
    monotonicNow: Date.now,
  }).start("1");

  await vi.advanceTimersByTimeAsync(releasedAt - 1);
  expect(pet).toMatchObject({ battleBannerActive: true, onlineBattleHandshake: { invitationId: "1" } });
  await vi.advanceTimersByTimeAsync(2);
  expect(pet.battleBannerActive).toBe(false);
});
