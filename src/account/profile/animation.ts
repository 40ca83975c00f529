/** Every change of pose in the preview and on the card falls on a step, or close to one. */
const STEP_MS = 50;

/**
 * Calls `paint` with the elapsed milliseconds until the returned function is called. A paint never overlaps the one
 * before it, and a failure does not end the animation.
 */
export function startAnimation(
  paint: (elapsed: number) => Promise<unknown>,
  onError: (error: unknown) => void,
): () => void {
  let isRunning = true;
  let start: number | undefined;
  let paintedStep = -1;

  async function onFrame(time: number): Promise<void> {
    if (!isRunning) return;
    start ??= time;
    const step = Math.floor((time - start) / STEP_MS);
    if (step !== paintedStep) await paint(step * STEP_MS).catch(onError);
    paintedStep = step;
    requestAnimationFrame(onFrame);
  }

  requestAnimationFrame(onFrame);
  return () => {
    isRunning = false;
  };
}
