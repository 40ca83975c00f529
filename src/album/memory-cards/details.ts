/*
 * Describes the panel with one memory's details: where to close it, what to say, which button it
 * has, how far it scrolls and how to draw it. The rows are built first, because their number sets
 * the height of the content and with it the position of the erase button and the scroll limit.
 * Drawing covers the frame, the content and the scrollbar, but not the button, which is only
 * listed for the caller to draw.
 */
import { detailsMemory, memoryInventory } from "../../battle/memory-records";
import type { MemoryRecord } from "../../data/battle";
import { drawShopFrame } from "../../panels/shops/shop-widgets";
import { drawMemoryCardIcon, drawMemorySprite } from "../../panels/status/memory-section";
import { clipped, drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawScrollbar } from "../../render/widgets/scrolling";
import { nonNegative } from "../../shared/stored-values";
import { MEMORY_DETAIL_ROW_HEIGHT, memoryDetailsLayout } from "./layouts";
import type { MemoryView } from "./view";

/**
 * Half of the 18 pixels of a row, so the title takes the upper half and the value the lower.
 */
const VALUE_OFFSET = 9;

function memoryDetailRows({
  stage,
  battleSnapshot: snapshot,
}: MemoryRecord): [label: string, value: string][] {
  // Numbers pass through `nonNegative` and are then rounded, so that a stored fraction does not
  // show its decimals.
  const whole = (value: unknown) => String(Math.round(nonNegative(value)));
  return [
    ["Stage", whole(stage)],
    ["Power", whole(snapshot.power)],
    ["Base Power", whole(snapshot.basePower)],
    ["Attribute", snapshot.attribute?.toUpperCase() || "UNKNOWN"],
    ["Strength", whole(snapshot.strength)],
    ["Effort", whole(snapshot.effort)],
    ["Weight", whole(snapshot.weight)],
    ["Training Count", whole(snapshot.trainingCount)],
    ["Training Mastery", whole(snapshot.trainingMastery)],
    ["Power Training", whole(snapshot.trainingFocus?.power)],
    ["Shoot Training", whole(snapshot.trainingFocus?.shoot)],
    ["Reflex Training", whole(snapshot.trainingFocus?.reflex)],
    ["Battles", whole(snapshot.battles)],
    ["Wins", whole(snapshot.wins)],
    ["Win Ratio", `${whole(snapshot.winRatio)}%`],
  ];
}

/** One memory's portrait and values, with the erase button at the end. */
export const detailsPanel: MemoryView = (size, pet) => {
  const memory = detailsMemory(pet);
  // With no memory to show, the panel still has a valid layout for zero rows, and `draw` returns
  // before it paints anything.
  const rows = memory ? memoryDetailRows(memory) : [];
  const scrollY = pet.ombriMemoryDetailsScrollY ?? 0;
  const layout = memoryDetailsLayout(size, rows.length, scrollY);
  const { viewport, icon, sprite, name, divider, stats, maxScroll } = layout;
  // The dots stand in for the label while the erase request runs.
  const label = pet.ombriMemoryLoading ? "..." : "ERASE DATA";
  return {
    back: { hit: "OMBRIMEMORY_DETAILS_CLOSE", rect: layout.close },
    speech: `Memory of ${memory?.name}: ${rows.map((row) => row.join(" ")).join(", ")}`,
    buttons: [{ hit: "OMBRIMEMORY_ERASE", rect: layout.erase, label }],
    scrolling: { viewport, maxScroll },
    draw(renderer) {
      if (!memory) return;
      const { ctx } = renderer;
      // Slots count from 1 in the order of the inventory. `indexOf` compares objects, so `memory`
      // has to be the very object in the list and not a copy.
      const slot = memoryInventory(pet).memories.indexOf(memory) + 1;
      drawShopFrame(renderer, layout, "OMBRIMEMORY", renderer.hoverMenuHint === "OMBRIMEMORY_DETAILS_CLOSE");
      // Rows that are partly scrolled out are cut at the edge of the viewport. The frame above and
      // the scrollbar below stay outside the clip because they do not scroll.
      clipped(ctx, viewport, () => {
        drawMemoryCardIcon(renderer, icon.x, icon.y);
        drawMemorySprite(renderer, memory, sprite.x, sprite.y, sprite.h);
        drawCenteredFittedText(
          renderer,
          `SLOT ${slot}  ${memory.name.toUpperCase()}`,
          name.x,
          name.y,
          name.w,
        );
        ctx.fillStyle = THEME.border;
        ctx.fillRect(divider.x, divider.y, divider.w, divider.h);
        for (const [index, [title, value]] of rows.entries()) {
          // `stats.y` already includes the scroll offset, so only the row is added. The third row,
          // index 2, has its title 36 pixels below the first and its value at 45.
          const y = stats.y + index * MEMORY_DETAIL_ROW_HEIGHT;
          drawFittedText(renderer, title.toUpperCase(), stats.x, y, stats.w);
          drawFittedText(renderer, value, stats.x, y + VALUE_OFFSET, stats.w, THEME.textDim);
        }
      });
      // Stands one pixel to the right of the viewport, in the column that the layout keeps free
      // for it.
      drawScrollbar(renderer, {
        x: viewport.x + viewport.w + 1,
        y: viewport.y,
        height: viewport.h,
        scrollY,
        maxScroll,
        viewportHeight: viewport.h,
        totalHeight: layout.contentHeight,
      });
    },
  };
};
