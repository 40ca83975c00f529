import "./cloud-cards.css";
import { markDialogsUnread } from "../../render/page/modal";
import { paintSpriteCanvases } from "../../render/page/sprite-canvas";
import { errorMessage } from "../../shared/errors";
import type { Markup } from "../../shared/markup";

const SPRITES = { selector: "canvas.cloud-thumb-canvas[data-sprite-url]" };

export type CloudView = ReturnType<typeof createCloudView>;

/** What the buttons do, in their order. */
function buttonsOf(element: HTMLElement): string {
  const buttons = [...element.querySelectorAll("button")];
  return buttons.map(({ dataset, value }) => `${dataset["action"]} ${value}`).join();
}

/** Fills the parts of a hub dialog, by element id, and routes its buttons by `data-action`. */
export function createCloudView(root: HTMLElement, paintAvatars: (root: ParentNode) => unknown) {
  const shown = new Map<string, string>();
  const find = <Kind extends HTMLElement>(id: string) => root.querySelector<Kind>(`#${id}`)!;
  let isActing = false;

  function say(id: string, text: string): void {
    find(id).textContent = text;
  }

  return {
    find,
    say,

    /** Scrolls to a part with a button of its own, which the second tap of a double tap must not press. */
    reveal(id: string): void {
      find(id).scrollIntoView({ block: "nearest" });
      markDialogsUnread(root.ownerDocument);
    },

    /** Unchanged markup is left alone, so that polling does not take the focus or repaint. */
    show(id: string, markup: Markup | null): void {
      const text = String(markup ?? "");
      if (shown.get(id) === text) return;
      shown.set(id, text);
      const element = find(id);
      const buttons = buttonsOf(element);
      element.innerHTML = text;
      // A new row may have moved another button under the finger, such as "Accept" in place of "Cancel".
      if (buttonsOf(element) !== buttons) markDialogsUnread(root.ownerDocument);
      void paintSpriteCanvases(element, SPRITES);
      void paintAvatars(element);
    },

    /** Runs one action at a time, so that a double click sends one request. A failure goes to the status line. */
    onAction(statusId: string, actions: Record<string, (value: string) => unknown>): void {
      root.addEventListener("click", async ({ target }) => {
        const button = target instanceof Element && target.closest<HTMLButtonElement>("button[data-action]");
        const action = button && actions[button.dataset["action"] ?? ""];
        if (!action || isActing) return;
        isActing = true;
        let isRequest = false;
        try {
          const result = action(button.value);
          isRequest = result instanceof Promise;
          await result;
        } catch (error) {
          say(statusId, errorMessage(error));
          find(statusId).scrollIntoView({ block: "nearest" });
        } finally {
          isActing = false;
          // The response may have put another button under the finger, such as "Leave" in place of "Join".
          if (isRequest) markDialogsUnread(root.ownerDocument);
        }
      });
    },
  };
}
