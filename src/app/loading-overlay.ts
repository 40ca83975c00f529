/*
 * Builds a status overlay from an egg drawn as SVG squares and a line of text, and adds it to the
 * page.
 */
import "./loading-overlay.css";

/**
 * Each character is one pixel: 14 rows of 12, which must match the viewBox below. A dot stays
 * empty, and any other letter needs an entry in COLOURS. The first # of the top row becomes a
 * square at x 4, y 0.
 */
const EGG = [
  "....####....",
  "...#llll#...",
  "..#llwwmm#..",
  ".#llwwmmmm#.",
  ".#llmmssmm#.",
  "#llmmmsssmd#",
  "#lmmmmmssmd#",
  "#lmssmmmmmd#",
  "#lmsssmmmdd#",
  "#mmssmmssdd#",
  ".#mmmmmsdd#.",
  ".##mmmdddd#.",
  "..##dddd##..",
  "....####....",
];
const COLOURS: Readonly<Record<string, string>> = {
  "#": "#3d2a3c",
  d: "#a4857c",
  m: "#dcc6a4",
  l: "#f5ead0",
  w: "#fffdf0",
  s: "#35a596",
};

function eggPixels(): string {
  const pixel = (letter: string, x: number, y: number) =>
    letter === "." ? "" : `<rect x="${x}" y="${y}" width="1" height="1" fill="${COLOURS[letter]}"/>`;
  return EGG.map((row, y) => [...row].map((letter, x) => pixel(letter, x, y)).join("")).join("");
}

/** Covers the page while the game gets ready. */
export function showLoadingOverlay(text: string): void {
  const overlay = document.createElement("div");
  overlay.id = "loading-overlay";
  overlay.setAttribute("role", "status");
  overlay.innerHTML = `<svg class="loading-egg" viewBox="0 0 12 14" aria-hidden="true">${eggPixels()}</svg>`;
  const label = document.createElement("p");
  label.className = "loading-text";
  // Set as text, so characters such as < are shown and not parsed as markup.
  label.textContent = text;
  overlay.append(label);
  document.body.append(overlay);
}
