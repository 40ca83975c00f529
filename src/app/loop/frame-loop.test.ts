/*
 * Tests how the page's frame loop, its life, growth and autosave steps, its pacing and its frame
 * clock behave when time is moved by hand. testPage joins a real loop to two controlled clocks and
 * to mocks for drawing, scheduling and time away, and each call of frame advances the time and
 * runs the loop once. The steps for life and growth are also called directly with a made-up frame,
 * and the frame clock runs on fake windows.
 */
import { describe, expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import { settle } from "../../shared/testing";
import { createPageState } from "../state";
import { createFrameClock, type FrameWindow } from "./frame-clock";
import { createFrameLoop, type FrameSteps } from "./frame-loop";
import { clampFrameDelta, frameWaitMs } from "./frame-pacing";
import { createAutosave, createGrowth, createLife } from "./life";

/**
 * The normal case, a visible page with focus. Tests spread their own fields over it.
 */
const watchedPage = { hidden: false, hasFocus: () => true };

/** A page whose clock and frames are advanced by the test. */
function testPage(steps: FrameSteps, state = { ...createPageState(), pet: testPet() }) {
  // The wall clock starts at the moment the pet was last played, so a new page begins with no time
  // away.
  const start = state.pet.lastPlayed;
  // Reads page, which is declared further down, so it must not be called before that object
  // exists.
  const wallClock = () => start + page.time + page.asleepMs;
  const logged: unknown[][] = [];
  const page = {
    time: 0,
    /** By how much the wall clock is ahead of the frame clock. */
    asleepMs: 0,
    scheduleFrame: vi.fn(),
    currentWindow: () => ({ document: watchedPage }),
    onFrame: vi.fn(),
    draw: vi.fn(),
    liveTimeAway: vi.fn(async () => {
      // Brings the pet up to the present, so that the next frame finds no time away left over.
      state.pet.lastPlayed = wallClock();
    }),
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
    onFrame: page.onFrame,
    liveTimeAway: page.liveTimeAway,
    now: wallClock,
    // Leaves out asleepMs on purpose: a sleep moves the wall clock but not the clock that times
    // the frames.
    monotonicNow: () => page.time,
    logger: { warn: log, error: log },
  });
  // Object.assign adds to page itself and returns it. A copy would break the tests, because the
  // clocks above read time and asleepMs from this very object.
  return Object.assign(page, {
    loop,
    // Time moves before the loop runs, so the loop sees the full length of the frame. The await
    // lets promise callbacks that are already due run before the test goes on.
    async frame(ms = 16.7) {
      page.time += ms;
      loop.onFrame();
      await Promise.resolve();
    },
  });
}

