import "../render/page/look.css";
import { errorCode } from "../shared/errors";
import { lazy } from "../shared/lazy";
import { isDevScenePath } from "../shared/preview-path";
import { createLoadingOverlay } from "./startup/loading-overlay";
import { createPageServices } from "./startup/page-services";
import { markRuntimeReady, releaseHost } from "./startup/runtime-ready";

// The entry point. Everything it imports is transferred before the sign-in can be used, so keep that small: the game
// itself is in main.ts and loads behind the sign-in screen.

const overlay = createLoadingOverlay();
overlay.show("Loading Zelvo");

async function startApp(): Promise<void> {
  if (isDevScenePath(location.pathname)) {
    return (await import("./preview/scene-preview")).runLocalScenePreview(overlay);
  }
  const page = createPageServices({ overlay, onSignInInteractive });
  const loadApp = lazy(async () => (await import("./main")).initGameApp(page));

  /** Any failure but an incompatible server is retried once the player has signed in. */
  function preloadApp(): void {
    loadApp().catch((error) => errorCode(error) === "SERVER_RUNTIME_INCOMPATIBLE" && fail(error));
  }

  function onSignInInteractive(): void {
    overlay.hide();
    preloadApp();
    // A release candidate reports ready only after the game and its common images have loaded.
    const loaded = page.isReleaseCandidate ? loadApp().then((app) => app.commonImages) : Promise.resolve();
    loaded.then(() => markRuntimeReady("auth"), fail);
  }

  const wasSignedIn = page.cloudClient.isAuthenticated();
  if (wasSignedIn) preloadApp();
  const user = await page.signIn.begin();
  overlay.show("Loading Zelvo");
  // Browsers may cache a failed import until the page reloads. The new page starts signed in, so this cannot loop.
  const canReload = !wasSignedIn && page.cloudClient.isAuthenticated() && !page.isReleaseCandidate;
  const isImported = () => import("./main").then(Boolean, () => false);
  if (canReload && !(await isImported())) return location.reload();
  await (await loadApp()).start(user);
  markRuntimeReady("game");
}

function fail(error: unknown): void {
  if (errorCode(error) === "SERVER_RUNTIME_INCOMPATIBLE") {
    document.documentElement.dataset["zelvoRuntimeContract"] = "incompatible";
    console.error("[SERVER_RUNTIME_INCOMPATIBLE]", Object(error).details ?? error);
  } else console.error("Zelvo failed to initialize:", error);
  overlay.fail(error);
  releaseHost.__zelvoReleaseFailed?.();
}

document.addEventListener("contextmenu", (event) => event.preventDefault());
// A release that the loader has blocked must not start.
if (!releaseHost.__zelvoReleaseContext?.blocked) startApp().catch(fail);
