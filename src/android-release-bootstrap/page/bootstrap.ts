import { isServerAnswering } from "../client/server-answer";
import { createBootstrapScreen } from "./screen";
import { type BootstrapDeps, startVerifiedRelease } from "./start";
import { resolveTranslation } from "./translations";

// The script of the page that the Android shell opens first. It loads no game code.

/** As long as the worker waits for the release pointer when the game is opened directly. */
const ANSWER_TIMEOUT_MS = 4000;

const host: { AndroidWidget?: BootstrapDeps["bridge"] } & typeof globalThis = globalThis;
const texts = resolveTranslation([...navigator.languages, navigator.language]);

const completion = startVerifiedRelease({
  isPinned: document.documentElement.dataset["zelvoAndroidBootstrap"] === "true",
  serviceWorker: () => navigator.serviceWorker,
  isServerAnswering: () => isServerAnswering(ANSWER_TIMEOUT_MS),
  localStorage: () => localStorage,
  sessionStorage: () => sessionStorage,
  bridge: host.AndroidWidget,
  location,
  screen: createBootstrapScreen(document, texts, location),
});

Object.assign(host, { __zelvoStableReleaseBootstrap: Object.freeze({ completion }) });
