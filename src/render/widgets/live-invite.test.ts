/*
 * Box edges count as hits: accept reaches x 59 and y 75, while x 60 is already the gap.
 */
import { expect, it } from "vitest";
import { hitLiveInvite } from "./live-invite";

it.each([
  [7, 64, "LIVE_INVITE_ACCEPT"],
  [59, 75, "LIVE_INVITE_ACCEPT"],
  [60, 70, "LIVE_INVITE_PANEL"],
  [63, 64, "LIVE_INVITE_DECLINE"],
  [94, 17, "LIVE_INVITE_PANEL"],
  [48, 16, null],
])("takes a press at %i, %i as %s", (x, y, expected) => {
  expect(hitLiveInvite({ x, y, width: 96, height: 96 })).toBe(expected);
});