describe("the frame loop", () => {
  it("keeps running the other steps and drawing after a step fails", async () => {
    const ticked: number[] = [];
    const page = testPage({
      broken: () => {
        throw new Error("no wind");
      },
      alsoBroken: () => Promise.reject(new Error("no sea")),
      life: (_, { seconds }) => ticked.push(seconds),
    });
    for (let frame = 0; frame < 5; frame += 1) {
      await page.frame(100);
      await settle();
    }
    expect(ticked).toEqual([0.1, 0.1, 0.1, 0.1, 0.1]);
    expect(page.scheduleFrame).toHaveBeenCalledTimes(5);
    expect(page.draw).toHaveBeenCalledTimes(5);
    // Two steps fail in each of five frames, yet there are two messages and not ten: a failing
    // step is logged once.
    expect(page.logged).toHaveLength(2);
  });

  it("stops ticking but keeps drawing while a step waits for the server", async () => {
    const ticked: number[] = [];
    let respond = () => {};
    const waiting = new Promise<void>((resolve) => {
      respond = resolve;
    });
    // life stands before server, so it still ticks in the first frame, before the waiting begins.
    const page = testPage({ life: (_, { seconds }) => ticked.push(seconds), server: () => waiting });
    await page.frame(20);
    await page.frame(500);
    await page.frame(500);
    expect(ticked).toEqual([0.02]);
    expect(page.draw).toHaveBeenCalledTimes(3);
    respond();
    await settle();
    await page.frame(20);
    // The time of the two frames without a tick is not lost. It reaches the next tick together
    // with that frame's own: 0.5 + 0.5 + 0.02 = 1.02 seconds.
    expect(ticked).toEqual([0.02, 1.02]);
  });

  it("only draws a pet that another device controls", async () => {
    const life = vi.fn();
    const page = testPage({ life });
    page.state.isPlayedElsewhere = true;
    await page.frame(60_000);
    expect(life).not.toHaveBeenCalled();
    expect(page.draw).toHaveBeenCalledOnce();
  });

  it("never hands time away to a tick, even if the frame clock stood still", async () => {
    const ticked: number[] = [];
    const page = testPage({ life: (_, { seconds }) => ticked.push(seconds) });
    // Two minutes pass on both clocks alike, so this is one long frame and no time away, and the
    // tick gets all 120 seconds.
    await page.frame(120_000);
    // Now the wall clock runs an hour ahead while the frame clock moves by 20 ms. The frame goes
    // to liveTimeAway and is not ticked.
    page.asleepMs = 3_600_000;
    await page.frame(20);
    expect([ticked, page.liveTimeAway.mock.calls.length]).toEqual([[120], 1]);
    // The clock is set back, perhaps during another sleep.
    page.asleepMs = 0;
    await page.frame(20);
    expect([ticked, page.liveTimeAway.mock.calls.length]).toEqual([[120], 2]);
    await page.frame(20);
    expect(ticked).toEqual([120, 0.02]);
  });

  it("counts as unattended after an hour without input", async () => {
    const unattended: unknown[] = [];
    const page = testPage({ life: (_, { isUnattended }) => unattended.push(isUnattended) });
    await page.frame();
    page.loop.onInput();
    for (let minute = 0; minute < 60; minute += 1) await page.frame(60_000);
    page.loop.onInput();
    await page.frame();
    // The last three ticks come 59 minutes after the input, 60 minutes after it, and just after
    // the second input.
    expect(unattended.slice(-3)).toEqual([false, true, false]);
  });

  it("does not tick the pet while reconnecting", async () => {
    const life = vi.fn();
    const page = testPage({ life });
    page.state.isReconnecting = true;
    await page.frame(100);
    expect(life).not.toHaveBeenCalled();
    expect(page.draw).toHaveBeenCalledOnce();
  });

  it("keeps calling onFrame, which sends the heartbeat, when drawing throws", async () => {
    const page = testPage({});
    page.draw.mockImplementation(() => {
      throw new Error("no canvas");
    });
    await page.frame(100);
    // The second frame shows that the loop still works after drawing has thrown once.
    await page.frame(100);
    expect(page.onFrame).toHaveBeenCalledTimes(2);
  });

  it("idles while there is nothing to show, so that the next pet is played", async () => {
    const page = testPage({});
    Object.assign(page.state, { pet: null });
    await page.frame();
    // The loop has to ask for another frame even without a pet, or it would stop and never notice
    // the next one.
    expect(page.scheduleFrame).toHaveBeenCalledOnce();
    expect(page.draw).not.toHaveBeenCalled();
  });

  it("saves once in 70 seconds", async () => {
    const save = vi.fn();
    const page = testPage({ autosave: createAutosave(save) });
    // 700 frames of 100 ms make 70 seconds, enough for one save to come due but not a second.
    for (let frame = 0; frame < 700; frame += 1) await page.frame(100);
    expect(save).toHaveBeenCalledOnce();
  });
});

// Battles, training, walking and dragging get the short wait between frames. Anything else waits
// more than twice as long.
it.each([
  [14.667, { screen: "BATTLE" }],
  [14.667, { screen: "TRAINING_HARD" }],
  [14.667, { screen: "GAME", currentAction: "WALKING" }],
  [14.667, { isDragging: true }],
  [31.333, {}],
] as const)("waits %s ms for %j", (ms, content) => {
  expect(frameWaitMs(content)).toBeCloseTo(ms, 3);
});

// A watched pet walks for at most 0.1 seconds per frame, so a frame of 30 seconds does not send it
// across the screen. An unwatched one does not walk at all.
it.each([
  [0.05, 0.05, true],
  [0.1, 30, true],
  [0, 0.05, false],
])("walks for %s of %s seconds, watched: %s", (walked, elapsed, isWatched) => {
  expect(clampFrameDelta(elapsed, isWatched)).toBe(walked);
});

// The three expected values are the seconds of movement, whether an evolution may be shown, and
// whether the pet may change its form at all.
it.each<
  [
    string,
    { hidden?: boolean; hasFocus?(): boolean; offlineLeaseExpired?: boolean; isSmallWindow?: boolean },
    [number, boolean, boolean],
  ]
>([
  ["moves and can evolve while the page is focused", {}, [0.05, true, true]],
  ["stands still in an unfocused window", { hasFocus: () => false }, [0, true, true]],
  ["walks in an unfocused small window", { hasFocus: () => false, isSmallWindow: true }, [0.05, true, true]],
  ["postpones its evolution while the page is hidden", { hidden: true }, [0, false, true]],
  ["cannot evolve after the offline lease has expired", { offlineLeaseExpired: true }, [0.05, false, false]],
])("a pet %s", (_, { offlineLeaseExpired = false, isSmallWindow = false, ...page }, options) => {
  const pet = testPet();
  const update = vi.spyOn(pet, "update");
  const life = createLife({
    state: { ...createPageState(), offlineLeaseExpired },
    isOfflinePlayActive: () => false,
    isCovered: () => false,
  });
  life(pet, { seconds: 0.05, page: { ...watchedPage, ...page }, isSmallWindow, result: null });
  const [movementDeltaSeconds, allowEvolutionPresentation, allowIdentityTransition] = options;
  // The first argument stays at 0.05 in every case. A pet that stands still or is hidden goes on
  // living for the full time, and only its movement is cut.
  expect(update).toHaveBeenCalledWith(0.05, {
    movementDeltaSeconds,
    allowEvolutionPresentation,
    allowIdentityTransition,
  });
});

