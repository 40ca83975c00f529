import "../render/page/look.css";
import { createLoadingOverlay } from "./startup/loading-overlay";
import { releaseHost } from "./startup/runtime-ready";

/** The first thing that runs: it covers the page, fetches the game and starts it. */
const overlay = createLoadingOverlay();
overlay.show("Loading Zelvo");

async function startApp(): Promise<void> {
  try {
    const { initGameApp } = await import("./main");
    await initGameApp(overlay);
  } catch (error) {
    console.error("Zelvo failed to initialize:", error);
    overlay.fail(error);
  }
}

document.addEventListener("contextmenu", (event) => event.preventDefault());
// A release that did not prove itself is never started.
if (!releaseHost.__zelvoReleaseContext?.blocked) void startApp();
