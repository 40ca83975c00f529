/*
 * Builds one reusable reward dialog whose open method fills in the texts and images, locks input
 * for a moment and then shows it. The confirm button and a dismissal both wait for the lock to
 * lift and close through the same helper, but only the button passes the reward to onConfirm. The
 * aria-disabled attribute of the button is the single record of the lock.
 */
import "./unlock-modal.css";
import { createModal } from "../../render/page/modal";
import { rootUrl } from "../../shared/urls";
import type { UnlockReward } from "./unlock-reward";

export interface FrameUnlockModalDeps {
  host: HTMLElement;
  playSound(sound: "Decision" | "Evolution"): void;
  /** The player wants to use the reward. */
  onConfirm(reward: UnlockReward): unknown;
}

const HEADINGS = {
  frame: { kicker: "NEW TAMER GEAR", title: "FRAME UNLOCKED" },
  backdrop: { kicker: "NEW OMBRI WORLD", title: "BACKDROP UNLOCKED" },
  both: { kicker: "COMPLETE STYLE REWARD", title: "FRAME + BACKDROP" },
};

/** The dialog opens unasked, so input that arrives this early was meant for the game. */
const INPUT_DELAY_MS = 600;

const MARKUP = `
  <div id="frame-unlock-panel">
    <p id="frame-unlock-kicker"></p>
    <div class="frame-unlock-preview">
      <img id="frame-unlock-backdrop" alt="">
      <img id="frame-unlock-image" alt="">
    </div>
    <p id="frame-unlock-label"></p>
    <p id="frame-unlock-source"></p>
  </div>
  <footer class="modal-actions">
    <button id="frame-unlock-confirm" class="button button-main" type="button">USE IN SETTINGS</button>
  </footer>`;

/** The dialog that celebrates a new frame or backdrop. */
export function createFrameUnlockModal({ host, playSound, onConfirm }: FrameUnlockModalDeps) {
  const modal = createModal({
    host,
    id: "frame-unlock",
    title: "",
    markup: MARKUP,
    onDismiss: () => isReady() && close(),
  });
  const { element, find } = modal;
  const confirm = find("#frame-unlock-confirm");
  let current: UnlockReward | null = null;
  element.setAttribute("aria-describedby", "frame-unlock-label");

  // A button with the disabled attribute couldn't take the focus that open gives it while it is
  // locked. With aria-disabled it can, but its clicks still arrive and have to be checked here.
  const isReady = () => confirm.getAttribute("aria-disabled") !== "true";

  function close(): void {
    current = null;
    modal.close();
    playSound("Decision");
  }

  function showImage(selector: string, path: string | undefined, alt: string | null): void {
    const image = find<HTMLImageElement>(selector);
    image.hidden = !path;
    image.alt = alt ?? "";
    if (path) image.src = rootUrl(path);
  }

  confirm.addEventListener("click", () => {
    if (!isReady()) return;
    // close clears current, so the reward is read first; otherwise onConfirm would never run.
    const reward = current;
    close();
    if (reward) onConfirm(reward);
  });

  return {
    open(reward: UnlockReward): void {
      const { frame, backdrop, sourceLabel } = reward;
      const kind = frame && backdrop ? "both" : frame ? "frame" : "backdrop";
      const name = [frame?.label, backdrop?.label].filter(Boolean).join(" + ");
      current = reward;
      element.dataset.rewardKind = kind;
      modal.title.textContent = HEADINGS[kind].title;
      find("#frame-unlock-kicker").textContent = HEADINGS[kind].kicker;
      find("#frame-unlock-label").textContent = name;
      find("#frame-unlock-source").textContent = sourceLabel;
      // A frame without a backdrop reward is still shown on its own background, with an empty alt
      // text.
      showImage(
        "#frame-unlock-backdrop",
        (backdrop ?? frame)?.background,
        backdrop && `${backdrop.label} backdrop`,
      );
      showImage("#frame-unlock-image", frame?.asset, frame && `${frame.label} frame`);
      // Locked before the dialog shows, so there is no moment in which it is open and already
      // accepts input.
      confirm.setAttribute("aria-disabled", "true");
      setTimeout(() => confirm.removeAttribute("aria-disabled"), INPUT_DELAY_MS);
      modal.open();
      playSound("Evolution");
      confirm.focus({ preventScroll: true });
    },
  };
}
