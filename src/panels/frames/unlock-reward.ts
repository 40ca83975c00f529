import {
  type BackdropRecord,
  type FrameRecord,
  findBackdrop,
  findFrame,
  presentationKey,
} from "../../data/built-in/frames";

/** A new frame, a new backdrop, or a frame together with its backdrop. */
export interface UnlockReward {
  frame: FrameRecord | null;
  backdrop: BackdropRecord | null;
  /** Where it was earned. */
  sourceLabel: string;
}

export interface StyleIds {
  frameIds: readonly string[];
  backdropIds: readonly string[];
}

/** A backdrop is announced with the first of its frames, or else on its own. Unknown ids are skipped. */
export function unlockRewards({ frameIds, backdropIds }: StyleIds): UnlockReward[] {
  const backdrops = new Set(backdropIds);
  const withFrames = [...new Set(frameIds)].flatMap((id) => {
    const frame = findFrame(id);
    if (!frame) return [];
    const backdrop = backdrops.delete(frame.backdropId) ? findBackdrop(frame.backdropId) : null;
    return { frame, backdrop, sourceLabel: frame.backgroundLabel };
  });
  return [...withFrames, ...[...backdrops].flatMap((id) => backdropReward(id) ?? [])];
}

function backdropReward(id: string): UnlockReward | null {
  const backdrop = findBackdrop(id);
  if (!backdrop) return null;
  const [source] = backdrop.unlockSources;
  const sourceLabel = source?.type === "quest-encounter-defeat" ? source.areaLabel : backdrop.label;
  return { frame: null, backdrop, sourceLabel };
}

export function presentationKeys({ frame, backdrop }: UnlockReward): string[] {
  return [
    ...(frame ? [presentationKey("frame", frame.id)] : []),
    ...(backdrop ? [presentationKey("backdrop", backdrop.id)] : []),
  ];
}

/** The reward that "?preview=frame-unlock" names, for working on the notice locally. */
export function localPreviewReward(address: Pick<Location, "hostname" | "search">): UnlockReward | null {
  const query = new URLSearchParams(address.search);
  const isLocal = address.hostname === "localhost" || address.hostname === "127.0.0.1";
  if (!isLocal || query.get("preview") !== "frame-unlock") return null;
  const kind = query.get("reward");
  if (kind === "backdrop") return backdropReward(query.get("backdrop") ?? "metal-torvane-virus");
  const frame = findFrame(query.get("frame") ?? "") ?? findFrame("bazok-v3-purple");
  if (!frame) return null;
  const backdrop = kind === "both" ? findBackdrop(query.get("backdrop") ?? frame.backdropId) : null;
  if (kind === "both" && !backdrop) return null;
  return { frame, backdrop, sourceLabel: `${frame.backgroundLabel} QUEST PATH` };
}
