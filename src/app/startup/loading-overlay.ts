/*
 * Adds an element with a pixel egg, a status text and a reload button to the body, hidden by a
 * class until it is needed. The states build on each other: failing first stops, and stopping
 * first shows the text, then each adds its own part. Showing a new text therefore also clears an
 * earlier failure.
 */
import "./loading-overlay.css";
import { errorCode, errorMessage } from "../../shared/errors";

/**
 * Each letter is one pixel. The 14 rows of 12 letters match the `viewBox` of the SVG below, so a
 * change of size must be made in both. Each letter but the dot needs an entry in `COLOURS`.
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
  // The first "#" of the top row is at index 4, so it becomes a rectangle at x 4, y 0 in the
  // darkest colour. Dots give no rectangle and stay transparent.
  return EGG.map((row, y) => [...row].map((letter, x) => pixel(letter, x, y)).join("")).join("");
}

export interface LoadingOverlay {
  show(text: string): void;
  hide(): void;
  /** Shows the text without the animation. */
  stop(text: string): void;
  /** Shows the error and a button that reloads the page. */
  fail(error: unknown): void;
}

/** Covers the page while the game loads. */
export function createLoadingOverlay(): LoadingOverlay {
  const overlay = document.createElement("div");
  overlay.id = "loading-overlay";
  overlay.className = "hidden";
  overlay.innerHTML = `
    <svg class="loading-egg" viewBox="0 0 12 14" aria-hidden="true">${eggPixels()}</svg>
    <p class="loading-text" role="status"></p>
    <button class="button" type="button" hidden>Try again</button>`;
  const text = overlay.querySelector("p")!;
  const button = overlay.querySelector("button")!;
  button.addEventListener("click", () => location.reload());
  document.body.append(overlay);

  function show(message: string): void {
    // As `textContent`, any markup in an error message appears as plain text.
    text.textContent = message;
    // Takes away the button that an earlier failure may have left.
    button.hidden = true;
    overlay.classList.remove("hidden", "failed");
  }

  function stop(message: string): void {
    show(message);
    overlay.classList.add("failed");
  }

  return {
    show,
    stop,
    hide: () => overlay.classList.add("hidden"),
    fail(error) {
      stop(describeFailure(error));
      // This must come after `stop`, which hides the button again through `show`, and before the
      // focus, which a hidden button cannot take.
      button.hidden = false;
      button.focus();
    },
  };
}

function describeFailure(error: unknown): string {
  if (errorCode(error) === "SERVER_RUNTIME_INCOMPATIBLE") {
    return "SERVER UPDATE REQUIRED. TRY AGAIN IN A MOMENT.";
  }
  return `Zelvo could not start. ${errorMessage(error)}`;
}
