/*
 * Writes a text into a box twice, one copy after the other, and measures the first to decide
 * whether it must scroll. If so, it hands the stylesheet the gap, distance, step count and
 * duration as custom properties and adds "is-running".
 */
import "./marquee.css";

const GAP = 24;
const MIN_LOOP_MS = 9000;
const MS_PER_PIXEL = 24;
const PAUSE_MS = 2400;

/** Sets an element's text. Text that is too wide scrolls in a loop, in whole pixels. */
export function writeMarquee(box: HTMLElement, text: string): void {
  const page = box.ownerDocument;
  const [track, first, copy] = ["marquee-track", "marquee-text", "marquee-again"].map((name) => {
    const span = page.createElement("span");
    span.className = name;
    return span;
  }) as [HTMLElement, HTMLElement, HTMLElement];
  first.textContent = text;
  copy.textContent = text;
  copy.setAttribute("aria-hidden", "true");
  track.append(first, copy);
  box.classList.add("marquee");
  box.classList.remove("is-running");
  box.replaceChildren(track);

  const width = first.getBoundingClientRect().width;
  // A box without layout has width 0 and stays still. An excess of up to one pixel is tolerated:
  // 100.8 in 100 rounds up to 1, 101.2 to 2, which scrolls.
  const isTooWide = box.clientWidth > 0 && Math.ceil(width - box.clientWidth) > 1;
  if (!isTooWide) return;
  const distance = Math.ceil(width + GAP);
  box.style.setProperty("--marquee-gap", `${GAP}px`);
  box.style.setProperty("--marquee-distance", `${distance}px`);
  box.style.setProperty("--marquee-steps", String(distance));
  // Distances up to 275 take the minimum, as 2400 + 275 × 24 = 9000; a distance of 300 takes 9600
  // ms.
  box.style.setProperty("--marquee-time", `${Math.max(MIN_LOOP_MS, PAUSE_MS + distance * MS_PER_PIXEL)}ms`);
  box.classList.add("is-running");
}
