import { sendReleaseMessage } from "../client/release-channel";
import { startWatchdog } from "./watchdog";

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
    reload: () => location.reload(),
  }),
);
