import { expect, it } from "vitest";
import { createFrameRecorder } from "./frame-recorder";
import { markImmutable } from "./immutable-sources";

type Draw = (context: CanvasRenderingContext2D) => unknown;

const image = (pixels: string) => ({ pixels }) as unknown as HTMLCanvasElement & { pixels: string };
const egg = markImmutable(image("egg"));
const chick = markImmutable(image("chick"));

/** A canvas whose content is the list of what was drawn since the last `clearRect`. */
function fakeCanvas() {
  const shown: string[] = [];
  let offset = 0;
  const target = {
    canvas: {
      set width(_: number) {
        offset = 0;
      },
    },
    globalAlpha: 1,
    translate: (x: number) => (offset += x),
    clearRect: () => shown.splice(0),
    drawImage: ({ pixels }: { pixels: string }, x: number) =>
      shown.push(`${pixels} ${x + offset} ${target.globalAlpha}`),
    fillText: (text: string) => shown.push(text),
    getImageData: () => [...shown],
  };
  const recorder = createFrameRecorder(target as unknown as CanvasRenderingContext2D);
  const { context } = recorder;
  const frame = (draw: Draw) =>
    recorder.frame(() => {
      context.clearRect(0, 0, 9, 9);
      context.globalAlpha = 1;
      draw(context);
    });
  return { shown, frame, recorder };
}

const drawEgg: Draw = (context) => context.drawImage(egg, 1, 0);
const SCENES: Record<string, [Draw, string[]]> = {
  nothing: [() => {}, []],
  egg: [drawEgg, ["egg 1 1"]],
  moved: [(context) => context.drawImage(egg, 2, 0), ["egg 2 1"]],
  "another image": [(context) => context.drawImage(chick, 1, 0), ["chick 1 1"]],
  faded: [(context) => drawEgg(Object.assign(context, { globalAlpha: 0.5 })), ["egg 1 0.5"]],
  "one more": [(context) => [drawEgg(context), context.drawImage(chick, 3, 0)], ["egg 1 1", "chick 3 1"]],
  "an unrecorded call": [(context) => [drawEgg(context), context.fillText("hi", 0, 0)], ["egg 1 1", "hi"]],
};

it.each(Object.entries(SCENES))("shows %s after any other frame", (_, [draw, expected]) => {
  for (const [before] of Object.values(SCENES)) {
    const { shown, frame } = fakeCanvas();
    for (const next of [before, before, draw]) frame(next);
    expect(shown).toEqual(expected);
    frame(draw);
    expect(shown).toEqual(expected);
  }
});

it("skips repeated frames, but restores lost pixels within a second", () => {
  const { shown, frame } = fakeCanvas();
  expect(frame(drawEgg)).toBe(true);
  shown.length = 0;
  expect(frame(drawEgg)).toBe(false);
  expect(shown).toEqual([]);
  const painted = Array.from({ length: 60 }, () => frame(drawEgg)).filter(Boolean);
  expect(painted.length).toBeLessThan(3);
  expect(shown).toEqual(["egg 1 1"]);
});

it("draws a reused canvas with the content that it has at the time of the call", () => {
  const { shown, frame } = fakeCanvas();
  const scratch = image("");
  for (const colours of [
    ["red", "blue"],
    ["green", "blue"],
  ]) {
    frame((context) => {
      for (const colour of colours) context.drawImage(Object.assign(scratch, { pixels: colour }), 0, 0);
    });
    expect(shown).toEqual(colours.map((colour) => `${colour} 0 1`));
  }
});

it("lets a frame read what it has drawn so far", () => {
  const { frame } = fakeCanvas();
  frame(SCENES["one more"]![0]);
  let read: unknown;
  frame((context) => {
    drawEgg(context);
    read = context.getImageData(0, 0, 9, 9);
  });
  expect(read).toEqual(["egg 1 1"]);
});

it.each<[string, (canvas: ReturnType<typeof fakeCanvas>) => unknown]>([
  ["a flush", ({ recorder }) => recorder.flush()],
  ["drawing outside a frame", ({ recorder }) => recorder.context.drawImage(chick, 0, 0)],
  [
    "a frame that threw before undoing its transform",
    ({ frame }) => expect(() => frame((context) => [context.translate(5, 0), JSON.parse("")])).toThrow(),
  ],
])("repaints after %s", (_, disturb) => {
  const canvas = fakeCanvas();
  canvas.frame(drawEgg);
  disturb(canvas);
  expect(canvas.frame(drawEgg)).toBe(true);
  expect(canvas.shown).toEqual(["egg 1 1"]);
});
