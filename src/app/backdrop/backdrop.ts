/*
 * Keeps the page's root element in step with the device by comparing the current roster, frame and
 * darkness with those of the last call. Nothing here listens for changes, so the caller has to run
 * the returned function again after one.
 */
import "./backdrop.css";
import type { RosterRecord } from "../../data/rosters";
import type { Frames } from "../../panels/frames/frames";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { FrameConfig } from "../../render/device-frame";
import { applyBackdropStyle, currentBackdropStyle, rosterAccentTheme } from "./page-theme";

export interface BackdropDeps {
  root: HTMLElement;
  renderer: Pick<CanvasRenderer, "activeRosterSettings" | "getActiveFrameConfig" | "assets">;
  frames: Pick<Frames, "darkness">;
}

/** Returns a function that syncs the page's backdrop and colours with the device. */
export function createBackdrop({ root, renderer, frames }: BackdropDeps): () => void {
  let shown: { roster: RosterRecord | null; frame: FrameConfig; darkness: number } | null = null;

  return () => {
    const roster = renderer.activeRosterSettings;
    const frame = renderer.getActiveFrameConfig();
    const { darkness } = frames;
    // Write only what has changed: each write restyles the whole page.
    if (darkness !== shown?.darkness) {
      // A darkness of 40 becomes an opacity of 0.4.
      root.style.setProperty("--backdrop-darkness-opacity", String(darkness / 100));
    }
    // Compared by identity, so a config edited in place goes unnoticed.
    if (frame !== shown?.frame) {
      applyBackdropStyle(
        root,
        currentBackdropStyle(frame, renderer.assets.getPublicAssetPath(frame.background)),
      );
    }
    // A null roster is a valid state with its own colours, so the first call writes even then.
    if (!shown || roster !== shown.roster) applyBackdropStyle(root, rosterAccentTheme(roster));
    shown = { roster, frame, darkness };
  };
}
