import { createTamerPainter } from "../../render/avatar/painter";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** The player's avatar. */
export function avatar({ renderer, logger }: Game): Feature {
  const painter = createTamerPainter({ loadImage: renderer.assets.loadFresh, logger });
  return {
    commands: {
      paintAvatar: painter.paintTamerAvatarBadge,
      paintTamerAvatar: painter.paintTamerAvatar,
      paintTamerAvatarCanvases: painter.paintTamerAvatarCanvases,
    },
  };
}
