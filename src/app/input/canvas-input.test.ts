/*
 * Drives the canvas input with synthetic pointer events and checks which layer callbacks run, and
 * when. A fake canvas dispatches each event to the real press, move and release handlers, while
 * the guards for questions and double taps are stubs that a test switches on or off. The tap guard
 * is real but reads a clock that advances with every event sent. Most cases turn on whether a
 * press is delivered at once, held back until release or a drag, or dropped.
 */
import { describe, expect, it, vi } from "vitest";
import { createTapGuard } from "../../render/touch/tap-guard";
import type { Layer } from "../device/layers";
import { createCanvasInput } from "./canvas-input";

/** A 96-pixel canvas displayed at twice its size. */
function testCanvas() {
  // A real EventTarget sets `event.target` to the canvas on dispatch, and hovering depends on
  // that.
  return Object.assign(new EventTarget(), {
    width: 96,
    height: 96,
    style: { cursor: "" },
    getBoundingClientRect: () => ({ left: 0, top: 0, width: 192, height: 192 }),
    focus: vi.fn(),
    setPointerCapture: vi.fn(),
  });
}

function testInput(layers: Layer[], canPinch = false, isUnread = () => false, isDoubleTap = false) {
  const canvas = testCanvas();
  const vibrate = vi.fn();
  let now = 0;
  const input = createCanvasInput({
    canvas: canvas as unknown as HTMLCanvasElement,
    layers,
    taps: createTapGuard(() => now),
    questions: { ignores: () => isUnread() },
    doubleTaps: { ignores: () => isDoubleTap },
    canPinch: () => canPinch,
    render: () => {},
    vibrate,
  });
  // A cancelled pointer shares the release handler, which tells the two apart by the event type.
  canvas.addEventListener("pointerdown", input.press);
  canvas.addEventListener("pointermove", input.move);
  canvas.addEventListener("pointerup", input.release);
  canvas.addEventListener("pointercancel", input.release);
  /** `y` is in canvas pixels. */
  const send = (type: string, y: number, pointer: object = {}) => {
    // Time passes before each event, so the tap guard never sees two at the same moment.
    now += 200;
    // Client coordinates are twice the canvas ones: y 20 is sent as 40, and x is 48 throughout.
    const place = { clientX: 96, clientY: 2 * y, button: 0, isPrimary: true, pointerId: 1 };
    // Without `cancelable`, `defaultPrevented` would stay false and the tests could not see
    // whether a press was taken.
    const event = new Event(type, { cancelable: true });
    canvas.dispatchEvent(Object.assign(event, place, { pointerType: "touch" }, pointer));
    return event;
  };
  return { input, canvas, vibrate, send };
}

/**
 * Handlers that a test leaves out are undefined, so the input passes over the layer for that kind
 * of event.
 */
const layer = (changes: Partial<Layer>): Layer => ({ isOpen: () => true, draw: () => {}, ...changes });

describe("a touch that may become a pinch", () => {
  it("presses on release, and not at all once a second finger has joined", () => {
    const press = vi.fn(() => true);
    const { input, send } = testInput([layer({ press })], true);
    send("pointerdown", 40);
    // Clears the waiting press, so the release that follows has nothing to deliver.
    input.cancelGesture();
    send("pointerup", 40);
    send("pointerdown", 40);
    expect(press).not.toHaveBeenCalled();
    send("pointerup", 40);
    expect(press).toHaveBeenCalledOnce();
  });

  it("still taps and drags a list", () => {
    const held = { tap: vi.fn(), drag: vi.fn() };
    const { send } = testInput([layer({ press: () => held })], true);
    for (const [type, y] of Object.entries({ pointerdown: 40, pointermove: 30, pointerup: 30 }))
      send(type, y);
    // The move from 40 to 30 passes the threshold of 6, so the waiting press is delivered first
    // and then dragged by 40 − 30 = 10. No tap follows on release.
    expect([held.drag.mock.calls, held.tap.mock.calls]).toEqual([[[10]], []]);
    send("pointerdown", 40);
    send("pointerup", 40);
    expect(held.tap).toHaveBeenCalledOnce();
  });
});

it("the second tap of a double tap presses nothing, but can begin a drag", () => {
  const drag = vi.fn();
  const press = vi.fn(() => ({ drag }));
  const { send } = testInput([layer({ press })], false, undefined, true);
  send("pointerdown", 40);
  send("pointerup", 40);
  expect(press).not.toHaveBeenCalled();
  // The same guard still reports a double tap, but a move of 10 delivers the waiting press without
  // asking it.
  for (const [type, y] of Object.entries({ pointerdown: 40, pointermove: 30, pointerup: 30 })) send(type, y);
  expect(drag.mock.calls).toEqual([[10]]);
});

