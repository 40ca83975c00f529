/*
 * Paints a player's device on a canvas, with the tamer and the active partner on its screen. A
 * profile is first reduced to ids, asset paths and the active partner, with defaults where nothing
 * is selected. Showing a profile starts its image loads once and gives back a paint function,
 * which asks the motion schedule for both actors at an elapsed time and draws them. A generation
 * counter ties each paint function to its scene, so that showing another profile or clearing the
 * canvas puts older ones out of action.
 */
import { findRoster } from "../../core/catalogue/current-catalogue";
import { findRosterEntry } from "../../core/catalogue/find-species";
import { spriteCandidatesFor } from "../../core/catalogue/sprite-candidates";
import { actionFramesFor } from "../../core/sprites/sheet-actions";
import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import { COMMON_STYLE_ID, findBackdrop, findFrame } from "../../data/built-in/frames";
import type { TamerProfile, TamerProfilePartner } from "../../data/tamer-profile";
import type { TamerPainter } from "../../render/avatar/painter";
import { DEFAULT_BACKDROP_PATH, FRAME_IMAGE_PATH } from "../../render/device-frame";
import type { LoadedImage } from "../../render/images/assets";
import { cachedImageLoader, type ImageLoader } from "../../render/images/image-loader";
import { drawPart } from "../../render/images/sprites";
import { contextOf } from "../../render/surfaces";
import type { LayoutRect } from "../../shared/rects";
import { daySceneUrl } from "../dock/roster-views";
import { ACTOR_SIZE, type ActorMotion, CARD_SCREEN, tamerCardMotion } from "./card-motion";

export const CARD_SIZE = 160;
const SCREEN_FILL = "#07110d";
const PARTNER_FRAME_MS = 500;

/** What a card shows of a profile. */
export interface TamerCardPresentation {
  frameId: string;
  frameAsset: string;
  backdropId: string;
  /** Behind the device. */
  backgroundAsset: string;
  backgroundFit: "cover" | "tile";
  /** On the device's screen. */
  vpetBackgroundAsset: string;
  activePartner: TamerProfilePartner | null;
}

/**
 * An id that is not found counts as no choice. The backdrop wins over the frame's own background,
 * and the default is tiled when neither was found. The scene on the screen follows the active
 * partner's roster first and the frame's second.
 */
export function tamerCardPresentation({ user, partners }: TamerProfile): TamerCardPresentation {
  const frame = findFrame(user.selectedFrameId ?? "");
  const backdrop = findBackdrop(user.selectedBackdropId ?? "");
  const activePartner = partners.find(({ isActive }) => isActive === true) ?? null;
  const roster = findRoster(activePartner?.rosterId ?? frame?.rosterId);
  return {
    frameId: frame?.id ?? COMMON_STYLE_ID,
    frameAsset: frame?.asset ?? FRAME_IMAGE_PATH,
    backdropId: backdrop?.id ?? COMMON_STYLE_ID,
    backgroundAsset: (backdrop ?? frame)?.background ?? DEFAULT_BACKDROP_PATH,
    backgroundFit: backdrop || frame ? "cover" : "tile",
    vpetBackgroundAsset: roster ? daySceneUrl(roster) : DEFAULT_BACKDROP_PATH,
    activePartner,
  };
}

/**
 * Frames last 500 ms and repeat: 1700 ms into an animation of two frames, floor(1700 / 500) = 3
 * and 3 % 2 = 1 picks the second. The species decides the sheet's format if it is known; otherwise
 * the image itself does.
 */
function partnerCell(partner: TamerProfilePartner, sheet: LoadedImage, motion: ActorMotion): LayoutRect {
  const roster = findRoster(partner.rosterId);
  const species = roster && findRosterEntry(roster, partner);
  const format = species?.spriteProfile?.format ?? detectSpriteFormat(sheet);
  const frames = actionFramesFor(format, motion.animation, species ?? {});
  const frame = frames[Math.floor(motion.animationElapsed / PARTNER_FRAME_MS) % frames.length];
  return spriteCellRect(format, frame ?? frames[0], sheet);
}

/**
 * Without a partner its entries are empty strings rather than left out, so that they overwrite
 * those of an earlier scene in the canvas's dataset.
 */
