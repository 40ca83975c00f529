/*
 * Computes the boxes of the ranked ladder, the list rows for a number of entries, and the scroll
 * offset for a selection. The layout depends only on the screen size, and the other two functions
 * build on it. Podium and row boxes are in unscrolled screen coordinates, so the scroll offset has
 * to be subtracted from their y when they are drawn.
 */
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import { type CanvasSize, screenSize } from "../view-modes";

const LIST_GAP = 2;

/** The ranked ladder: a podium for the top three and a list below, which scroll together. */
export function rankedLadderLayout(size: Partial<CanvasSize>) {
  const { width, height } = screenSize(size);
  const actionY = height - 12;
  // At height 96 the action button starts at 84 and this area covers 13 up to 83, which leaves one
  // pixel between them.
  const scroll = { x: 0, y: 13, w: width, h: Math.max(1, actionY - 14) };
  const podiumImage = { x: Math.floor((width - 88) / 2), y: scroll.y + 31, w: 88, h: 30 };
  // `x` counts from the podium image's left edge, and `rise` is how far the box starts above the
  // image's top.
  const place = (x: number, rise: number, h: number) => ({
    x: podiumImage.x + x,
    y: podiumImage.y - rise,
    w: 16,
    h,
  });
  return {
    panel: { x: 0, y: 0, w: width, h: height },
    scroll,
    background: {
      first: { x: 0, y: scroll.y, w: width, h: 79 },
      repeat: { x: 0, y: scroll.y + 79, w: width, h: 32 },
    },
    podiumImage,
    /** In rank order. */
    podium: [place(36, 16, 31), place(8, 9, 25), place(64, 9, 25)],
    marquee: { x: podiumImage.x + 4, y: podiumImage.y + 21, w: podiumImage.w - 8, h: 8 },
    row: { x: 2, y: podiumImage.y + podiumImage.h + 2, w: width - 4, h: 18 },
    statusRow: { x: 4, y: scroll.y + Math.floor((scroll.h - 18) / 2), w: width - 8, h: 18 },
    detailPanel: { x: 7, y: 20, w: width - 14, h: 61 },
    detailClose: { x: width - 22, y: 23, w: 8, h: 8 },
    detailInfoViewport: { x: 12, y: 36, w: width - 24, h: 38 },
    detailInfoScrollUp: { x: width - 16, y: 40, w: 7, h: 8 },
    detailInfoScrollDown: { x: width - 16, y: 62, w: 7, h: 8 },
    action: { x: 4, y: actionY, w: width - 8, h: 11 },
  };
}

export type RankedLadderLayout = ReturnType<typeof rankedLadderLayout>;

export interface LadderRow extends LayoutRect {
  /** Zero-based. */
  rankedIndex: number;
}

/** Returns the rows below the podium and the total content height. */
export function rankedLadderContent(
  { scroll, podiumImage, podium, row }: RankedLadderLayout,
  entryCount: number,
): { listRows: LadderRow[]; contentHeight: number } {
  const listRows = Array.from({ length: Math.max(0, entryCount - podium.length) }, (_, index) => ({
    ...row,
    y: row.y + index * (row.h + LIST_GAP),
    rankedIndex: podium.length + index,
  }));
  const last = listRows.at(-1);
  const bottom = Math.max(podiumImage.y + podiumImage.h, last ? last.y + last.h : 0) + 2;
  // The height is at least that of the view, so the largest offset, `contentHeight - scroll.h`,
  // cannot be negative. At 96 × 96, ten entries reach 214 + 2, and less 13 that makes 203.
  return { listRows, contentHeight: Math.max(scroll.h, bottom - scroll.y) };
}

/** Returns the scroll offset that brings the selected entry into view at the bottom edge; 0 for the podium. */
export function rankedScrollForSelection(
  layout: RankedLadderLayout,
  entryCount: number,
  selection: number,
): number {
  const { listRows, contentHeight } = rankedLadderContent(layout, entryCount);
  const { scroll, podium } = layout;
  const selected = clamp(selection, 0, entryCount - 1);
  // List rows start after the podium, so entry 3 is row 0.
  const box = podium[selected] ?? listRows[selected - podium.length];
  if (!box) return 0;
  // At 96 × 96 the first list row ends at 94 and needs an offset of 94 - 82 = 12. An entry that
  // already fits gives a negative number, which becomes 0.
  const below = box.y + box.h - (scroll.y + scroll.h - 1);
  return clamp(below, 0, contentHeight - scroll.h);
}
