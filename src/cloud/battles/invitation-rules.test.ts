import { expect, it } from "vitest";
import {
  applyLiveInviteDeltaPage,
  getLiveInvitePollDelay,
  getLiveInviteRetryBackoff,
  shouldPauseLiveInvitePolling,
  validateInvitationDeltaResponse,
} from "./invitation-rules";

const EMPTY = {
  schemaVersion: 1,
  reset: true,
  hasMore: false,
  invitations: [],
  removedIds: [],
  nextCursor: "0",
};
const page = (fields: object) => validateInvitationDeltaResponse({ ...EMPTY, ...fields });

it.each([
  [1, 0.5, 0, 15_000],
  [1, 0, 0, 12_000],
  [5, 1, 0, 288_000],
  [6, 0.5, 0, 300_000],
  [3, 0.5, 200, 1000],
  [3, 0.5, 999_999, 300_000],
])(
  "backs off after failure %i with draw %d and Retry-After %i ms",
  (failures, draw, retryAfterMs, expected) => {
    expect(getLiveInviteRetryBackoff(failures, { random: () => draw, retryAfterMs })).toBe(expected);
  },
);

it.each([
  ["GAME", {}, 60_000],
  ["GAME", { pushEnabled: true }, 300_000],
  ["ONLINE_RANKED_LIST", { pushEnabled: true }, 12_000],
  ["GAME", { activeInvitation: true, backoffMs: 100_000 }, 100_000],
  ["GAME", { backoffMs: 900_000 }, 300_000],
] as const)("polls on %s with %o after %i ms", (screen, options, expected) => {
  expect(getLiveInvitePollDelay({ screen }, options)).toBe(expected);
});

it.each([
  ["GAME", false, 7999, true],
  ["GAME", false, 8000, false],
  ["GAME", true, 8000, true],
  ["TRAINING_HARD", false, 8000, true],
] as const)("on %s, hidden %s, %i ms after a battle: paused %s", (screen, hidden, elapsed, expected) => {
  expect(shouldPauseLiveInvitePolling({ screen, _lastBattleEndedAtMs: 1 }, { hidden }, 1 + elapsed)).toBe(
    expected,
  );
});

it("keeps the 50 newest of a reset page", () => {
  const invitations = Array.from({ length: 60 }, (_, id) => ({
    id,
    updatedAt: new Date(-id * 1000 + 1e9).toISOString(),
  }));
  const old = { invitations: [{ id: "old", updatedAt: "2030-01-01" }], user: null };
  const merged = applyLiveInviteDeltaPage(old, page({ invitations: invitations.toReversed() }));
  expect(merged.invitations).toEqual(invitations.slice(0, 50));
});

it("merges changes, ordering equal times by id, and keeps the user", () => {
  const snapshot = { invitations: [{ id: 8 }, { id: 9, status: "pending" }], user: { id: 1 } };
  const changes = {
    reset: false,
    invitations: [{ id: 9, status: "declined" }, { id: 10 }],
    removedIds: [" 8", 7],
  };
  expect(applyLiveInviteDeltaPage(snapshot, page(changes))).toEqual({
    invitations: [{ id: 10 }, { id: 9, status: "declined" }],
    user: { id: 1 },
  });
});

it.each([
  [{ schemaVersion: 2 }, "schemaVersion must be 1"],
  [{ nextCursor: "a\nb" }, "nextCursor must be"],
  [{ nextCursor: "x".repeat(2049) }, "nextCursor must be"],
  [{ reset: false }, "requires a local snapshot"],
  [{ invitations: [{}] }, "missing id"],
  [{ invitations: [{ id: 3 }], removedIds: ["3"] }, "3 cannot be removed and updated"],
])("refuses a faulty page (%#)", (fields, reason) => {
  expect(() => applyLiveInviteDeltaPage(null, page(fields))).toThrow(reason);
});