function actorAttributes(tamer: ActorMotion, partner: ActorMotion | null) {
  return {
    actorSize: ACTOR_SIZE,
    actorDrawOrder: partner ? "partner,tamer" : "tamer",
    tamerPosition: `${tamer.box.x},${tamer.box.y}`,
    tamerZIndex: -tamer.box.y,
    tamerAnimation: tamer.animation,
    partnerPosition: partner ? `${partner.box.x},${partner.box.y}` : "",
    partnerZIndex: partner ? -partner.box.y : "",
    partnerAnimation: partner?.animation ?? "",
  };
}

export interface CardSceneDeps {
  canvas: HTMLCanvasElement;
  loadImage: ImageLoader;
  paintTamerAvatar: TamerPainter["paintTamerAvatar"];
}

/** The device on a player's card, with their tamer and active partner on its screen. */
export function createCardScene({ canvas, loadImage, paintTamerAvatar }: CardSceneDeps) {
  const load = cachedImageLoader(loadImage);
  /** Counts the scenes shown, so that a late paint of an earlier one is dropped. */
  let generation = 0;

  // Takes the first path that loads. A failed load counts as null, so a missing image leaves a gap
  // in the scene instead of failing the whole paint. An empty list gives null too.
  async function loadFirst(paths: readonly string[]): Promise<LoadedImage | null> {
    for (const path of paths) {
      const image = await load(path).catch(() => null);
      if (image) return image;
    }
    return null;
  }

  return {
    clear(): void {
      // This also stops a paint that is still waiting for its images from filling the cleared
      // canvas again.
      generation++;
      canvas.getContext("2d")?.clearRect(0, 0, CARD_SIZE, CARD_SIZE);
      delete canvas.dataset["painted"];
    },

    /** Starts loading a profile's images, and returns the function that paints any moment of its scene. */
    show(profile: TamerProfile): (elapsed: number) => Promise<void> {
      const own = ++generation;
      const { frameId, backdropId, frameAsset, vpetBackgroundAsset, activePartner } =
        tamerCardPresentation(profile);
      const { avatarAppearance } = profile.user;
      // The tamer is painted here first, off the page, because that needs an await. The visible
      // canvas can then be drawn in one go.
      const actor = document.createElement("canvas");
      const images = Promise.all([
        loadFirst([frameAsset]),
        loadFirst([vpetBackgroundAsset]),
        loadFirst(activePartner ? spriteCandidatesFor(activePartner) : []),
      ]);

      return async function paintTamerCard(elapsed) {
        const [frame, background, sheet] = await images;
        const { tamer, partner } = tamerCardMotion(elapsed, activePartner !== null);
        if (avatarAppearance) {
          await paintTamerAvatar(actor, avatarAppearance, {
            animation: tamer.animation,
            elapsed: tamer.animationElapsed,
            size: ACTOR_SIZE,
          });
        }
        // This has to follow the last await. From here on nothing pauses, so no other scene can
        // begin halfway through. The counter tells scenes apart, not two moments of the same
        // scene.
        if (own !== generation) return;

        const context = contextOf(canvas);
        const { x, y, w, h } = CARD_SCREEN;
        context.clearRect(0, 0, CARD_SIZE, CARD_SIZE);
        if (frame) context.drawImage(frame, 0, 0, CARD_SIZE, CARD_SIZE);
        // The fill covers the middle of the frame image and stays visible if the background did
        // not load.
        context.fillStyle = SCREEN_FILL;
        context.fillRect(x, y, w, h);
        if (background) context.drawImage(background, x, y, w, h);
        if (activePartner && partner && sheet) {
          drawPart(
            context,
            sheet,
            partnerCell(activePartner, sheet, partner),
            partner.box,
            partner.facesRight,
          );
        }
        // Drawn after the partner, as actorDrawOrder says. The source is the top left 32 by 32
        // pixels of the actor canvas, which stay blank if the player has no appearance.
        drawPart(context, actor, { ...tamer.box, x: 0, y: 0 }, tamer.box, tamer.facesRight);
        Object.assign(canvas.dataset, {
          painted: "1",
          frameId,
          backdropId,
          activePartner: activePartner?.name ?? "",
          ...actorAttributes(tamer, partner),
        });
      };
    },
  };
}
