/*
 * Builds the rewarded advert's card once, then redraws its texts and button from a status and a
 * state. The texts come from one table keyed by state, which also defines the states that exist.
 * Nothing is remembered between redraws, so the caller passes both values each time.
 */
import "./adverts.css";
import type { RewardedAdResponse } from "../../cloud/client/responses";
import { toInteger } from "../../shared/numbers";

export type RewardedAdStatus = NonNullable<RewardedAdResponse["status"]>;

/** The feedback line and the button's label in each state. */
const STATE_TEXTS = {
  idle: ["AD LOADS ON THIS SCREEN", "LOADING AD..."],
  loading: ["LOADING GOOGLE AD...", "LOADING AD..."],
  ready: ["WATCH THE FULL AD TO RECEIVE THE SPIN", "WATCH AD"],
  showing: ["AD IN PROGRESS", "AD IN PROGRESS"],
  finishing: ["FINISHING AD...", "CREDITING..."],
  rewarding: ["CREDITING YOUR SPIN...", "CREDITING..."],
  rewarded: ["+1 SPIN RECEIVED", "LOADING AD..."],
  unavailable: ["NO AD AVAILABLE - TRY LATER", "NO AD AVAILABLE"],
} as const;

export type AdvertState = keyof typeof STATE_TEXTS;

const MARKUP = `
  <header>REWARDED AD<span id="rewarded-ad-status"></span></header>
  <small>WATCH THE COMPLETE AD TO RECEIVE 1 NON-TRANSFERABLE PRIZE WHEEL SPIN.</small>
  <button id="rewarded-ad-watch" class="button button-main" type="button"></button>
  <small id="rewarded-ad-feedback" role="status"></small>`;

/** Fills the card and returns a function that paints it. */
export function createRewardedCard(card: HTMLElement, onWatch: () => unknown) {
  card.innerHTML = MARKUP;
  const find = (name: string) => card.querySelector(`#rewarded-ad-${name}`)!;
  // Repaints change only this button's text and disabled flag, so the click listener stays
  // attached.
  const button = card.querySelector("button")!;
  button.addEventListener("click", onWatch);

  return (status: RewardedAdStatus | undefined, state: AdvertState): void => {
    // A negative count shows as 0, and 0 puts DAILY LIMIT on the button whatever the state.
    const remaining = Math.max(0, toInteger(status?.remainingToday));
    const [feedback, label] = STATE_TEXTS[state];
    // A ready advert promises at least one spin: 0 gives "WATCH AD +1 SPIN" and 3 gives "WATCH AD
    // +3 SPIN".
    const reward = state === "ready" ? ` +${Math.max(1, toInteger(status?.spins))} SPIN` : "";
    card.hidden = !status?.enabled;
    find("status").textContent = `${remaining} LEFT TODAY`;
    find("feedback").textContent = state === "idle" && status?.testMode ? "GOOGLE TEST AD" : feedback;
    button.textContent = remaining === 0 ? "DAILY LIMIT" : label + reward;
    // The server's permission and a ready slot are both needed; the remaining count alone does not
    // disable the button.
    button.disabled = !status?.canStart || state !== "ready";
  };
}
