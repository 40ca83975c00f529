import { isImmutable } from "./immutable-sources";
import { resetCanvas } from "./surfaces";

/** Repaint now and then regardless, in case the browser has dropped the pixels or started to capture the canvas. */
const MAX_SKIPPED_FRAMES = 30;

/** Methods that return nothing, and so can wait. */
const DEFERRABLE_METHODS = [
  ...["drawImage", "fillRect", "clearRect"],
  ...["save", "restore", "translate", "scale", "beginPath", "rect", "clip"],
] as const;

/** A method call, or an assignment of `values[0]` to a property. */
interface Operation {
  name: string;
  values: unknown[];
  isCall: boolean;
}

export type FrameRecorder = ReturnType<typeof createFrameRecorder>;

/**
 * Wraps a context so that a frame that repeats the previous one is not painted. While a frame's operations match the
 * recorded ones they are held back; at the first difference they are replayed and the rest goes straight through.
 * Anything that cannot be compared counts as a difference, so drawing code never has to report a change.
 */
export function createFrameRecorder(target: CanvasRenderingContext2D) {
  const recorded: Operation[] = [];
  /** The number of operations so far in this frame. */
  let count = 0;
  let mode: "outside" | "holding" | "painting" = "outside";
  /** Whether the canvas shows exactly the recorded operations. */
  let isCurrent = false;
  let skipped = 0;

  function run({ name, values, isCall }: Operation): void {
    if (isCall) Reflect.apply(Reflect.get(target, name), target, values);
    else Reflect.set(target, name, values[0]);
  }

  function flush(): void {
    isCurrent = false;
    if (mode !== "holding") return;
    mode = "painting";
    recorded.slice(0, count).forEach(run);
  }

  function perform(name: string, values: unknown[], isCall: boolean): void {
    if (mode === "holding" && repeats(recorded[count], name, values)) {
      count += 1;
      return;
    }
    flush();
    const operation = { name, values, isCall };
    if (mode === "painting") recorded[count++] = operation;
    run(operation);
  }

  const known = new Map<string | symbol, unknown>([["canvas", target.canvas]]);
  for (const name of DEFERRABLE_METHODS)
    known.set(name, (...values: unknown[]) => perform(name, values, true));

  const context = new Proxy(target, {
    get(_, name: string) {
      const member = known.get(name);
      if (member) return member;
      flush();
      const value = Reflect.get(target, name);
      if (typeof value !== "function") return value;
      // A call that is not recorded must keep the next frame from matching this one.
      if (mode === "painting") recorded[count++] = { name, values: [], isCall: true };
      return value.bind(target);
    },
    set(_, name: string, value) {
      perform(name, [value], false);
      return true;
    },
  });

  return {
    context,

    /** Brings the pixels up to date and forces a repaint. Call it before reading or resizing the canvas itself. */
    flush,

    /** `draw` must cover the whole canvas. Returns whether anything was painted. */
    frame(draw: () => void): boolean {
      mode = isCurrent && skipped < MAX_SKIPPED_FRAMES ? "holding" : "painting";
      isCurrent = false;
      count = 0;
      try {
        draw();
        if (count < recorded.length) flush();
        recorded.length = count;
        skipped = mode === "holding" ? skipped + 1 : 0;
        isCurrent = true;
        return skipped === 0;
      } catch (error) {
        // A clip or transform that was not restored would apply to every later frame.
        resetCanvas(target, target.canvas.width, target.canvas.height);
        throw error;
      } finally {
        mode = "outside";
      }
    },
  };
}

function repeats(previous: Operation | undefined, name: string, values: unknown[]): boolean {
  if (previous?.name !== name || previous.values.length !== values.length) return false;
  for (let index = 0; index < values.length; index += 1) {
    const value = values[index];
    if (value !== previous.values[index]) return false;
    if (typeof value === "object" && value !== null && !isImmutable(value)) return false;
  }
  return true;
}
