/*
 * Builds the online battle dialog and switches between its three tabs. The `TABS` table supplies
 * the mode, label, panel markup and factory of each, and both the markup and the tab objects are
 * derived from it. The tabs are created once and share one view. Showing a mode leaves the current
 * tab, swaps the visible panel, opens the dialog and then enters the new tab; closing the dialog
 * leaves the current tab as well.
 */
import { createModal } from "../../render/page/modal";
import { html } from "../../shared/markup";
import { createCloudView } from "./cloud-view";
import { createDefenderTab, DEFENDER_PANEL } from "./defender-tab";
import type { HubContext, HubTab } from "./hub-tab";
import { createInviteTab, INVITE_PANEL } from "./invite-tab";
import { createRankedTab, RANKED_PANEL } from "./ranked-tab";

/**
 * The mode is also part of the element ids and the `data-battle-mode` selector, so "ranked" needs
 * a panel called `battle-ranked-panel`. The order here is the order on screen.
 */
const TABS = [
  { mode: "invite", label: "Tamers Online", panel: INVITE_PANEL, create: createInviteTab },
  { mode: "ranked", label: "Ranked", panel: RANKED_PANEL, create: createRankedTab },
  { mode: "defender", label: "Defenders", panel: DEFENDER_PANEL, create: createDefenderTab },
] as const;

const MARKUP = html`
  <div id="battle-mode-tabs" class="cloud-tabs" role="tablist" aria-label="Online battle modes">
    ${TABS.map(
      ({ mode, label }) =>
        html`<button type="button" role="tab" data-battle-mode="${mode}" aria-controls="battle-${mode}-panel">${label}</button>`,
    )}
  </div>
  <div class="modal-body">
    ${TABS.map(
      ({ mode, label, panel }) =>
        html`<section id="battle-${mode}-panel" class="cloud-panel" role="tabpanel" aria-label="${label}">${panel}</section>`,
    )}
  </div>`;

/**
 * `view` is left out because the hub creates it itself from the dialog's element.
 */
export interface BattleHubDeps extends Omit<HubContext, "view"> {
  host: HTMLElement;
  paintAvatars(root: ParentNode): unknown;
  playSound(sound: "Decision"): void;
}

export type BattleHub = ReturnType<typeof createBattleHub>;

/** The dialog for invitations, the ranked ladder and defenders. */
export function createBattleHub({ host, paintAvatars, playSound, ...context }: BattleHubDeps) {
  // Stays set after the dialog closes, so the next opening calls `leave` a second time. A tab's
  // `leave` has to tolerate that.
  let current: HubTab | undefined;
  const modal = createModal({
    host,
    id: "battle-hub",
    title: "Online Battle",
    markup: String(MARKUP),
    // The sound belongs to the player's dismissal. The `close` that the hub returns goes straight
    // to the modal and plays none here.
    onDismiss() {
      playSound("Decision");
      modal.close();
    },
    onClosed: () => current?.leave?.(),
  });
  modal.element.classList.add("cloud-modal");
  modal.closeButton.setAttribute("aria-label", "Close online battle");
  // One view for all tabs means one lock on actions: while a request of one tab runs, buttons of
  // another tab are ignored too.
  const view = createCloudView(modal.element, paintAvatars);
  // Needs the markup in place, because the buttons, the panels and the elements that a tab looks
  // up on creation must already exist.
  const tabs = TABS.map(({ mode, create }) => {
    const button = modal.find(`[data-battle-mode=${mode}]`);
    button.addEventListener("click", () => showBattleHubModal(mode));
    return { mode, button, panel: view.find(`battle-${mode}-panel`), tab: create({ ...context, view }) };
  });

  async function showBattleHubModal(shownMode: (typeof TABS)[number]["mode"] = "invite"): Promise<void> {
    // Runs even when the same tab is chosen again, so that choosing it is a clean leave and enter,
    // which reloads its lists.
    current?.leave?.();
    for (const { mode, button, panel, tab } of tabs) {
      const isShown = mode === shownMode;
      panel.hidden = !isShown;
      button.classList.toggle("active", isShown);
      button.setAttribute("aria-selected", String(isShown));
      if (isShown) current = tab;
    }
    // Opens before the tab loads, so the player sees its loading rows instead of waiting for the
    // requests.
    modal.open();
    await current?.enter();
  }

  return { showBattleHubModal, close: modal.close };
}
