/*
 * Tests the note parser on small examples, then puts every entry of SOUNDS through the real render
 * and encode path and measures the resulting bytes. A new sound is therefore covered as soon as it
 * is added to the table.
 */
import { describe, expect, it } from "vitest";
import { SOUNDS } from "./sounds";
import { encodeWav, highPass, pitchOf, render, SAMPLE_RATE, tune } from "./synth";

/** Small speakers play little below this pitch. */
const SMALL_SPEAKER = 300;

/** The RMS of the loudest 100 ms. */
function loudnessOf(values: Float64Array): number {
  const size = Math.min(values.length, SAMPLE_RATE / 10);
  let loudest = 0;
  // The window moves 200 samples, about 9 ms, at a time.
  for (let start = 0; start + size <= values.length; start += 200) {
    const power = values.slice(start, start + size).reduce((sum, value) => sum + value * value, 0) / size;
    loudest = Math.max(loudest, Math.sqrt(power));
  }
  return loudest;
}

describe("tune", () => {
  it("schedules notes and rests in sequence", () => {
    // With 50 ms steps, A4:2 fills 10 to 110 and the rest lasts until 160, where A5 starts.
    expect(tune("A4:2 - A5", 50, { wave: "pulse", at: 10 })).toEqual([
      { wave: "pulse", at: 10, length: 100, from: 440 },
      { wave: "pulse", at: 160, length: 50, from: 880 },
    ]);
    expect(pitchOf("C#5")).toBeCloseTo(554.37, 1);
    expect(() => pitchOf("H4")).toThrow("H4");
  });
});

describe("every sound", () => {
  it.each(Object.entries(SOUNDS))(
    "%s has no click at either end, normalized loudness and enough treble for a small speaker",
    (_id, tones) => {
      // Skips the 44-byte header and reverses the encoder's scaling, so byte 128 becomes 0.
      const values = Float64Array.from(encodeWav(render(tones)).subarray(44), (byte) => (byte - 128) / 127);
      const edges = [...values.slice(0, 4), ...values.slice(-4)];
      expect([values[0], values.at(-1)]).toEqual([0, 0]);
      expect(Math.max(...edges.map(Math.abs))).toBeLessThan(0.1);

      expect(loudnessOf(values)).toBeGreaterThan(0.24);
      expect(loudnessOf(values)).toBeLessThan(0.31);
      // Filtering twice cuts the low tones more steeply.
      const heard = highPass(highPass(values, SMALL_SPEAKER), SMALL_SPEAKER);
      expect(loudnessOf(heard)).toBeGreaterThan(0.15);
    },
  );
});
