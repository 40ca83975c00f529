import type { RewardBundle } from "../../data/economy";
import { REWARD_ICON_PATHS } from "../../render/images/item-icons";
import { errorCode, errorStatus, isConnectionFailure } from "../../shared/errors";
import { html, type Markup } from "../../shared/markup";
import { toInteger } from "../../shared/numbers";
import { hoursMinutesSeconds } from "../../shared/time";

type RewardKind = keyof RewardBundle;

/** In the order in which a bundle is read out. */
const KINDS: Readonly<
  Record<RewardKind, { one: string; many: string; icon: keyof typeof REWARD_ICON_PATHS }>
> = {
  bits: { one: "BITS", many: "BITS", icon: "bits" },
  batteries: { one: "BATTERY", many: "BATTERIES", icon: "battery" },
  spins: { one: "SPIN", many: "SPIN", icon: "spin" },
  careCleaners: { one: "CARE CLEANER", many: "CARE CLEANERS", icon: "care-cleaner" },
  careResetters: { one: "CARE RESETTER", many: "CARE RESETTERS", icon: "care-resetter" },
};
const ALL_KINDS = Object.keys(KINDS) as RewardKind[];

function contentsOf(bundle: RewardBundle, kinds: readonly RewardKind[]) {
  return kinds
    .map((kind) => ({ ...KINDS[kind], count: toInteger(bundle[kind]) }))
    .filter(({ count }) => count > 0);
}

export function formatRewardLabel(bundle: RewardBundle | null | undefined): string {
  if (!bundle) return "LOADING REWARD";
  const parts = contentsOf(bundle, ALL_KINDS).map(
    ({ count, one, many }) => `${count} ${count === 1 ? one : many}`,
  );
  return parts.join(" + ") || "DAILY REWARD";
}

/** One icon with its count for each of these kinds that the bundle holds. */
export function rewardIcons(bundle: RewardBundle, kinds: readonly RewardKind[] = ALL_KINDS): Markup[] {
  return contentsOf(bundle, kinds).map(
    ({ icon, count }) => html`
      <span class="daily-reward-mini daily-reward-mini-${icon}">
        <img src="/${REWARD_ICON_PATHS[icon]}" alt="">${icon === "bits" ? "+" : "x"}${count}
      </span>`,
  );
}

/** Rounds up, so that the countdown reads zero only when the time has come. */
export function formatCountdown(remainingMs: number): string {
  return hoursMinutesSeconds(Math.max(0, Math.ceil(remainingMs / 1000)));
}

/** Why a chest stayed closed or a wheel did not turn. */
export function rewardFailureText(error: unknown): string {
  const [code, status] = [errorCode(error), errorStatus(error) ?? 0];
  // A fetch that cannot reach the server rejects with a TypeError.
  if (code === "ONLINE_REQUIRED" || isConnectionFailure(error)) return "NO CONNECTION - TRY ONLINE";
  if (status === 401) return "SESSION EXPIRED - SIGN IN AGAIN";
  if (code === "PET_OFFLINE_LEASED") return "OFFLINE SESSION ACTIVE - RECONNECT";
  return status >= 500 ? "SERVER BUSY - TRY AGAIN" : "CLAIM FAILED - TRY AGAIN";
}
