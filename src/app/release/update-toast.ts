import "./update-toast.css";
import type { Translator } from "../../data/built-in/translator";

export interface UpdateToastDeps {
  translate: Translator;
  /** Goes on with the new release. */
  onApply(): void;
}

/** Tells the player that a new release is ready, and lets them choose when to have it. */
export function createUpdateToast({ translate, onApply }: UpdateToastDeps) {
  const toast = document.createElement("div");
  toast.className = "update-toast";
  toast.setAttribute("role", "status");
  const addButton = (name: string, key: "update.ready" | "update.dismiss", act: () => void) => {
    const button = document.createElement("button");
    Object.assign(button, { type: "button", className: `button ${name}`, textContent: translate(key) });
    button.addEventListener("click", () => {
      toast.remove();
      act();
    });
    toast.append(button);
  };
  addButton("update-toast-apply button-main", "update.ready", onApply);
  addButton("update-toast-dismiss", "update.dismiss", () => {});

  return {
    /** Answers false when the player sees it already. */
    show(): boolean {
      if (toast.isConnected) return false;
      document.body.append(toast);
      return true;
    },
    dismiss: () => toast.remove(),
    isVisible: () => toast.isConnected,
  };
}
