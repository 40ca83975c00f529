/*
 * Turns a page element into a PNG and hands it to the browser as a download, under a file name
 * made from the player's name.
 */
import { clamp } from "../../shared/numbers";

const BACKGROUND = "#071015";
const IMAGE_TIMEOUT_MS = 15_000;

/**
 * NFKD splits accents off so that they can be dropped, and other characters become hyphens: "Ébano
 * 99" gives "ebano-99". A name that leaves nothing of a-z or 0-9 falls back to "tamer".
 */
export function tamerCardFileName(name: string): string {
  const slug = name
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
  return `tamer-card-${slug || "tamer"}.png`;
}

async function renderTamerCardImage(element: HTMLElement): Promise<Blob> {
  const [{ domToCanvas }] = await Promise.all([import("modern-screenshot"), document.fonts.ready]);
  // A fractional scale would make the pixels uneven.
  const scale = clamp(Math.round(devicePixelRatio), 2, 3);
  const canvas = await domToCanvas(element, {
    scale,
    backgroundColor: BACKGROUND,
    timeout: IMAGE_TIMEOUT_MS,
  });
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!blob) throw new Error("Tamer Card PNG could not be created");
  return blob;
}

/** Saves an image of the element as the card of this player. */
export async function downloadTamerCardPng(element: HTMLElement, username: string): Promise<void> {
  const href = URL.createObjectURL(await renderTamerCardImage(element));
  Object.assign(document.createElement("a"), { href, download: tamerCardFileName(username) }).click();
  // Revoking waits for a later task, so that the click can start the download while the URL still
  // exists.
  setTimeout(() => URL.revokeObjectURL(href));
}
