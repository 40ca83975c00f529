import "./small-window.css";
import { viewModeClass } from "../../render/view-modes";
import { singleFlight } from "../../shared/flight";
import { PIP_WINDOW_CLASS } from "../input/camera";

const SIZE = 256;
const NATIVE_CLASS = "native-pip-window";

const UNSUPPORTED = "Document Picture-in-Picture is not supported in this browser version.";
const INSECURE = `Document Picture-in-Picture requires a Secure Context (HTTPS or localhost).
Open the game through its localhost address instead of a local network address.`;
const REFUSED = "Picture-in-Picture could not be opened on this device.";

/** What the browser or the Android shell adds to the window. */
export interface PipHost {
  isSecureContext: boolean;
  documentPictureInPicture?: { requestWindow(size: { width: number; height: number }): Promise<Window> };
  AndroidPictureInPicture?: { postMessage?(text: string): void };
  __zelvoSetNativePictureInPicture?: ((isActive: boolean) => void) | undefined;
}

export interface SmallWindowDeps {
  host: PipHost;
  /** It is moved, never copied, so that its canvases stay the same objects. */
  device: HTMLElement;
  /** The device has moved: to this window, or within or back to the page for null. */
  onMoved(window: Window | null): void;
  alert(message: string): void;
}

export function canOpenSmallWindow(host: PipHost): boolean {
  return Boolean(host.AndroidPictureInPicture?.postMessage ?? host.documentPictureInPicture);
}

/** Returns a function that shows the device in a small always-on-top window. */
export function createSmallWindow({ host, device, onMoved, alert }: SmallWindowDeps) {
  const page = device.ownerDocument;
  const bodyClass = () => {
    const mode = page.body.classList.contains("frameless") ? "frameless" : "frame";
    return `${PIP_WINDOW_CLASS} ${viewModeClass(mode)}`;
  };
  let opened: Window | null = null;

  /** Returns a function that puts the device back. */
  function mountDevice(target: Document): () => void {
    const parent = device.parentElement;
    const viewport = target.createElement("div");
    viewport.className = "quenor-pip-viewport";
    viewport.append(device);
    target.body.append(viewport);
    return () => {
      parent?.append(device);
      viewport.remove();
    };
  }

  /** The shell shrinks the whole page, so the page hides everything but the device. */
  function openNative(): void {
    const { body } = page;
    if (body.classList.contains(NATIVE_CLASS)) return;
    const { className } = body;
    const previous = host.__zelvoSetNativePictureInPicture;
    body.className = `${bodyClass()} ${NATIVE_CLASS}`;
    const unmount = mountDevice(page);

    function setActive(isActive: boolean): void {
      previous?.(isActive);
      if (isActive || !body.classList.contains(NATIVE_CLASS)) return;
      unmount();
      body.className = className;
      // Set for a moment by the press that opened the window.
      body.classList.remove("just-tapped");
      if (host.__zelvoSetNativePictureInPicture === setActive)
        host.__zelvoSetNativePictureInPicture = previous;
      onMoved(null);
    }

    host.__zelvoSetNativePictureInPicture = setActive;
    onMoved(null);
    try {
      host.AndroidPictureInPicture?.postMessage?.("enter");
    } catch {
      setActive(false);
      alert(REFUSED);
    }
  }

  function moveTo(window: Window): void {
    const target = window.document;
    target.title = "Zelvo";
    copyStyleSheets(page, target);
    const mirror = () => {
      target.body.className = bodyClass();
      // The sizes, the backdrop and the colours. The camera sets its own on the body.
      target.documentElement.style.cssText = page.documentElement.style.cssText;
    };
    const observer = new MutationObserver(mirror);
    observer.observe(page.body, { attributeFilter: ["class"] });
    observer.observe(page.documentElement, { attributeFilter: ["style"] });
    mirror();
    const unmount = mountDevice(target);
    const restore = () => {
      observer.disconnect();
      unmount();
      opened = null;
      onMoved(null);
    };
    window.addEventListener("pagehide", restore, { once: true });
    opened = window;
    onMoved(window);
  }

  /** Resolves to the window; to null in the Android app and after a refusal. */
  return singleFlight(async (): Promise<Window | null> => {
    if (host.AndroidPictureInPicture?.postMessage) openNative();
    else if (!host.documentPictureInPicture) alert(host.isSecureContext ? UNSUPPORTED : INSECURE);
    else if (!opened) {
      const request = host.documentPictureInPicture.requestWindow({ width: SIZE, height: SIZE });
      await request.then(moveTo, () => alert(REFUSED));
    }
    return opened;
  });
}

function copyStyleSheets(source: Document, target: Document): void {
  // The new document has no address of its own to resolve the sheets' URLs against.
  target.head.append(Object.assign(target.createElement("base"), { href: source.baseURI }));
  for (const sheet of source.styleSheets) {
    try {
      const textContent = [...sheet.cssRules].map(({ cssText }) => cssText).join("\n");
      target.head.append(Object.assign(target.createElement("style"), { textContent }));
    } catch {
      // The rules of a sheet from another origin cannot be read.
      const link = { rel: "stylesheet", href: sheet.href, media: sheet.media.mediaText };
      target.head.append(Object.assign(target.createElement("link"), link));
    }
  }
}
