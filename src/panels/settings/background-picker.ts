/*
 * Lets the player page through background themes, shows each over the whole panel and cycles
 * through its variants, one every 5 seconds. The draft theme, the start time of the preview and
 * the hovered control live in the closure of createBackgroundPicker. Presses and keys are both
 * reduced to a control name and go through perform, which steps the draft or closes the picker.
 * Drawing, speech and attributes each derive a fresh view from the draft and the clock, so no
 * timer is kept.
 */
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenPoint } from "../../render/device-screen";
import { drawBox } from "../../render/pixel-shapes";
import {
  type BackgroundTheme,
  backgroundThemeVariants,
  findBackgroundTheme,
} from "../../render/scene/background-themes";
import { drawCenteredFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import type { CanvasSize } from "../../render/view-modes";
import { drawCloseButton, headerCloseBox } from "../../render/widgets/close-button";
import { wrapIndex } from "../../shared/numbers";
import { insideRect } from "../../shared/rects";
import { isBackKey, isConfirmKey } from "../overlays/panel";
import { publicImage } from "../panel-images";
import { drawArrowButton, drawPanelButton } from "../panel-widgets";
import type { SettingsView } from "./settings-panel";

export interface BackgroundPickerDeps {
  renderer: Pick<CanvasRenderer, "backgroundThemes" | "activeRosterSettings">;
  onSave(themeId: string): void;
  onClose(): void;
  playSound(sound: "Decision" | "Cursor"): void;
  /**
   * Must count in milliseconds; only differences are used, so its starting point does not matter.
   */
  monotonicNow(): number;
}

/** How long each time of day is previewed. */
const BACKGROUND_PREVIEW_MS = 5000;
/**
 * Each name is also a key of the layout, which lets controlAt look up its rectangle. The first
 * match wins where rectangles overlap.
 */
const CONTROLS = ["close", "prev", "next", "back", "save"] as const;

type Control = (typeof CONTROLS)[number];

interface BackgroundPickerView {
  theme: BackgroundTheme;
  variants: ReturnType<typeof backgroundThemeVariants>;
  variantIndex: number;
}

/** Previews the screen backgrounds that the player has unlocked. Nothing changes until SAVE. */
export function createBackgroundPicker(deps: BackgroundPickerDeps): SettingsView {
  const { renderer, playSound, monotonicNow } = deps;
  const themes = renderer.backgroundThemes;
  // Starts at the current selection; later steps change just this copy, so closing without SAVE
  // leaves the selection as it was.
  let draftThemeId = themes.selected.id;
  let previewStartedAt = monotonicNow();
  let hovered: Control | undefined;

  function backgroundPickerView(): BackgroundPickerView {
    const theme = findBackgroundTheme(themes.catalog, draftThemeId);
    const variants = backgroundThemeVariants(theme, renderer.activeRosterSettings);
    // The number of elapsed periods keeps growing and is wrapped: after 12000 ms it is 2, which is
    // the first variant again for a theme with two.
    const turn = Math.floor((monotonicNow() - previewStartedAt) / BACKGROUND_PREVIEW_MS);
    return { theme, variants, variantIndex: wrapIndex(turn, variants.length) };
  }

  function step(direction: 1 | -1): void {
    const { catalog } = themes;
    const index = catalog.findIndex(({ id }) => id === draftThemeId);
    const next = catalog[wrapIndex(index + direction, catalog.length)];
    // With a single theme the index wraps to the same one; returning here avoids the sound and a
    // restarted preview.
    if (!next || next.id === draftThemeId) return;
    draftThemeId = next.id;
    // Restarting the clock shows the new theme from its first variant for a full period.
    previewStartedAt = monotonicNow();
    playSound("Cursor");
  }

  // An undefined control, from a press beside the buttons or an unused key, does nothing.
  function perform(control: Control | undefined): void {
    if (control === "prev" || control === "next") step(control === "prev" ? -1 : 1);
    else if (control) {
      // The draft is handed over before onClose runs; back and close skip this step but share the
      // rest.
      if (control === "save") deps.onSave(draftThemeId);
      playSound("Decision");
      deps.onClose();
    }
  }

  return {
    draw: (target) => drawBackgroundPicker(target, backgroundPickerView(), hovered),
    hover(point) {
      hovered = point ? controlAt(point) : undefined;
      return hovered !== undefined;
    },
    press: (point) => perform(controlAt(point)),
    key: (key) => perform(controlOfKey(key)),
    speak: () => `Background: ${backgroundPickerView().theme.label}`,
    section: () => "backgrounds",
    attributes() {
      const { theme, variants, variantIndex } = backgroundPickerView();
      return {
        canvasPanelView: "background-picker",
        canvasBackgroundTheme: theme.id,
        canvasBackgroundDescription: theme.description,
        canvasBackgroundPeriod: variants[variantIndex]?.period ?? "",
        canvasBackgroundVariantCount: variants.length || "",
      };
    },
  };
}

function backgroundPickerLayout({ width, height }: CanvasSize) {
  return {
    close: headerCloseBox(width),
    prev: { x: 3, y: 17, w: 10, h: 12 },
    next: { x: width - 13, y: 17, w: 10, h: 12 },
    name: { x: 15, y: 17, w: width - 30, h: 12 },
    description: { x: 5, y: 31, w: width - 10, h: 11 },
    periods: { x: 8, y: height - 28, w: width - 16, h: 11 },
    back: { x: 5, y: height - 14, w: 34, h: 11 },
    save: { x: width - 39, y: height - 14, w: 34, h: 11 },
  };
}

function controlAt(point: ScreenPoint): Control | undefined {
  // The point's width and height must be those of the drawn canvas, or the hit areas would not
  // match the buttons.
  const layout = backgroundPickerLayout(point);
  return CONTROLS.find((control) => insideRect(layout[control], point.x, point.y));
}

function controlOfKey(key: string): Control | undefined {
  if (key === "ArrowLeft") return "prev";
  if (key === "ArrowRight") return "next";
  if (isConfirmKey(key)) return "save";
  return isBackKey(key) ? "back" : undefined;
}

function drawBackgroundPicker(
  renderer: CanvasRenderer,
  { theme, variants, variantIndex }: BackgroundPickerView,
  hovered: Control | undefined,
): void {
  const { ctx } = renderer;
  const { width, height } = ctx.canvas;
  const layout = backgroundPickerLayout(ctx.canvas);
  const drawPlate = (name: keyof typeof layout, text: string, fill: string, border: string, ink: string) => {
    const { x, y, w } = layout[name];
    drawBox(ctx, layout[name], 1, fill, border);
    drawCenteredFittedText(renderer, text, x + 2, y + 3, w - 4, ink);
  };

  // Covers the last frame and remains the backdrop while there is no image to draw.
  ctx.fillStyle = "#071017";
  ctx.fillRect(0, 0, width, height);
  // Requesting every variant loads each before its turn.
  const image = variants.map(({ path }) => publicImage(renderer, `assets/${path}`))[variantIndex];
  // A variant can exist before its image does, so its period is shown on its own, and NO PREVIEW
  // is left for themes without variants.
  const variant = variants[variantIndex];
  if (image) ctx.drawImage(image, 0, 0, width, height);
  if (variant) {
    const text = `${variant.period.toUpperCase()} ${variantIndex + 1}/${variants.length}`;
    drawPlate("periods", text, "#dff7ff", THEME.accent, "#111820");
  } else drawCenteredFittedText(renderer, "NO PREVIEW", 0, Math.floor(height / 2), width, "#b8c2c8");

  drawPlate("name", theme.label, "rgba(255, 255, 255, 0.82)", THEME.border, THEME.text);
  // A description equal to the name would only repeat it.
  if (theme.description && theme.description !== theme.label) {
    drawPlate("description", theme.description, "rgba(2, 7, 10, 0.78)", "#356574", "#ffffff");
  }
  drawArrowButton(renderer, layout.prev, -1, hovered === "prev");
  drawArrowButton(renderer, layout.next, 1, hovered === "next");
  drawPanelButton(renderer, layout.back, "BACK", { hovered: hovered === "back" });
  drawPanelButton(renderer, layout.save, "SAVE", { hovered: hovered === "save" });
  drawCloseButton(renderer, layout.close, hovered === "close");
}
