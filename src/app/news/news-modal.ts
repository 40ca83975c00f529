import "./news.css";
import type { PetSound } from "../../data/screens";
import { createModal } from "../../render/page/modal";
import type { Markup } from "../../shared/markup";

export interface NewsModalDeps {
  host: HTMLElement;
  playSound(sound: PetSound): void;
}

export interface NewsContent {
  /** Prefix for the ids of the dialog and its buttons. */
  id: string;
  heading: string;
  closeLabel: string;
  body: Markup;
}

/** Shows a dialog that is only read and closed. Resolves once it has closed. */
export function showNews({ host, playSound }: NewsModalDeps, content: NewsContent): Promise<void> {
  const { id, heading, closeLabel, body } = content;
  return new Promise((resolve) => {
    const modal = createModal({
      host,
      id,
      title: heading,
      markup: `
        <div class="news-body">${body}</div>
        <footer class="modal-actions">
          <button id="${id}-confirm" class="button button-main" type="button">GOT IT</button>
        </footer>`,
      onDismiss: () => modal.close(),
      onClosed() {
        modal.element.remove();
        playSound("Cancel");
        resolve();
      },
    });
    // An announcement's own title has the id that the heading would get.
    modal.title.id = `${id}-heading`;
    modal.element.setAttribute("aria-labelledby", modal.title.id);
    Object.assign(modal.closeButton, { id: `${id}-close`, ariaLabel: closeLabel });
    // An image that fails to load would leave a broken icon.
    modal.element.querySelector("img")?.addEventListener("error", () => modal.find("img").remove());
    const confirm = modal.find(`#${id}-confirm`);
    confirm.addEventListener("click", modal.close);
    modal.open();
    confirm.focus({ preventScroll: true });
    playSound("Decision");
  });
}
