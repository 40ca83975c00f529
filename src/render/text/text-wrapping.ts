/** Returns a text's width in pixels. */
export type MeasureText = (text: string) => number;

/** Wraps at whitespace, splitting any word that is wider than the line. */
export function wrapTextByWidth(text: string, lineWidth: number, measureText: MeasureText): string[] {
  const words = text.split(/\s+/).filter(Boolean);
  return fillLines(words, lineWidth, measureText, (word) => cutWord(word, lineWidth, measureText));
}

/** Greedy line filling. A word wider than the line is passed to `cut`, which by default keeps it whole. */
export function fillLines(
  words: readonly string[],
  lineWidth: number,
  measureText: MeasureText,
  cut = (word: string) => [word],
): string[] {
  const lines: string[] = [];
  let line = "";
  for (const word of words) {
    const longer = line ? `${line} ${word}` : word;
    if (measureText(longer) <= lineWidth) {
      line = longer;
      continue;
    }
    if (line) lines.push(line);
    const pieces = cut(word);
    line = pieces.pop() ?? "";
    lines.push(...pieces);
  }
  return line ? [...lines, line] : lines;
}

function cutWord(word: string, lineWidth: number, measureText: MeasureText): string[] {
  const pieces: string[] = [];
  let piece = "";
  for (const letter of word) {
    if (piece && measureText(piece + letter) > lineWidth) {
      pieces.push(piece);
      piece = "";
    }
    piece += letter;
  }
  return [...pieces, piece];
}
