/*
 * Puts a floating chest on the page and opens a dialog in which the player claims the current
 * reward of a seven-day track. The closure holds the last status from the server, the reward just
 * revealed and an error text, and paint derives the visible state from these. Loading, opening and
 * claiming change them and repaint, while a one-second tick keeps the countdown current and
 * reloads when it runs out. The prompt relies on a loaded status, so call it after the promise
 * from init has resolved.
 */
import type { DailyRewardResponse } from "../../cloud/client/responses";
import type { RewardBundle } from "../../data/economy";
import { html, type Markup } from "../../shared/markup";
import type { KeyValueStore } from "../../shared/storage";
import { createRewardDialog, type RewardDeps } from "./reward-dialog";
import { formatCountdown, formatRewardLabel, rewardFailureText, rewardIcons } from "./reward-labels";

type DailyRewardStatus = NonNullable<DailyRewardResponse["status"]>;

/**
 * Sets the length of the track and which day is lucky. The caption in MARKUP names day 7 in plain
 * text, so the two must change together.
 */
const CYCLE_DAYS = 7;
const TICK_MS = 1000;
const PROMPT_KEY = "quenor_daily_reward_prompted_";
/**
 * Also serves as a marker: refresh clears the error only when it is this text, so the message of a
 * failed claim survives a later successful sync.
 */
const LINK_OFFLINE = "REWARD LINK OFFLINE";
const CHEST = {
  closed: "/assets/common/daily-reward/daily-chest-closed.png",
  open: "/assets/common/daily-reward/daily-chest-open.png",
};

const MARKUP = {
  button: `<img class="daily-reward-floating-chest" alt=""><span>DAILY<b id="daily-reward-countdown"></b></span>`,
  stage: `<div class="reward-rays"><img id="daily-reward-hero" alt=""></div><p class="reward-caption">TODAY'S REWARD</p>`,
  details: `
    <p id="daily-reward-reset"></p>
    <ol id="daily-reward-track"></ol>
    <p class="reward-caption">ACCESS 7 EARNS 1 SPIN</p>`,
};

export interface DailyRewardDeps extends RewardDeps<"getDailyReward" | "claimDailyReward"> {
  /** Cleared when the tab closes. */
  tabStorage: KeyValueStore;
  now(): number;
}

