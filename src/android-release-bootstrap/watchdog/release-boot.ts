import { sendReleaseMessage } from "../client/release-channel";
import { startWatchdog } from "./watchdog";

const ANSWER_TIMEOUT_MS = 10_000;

// A classic script that runs before the game in every release.

Object.assign(
  window,
  startWatchdog({
    window,
    document,
    async send(message) {
      const worker = navigator.serviceWorker.controller;
      return worker ? sendReleaseMessage(worker, message) : { ok: false };
    },
    isServerAnswering: () =>
      fetch("/api/site", { cache: "no-store", signal: AbortSignal.timeout(ANSWER_TIMEOUT_MS) }).then(
        ({ ok }) => ok,
        () => false,
      ),
    reload: () => location.reload(),
  }),
);
