import { createBackdrop } from "../backdrop/backdrop";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** The frame around the screen and the backdrop behind the device. */
export function frames({ renderer, account }: Game): Feature {
  return { afterDraw: createBackdrop({ root: document.documentElement, renderer, frames: account.frames }) };
}