it.each([
  ["holds back an evolution that has not begun", {}, false],
  ["lets a running evolution finish", { isEvolving: true }, true],
  ["lets an authorized hatch finish", { _authorizedHatchTarget: "Brindle" }, true],
])("an open panel %s", (_, fields, allowEvolutionPresentation) => {
  const pet = Object.assign(testPet(), fields);
  // With update replaced, the fields set on the pet can't start a real evolution. Only the options
  // passed to it matter here.
  const update = vi.spyOn(pet, "update").mockReturnValue(null);
  const life = createLife({
    state: createPageState(),
    isOfflinePlayActive: () => false,
    isCovered: () => true,
  });
  life(pet, { seconds: 0.05, page: watchedPage, result: null });
  expect(update).toHaveBeenCalledWith(0.05, expect.objectContaining({ allowEvolutionPresentation }));
});

describe("growing", () => {
  // Builds a growth step around a given evolveTo and records the force flag of each save. The
  // frame carries an empty result, which tests replace with what a tick would return.
  const grow = (evolveTo: (target: string) => Promise<unknown>) => {
    const state = { ...createPageState(), pet: testPet("Brindle") };
    const saves: boolean[] = [];
    const step = createGrowth({
      isOfflinePlayActive: () => false,
      state,
      saveGame: (force) => saves.push(force),
      evolveTo,
      rebirthPartner: async () => {},
    });
    return { state, saves, step, frame: { seconds: 0.1, page: watchedPage, result: null } as const };
  };

  it("evolves into the tick's target, or else the one whose requirements are met", async () => {
    const targets: string[] = [];
    const { state, step, frame } = grow(async (target) => targets.push(target));
    await step(state.pet, { ...frame, result: { evolve: true, evolutionTarget: "Fenwick" } });
    // This result names no target, so the step has to find one from the pet's own state. For this
    // Brindle it is Slouch.
    await step(state.pet, { ...frame, result: { evolve: true } });
    expect(targets).toEqual(["Fenwick", "Slouch"]);
  });

  it("saves when the tick asks for it, forced or not", () => {
    const { state, saves, step, frame } = grow(async () => true);
    // The step is not awaited, so it must call saveGame before it first waits for anything.
    step(state.pet, { ...frame, result: { needsSave: true, forceSave: true } });
    step(state.pet, { ...frame, result: { needsSave: true, forceSave: false } });
    expect(saves).toEqual([true, false]);
  });

  it("drops a story evolution that fails", async () => {
    const { state, step, frame } = grow(async () => false);
    state.pet._pendingStoryEvolution = "Oracan";
    await step(state.pet, frame);
    // evolveTo resolved to false, and the target must be cleared all the same, or it would stay
    // pending.
    expect(state.pet._pendingStoryEvolution).toBeNull();
  });
});

describe("the frame clock", () => {
  function fakeWindow() {
    const frames: (() => void)[] = [];
    const events = new EventTarget();
    return {
      frames,
      closed: false,
      // push returns the new length, which serves as the request's id: the first frame gets id 1
      // and sits at index 0.
      requestAnimationFrame: (callback: FrameRequestCallback) => frames.push(() => callback(0)),
      // A cancelled frame is replaced by an empty function and not removed, so later ids still
      // point to their own entries and the length counts every request made.
      cancelAnimationFrame: (id: number) => void frames.splice(id - 1, 1, () => {}),
      addEventListener: events.addEventListener.bind(events),
      dispatchEvent: events.dispatchEvent.bind(events),
    } satisfies FrameWindow & Record<string, unknown>;
  }

  it("keeps one request pending, and moves to a picture-in-picture window and back", () => {
    const [mainWindow, pip] = [fakeWindow(), fakeWindow()];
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
    clock.scheduleFrame();
    clock.scheduleFrame();
    expect(mainWindow.frames).toHaveLength(1);

    clock.setLoopWindow(pip);
    expect([pip.frames.length, attached.has(pip)]).toEqual([1, true]);
    // Runs the main window's old frame, which the move has cancelled, to show that it no longer
    // reaches onFrame.
    mainWindow.frames[0]?.();
    expect(onFrame).not.toHaveBeenCalled();
    pip.frames[0]?.();
    expect(onFrame).toHaveBeenCalledOnce();

    pip.dispatchEvent(new Event("pagehide"));
    // The main window has two entries, the cancelled frame and the one requested when the small
    // window closed. The input listeners are detached as well.
    expect([mainWindow.frames.length, attached.size, clock.currentWindow()]).toEqual([2, 0, mainWindow]);
  });
});
