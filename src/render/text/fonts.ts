import type { LoadedImage } from "../images/assets";
import { markImmutable } from "../immutable-sources";
import { createSurface, tintSurface } from "../surfaces";
import { THEME } from "../theme";
import { type CellMetrics, cutCells, cutGlyphs, type Glyph, type PixelData } from "./glyphs";
import { fillLines } from "./text-wrapping";

interface Letter extends Glyph {
  sheet: GlyphSheet;
}

/** A font's image, with a cached copy for each colour used. */
class GlyphSheet {
  readonly #tints = new Map<string, HTMLCanvasElement>();

  constructor(readonly image: LoadedImage) {}

  tinted(colour: string): HTMLCanvasElement {
    let tint = this.#tints.get(colour);
    if (!tint) {
      const surface = createSurface(this.image.width, this.image.height);
      surface.context.drawImage(this.image, 0, 0);
      tintSurface(surface, colour);
      tint = markImmutable(surface.canvas);
      this.#tints.set(colour, tint);
    }
    return tint;
  }
}

/** A font cut from an image. Until it loads, it draws nothing and measures 0. */
export class BitmapFont {
  readonly characters: readonly string[];
  /** In pixels; 0 until the font has loaded. */
  height = 0;
  loaded = false;
  #letters = new Map<string, Letter>();

  constructor(
    /** Logical path of the image. */
    readonly imagePath: string,
    characters: string,
  ) {
    this.characters = [...characters];
  }

  /** Cuts the glyphs from the font's image. */
  parse(image: LoadedImage): void {
    const { width, height } = image;
    const { context } = createSurface(width, height);
    context.drawImage(image, 0, 0);
    const sheet = new GlyphSheet(image);
    const glyphs = this.cut(context.getImageData(0, 0, width, height));
    this.#letters = new Map([...glyphs].map(([character, glyph]) => [character, { ...glyph, sheet }]));
    this.height = height;
    this.loaded = true;
  }

  protected cut(pixels: PixelData): Map<string, Glyph> {
    return cutGlyphs(pixels, this.characters);
  }

  /** Returns undefined for a character that the font lacks. */
  find(character: string): Letter | undefined {
    return this.#letters.get(character);
  }

  /** Falls back to the space for a missing character. */
  glyph(character: string): Letter | undefined {
    return this.find(character) ?? this.find(" ");
  }

  /** `x` and `y` are the text's upper left corner. */
  drawText(
    context: CanvasRenderingContext2D,
    text: string,
    x: number,
    y: number,
    colour: string = THEME.text,
  ): void {
    let left = x;
    for (const character of text) {
      const letter = this.glyph(character);
      if (!letter) continue;
      if (letter.ink) {
        const { sheet, width } = letter;
        const height = sheet.image.height;
        context.drawImage(sheet.tinted(colour), letter.x, 0, width, height, left, y, width, height);
      }
      left += letter.advance;
    }
  }

  getTextWidth(text: string): number {
    let width = 0;
    for (const character of text) width += this.glyph(character)?.advance ?? 0;
    return width;
  }

  /** Wraps at spaces. A word wider than the line gets its own line and is not split. */
  getWrappedTextLines(text: string, maxWidth: number): string[] {
    return fillLines(text.split(" "), maxWidth, (part) => this.getTextWidth(part));
  }
}

export interface CellFontOptions extends CellMetrics {
  /** Supplies the characters that this font lacks. */
  fallbackFont: BitmapFont;
}

/** A font whose glyphs are in fixed-width cells. */
export class CellBitmapFont extends BitmapFont {
  constructor(
    imagePath: string,
    characters: string,
    private readonly options: CellFontOptions,
  ) {
    super(imagePath, characters);
  }

  protected override cut(pixels: PixelData): Map<string, Glyph> {
    return cutCells(pixels, this.characters, this.options);
  }

  override find(character: string): Letter | undefined {
    return super.find(character) ?? this.options.fallbackFont.find(character);
  }
}

/** "!" to "z", and the two Cyrillic letters that look like P and A. */
const TINY_CHARACTERS = `${Array.from({ length: 90 }, (_, index) => String.fromCharCode(33 + index)).join("")}\u0420\u0410`;
const BATTLE_CHARACTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

export function createTinyFont(): BitmapFont {
  return new BitmapFont("assets/TinyFont.png", TINY_CHARACTERS);
}

export function createBattleFont(fallbackFont: BitmapFont): CellBitmapFont {
  return new CellBitmapFont("assets/common/fonts/bazok-battle-small.png", BATTLE_CHARACTERS, {
    cellWidth: 4,
    letterSpacing: 1,
    spaceWidth: 2,
    fallbackFont,
  });
}
