/*
 * Plays the welcome scene in an endless loop, once the server has confirmed that its preview
 * endpoint is on. The probe runs before the page is changed, so a refusal only puts a message on
 * the loading overlay. Then the stage, renderer and fonts are prepared, a panel controller
 * receives the first panel, and the play field draws that controller's layer. The overlay is
 * hidden last, after the field has started.
 */
import type { PetSound } from "../../data/screens";
import { createPanelController } from "../../panels/overlays/panel-controller";
import { createWelcomePanel } from "../../panels/overlays/welcome";
import { createCanvasAttributes, mirrorPanel } from "../../panels/page-attributes";
import { CanvasRenderer } from "../../render/canvas-renderer";
import { createSoundPlayer } from "../../render/sounds/sounds";
import { webAudio } from "../../render/sounds/web-audio";
import { errorMessage } from "../../shared/errors";
import { createDeviceStage } from "../device/device-stage";
import { createPlayField } from "../device/play-field";
import type { LoadingOverlay } from "../startup/loading-overlay";
import { createPageState } from "../state";

/** Shows the welcome scene on its own, for working on it: no sign-in, no pet. */
export async function runLocalScenePreview(overlay: LoadingOverlay): Promise<void> {
  try {
    await probeDevScene();
  } catch (error) {
    overlay.stop(errorMessage(error) || "Local Hobrenn preview unavailable.");
    return;
  }
  document.title = "Hobrenn Scene Preview - Local";
  document.body.classList.add("local-scene-preview", "local-hobrenn-preview");
  const stage = createDeviceStage();
  stage.gameCanvas.ariaLabel = "Local preview of the Hobrenn welcome scene";
  const renderer = new CanvasRenderer(stage.gameCanvas, stage.overlayCanvas);
  await renderer.loadFonts();

  const monotonicNow = () => performance.now();
  const sounds = createSoundPlayer(webAudio(), console);
  const playSound = (sound: PetSound) => sounds.playSound(sound);
  // Browsers hold back sound until the player interacts with the page. Capturing on the window
  // runs this ahead of the click handlers on elements, and `once` removes it afterwards.
  addEventListener("click", sounds.unlockAudio, { capture: true, once: true });
  const panels = createPanelController({ renderer, monotonicNow, isMotionReduced: () => true });
  const restart = (): void => {
    const panel = createWelcomePanel({ monotonicNow, playSound, onFinished: restart });
    panels.open(panel);
    // Each round has a new panel, so its attributes must be mirrored to the canvas again.
    mirrorPanel(createCanvasAttributes(stage.gameCanvas.dataset), panel.attributes());
  };
  restart();
  createPlayField({
    state: createPageState(),
    stage,
    renderer,
    layers: [panels.layer],
    steps: {},
    storage: { get: () => null, set: () => false },
    onFrame() {},
    afterDraw() {},
    liveTimeAway: async () => {},
    now: Date.now,
    monotonicNow,
    logger: console,
  }).start();
  overlay.hide();
}

async function probeDevScene(): Promise<void> {
  const headers = { Accept: "application/json" };
  // A cached success could hide that the endpoint has been turned off, hence `no-store`. A lost
  // connection rejects in `fetch` itself and reaches the same handler as the error below.
  const { ok } = await fetch("/api/dev/scenes/hobrenn", { headers, cache: "no-store" });
  if (!ok) throw new Error("The local preview endpoint is disabled on this server.");
}
