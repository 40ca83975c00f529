/*
 * Provides a banner page and a tag script that imitate real adverts in test mode. The banner page
 * reports itself ready and then sends an impression with a random id, so each load counts as a new
 * one. The tag script runs the commands queued before it loaded and later ones at once. `display`
 * announces the advert on a later tick, showing it starts the countdown, and the reward events
 * follow at zero. Closing it earlier stops the timer, so only the closed event is sent.
 */
import { createHash } from "node:crypto";
import { SLOT_MESSAGE_SOURCE } from "../../src/data/adverts";
import { TEST_AD_SECONDS } from "./advert-settings";

// Stand-ins for the advert networks, served only with ZELVO_ADS=test.

/** Inline, because a sandboxed frame cannot load the game's modules. */
const SLOT_SCRIPT = `
  const { placement, format } = Object.fromEntries(new URLSearchParams(location.search));
  const post = (fields) =>
    parent.postMessage({ source: "${SLOT_MESSAGE_SOURCE}", placement, format, ...fields }, location.origin);
  post({ state: "ready" });
  post({ state: "impression", eventId: crypto.getRandomValues(new Uint32Array(3)).join("-") });
`;

/**
 * Blocks everything but inline styles and the one script with this hash. The hash is computed from
 * `SLOT_SCRIPT` itself, so editing the script needs no change here.
 */
export const TEST_SLOT_POLICY = [
  "default-src 'none'",
  "style-src 'unsafe-inline'",
  `script-src 'sha256-${createHash("sha256").update(SLOT_SCRIPT).digest("base64")}'`,
  "frame-ancestors 'self'",
].join("; ");

/**
 * The script must fill its tag exactly. Even a space or line break added around it would change
 * the hash, and the browser would refuse to run it.
 */
export const TEST_SLOT_PAGE = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Test ad</title>
<body style="display: grid; height: 100vh; margin: 0; place-items: center; color: #232629; background: #cdd1d7; font: bold 16px system-ui">
TEST AD
<script>${SLOT_SCRIPT}</script>
</body>
</html>`;

/** Offers the calls of the tag library that the page uses, and shows a countdown in place of a video. */
export const TEST_TAG_SCRIPT = `(() => {
  const events = new EventTarget();
  const emit = (type, fields) => events.dispatchEvent(Object.assign(new Event(type), fields));

  function show(slot) {
    const cover = document.createElement("div");
    cover.id = "test-rewarded-ad";
    cover.style.cssText =
      "position: fixed; inset: 0; z-index: 2147483647; display: grid; place-content: center; gap: 24px;" +
      "color: #232629; background: #cdd1d7; font: bold 24px system-ui; text-align: center";
    cover.innerHTML = 'TEST AD<output></output><button style="padding: 12px; font: inherit">Close ad</button>';
    const [countdown, close] = cover.children;
    let secondsLeft = ${TEST_AD_SECONDS};
    countdown.value = secondsLeft;
    const timer = setInterval(() => {
      countdown.value = --secondsLeft || "Reward earned";
      if (secondsLeft > 0) return;
      clearInterval(timer);
      emit("rewardedSlotVideoCompleted", { slot });
      emit("rewardedSlotGranted", { slot });
    }, 1000);
    close.onclick = () => {
      clearInterval(timer);
      cover.remove();
      emit("rewardedSlotClosed", { slot });
    };
    document.body.append(cover);
    close.focus();
  }

  const queued = window.googletag?.cmd ?? [];
  window.googletag = {
    apiReady: true,
    cmd: { push: (command) => command() },
    enums: { OutOfPageFormat: { REWARDED: "rewarded" } },
    pubads: () => events,
    defineOutOfPageSlot: () => ({ addService() {} }),
    enableServices() {},
    destroySlots() {},
    display: (slot) => setTimeout(() => emit("rewardedSlotReady", { slot, makeRewardedVisible: () => show(slot) })),
  };
  for (const command of queued) command();
})();`;
