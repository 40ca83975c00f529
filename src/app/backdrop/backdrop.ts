import "./backdrop.css";
import type { RosterRecord } from "../../data/rosters";
import type { Frames } from "../../panels/frames/frames";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { FrameConfig } from "../../render/device-frame";
import { applyLook, backdropLook, rosterTheme } from "./page-theme";

export interface BackdropDeps {
  root: HTMLElement;
  renderer: Pick<CanvasRenderer, "activeRosterSettings" | "getActiveFrameConfig">;
  frames: Pick<Frames, "darkness">;
}

/** Answers with what keeps backdrop and colours of the page in step with the device. */
export function createBackdrop({ root, renderer, frames }: BackdropDeps): () => void {
  let shown: { roster: RosterRecord | null; frame: FrameConfig; darkness: number } | null = null;

  return () => {
    const roster = renderer.activeRosterSettings;
    const frame = renderer.getActiveFrameConfig();
    const { darkness } = frames;
    // Every change styles the whole page anew.
    if (darkness !== shown?.darkness) {
      root.style.setProperty("--backdrop-darkness-opacity", String(darkness / 100));
    }
    if (frame !== shown?.frame) applyLook(root, backdropLook(frame));
    if (!shown || roster !== shown.roster) applyLook(root, rosterTheme(roster));
    shown = { roster, frame, darkness };
  };
}
