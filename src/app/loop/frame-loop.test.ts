import { describe, expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { createPageState } from "../state";
import { createFrameClock, type FrameWindow } from "./frame-clock";
import { createFrameLoop, type FrameSteps } from "./frame-loop";
import { frameWaitMs, movementSeconds } from "./frame-pacing";
import { createAutosave, createGrowth, createLife } from "./life";

const watchedPage = { hidden: false, hasFocus: () => true };

/** A page whose clock and frames the test moves. */
function testPage(steps: FrameSteps, state = { ...createPageState(), pet: testPet() }) {
  const logged: unknown[][] = [];
  const page = {
    time: 0,
    schedule: vi.fn(),
    currentWindow: () => ({ document: watchedPage }),
    draw: vi.fn(),
    logged,
    state,
  };
  const log = (...parts: unknown[]) => void logged.push(parts);
  const loop = createFrameLoop({
    state,
    frames: page,
    steps,
    isShowing: () => state.pet !== null,
    isDragging: () => false,
    draw: page.draw,
    now: () => page.time,
    logger: { warn: log, error: log },
  });
  return Object.assign(page, {
    loop,
    async frame(ms = 16.7) {
      page.time += ms;
      loop.onFrame();
      await Promise.resolve();
    },
  });
}

describe("the frame loop", () => {
  it("goes on after a failing step, with the other steps and the picture", async () => {
    const lived: number[] = [];
    const page = testPage({
      broken: () => {
        throw new Error("no wind");
      },
      alsoBroken: () => Promise.reject(new Error("no sea")),
      life: (_, { seconds }) => lived.push(seconds),
    });
    for (let frame = 0; frame < 5; frame += 1) {
      await page.frame(100);
      await new Promise((resolve) => setTimeout(resolve));
    }
    expect(lived).toEqual([0.1, 0.1, 0.1, 0.1, 0.1]);
    expect(page.schedule).toHaveBeenCalledTimes(5);
    expect(page.draw).toHaveBeenCalledTimes(5);
    expect(page.logged).toHaveLength(2);
  });

  it("holds the creature's time, not its picture, while a step waits for the server", async () => {
    const lived: number[] = [];
    let answer = () => {};
    const waiting = new Promise<void>((resolve) => {
      answer = resolve;
    });
    const page = testPage({ life: (_, { seconds }) => lived.push(seconds), server: () => waiting });
    await page.frame(20);
    await page.frame(500);
    await page.frame(500);
    expect(lived).toEqual([0.02]);
    expect(page.draw).toHaveBeenCalledTimes(3);
    answer();
    await new Promise((resolve) => setTimeout(resolve));
    await page.frame(20);
    expect(lived).toEqual([0.02, 1.02]);
  });

  it("only shows a creature that another device plays, and gives it no time afterwards", async () => {
    const lived: number[] = [];
    const page = testPage({ life: (_, { seconds }) => lived.push(seconds) });
    page.state.isPlayedElsewhere = true;
    await page.frame(60_000);
    expect(lived).toEqual([]);
    expect(page.draw).toHaveBeenCalledOnce();
    page.state.isPlayedElsewhere = false;
    await page.frame(20);
    expect(lived).toEqual([0.02]);
  });

  it("ends with nothing to show", async () => {
    const page = testPage({});
    Object.assign(page.state, { pet: null });
    await page.frame();
    expect(page.schedule).not.toHaveBeenCalled();
    expect(page.draw).not.toHaveBeenCalled();
  });

  it("saves once in 70 seconds", async () => {
    const save = vi.fn();
    const page = testPage({ autosave: createAutosave(save) });
    for (let frame = 0; frame < 700; frame += 1) await page.frame(100);
    expect(save).toHaveBeenCalledOnce();
  });
});

it.each([
  [14.667, { screen: "BATTLE" }],
  [14.667, { screen: "TRAINING_HARD" }],
  [14.667, { screen: "GAME", currentAction: "WALKING" }],
  [14.667, { isDragging: true }],
  [31.333, {}],
] as const)("waits %s ms for %j", (ms, content) => {
  expect(frameWaitMs(content)).toBeCloseTo(ms, 3);
});

it.each([
  [0.05, 0.05, true],
  [0.1, 30, true],
  [0, 0.05, false],
])("walks for %s of %s seconds, watched: %s", (walked, elapsed, isWatched) => {
  expect(movementSeconds(elapsed, isWatched)).toBe(walked);
});

it.each<
  [string, { hidden?: boolean; hasFocus?(): boolean; isLeaseOver?: boolean }, [number, boolean, boolean]]
>([
  ["lives while somebody looks", {}, [0.05, true, true]],
  ["stands still in a window that is not used", { hasFocus: () => false }, [0, true, true]],
  ["waits with its evolution until it is seen", { hidden: true }, [0, false, true]],
  ["stays what it is when its time on this device is over", { isLeaseOver: true }, [0.05, false, false]],
])("a creature %s", (_, { isLeaseOver = false, ...page }, options) => {
  const pet = testPet();
  const update = vi.spyOn(pet, "update");
  const life = createLife({ state: { ...createPageState(), isLeaseOver }, isPlayedOffline: () => false });
  life(pet, { seconds: 0.05, page: { ...watchedPage, ...page }, result: null });
  const [movementDeltaSeconds, allowEvolutionPresentation, allowIdentityTransition] = options;
  expect(update).toHaveBeenCalledWith(0.05, {
    movementDeltaSeconds,
    allowEvolutionPresentation,
    allowIdentityTransition,
  });
});

describe("growing", () => {
  const grow = (evolveTo: (target: string) => Promise<unknown>) => {
    const state = { ...createPageState(), pet: testPet("Brindle") };
    const saves: boolean[] = [];
    const step = createGrowth({
      state,
      saveGame: (force) => saves.push(force),
      evolveTo,
      rebirthPartner: async () => {},
    });
    return { state, saves, step, frame: { seconds: 0.1, page: watchedPage, result: null } as const };
  };

  it("evolves as the tick says, or as the creature's own requirements do", async () => {
    const targets: string[] = [];
    const { state, step, frame } = grow(async (target) => targets.push(target));
    await step(state.pet, { ...frame, result: { evolve: true, evolutionTarget: "Fenwick" } });
    await step(state.pet, { ...frame, result: { evolve: true } });
    expect(targets).toEqual(["Fenwick", "Slouch"]);
  });

  it("saves when told, by force when told", () => {
    const { state, saves, step, frame } = grow(async () => true);
    step(state.pet, { ...frame, result: { needsSave: true, forceSave: true } });
    step(state.pet, { ...frame, result: { needsSave: true, forceSave: false } });
    expect(saves).toEqual([true, false]);
  });

  it("gives up a story that leads nowhere", async () => {
    const { state, step, frame } = grow(async () => false);
    state.pet._pendingStoryEvolution = "Oracan";
    await step(state.pet, frame);
    expect(state.pet._pendingStoryEvolution).toBeNull();
  });
});

describe("the window that shows the game", () => {
  function fakeWindow() {
    const frames: (() => void)[] = [];
    const heard = new EventTarget();
    return {
      frames,
      closed: false,
      requestAnimationFrame: (callback: FrameRequestCallback) => frames.push(() => callback(0)),
      cancelAnimationFrame: (id: number) => void frames.splice(id - 1, 1, () => {}),
      addEventListener: heard.addEventListener.bind(heard),
      dispatchEvent: heard.dispatchEvent.bind(heard),
    } satisfies FrameWindow & Record<string, unknown>;
  }

  it("asks one window for one frame and follows the game into another window and back", () => {
    const [mainWindow, small] = [fakeWindow(), fakeWindow()];
    const attached = new Set<unknown>();
    const onFrame = vi.fn();
    const clock = createFrameClock({
      mainWindow,
      onFrame,
      attachInput(window) {
        attached.add(window);
        return () => void attached.delete(window);
      },
    });
    clock.schedule();
    clock.schedule();
    expect(mainWindow.frames).toHaveLength(1);

    clock.setSmallWindow(small);
    expect([small.frames.length, attached.has(small)]).toEqual([1, true]);
    mainWindow.frames[0]?.();
    expect(onFrame).not.toHaveBeenCalled();
    small.frames[0]?.();
    expect(onFrame).toHaveBeenCalledOnce();

    small.dispatchEvent(new Event("pagehide"));
    expect([mainWindow.frames.length, attached.size, clock.currentWindow()]).toEqual([2, 0, mainWindow]);
  });
});
