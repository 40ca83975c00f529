/*
 * Writes the start page's texts into elements that the HTML already holds under ids beginning with
 * "bootstrap-". Creating the screen sets the language, title and first status; later calls
 * overwrite the status or add the failure texts.
 */
import type { BootstrapTranslation } from "./translations";

export type BootstrapScreen = ReturnType<typeof createBootstrapScreen>;

export function createBootstrapScreen(document: Document, texts: BootstrapTranslation, location: Location) {
  const element = (name: string) => document.getElementById(`bootstrap-${name}`)!;
  const show = (name: string, text: string) =>
    Object.assign(element(name), { textContent: text, hidden: false });

  element("retry").addEventListener("click", () => location.reload());
  document.documentElement.lang = texts.lang;
  show("title", texts.title);
  show("status", texts.preparing);

  return {
    setStatus(status: "registering" | "staging" | "starting"): void {
      // Two different vocabularies: the status "starting" gives the state "ready", while
      // "registering" and "staging" give "starting".
      document.body.dataset["state"] = status === "starting" ? "ready" : "starting";
      show("status", texts[status]);
    },

    showFailure(reason: string, isStorageBlocked: boolean): void {
      document.body.dataset["state"] = "failed";
      show("status", texts.failed);
      show("error", texts.failed);
      show("recovery", isStorageBlocked ? texts.storageBlocked(location.hostname) : texts.recovery);
      show("retry", texts.retry);
      // The prefix stays in Portuguese, like the failure reasons.
      show("detail", `Falha segura: ${reason}`);
    },
  };
}
