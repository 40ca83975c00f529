/*
 * Shows the player's spins on a floating button and, in a dialog, turns a wheel to the prize named
 * in the server's answer. The closure keeps the last status, the revealed reward and an error
 * text, which paint turns into labels and segments. The prizes and the turn of the wheel both take
 * their angle from segmentPosition, so they agree on where an index lies. The first status comes
 * from refresh or from opening the dialog, and until then a spin does nothing.
 */
import type { PrizeWheelResponse } from "../../cloud/client/responses";
import type { RewardBundle } from "../../data/economy";
import { REWARD_ICON_PATHS } from "../../render/images/item-icons";
import { markDialogsUnread } from "../../render/page/modal";
import { html, type Markup } from "../../shared/markup";
import { toInteger } from "../../shared/numbers";
import { createRewardDialog, type RewardDeps } from "./reward-dialog";
import { formatRewardLabel, rewardFailureText, rewardIcons } from "./reward-labels";

type PrizeWheelStatus = NonNullable<PrizeWheelResponse["status"]>;

const WHEEL_CENTRE = 128;
const PRIZE_RADIUS = 84;

const MARKUP = {
  button: `<img src="/${REWARD_ICON_PATHS.spin}" alt=""><span>WHEEL<b id="prize-wheel-floating-count"></b></span>`,
  stage: `
    <div class="reward-rays prize-wheel-mount"><div id="prize-wheel"><div id="prize-wheel-segments"></div></div></div>
    <p class="reward-caption">NEW PRIZES DAILY</p>`,
  details: `<p id="prize-wheel-spins"></p><section id="rewarded-ad-card" hidden></section>`,
};

export interface PrizeWheelDeps extends RewardDeps<"getPrizeWheel" | "spinPrizeWheel"> {
  onOpen(): unknown;
}

/** Index 0 is at the top, and the others follow clockwise. */
export function segmentPosition(wheelIndex: number | undefined, segmentCount: number) {
  // Index 2 of 8 gives 90 degrees. The lower bound of 1 avoids dividing by zero for an empty
  // wheel.
  const angle = (Math.max(0, toInteger(wheelIndex)) * 360) / Math.max(1, segmentCount);
  const radians = (angle * Math.PI) / 180;
  // Sine drives x and cosine y because angle 0 points up, and the cosine is subtracted because y
  // grows downwards: index 1 of 8 lies at 45 degrees, so x is 187 and y is 69.
  return {
    angle,
    x: Math.round(WHEEL_CENTRE + Math.sin(radians) * PRIZE_RADIUS),
    y: Math.round(WHEEL_CENTRE - Math.cos(radians) * PRIZE_RADIUS),
  };
}

/** The server picks the prize; the wheel only lands on it. */
export function createPrizeWheelController(deps: PrizeWheelDeps) {
  const { cloudClient, playSound, logger } = deps;
  let status: PrizeWheelStatus | undefined;
  let revealed: RewardBundle | null = null;
  let errorText = "";

  const dialog = createRewardDialog(deps, {
    id: "prize-wheel",
    title: "PRIZE WHEEL",
    markup: MARKUP,
    actionId: "prize-wheel-spin",
    onOpenClick: open,
    onAction: spin,
  });
  const { button, element, setText } = dialog;
  const wheel = dialog.find("#prize-wheel");

  function paint(): void {
    const spins = Math.max(0, toInteger(status?.spins));
    const word = spins === 1 ? "spin" : "spins";
    button.hidden = !cloudClient.isAuthenticated();
    button.classList.toggle("is-ready", spins > 0);
    dialog.describeButton(`${spins} prize wheel ${word} available`);
    setText("prize-wheel-floating-count", `X${spins}`);
    setText("prize-wheel-kicker", `${spins} ${word.toUpperCase()} READY`);
    setText("prize-wheel-prize", revealed ? formatRewardLabel(revealed) : "USE A SPIN");
    setText("prize-wheel-spins", errorText || (spins > 0 ? `${spins} AVAILABLE` : "EARNED ON ACCESS 7"));
    setText("prize-wheel-spin", dialog.isBusy() ? "SPINNING..." : spins > 0 ? "SPIN THE WHEEL" : "NO SPINS");
    dialog.action.disabled = dialog.isBusy() || spins === 0;
    // The button is up to date by now. Segments are drawn only in an open dialog, so opening must
    // come before painting.
    if (!element.open) return;
    const prizes = status?.wheel ?? [];
    // The angle of index 1 is the width of one segment: 45 degrees for 8 prizes, 360 for none.
    wheel.style.setProperty("--segment-size", `${segmentPosition(1, prizes.length).angle}deg`);
    dialog.find("#prize-wheel-segments").innerHTML = String(segmentsMarkup(prizes));
  }

  async function refresh(): Promise<void> {
    try {
      status = cloudClient.isAuthenticated() ? (await cloudClient.getPrizeWheel()).status : undefined;
    } catch (error) {
      logger.warn("Prize wheel sync failed:", error);
    }
    paint();
  }

  function open(): void {
    revealed = null;
    errorText = "";
    void dialog.open();
    paint();
    dialog.focus(status?.canSpin === true);
    void refresh();
    deps.onOpen();
  }

  async function spin(): Promise<void> {
    if (dialog.isBusy() || !status?.canSpin) return;
    revealed = null;
    errorText = "";
    playSound("Event");
    try {
      const response = await dialog.withSuspense(cloudClient.spinPrizeWheel(), paint);
      status = response.status ?? status;
      revealed = (response.spun && response.reward) || null;
      if (response.economy) deps.onEconomy(response);
      // Runs after the new status is stored, so that index and segment count belong to the same
      // answer when it carries a status.
      const { angle } = segmentPosition(response.reward?.wheelIndex, status.wheel.length);
      wheel.style.setProperty("--daily-wheel-angle", `${angle}deg`);
      dialog.showResult(revealed);
      playSound(revealed ? "Happy" : "Decision");
    } catch (error) {
      logger.warn("Prize wheel spin failed:", error);
      errorText = rewardFailureText(error);
      // The spin may have been spent although the response was lost.
      void refresh();
    }
    paint();
    // Using up the last spin leaves the action disabled and unable to take focus, so the close
    // button gets it. This needs the paint above, which sets that state.
    dialog.focus(!dialog.action.disabled);
  }

  return {
    refresh,
    advertCard: dialog.find("#rewarded-ad-card"),

    /** A modal dialog would cover a full-page advert and make it inert, so it steps out of the top layer for it. */
    setModal(isModal: boolean): void {
      if (!element.open) return;
      // A dialog open in one mode throws when shown in the other, so it is closed first. The
      // element is closed directly because the dialog's own close plays a sound and does nothing
      // during a spin.
      element.close();
      if (isModal) element.showModal();
      else element.show();
      markDialogsUnread(element.ownerDocument);
    },
  };
}

function segmentsMarkup(prizes: PrizeWheelStatus["wheel"]): Markup {
  const segments = prizes.map((prize) => {
    // Places each prize by its own index, so the order of the list does not matter.
    const { angle, x, y } = segmentPosition(prize.wheelIndex, prizes.length);
    const icons = rewardIcons(prize, ["bits", "batteries", "careCleaners", "careResetters"]);
    return html`
      <div class="daily-reward-wheel-prize ${icons.length > 1 ? "is-combo" : ""}" title="${formatRewardLabel(prize)}"
        style="--segment-angle: ${angle}deg; --segment-x: ${x}px; --segment-y: ${y}px">${icons}</div>`;
  });
  return html`${segments}`;
}
