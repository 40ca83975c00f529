import { paintSpriteCanvases } from "../../render/page/sprite-canvas";

/** Sprites start loading this far before they scroll into view. */
const PRELOAD_MARGIN = "200px";

/** Paints the sprites inside each element once it comes near the viewport. Returns a function that stops. */
export function paintSpritesWhenVisible(
  elements: Iterable<Element>,
  selector: string,
  scroller: Element | null = null,
): () => void {
  const observer = new IntersectionObserver(
    (changes) => {
      for (const { target, isIntersecting } of changes) {
        if (isIntersecting) void paintSpriteCanvases(target, { selector, isWholeScale: true });
      }
    },
    { root: scroller, rootMargin: PRELOAD_MARGIN },
  );
  for (const element of elements) observer.observe(element);
  return () => observer.disconnect();
}
