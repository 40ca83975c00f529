import "./update-toast.css";
import type { Translator } from "../../data/built-in/translator";

export interface UpdateToastDeps {
  translate: Translator;
  /** Switches to the new release. */
  onApply(): void;
}

/** Tells the player that a new release is ready, and lets them apply it or dismiss the toast. */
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
    /** Returns false if the toast is already visible. */
    show(): boolean {
      if (toast.isConnected) return false;
      document.body.append(toast);
      return true;
    },
  };
}
