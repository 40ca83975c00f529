import type { RewardBundle } from "../../data/economy";
import "./rewards.css";
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { EconomyResponse } from "../../cloud/client/responses";
import type { PetSound } from "../../data/screens";
import { createModal } from "../../render/page/modal";
import type { Logger } from "../../shared/logger";
import { html } from "../../shared/markup";
import { pause } from "../../shared/pause";
import { formatRewardLabel, rewardIcons } from "./reward-labels";

/** The chest shakes and the wheel turns at least this long. */
const SUSPENSE_MS = 900;

/** What the daily reward and the prize wheel both need. */
export interface RewardDeps<Request extends keyof CloudClient> {
  cloudClient: Pick<CloudClient, "isAuthenticated" | Request>;
  /** Holds the floating button. */
  tray: HTMLElement;
  onEconomy(response: EconomyResponse): unknown;
  /** Called with the place for a banner when the dialog opens, and with null when it closes. */
  showBanner(host: HTMLElement | null): void;
  playSound(sound: PetSound): void;
  logger: Logger;
}

export interface RewardDialogParts {
  /** The prefix of all element ids. */
  id: string;
  title: string;
  /** Trusted HTML for the floating button, the stage and the details beside it. */
  markup: { button: string; stage: string; details: string };
  actionId: string;
  onOpenClick(): void;
  onAction(): void;
}

/** A floating button and its dialog, which builds suspense over a request and then reveals a reward. */
export function createRewardDialog(
  { tray, showBanner, playSound }: RewardDeps<never>,
  parts: RewardDialogParts,
) {
  const { id, title, markup, actionId } = parts;
  let isBusy = false;
  let closeListeners: (() => void)[] = [];

  const button = document.createElement("button");
  Object.assign(button, {
    id: `${id}-button`,
    type: "button",
    className: "reward-button",
    innerHTML: markup.button,
  });
  // Read out after the text on the button. A label would replace that.
  const description = Object.assign(document.createElement("span"), { className: "for-screen-readers" });
  button.append(description);
  tray.append(button);
  const modal = createModal({
    host: document.body,
    id,
    title,
    markup: `
      <div class="reward-body">
        <div class="reward-stage">
          <p id="${id}-kicker" class="reward-kicker"></p>
          ${markup.stage}
          <p id="${id}-prize" class="reward-prize"></p>
        </div>
        <div class="reward-details">${markup.details}<div id="${id}-banner-host" hidden></div></div>
      </div>
      <footer class="reward-footer">
        <div id="${id}-result" class="reward-result" role="status"></div>
        <button id="${actionId}" class="button button-main" type="button"></button>
      </footer>`,
    onDismiss: close,
    onClosed() {
      showBanner(null);
      for (const listener of closeListeners) listener();
      closeListeners = [];
    },
  });
  const { element, closeButton } = modal;
  const action = modal.find<HTMLButtonElement>(`#${actionId}`);
  const result = modal.find(`#${id}-result`);
  element.classList.add("reward-modal");
  closeButton.id = `${id}-close`;
  closeButton.setAttribute("aria-label", `Close ${title.toLowerCase()}`);
  button.addEventListener("click", parts.onOpenClick);
  action.addEventListener("click", parts.onAction);

  function close(): void {
    if (isBusy) return;
    playSound("Decision");
    modal.close();
  }

  function showResult(reward: RewardBundle | null): void {
    element.classList.toggle("is-revealed", reward !== null);
    result.innerHTML = reward
      ? String(
          html`<span aria-hidden="true">${rewardIcons(reward)}</span><p>YOU GOT ${formatRewardLabel(reward)}</p>`,
        )
      : "";
  }

  return {
    button,
    element,
    action,
    find: modal.find,
    isBusy: () => isBusy,
    close,
    showResult,

    /** Writes the label with this id, in the dialog or on the button, unless it is unchanged. */
    setText(labelId: string, text: string): void {
      const label = element.querySelector(`#${labelId}`) ?? button.querySelector(`#${labelId}`);
      if (label && label.textContent !== text) label.textContent = text;
    },

    describeButton(text: string): void {
      description.textContent = `: ${text}`;
    },

    focus: (canAct: boolean) => (canAct ? action : closeButton).focus({ preventScroll: true }),

    /** Resolves once the dialog has closed. */
    open(): Promise<void> {
      showResult(null);
      modal.open();
      showBanner(modal.find(`#${id}-banner-host`));
      playSound("Decision");
      return new Promise((resolve) => closeListeners.push(resolve));
    },

    /** The dialog cannot be closed meanwhile. A failed request ends the wait at once. */
    async withSuspense<Response>(request: Promise<Response>, paint: () => void): Promise<Response> {
      isBusy = true;
      showResult(null);
      element.classList.add("is-opening");
      paint();
      try {
        return (await Promise.all([request, pause(SUSPENSE_MS)]))[0];
      } finally {
        isBusy = false;
        element.classList.remove("is-opening");
      }
    },
  };
}
