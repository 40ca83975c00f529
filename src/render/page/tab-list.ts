import { wrapIndex } from "../../shared/numbers";

const ARROW_STEPS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

/** Makes a list's buttons act as tabs, named by their `value`: one tab stop, with the arrow keys moving between them. */
export function createTabList(list: HTMLElement, onChoose: (value: string) => void) {
  const tabs = [...list.querySelectorAll("button")];

  for (const tab of tabs) {
    tab.addEventListener("click", () => onChoose(tab.value));
    tab.addEventListener("keydown", (event) => {
      const step = ARROW_STEPS[event.key];
      if (!step) return;
      event.preventDefault();
      const visible = tabs.filter(({ hidden }) => !hidden);
      const next = visible[wrapIndex(visible.indexOf(tab) + step, visible.length)];
      next?.focus();
      next?.click();
    });
  }

  return {
    tabs,
    select(value: string): void {
      for (const tab of tabs) {
        tab.setAttribute("aria-selected", String(tab.value === value));
        tab.tabIndex = tab.value === value ? 0 : -1;
      }
    },
  };
}
