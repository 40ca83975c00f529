import type { QuestEncounterScene } from "../../data/quest-fields";
import { dialogueText } from "../../events/scenes/encounter-scene";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawBox } from "../pixel-shapes";
import { toPixelFontText } from "../text/text-fitting";
import { type MeasureText, wrapTextByWidth } from "../text/text-wrapping";
import type { CanvasSize } from "../view-modes";

const LINES = 3;
const LINE_HEIGHT = 8;
const BOX_BORDER = "#a7c8c6";
export const SPEAKER_COLOUR = "#f2c879";
const SYSTEM_COLOUR = "#72d9d0";
const SPEAKER_COLOURS: Readonly<Record<string, string>> = {
  "INFECTED ASTRONAUT": "#c06cff",
  SYSTEM: SYSTEM_COLOUR,
  NOVRAK: SYSTEM_COLOUR,
};

/** At the top of the screen, above the actors. */
export function sceneTextBoxRect({ width, height }: CanvasSize): LayoutRect {
  return { x: 2, y: 2, w: width - 4, h: Math.min(40, Math.max(1, height - 4)) };
}

export function drawTextPanel(ctx: CanvasRenderingContext2D, box: LayoutRect, alpha = 0.92): void {
  drawBox(ctx, box, 0, `rgba(5, 10, 14, ${alpha})`, BOX_BORDER);
}

/** Wraps text into pages, splitting any word that is wider than a line. */
export function paginateDialogue(
  text: string,
  width: number,
  measure: MeasureText,
  linesPerPage = LINES,
): string[] {
  const lines = wrapTextByWidth(text, width, measure);
  const pageCount = Math.max(1, Math.ceil(lines.length / linesPerPage));
  return Array.from({ length: pageCount }, (_, page) =>
    lines.slice(page * linesPerPage, (page + 1) * linesPerPage).join("\n"),
  );
}

/** Wraps text into pages that fit the box. */
export function speechPages({ ctx, font }: CanvasRenderer, text: string): string[] {
  const plain = toPixelFontText(text.replace(/\s+/g, " "));
  return paginateDialogue(plain, ctx.canvas.width - 16, (part) => font.getTextWidth(part));
}

/** The cache key that each page list was built from. */
const sources = new WeakMap<readonly string[], string>();

/** Repaginates when the beat, the text, the screen width or the font has changed. */
function layOut(renderer: CanvasRenderer, scene: QuestEncounterScene, text: string): void {
  const { ctx, font } = renderer;
  const { dialoguePages: known, dialogueLayoutBeatIndex, beatIndex } = scene;
  const { width } = ctx.canvas;
  const isSameBeat = dialogueLayoutBeatIndex === beatIndex;
  const source = `${width} ${font.loaded} ${text}`;
  if (isSameBeat && known && sources.get(known) === source) return;
  const pages = speechPages(renderer, text);
  sources.set(pages, source);
  const isUnchanged = isSameBeat && known?.join("\f") === pages.join("\f");
  Object.assign(scene, {
    dialoguePages: pages,
    dialogueLayoutBeatIndex: beatIndex,
    ...(!isUnchanged && { dialoguePage: 0, dialogueChars: 0 }),
  });
}

type Typing = Pick<QuestEncounterScene, "dialoguePages" | "dialoguePage" | "dialogueChars">;

/** Whether the current page is fully typed out. */
export function dialoguePageComplete({ dialoguePages, dialoguePage, dialogueChars }: Typing): boolean {
  const page = dialoguePages?.[dialoguePage];
  return page !== undefined && dialogueChars >= page.length;
}

export function drawDialogueBox(renderer: CanvasRenderer, scene: QuestEncounterScene): void {
  const beat = scene.definition.beats?.[scene.beatIndex];
  layOut(renderer, scene, dialogueText(beat));
  drawSpeech(renderer, beat?.dialogue?.speaker || "SYSTEM", scene);
}

/** Draws the speaker's name, the text typed so far and, once the page is complete, a prompt to go on. */
export function drawSpeech(renderer: CanvasRenderer, speaker: string, typing: Typing): void {
  const { ctx, font } = renderer;
  const box = sceneTextBoxRect(ctx.canvas);
  drawTextPanel(ctx, box);
  const name = speaker.toUpperCase();
  font.drawText(ctx, name, 6, box.y + 4, SPEAKER_COLOURS[name] ?? SPEAKER_COLOUR);

  const { dialoguePages, dialoguePage, dialogueChars } = typing;
  const said = dialoguePages?.[dialoguePage]?.slice(0, Math.floor(dialogueChars)) ?? "";
  said.split("\n").forEach((line, index) => {
    font.drawText(ctx, line, 6, box.y + 14 + LINE_HEIGHT * index, "#ffffff");
  });
  if (!dialoguePageComplete(typing)) return;
  const isLast = dialoguePage + 1 >= (dialoguePages?.length ?? 0);
  const isLit = Math.floor(renderer.now() / 300) % 2 === 1;
  font.drawText(ctx, isLit ? (isLast ? ">" : "v") : ".", ctx.canvas.width - 9, box.y + 30, SYSTEM_COLOUR);
}
