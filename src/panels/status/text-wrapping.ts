/** Tells how wide a text is, in pixels. */
export type MeasureText = (text: string) => number;

/** Parts a text at its spaces; a word wider than the line is cut. */
export function wrapTextLines(text: string, lineWidth: number, measureText: MeasureText): string[] {
  const lines: string[] = [];
  let line = "";
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const longer = line ? `${line} ${word}` : word;
    if (measureText(longer) <= lineWidth) {
      line = longer;
      continue;
    }
    if (line) lines.push(line);
    const pieces = cutWord(word, lineWidth, measureText);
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
