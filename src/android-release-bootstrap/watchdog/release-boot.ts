/*
 * Connects the watchdog to the real page and puts the functions it returns on window, where the
 * game can call them.
 */
import { sendReleaseMessage } from "../client/release-channel";
import { isServerAnswering } from "../client/server-answer";
import { startWatchdog } from "./watchdog";

const ANSWER_TIMEOUT_MS = 10_000;

// A classic script that runs before the game in every release.

Object.assign(
  window,
  startWatchdog({
    window,
    document,
    // Looks up the controller for each message; without one, the request counts as refused.
    async send(message) {
      const worker = navigator.serviceWorker.controller;
      return worker ? sendReleaseMessage(worker, message) : { ok: false };
    },
    isServerAnswering: () => isServerAnswering(ANSWER_TIMEOUT_MS),
    reload: () => location.reload(),
  }),
);
