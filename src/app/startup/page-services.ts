/*
 * Connects what the page needs before the game's code has loaded: storage, requests, the cloud
 * client, sounds and sign-in. The client's requests pass through one wrapper, which applies the
 * start-up rules for a connection that does not answer and tells the release host about each
 * response. Some parts refer to others that are declared later, through callbacks, so those must
 * not run too early. The game can add its own listeners afterwards through the returned object.
 */
import { createSignIn } from "../../account/sign-in/sign-in";
import { TOKEN_KEY } from "../../cloud/client/client-core";
import { createCloudClient } from "../../cloud/client/cloud-client";
import type { PetSound } from "../../data/screens";
import { createSoundPlayer } from "../../render/sounds/sounds";
import { webAudio } from "../../render/sounds/web-audio";
import type { Logger } from "../../shared/logger";
import { createKeyValueStore } from "../../shared/storage";
import { accountCopyKey } from "../offline/account-key";
import { androidShell } from "../widget/android-shell";
import type { LoadingOverlay } from "./loading-overlay";
import { releaseHost } from "./runtime-ready";
import { createStartRequests } from "./start-requests";

export interface PageServicesDeps {
  overlay: LoadingOverlay;
  onSignInInteractive(): void;
}

export type PageServices = ReturnType<typeof createPageServices>;

/** The services that exist before the game has loaded: just enough to sign in. */
export function createPageServices({ overlay, onSignInInteractive }: PageServicesDeps) {
  const logger: Logger = console;
  const storage = createKeyValueStore(() => localStorage);
  const isOnline = () => navigator.onLine;
  const isMotionReduced = () => matchMedia("(prefers-reduced-motion: reduce)").matches;
  const requests = createStartRequests({
    fetch: (...request) => fetch(...request),
    // This reads `cloudClient`, which is declared below, so no request may be sent before the
    // client exists. Any stored copy for the current user counts, even an empty one; only null
    // means that there is none.
    canStartOffline: (): boolean => storage.get(accountCopyKey(cloudClient.userId)) !== null,
  });
  // The host gets the same promise as the caller, without waiting for it, so it sees the same
  // success or failure and does not delay the request.
  const pageFetch: typeof fetch = (...request) => {
    const response = requests.send(...request);
    releaseHost.__zelvoReleaseRequest?.(response);
    return response;
  };
  const { userAgent } = navigator;
  // There is room for one listener: a second registration replaces the first, and generations that
  // arrive before any registration are dropped.
  let releaseListener: ((generation: number) => void) | undefined;
  const cloudClient = createCloudClient({
    storage,
    fetch: pageFetch,
    userAgent,
    isOnline,
    now: Date.now,
    getNativeDeviceId: (stored) => androidShell.AndroidWidget?.getDeviceId?.(stored) ?? "",
    onReleaseGenerationObserved: (generation) => releaseListener?.(generation),
  });
  const sounds = createSoundPlayer(webAudio(), logger);
  const playSound = (sound: PetSound) => sounds.playSound(sound);
  const otherAccountListeners: (() => void)[] = [];

  // Returns a stop function at once, while the code is still loading. If it is called early, it
  // waits for the load and stops the showcase as soon as that has started. After a failed load
  // there is nothing to stop, and the call does nothing.
  function startShowcase(host: HTMLElement): () => void {
    const started = import("../../account/sign-in/showcase")
      .then((showcase) => showcase.startShowcase(host, { cloudClient, random: Math.random, isMotionReduced }))
      .catch((error) => logger.warn("The sign-in showcase failed to load:", error));
    return () => void started.then((stop) => stop?.());
  }

  const signIn = createSignIn({
    cloudClient,
    startShowcase,
    playSound,
    onInteractiveReady: onSignInInteractive,
    // The listeners run one after another and the reload follows at once, so it does not wait for
    // asynchronous work that they begin.
    onOtherAccount() {
      for (const listener of otherAccountListeners) listener();
      location.reload();
    },
    location,
    history,
    logger,
  });

  // Browsers keep audio locked until the first click or key press.
  for (const type of ["click", "keydown"]) {
    // In the capture phase this runs before a handler on the page can stop the event. Since `once`
    // applies to each type, a click and a later key press both call it.
    window.addEventListener(type, sounds.unlockAudio, { capture: true, once: true });
  }
  // Another tab has signed in or out.
  window.addEventListener("storage", ({ key }) => key === TOKEN_KEY && signIn.checkAccount());

  return {
    overlay,
    logger,
    storage,
    cloudClient,
    fetch: pageFetch,
    endStart: requests.endStart,
    sounds,
    playSound,
    signIn,
    isOnline,
    isMotionReduced,
    // Unlike `Date.now`, this does not jump when the device's clock is changed.
    monotonicNow: () => performance.now(),
    isReleaseCandidate: releaseHost.__zelvoReleaseContext?.role === "candidate",
    /** The listener gets the server's release generation with every response from now on. */
    onReleaseGeneration(listener: (generation: number) => void): void {
      releaseListener = listener;
    },
    /** The listener runs just before the page reloads because the account has changed. */
    onOtherAccount: (listener: () => void) => void otherAccountListeners.push(listener),
  };
}
