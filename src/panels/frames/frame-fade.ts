import { pause } from "../../shared/pause";
import "./frame-fade.css";

const FRAME_FADE_MS = 220;

const wait = () => pause(FRAME_FADE_MS);

/** Fades the page to black, runs `apply` and fades back, also when `apply` fails. */
export async function runFrameChangeFade<Result>(
  { classList }: HTMLElement,
  apply: () => Promise<Result>,
): Promise<Result> {
  classList.add("frame-change-fade-layer", "frame-change-fade-black");
  await wait();
  try {
    return await apply();
  } finally {
    classList.remove("frame-change-fade-black");
    await wait();
    // Another fade may have begun meanwhile.
    if (!classList.contains("frame-change-fade-black")) classList.remove("frame-change-fade-layer");
  }
}
