import { describe, expect, it } from "vitest";
import { SOUNDS } from "./sounds";
import { encodeWav, pitchOf, render, SAMPLE_RATE, tune } from "./synth";

describe("tune", () => {
  it("schedules notes and rests in sequence", () => {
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
    "%s starts and ends without a click and has normalized loudness",
    (_id, tones) => {
      const values = [...encodeWav(render(tones)).subarray(44)].map((byte) => (byte - 128) / 127);
      const edges = [...values.slice(0, 4), ...values.slice(-4)];
      expect([values[0], values.at(-1)]).toEqual([0, 0]);
      expect(Math.max(...edges.map(Math.abs))).toBeLessThan(0.1);

      const size = Math.min(values.length, SAMPLE_RATE / 10);
      let loudest = 0;
      for (let start = 0; start + size <= values.length; start += 200) {
        const power = values.slice(start, start + size).reduce((sum, value) => sum + value * value, 0) / size;
        loudest = Math.max(loudest, Math.sqrt(power));
      }
      expect(loudest).toBeGreaterThan(0.24);
      expect(loudest).toBeLessThan(0.31);
    },
  );
});
