import "./evolution-modal.css";
import {
  EMBED_QUERY,
  EVOLUTION_GUIDE_CLOSE_MESSAGE,
  fieldGuideProfileUrl,
} from "../../core/field-guide/address";
import { createModal } from "../../render/page/modal";

const LOAD_FAILED_TEXT = "The field guide could not be loaded. Check your connection.";

export interface EvolutionModalDeps {
  host: HTMLElement;
  playSound(sound: "Decision"): void;
}

/** Shows a species' public page in a frame over the game. */
export function createEvolutionFieldGuideModal({ host, playSound }: EvolutionModalDeps) {
  const modal = createModal({
    host,
    id: "evolution-field-guide",
    title: "Field Guide",
    markup: '<p role="status"></p>',
    onDismiss: close,
  });
  const { element, closeButton } = modal;
  const status = modal.find('[role="status"]');
  closeButton.id = "evolution-field-guide-close";
  // Attached only while open: navigating an attached frame would add entries to the browser's history.
  const frame = host.ownerDocument.createElement("iframe");
  frame.id = "evolution-field-guide-frame";

  function close(): void {
    modal.close();
    frame.remove();
    playSound("Decision");
  }

  frame.addEventListener("load", () => {
    // A frame that fails to load fires this event too, with the browser's error page.
    const hasLoaded = Boolean(frame.contentDocument?.querySelector("main"));
    status.textContent = hasLoaded ? "" : LOAD_FAILED_TEXT;
    element.classList.toggle("loading", !hasLoaded);
  });
  addEventListener("message", ({ source, data }) => {
    if (source && source === frame.contentWindow && data?.type === EVOLUTION_GUIDE_CLOSE_MESSAGE) close();
  });

  return {
    show({ name, rosterId }: { name: string; rosterId: string }): void {
      if (!name.trim()) return;
      frame.remove();
      frame.src = fieldGuideProfileUrl(name, rosterId, EMBED_QUERY);
      frame.title = `${name.trim()} — Field Guide`;
      status.textContent = "LOADING PROFILE...";
      element.classList.add("loading");
      element.append(frame);
      modal.open();
      closeButton.focus({ preventScroll: true });
    },
  };
}
