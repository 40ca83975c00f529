import type { RosterFrame, RosterRecord } from "../data/rosters";
import { withoutLeadingSlashes } from "../shared/urls";

export const FRAME_IMAGE_PATH = "assets/common/Frame/frame.png";
export const DEFAULT_BACKDROP_PATH = "assets/common/Frame/brick.png";

/** The device frame around the screen and the backdrop behind it. */
export interface FrameConfig {
  id: string;
  asset: string;
  background: string;
  backgroundFit: "cover" | "tile";
  backgroundMotion: "drift" | "camera";
  /** The roster can only be shown in this frame. */
  required: boolean;
  /** Only this roster can use the frame. */
  exclusive: boolean;
  unlockKey: string | null;
}

type RosterWithFrame = Pick<Partial<RosterRecord>, "id" | "assetsPath" | "settings">;

export function rosterFrameConfig(roster?: RosterWithFrame | null): FrameConfig {
  const frame: RosterFrame = roster?.settings?.frame ?? {};
  const covers = frame.backgroundFit === "cover";
  return {
    id: frame.id || roster?.id || "common",
    asset: rosterRelativeAssetPath(roster, frame.asset, FRAME_IMAGE_PATH),
    background: rosterRelativeAssetPath(roster, frame.background, DEFAULT_BACKDROP_PATH),
    backgroundFit: covers ? "cover" : "tile",
    backgroundMotion: covers && frame.backgroundMotion === "drift" ? "drift" : "camera",
    required: frame.required === true,
    exclusive: frame.exclusive === true,
    unlockKey: frame.unlockKey ?? null,
  };
}

export function rosterRequiresFrame(roster?: RosterWithFrame | null): boolean {
  return roster?.settings?.frame?.required === true;
}

/** A path that does not start with "assets/" is relative to the roster's folder. */
function rosterRelativeAssetPath(
  roster: RosterWithFrame | null | undefined,
  path: string | undefined,
  fallback: string,
): string {
  const file = withoutLeadingSlashes(path ?? "");
  if (!file) return fallback;
  const folder = withoutLeadingSlashes(roster?.assetsPath ?? "").replace(/\/*$/, "/");
  return file.startsWith("assets/") || folder === "/" ? file : folder + file;
}
