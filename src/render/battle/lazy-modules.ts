/*
 * Puts two battle drawing modules behind dynamic imports through lazyDrawing.
 */
import { lazyDrawing } from "../lazy-drawing";

export const loadBattleCutIns = lazyDrawing(() => import("./cut-in-sources"));
export const loadBattleOverlayModules = lazyDrawing(() => import("./fusion/index"));
