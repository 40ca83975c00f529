import "./marquee.css";

const GAP = 24;
const SHORTEST_ROUND_MS = 9000;
const MS_PER_PIXEL = 24;
const REST_MS = 2400;

/** Writes a text into a box; one that is too wide runs through it again and again, pixel by pixel. */
export function writeMarquee(box: HTMLElement, text: string): void {
  const page = box.ownerDocument;
  const [track, first, again] = ["marquee-track", "marquee-text", "marquee-again"].map((name) => {
    const span = page.createElement("span");
    span.className = name;
    return span;
  }) as [HTMLElement, HTMLElement, HTMLElement];
  first.textContent = text;
  again.textContent = text;
  again.setAttribute("aria-hidden", "true");
  track.append(first, again);
  box.classList.add("marquee");
  box.classList.remove("is-running");
  box.replaceChildren(track);

  const width = first.getBoundingClientRect().width;
  const isTooWide = box.clientWidth > 0 && Math.ceil(width - box.clientWidth) > 1;
  if (!isTooWide) return;
  const way = Math.ceil(width + GAP);
  box.style.setProperty("--marquee-gap", `${GAP}px`);
  box.style.setProperty("--marquee-way", `${way}px`);
  box.style.setProperty("--marquee-steps", String(way));
  box.style.setProperty("--marquee-time", `${Math.max(SHORTEST_ROUND_MS, REST_MS + way * MS_PER_PIXEL)}ms`);
  box.classList.add("is-running");
}