/** The chest that the server lets a player open once a day. */
export function createDailyRewardController(deps: DailyRewardDeps) {
  const { cloudClient, tabStorage, playSound, now, logger } = deps;
  let status: DailyRewardStatus | undefined;
  let revealed: RewardBundle | null = null;
  let errorText = "";
  /** The `nextClaimAt` whose arrival has already caused a reload. */
  let reloadedFor: number | undefined;

  const dialog = createRewardDialog(deps, {
    id: "daily-reward",
    title: "DAILY REWARD",
    markup: MARKUP,
    actionId: "daily-reward-claim",
    onOpenClick: open,
    onAction: () => (status?.canClaim ? claim() : dialog.close()),
  });
  const { button, setText } = dialog;
  const floatingChest = button.querySelector("img")!;
  const hero = dialog.find<HTMLImageElement>("#daily-reward-hero");

  function countdownTexts(): [short: string, long: string] {
    // While a reward is claimable, an error replaces only the long text; the button still reads
    // READY.
    if (errorText) return [status?.canClaim ? "READY" : "SYNC", errorText];
    if (!status) return ["SYNC", "CONNECTING..."];
    if (status.canClaim) return ["READY", "AVAILABLE NOW"];
    const time = formatCountdown((status.nextClaimAt ?? 0) - now());
    return [time, `NEXT REWARD ${time}`];
  }

  function paintCountdown(): void {
    const [short, long] = countdownTexts();
    setText("daily-reward-countdown", short);
    setText("daily-reward-reset", long);
  }

  function tick(): void {
    paintCountdown();
    const dueAt = status?.canClaim ? null : status?.nextClaimAt;
    // Reloads once per due time. With `nextClaimAt` 3000, the first tick at or after 3000 passes;
    // if the server still answers 3000, later ticks stop here instead of sending a request each
    // second.
    if (!dueAt || dueAt > now() || dueAt === reloadedFor) return;
    reloadedFor = dueAt;
    void refresh();
  }

  function paint(): void {
    const canClaim = status?.canClaim === true;
    // Without a status the chest is neither claimable nor claimed: it looks closed and its action
    // stays disabled.
    const isClaimed = status !== undefined && !canClaim;
    button.hidden = !cloudClient.isAuthenticated();
    button.classList.toggle("is-ready", canClaim);
    dialog.describeButton(canClaim ? "Daily chest ready to open" : "Daily chest already claimed");
    floatingChest.src = isClaimed ? CHEST.open : CHEST.closed;
    hero.src = floatingChest.src;
    hero.alt = isClaimed ? "Open daily reward chest" : "Closed daily reward chest";
    dialog.element.classList.toggle("is-claimed", isClaimed);

    const shown = revealed ?? (canClaim ? status?.nextReward : status?.lastReward);
    setText(
      "daily-reward-kicker",
      canClaim ? `ACCESS ${status?.cycleDay} OF ${CYCLE_DAYS}` : isClaimed ? "REWARD CLAIMED" : "",
    );
    setText("daily-reward-prize", shown ? formatRewardLabel(shown) : "DAILY REWARD");
    setText(
      "daily-reward-claim",
      dialog.isBusy() ? "OPENING..." : isClaimed ? "REWARD CLAIMED" : "OPEN CHEST",
    );
    dialog.action.disabled = dialog.isBusy() || !status;
    dialog.action.dataset["action"] = canClaim ? "claim" : "close";
    // Defer loading its icons until the dialog is open.
    if (dialog.element.open) dialog.find("#daily-reward-track").innerHTML = String(trackMarkup(status));
    paintCountdown();
  }

  async function refresh(): Promise<void> {
    try {
      status = cloudClient.isAuthenticated() ? (await cloudClient.getDailyReward()).status : undefined;
      if (errorText === LINK_OFFLINE) errorText = "";
    } catch (error) {
      logger.warn("Daily reward sync failed:", error);
      errorText = LINK_OFFLINE;
    }
    paint();
  }

  function open(): Promise<void> {
    revealed = null;
    errorText = "";
    // Opens before painting, because paint fills the track only while the dialog is open. The last
    // known status shows at once and refresh then corrects it.
    const closed = dialog.open();
    paint();
    dialog.focus(status?.canClaim === true);
    void refresh();
    return closed;
  }

  async function claim(): Promise<void> {
    if (dialog.isBusy()) return;
    errorText = "";
    try {
      const request = cloudClient.claimDailyReward();
      // Sets the busy flag before it first waits, so a second click returns above, and then paints
      // so that the button reads OPENING...
      const response = await dialog.withSuspense(request, paint);
      status = response.status ?? status;
      revealed = (response.claimed && response.reward) || null;
      if (response.economy) deps.onEconomy(response);
      dialog.showResult(revealed);
      playSound(revealed ? "Happy" : "Decision");
    } catch (error) {
      logger.warn("Daily reward claim failed:", error);
      errorText = rewardFailureText(error);
      void refresh();
    }
    paint();
    // Must follow paint, which enables the button again; a disabled button cannot take focus.
    dialog.focus(true);
  }

  return {
    /** Loads the status and starts the countdown. */
    init(): Promise<void> {
      setInterval(tick, TICK_MS);
      paint();
      return refresh();
    },

    /** Opens the dialog once per tab and claim day while a reward is waiting. Resolves when it has closed. */
    async promptIfReady(): Promise<void> {
      // The last claim day is part of the key, so a later claim day allows a new prompt in the
      // same tab.
      const key = PROMPT_KEY + (status?.lastClaimDay ?? "never");
      if (!status?.canClaim || tabStorage.get(key)) return;
      tabStorage.set(key, "1");
      await open();
    },
  };
}

function trackMarkup(status: DailyRewardStatus | undefined): Markup {
  const { cycleDay = 1, track = [] } = status ?? {};
  // Builds seven entries even if the track is shorter or not loaded; a missing bundle gets a
  // placeholder label and no icons. With `cycleDay` 3, days 1 and 2 are complete and day 3 is
  // current.
  const days = Array.from({ length: CYCLE_DAYS }, (_, index) => {
    const [day, bundle] = [index + 1, track[index]];
    const isLucky = day === CYCLE_DAYS;
    const classes = [
      day === cycleDay && "is-current",
      day < cycleDay && "is-complete",
      isLucky && "is-lucky",
    ];
    return html`
      <li class="daily-reward-day ${classes.filter(Boolean).join(" ")}"
        aria-label="Day ${day}: ${formatRewardLabel(bundle)}${isLucky ? ", lucky boost" : ""}">
        <b>DAY ${day}</b>${rewardIcons(bundle ?? {}, ["bits", "batteries", "spins"])}
      </li>`;
  });
  return html`${days}`;
}
