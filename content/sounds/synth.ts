import { mulberry32 } from "../../src/shared/random";

export const SAMPLE_RATE = 22_050;
/** Subsamples averaged per sample, to reduce aliasing on high notes. */
const OVERSAMPLING = 4;
const EDGE_SECONDS = 0.003;
/** Target RMS of every sound's loudest 100 ms. */
const LOUDNESS = 0.3;
const WINDOW = SAMPLE_RATE / 10;
/** DC offset and tones below this pitch are inaudible and are filtered out. */
const RUMBLE = 60;

export type Wave = "square" | "pulse" | "triangle" | "noise";

/** One tone of a sound; times are in milliseconds. For noise, the pitch is the rate of new random values. */
export interface Tone {
  readonly wave: Wave;
  readonly at: number;
  readonly length: number;
  readonly from: number;
  /** End pitch, reached by an exponential slide. */
  readonly to?: number;
  readonly level?: number;
  /** Decay exponent: 0 holds the volume, 1 fades linearly, higher values fade sooner. */
  readonly decay?: number;
  /** Vibrato depth, as a fraction of the pitch. */
  readonly vibrato?: number;
}

const STEPS: Readonly<Record<string, number>> = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 };

/** The pitch of a note such as "A4" (440) or "F#5". */
export function pitchOf(note: string): number {
  const [, name = "", sharp = "", octave = ""] = /^([A-G])(#?)(\d)$/.exec(note) ?? [];
  const step = STEPS[name];
  if (step === undefined) throw new Error(`Invalid note "${note}"`);
  return 440 * 2 ** ((step + sharp.length - 9) / 12 + Number(octave) - 4);
}

/** Parses space-separated notes, each `step` ms long. "A4:2" is twice as long; "-" is a rest. */
export function tune(notes: string, step: number, tone: Omit<Tone, "length" | "from">): Tone[] {
  let at = tone.at;
  return notes.split(" ").flatMap((entry) => {
    const [note = "", count = "1"] = entry.split(":");
    const length = Number(count) * step;
    const start = at;
    at += length;
    return note === "-" ? [] : [{ ...tone, at: start, length, from: pitchOf(note) }];
  });
}

const SHAPES: Readonly<Record<Exclude<Wave, "noise">, (phase: number) => number>> = {
  square: (phase) => (phase < 0.5 ? 1 : -1),
  pulse: (phase) => (phase < 0.25 ? 1.5 : -0.5),
  triangle: (phase) => 4 * Math.abs(phase - 0.5) - 1,
};

function addTone(samples: Float64Array, tone: Tone, seed: number): void {
  const { wave, from, to = from, level = 1, decay = 1, vibrato = 0 } = tone;
  const random = mulberry32(seed);
  const seconds = tone.length / 1000;
  const start = Math.round((tone.at / 1000) * SAMPLE_RATE);
  const count = Math.round(seconds * SAMPLE_RATE);
  let phase = 0;
  let noise = random() * 2 - 1;
  for (let index = 0; index < count; index++) {
    const time = index / SAMPLE_RATE;
    const pitch = from * (to / from) ** (time / seconds) * (1 + vibrato * Math.sin(time * 36));
    let sum = 0;
    for (let inner = 0; inner < OVERSAMPLING; inner++) {
      phase += pitch / (SAMPLE_RATE * OVERSAMPLING);
      if (phase >= 1) {
        phase -= 1;
        noise = random() * 2 - 1;
      }
      sum += wave === "noise" ? noise : SHAPES[wave](phase);
    }
    const edge = Math.min(1, time / EDGE_SECONDS, (seconds - time) / EDGE_SECONDS);
    const volume = level * edge * (1 - time / seconds) ** decay;
    samples[start + index] = (samples[start + index] ?? 0) + (sum / OVERSAMPLING) * volume;
  }
}

/** A first-order high-pass filter. The cutoff is in hertz. */
export function highPass(samples: Float64Array, cutoff: number): Float64Array {
  const keep = Math.exp((-2 * Math.PI * cutoff) / SAMPLE_RATE);
  let [last, result] = [0, 0];
  return samples.map((value) => {
    result = keep * (result + value - last);
    last = value;
    return result;
  });
}

function loudnessOf(samples: Float64Array): number {
  const size = Math.min(WINDOW, samples.length);
  let sum = 0;
  let loudest = 0;
  samples.forEach((value, index) => {
    sum += value * value - (samples[index - size] ?? 0) ** 2;
    loudest = Math.max(loudest, sum);
  });
  return Math.sqrt(loudest / size);
}

/** Mixes tones to samples between -1 and 1 that begin and end in silence. */
export function render(tones: readonly Tone[]): Float64Array {
  const end = Math.max(...tones.map((tone) => tone.at + tone.length));
  const samples = new Float64Array(Math.ceil((end / 1000) * SAMPLE_RATE) + 1);
  tones.forEach((tone, index) => {
    addTone(samples, tone, index + 1);
  });
  const clean = highPass(samples, RUMBLE);
  const gain = LOUDNESS / loudnessOf(clean);
  const edge = Math.round(EDGE_SECONDS * SAMPLE_RATE);
  return clean.map((value, index) => {
    const fade = Math.min(1, index / edge, (clean.length - 1 - index) / edge);
    return Math.tanh(value * gain) * fade;
  });
}

/** Encodes 8-bit mono PCM. */
export function encodeWav(samples: Float64Array): Buffer {
  const header = Buffer.alloc(44);
  header.write("RIFF", 0, "latin1");
  header.writeUInt32LE(36 + samples.length + (samples.length % 2), 4);
  header.write("WAVEfmt ", 8, "latin1");
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(SAMPLE_RATE, 24);
  header.writeUInt32LE(SAMPLE_RATE, 28);
  header.writeUInt16LE(1, 32);
  header.writeUInt16LE(8, 34);
  header.write("data", 36, "latin1");
  header.writeUInt32LE(samples.length, 40);
  const body = Buffer.alloc(samples.length + (samples.length % 2), 128);
  samples.forEach((value, index) => {
    body[index] = 128 + Math.round(value * 127);
  });
  return Buffer.concat([header, body]);
}
