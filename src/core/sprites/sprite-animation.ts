/*
 * Steps through timed sprite frames: callers feed elapsed seconds to the update, then read the
 * current frame and the finished flag, which stays set until a reset.
 */
import type { SpriteAnimationState, SpriteFrame } from "../../data/sprites";

/** A looping list of frames. */
export class SpriteAnimation implements SpriteAnimationState {
  currentFrameIndex = 0;
  timeInCurrentFrame = 0;
  finished = false;

  constructor(
    readonly name: string,
    readonly frames: readonly [SpriteFrame, ...SpriteFrame[]],
  ) {}

  get currentFrame(): SpriteFrame {
    return this.frames[this.currentFrameIndex] ?? this.frames[0];
  }

  /** Returns whether the frame changed. Sets `finished` after the last frame, but keeps looping. */
  update(dt: number): boolean {
    this.timeInCurrentFrame += dt;
    let changed = false;
    // Time beyond a frame's end carries over, so one long step can cross several frames. Durations
    // must not all be zero, or this would never end.
    while (this.timeInCurrentFrame >= this.currentFrame.duration) {
      this.timeInCurrentFrame -= this.currentFrame.duration;
      this.currentFrameIndex += 1;
      changed = true;
      if (this.currentFrameIndex < this.frames.length) continue;
      this.currentFrameIndex = 0;
      this.finished = true;
    }
    return changed;
  }

  reset(): void {
    this.currentFrameIndex = 0;
    this.timeInCurrentFrame = 0;
    this.finished = false;
  }
}