describe("presses", () => {
  it("go to the topmost open layer that handles them", () => {
    const pressed: string[] = [];
    const named = (name: string, takes: boolean, isOpen = true) =>
      layer({
        isOpen: () => isOpen,
        press: ({ x, y }) => {
          pressed.push(`${name} ${x},${y}`);
          return takes;
        },
      });
    const { send, vibrate } = testInput([
      named("home", true),
      named("panel", true),
      named("guide", false),
      named("closed", true, false),
    ]);
    expect(send("pointerdown", 20).defaultPrevented).toBe(true);
    // The closed layer is skipped, the guide declines by returning false, and the panel takes the
    // press, so home is not asked.
    expect(pressed).toEqual(["guide 48,20", "panel 48,20"]);
    expect(vibrate).toHaveBeenCalledWith(12);
  });

  it("and keys are ignored while a question is unread, also if the finger lifts later", () => {
    const handle = vi.fn(() => true);
    let isUnread = true;
    const { input, send } = testInput([layer({ press: handle, key: handle })], true, () => isUnread);
    // An ignored key still counts as handled, except Tab, which is left to the browser so that the
    // focus can move.
    expect(input.key({ key: "Enter" } as KeyboardEvent)).toBe(true);
    expect(input.key({ key: "Tab" } as KeyboardEvent)).toBe(false);
    // This press is dropped before it can wait, so answering the question before the release does
    // not revive it.
    send("pointerdown", 20);
    isUnread = false;
    send("pointerup", 20);
    expect(handle).not.toHaveBeenCalled();
    send("pointerdown", 20);
    send("pointerup", 20);
    expect(handle).toHaveBeenCalledOnce();
  });

  it("that only move a selection reach an unread question", () => {
    const key = vi.fn(() => true);
    const { input } = testInput([layer({ key })], false, () => true);
    const keys = ["ArrowDown", "Enter", "ArrowRight", "ArrowUp", "ArrowLeft", " ", "Escape"];
    for (const name of keys) input.key({ key: name } as KeyboardEvent);
    expect(key.mock.calls).toEqual([[{ key: "ArrowDown" }], [{ key: "ArrowRight" }]]);
  });

  it("of a second finger are ignored", () => {
    const press = vi.fn(() => true);
    const { send } = testInput([layer({ press })]);
    // The press returns before `preventDefault`, which leaves a second finger's event to other
    // handlers.
    expect(send("pointerdown", 20, { isPrimary: false, pointerId: 2 }).defaultPrevented).toBe(false);
    expect(press).not.toHaveBeenCalled();
  });

  it.each([
    ["a tap at 5 pixels", 5, "pointerup", 1],
    ["a drag at 6", 6, "pointerup", 0],
    ["ignored when the pointer is cancelled", 0, "pointercancel", 0],
  ])("on a list are %s", (_, distance, end, taps) => {
    const [tap, drag] = [vi.fn(), vi.fn()];
    const { send, input } = testInput([layer({ press: () => ({ tap, drag }) })]);
    send("pointerdown", 40);
    // With no pinch possible, the press is delivered on touching down, so a gesture exists before
    // any movement.
    expect(input.isDragging()).toBe(true);
    if (distance > 0) send("pointermove", 40 - distance);
    send(end, 40 - distance);
    expect(tap).toHaveBeenCalledTimes(taps);
    // The list follows the finger even below the threshold: 5 pixels are passed to `drag` and
    // still end as a tap.
    expect(drag.mock.calls).toEqual(distance > 0 ? [[distance]] : []);
    expect(input.isDragging()).toBe(false);
  });
});

it("shows the pointer cursor over controls of the topmost layer only", () => {
  const home = vi.fn(() => true);
  let isPanelOpen = true;
  const { send, canvas, input } = testInput([
    layer({ hover: home }),
    layer({ isOpen: () => isPanelOpen, hover: () => false }),
  ]);
  // The type must be overridden, because a touch does not change the cursor.
  send("pointermove", 20, { pointerType: "mouse" });
  expect([canvas.style.cursor, home.mock.calls.length]).toEqual(["default", 0]);
  isPanelOpen = false;
  send("pointermove", 20, { pointerType: "mouse" });
  expect(canvas.style.cursor).toBe("pointer");
  input.leave();
  expect(canvas.style.cursor).toBe("default");
});
