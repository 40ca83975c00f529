export type FrameWindow = Pick<
  Window,
  "requestAnimationFrame" | "cancelAnimationFrame" | "closed" | "addEventListener"
>;

export interface FrameClockDeps<Host extends FrameWindow> {
  mainWindow: Host;
  onFrame(): void;
  /** Attaches the input listeners to a window. Returns a function that detaches them. */
  attachInput(window: Host): () => void;
}

/** Keeps at most one animation frame request pending, on the main or the picture-in-picture window. */
export function createFrameClock<Host extends FrameWindow>(deps: FrameClockDeps<Host>) {
  const { mainWindow, onFrame, attachInput } = deps;
  let pipWindow: Host | null = null;
  let detachInput = () => {};
  let pending: { window: Host; id: number } | null = null;

  function currentWindow(): Host {
    if (pipWindow?.closed) leavePipWindow();
    return pipWindow ?? mainWindow;
  }

  function leavePipWindow(): void {
    pipWindow = null;
    detachInput();
    detachInput = () => {};
  }

  function scheduleFrame(): void {
    if (pending) return;
    const window = currentWindow();
    const request = { window, id: 0 };
    pending = request;
    request.id = window.requestAnimationFrame(() => {
      // Ignore a late callback from a window that the game has left.
      if (pending !== request) return;
      pending = null;
      onFrame();
    });
  }

  function cancelScheduledFrame(): void {
    pending?.window.cancelAnimationFrame(pending.id);
    pending = null;
  }

  function reschedule(): void {
    cancelScheduledFrame();
    scheduleFrame();
  }

  return {
    currentWindow,
    scheduleFrame,

    /** Runs the loop on a picture-in-picture window until it closes; null returns it to the main window. */
    setLoopWindow(window: Host | null): void {
      leavePipWindow();
      pipWindow = window;
      if (window) {
        detachInput = attachInput(window);
        const onHide = () => {
          if (pipWindow !== window) return;
          leavePipWindow();
          reschedule();
        };
        window.addEventListener("pagehide", onHide, { once: true });
      }
      reschedule();
    },
  };
}
