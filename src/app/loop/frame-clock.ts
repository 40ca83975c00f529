export type FrameWindow = Pick<
  Window,
  "requestAnimationFrame" | "cancelAnimationFrame" | "closed" | "addEventListener"
>;

export interface FrameClockDeps<Host extends FrameWindow> {
  mainWindow: Host;
  onFrame(): void;
  /** Lets a window play the game; answers with what ends that. */
  attachInput(window: Host): () => void;
}

/** Asks for one frame at a time, of the page or of the small window that the game has moved into. */
export function createFrameClock<Host extends FrameWindow>(deps: FrameClockDeps<Host>) {
  const { mainWindow, onFrame, attachInput } = deps;
  let smallWindow: Host | null = null;
  let detachInput = () => {};
  let pending: { window: Host; id: number } | null = null;

  function currentWindow(): Host {
    if (smallWindow?.closed) leaveSmallWindow();
    return smallWindow ?? mainWindow;
  }

  function leaveSmallWindow(): void {
    smallWindow = null;
    detachInput();
    detachInput = () => {};
  }

  function schedule(): void {
    if (pending) return;
    const window = currentWindow();
    const request = { window, id: 0 };
    pending = request;
    request.id = window.requestAnimationFrame(() => {
      // A window that the game has left may still deliver.
      if (pending !== request) return;
      pending = null;
      onFrame();
    });
  }

  function cancel(): void {
    pending?.window.cancelAnimationFrame(pending.id);
    pending = null;
  }

  function reschedule(): void {
    cancel();
    schedule();
  }

  return {
    currentWindow,
    schedule,

    /** Moves the game into a small window, until that is closed; null takes it back. */
    setSmallWindow(window: Host | null): void {
      leaveSmallWindow();
      smallWindow = window;
      if (window) {
        detachInput = attachInput(window);
        const onHide = () => {
          if (smallWindow !== window) return;
          leaveSmallWindow();
          reschedule();
        };
        window.addEventListener("pagehide", onHide, { once: true });
      }
      reschedule();
    },
  };
}
