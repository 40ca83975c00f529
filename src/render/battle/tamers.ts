/*
 * Supplies the names and avatars of the two tamers in an intro. Painting an avatar is asynchronous
 * while drawing is not, so each profile object owns a small canvas that is repainted in the
 * background and copied when ready. A caller first refreshes the avatar and then passes the
 * result, possibly null, to the drawing function.
 */
import type { ScreenSide } from "../../data/battle";
import type { PetFields } from "../../data/pet-fields";
import { cachedByObject } from "../../shared/object-cache";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawPart } from "../images/sprites";
import { createSurface } from "../surfaces";
import type { Square } from "./layout";

/** Paints one frame of a whole avatar, facing left. Resolves to false when there is nothing to paint. */
export type AvatarPainter = (
  canvas: HTMLCanvasElement,
  appearance: unknown,
  frame: { animation: "idle"; elapsed: number; size: number },
) => Promise<boolean>;

const AVATAR_CELL = { x: 0, y: 0, w: 16, h: 16 };
const SILHOUETTE_COLOUR = "#071019";
/** Head and body, as fractions of the avatar's size. */
const SILHOUETTE = [
  [0.35, 0.12, 0.3, 0.3],
  [0.2, 0.42, 0.6, 0.52],
] as const;

interface PaintedAvatar {
  canvas: HTMLCanvasElement;
  isPainted: boolean;
  isPainting: boolean;
}

const avatars = cachedByObject<object, PaintedAvatar>();

function tamerProfile({ battleTamerProfiles }: PetFields, side: ScreenSide): Record<string, unknown> {
  const profile = side === "PLAYER" ? battleTamerProfiles?.player : battleTamerProfiles?.opponent;
  return isRecord(profile) ? profile : {};
}

export function tamerDisplayName(pet: PetFields, side: ScreenSide): string {
  const { username, name } = tamerProfile(pet, side);
  // A blank username falls through to the name, and then to a fixed word for the side.
  return trimmedText(username) || trimmedText(name) || (side === "PLAYER" ? "PLAYER" : "RIVAL");
}

/** Starts painting the current frame and returns the last one that finished, if any. */
export function refreshTamerAvatar(
  pet: PetFields,
  side: ScreenSide,
  paintAvatar: AvatarPainter,
): HTMLCanvasElement | null {
  const profile = tamerProfile(pet, side);
  const appearance = profile["avatarAppearance"] ?? profile["appearance"];
  // This also covers a missing profile. tamerProfile then returns a new empty object each time,
  // which would be useless as a cache key.
  if (!appearance) return null;
  const { w: size } = AVATAR_CELL;
  const avatar = avatars(profile, () => ({
    canvas: createSurface(size, size).canvas,
    isPainted: false,
    isPainting: false,
  }));
  // One paint runs at a time per profile. Calls made meanwhile start nothing, so a slow painter
  // skips frames instead of queueing them.
  if (!avatar.isPainting) {
    avatar.isPainting = true;
    void paintAvatar(avatar.canvas, appearance, {
      animation: "idle",
      elapsed: 1000 * pet.battleIntroTimer,
      size,
    })
      .catch(() => false)
      .then((isPainted) => Object.assign(avatar, { isPainted, isPainting: false }));
  }
  // During a repaint isPainted keeps its earlier value, so the avatar does not flicker back to the
  // silhouette.
  return avatar.isPainted ? avatar.canvas : null;
}

/** Draws a silhouette if there is no avatar. */
export function drawTamerAvatar(
  { ctx }: CanvasRenderer,
  avatar: HTMLCanvasElement | null,
  { x, y, size }: Square,
  facesRight: boolean,
): void {
  if (avatar) {
    drawPart(ctx, avatar, AVATAR_CELL, { x, y, w: size, h: size }, facesRight);
    return;
  }
  // Fractions are rounded down to whole pixels. At size 32 the head is 9 by 9 at (11, 3) and the
  // body 19 by 16 at (6, 13).
  const scaled = (fraction: number) => Math.floor(fraction * size);
  ctx.fillStyle = SILHOUETTE_COLOUR;
  for (const [left, top, w, h] of SILHOUETTE) {
    ctx.fillRect(x + scaled(left), y + scaled(top), scaled(w), scaled(h));
  }
}
