import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenInput, ScreenPoint } from "../../render/device-screen";
import { fillScreen } from "../../render/pixel-shapes";
import type { HeldPress } from "../../render/touch/held-press";
import type { Risk } from "../../render/touch/unread";
import { headerCloseBox, hitsCloseBox } from "../../render/widgets/close-button";
import { overlayFadeState, type PanelTransition } from "./fade";
import type { Panel } from "./panel";

export interface PanelControllerDeps {
  renderer: CanvasRenderer;
  /** The frame clock, in milliseconds. */
  monotonicNow(): number;
  /** If true, panels open and close without a fade. */
  isMotionReduced(): boolean;
}

export type PanelController = ReturnType<typeof createPanelController>;

const FADE_MS = 320;
const INVISIBLE = 0.001;
/** Keys that an open panel swallows. */
const DEVICE_KEYS = /^(?:Arrow\w+|Enter|Escape|Backspace| )$/;

/** Owns the single open panel: fades it in and out and routes input to it. */
export function createPanelController({ renderer, monotonicNow, isMotionReduced }: PanelControllerDeps) {
  let shown: Panel | null = null;
  let transition: PanelTransition | null = null;
  const closeListeners = new Set<() => void>();

  function drop(): void {
    shown = null;
    transition = null;
    for (const listener of closeListeners) listener();
  }

  function begin(phase: PanelTransition["phase"]): void {
    transition = { phase, startedAt: monotonicNow(), duration: isMotionReduced() ? 0 : FADE_MS };
  }

  function settle(): void {
    if (!transition || monotonicNow() - transition.startedAt < transition.duration) return;
    if (transition.phase === "out") drop();
    else transition = null;
  }

  function current(): Panel | null {
    settle();
    return shown;
  }

  const isClosing = () => transition?.phase === "out";
  /** The open panel, unless it is fading out. */
  const usable = () => (current() && !isClosing() ? shown : null);

  return {
    current,

    /** Replaces any open panel. */
    open(panel: Panel, { fades = true } = {}): void {
      shown = panel;
      transition = null;
      if (fades) begin("in");
    },

    close({ immediate = false } = {}): void {
      if (!current() || isClosing()) return;
      if (immediate) drop();
      else begin("out");
    },

    /** The listener is called whenever a panel has gone and no other has taken its place. */
    onClosed: (listener: () => void) => void closeListeners.add(listener),

    /** Adapter for the page's layer stack. */
    layer: {
      isOpen: () => current() !== null,
      get isOpaque() {
        return current() !== null && transition === null && !shown?.isSeeThrough;
      },
      draw(): void {
        const panel = current();
        const { showsPanel, blackAlpha } = overlayFadeState(transition, monotonicNow());
        if (!renderer.hasFonts) void renderer.loadFonts();
        if (showsPanel) panel?.draw(renderer);
        if (blackAlpha <= INVISIBLE) return;
        fillScreen(renderer.ctx, `rgba(0, 0, 0, ${blackAlpha})`);
      },
      speak: () => current()?.speak() ?? "",
      question: () => current()?.question(),
      placeAt(point: ScreenPoint): unknown {
        const panel = current();
        // Sheets and questions leave the X in the header.
        if (hitsCloseBox(headerCloseBox(point.width), point)) return panel;
        return panel?.question() || panel?.section?.() || panel;
      },
      risk(input: ScreenInput): Risk | null {
        const panel = current();
        return panel?.risk ? panel.risk(input) : "cost";
      },
      press(point: ScreenPoint): HeldPress | true {
        const panel = usable();
        const held = panel?.press(point);
        if (!held) return true;
        // The panel may be closed or replaced before the release.
        return {
          tap: () => usable() === panel && held.tap?.(),
          drag: (step) => usable() === panel && held.drag(step),
        };
      },
      hover: (point: ScreenPoint): boolean => usable()?.hover(point) ?? false,
      leave(): void {
        current()?.hover(null);
      },
      key({ key }: { key: string }): boolean {
        if (!DEVICE_KEYS.test(key)) return false;
        usable()?.key(key);
        return true;
      },
      wheel(deltaY: number): boolean {
        if (deltaY !== 0) usable()?.wheel?.(deltaY);
        return true;
      },
    },
  };
}
