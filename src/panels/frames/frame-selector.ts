/*
 * Shows a picker as a modal dialog with a carousel, and turns keys, wheel, swipes and clicks into
 * calls on it. The picker owns the choice; the overlay keeps only which picker is open, whether a
 * slide is running and where a swipe began. Input that changes the option goes through
 * navigateToOffset, which animates, asks the picker to move and then renders from its view. open
 * must come before render has any effect, and hide lets go of the picker.
 */
import { pause } from "../../shared/pause";
import "./frame-selector.css";
import { FRAME_CANVAS_SIZE } from "../../render/view-modes";
import type { Logger } from "../../shared/logger";
import { html } from "../../shared/markup";
import { wrapIndex } from "../../shared/numbers";
import { rootUrl } from "../../shared/urls";
import { isBackKey, isConfirmKey, STEP_KEYS } from "../overlays/panel";
import { LOCK_IMAGE } from "../panel-images";
import type { FramePicker } from "./frame-picker";
import { frameActionLabel, frameSelectorAccessText, type PickerView, pickerAction } from "./picker-view";

export interface FrameSelectorDeps {
  host: HTMLElement;
  stage: { device: HTMLElement; gameCanvas: HTMLCanvasElement };
  isMotionReduced(): boolean;
  logger: Logger;
}

export type FrameSelector = ReturnType<typeof createFrameSelectorOverlay>;

/**
 * The overlay needs just these members; previewing and closing stay with the picker and its owner.
 */
type Picker = Pick<FramePicker, "view" | "canMove" | "move" | "setDarkness" | "cancel" | "confirm">;

const SWIPE_MIN_PX = 32;
const CAROUSEL_SLIDE_MS = 280;
/** Up to this window width the carousel runs from top to bottom. */
const MAX_VERTICAL_WIDTH = 620;
/** Frames are drawn at this share of the device's size, this many pixels apart. */
const ORIENTATIONS = { horizontal: { scale: 0.56, gap: 22 }, vertical: { scale: 0.48, gap: 14 } };
/**
 * Classes that open and render put on the host; hide removes them together, whichever kind was
 * shown.
 */
const BODY_CLASSES = ["frame-selector-open", "backdrop-selector-open", "frame-selector-locked"];

const MARKUP = html`
  <div id="frame-selector-stage">
    <div id="frame-selector-track"></div>
    <img id="frame-selector-backdrop-lock" src="${rootUrl(LOCK_IMAGE)}" alt="">
    <button id="frame-selector-prev" class="button" type="button" aria-label="Previous"></button>
    <button id="frame-selector-next" class="button" type="button" aria-label="Next"></button>
  </div>
  <footer class="frame-selector-footer">
    <h2 id="frame-selector-title"></h2>
    <div class="frame-selector-caption" aria-live="polite">
      <p id="frame-selector-name"></p>
      <p id="frame-selector-position"></p>
      <p id="frame-selector-access"></p>
    </div>
    <div id="frame-selector-backdrop-darkness">
      <label for="frame-selector-backdrop-darkness-input">BACKDROP DARKNESS</label>
      <input id="frame-selector-backdrop-darkness-input" type="range" min="0" max="80" step="5">
      <output id="frame-selector-backdrop-darkness-value"></output>
    </div>
    <div class="frame-selector-actions">
      <button id="frame-selector-close" class="button" type="button">CANCEL</button>
      <button id="frame-selector-use" class="button button-main" type="button"></button>
    </div>
  </footer>`;

/** The full-window carousel that shows a frame or backdrop picker. */
export function createFrameSelectorOverlay({ host, stage, isMotionReduced, logger }: FrameSelectorDeps) {
  const page = host.ownerDocument;
  const overlay = Object.assign(page.createElement("dialog"), {
    id: "frame-selector-overlay",
    className: "modern-modal",
    innerHTML: String(MARKUP),
  });
  overlay.setAttribute("aria-labelledby", "frame-selector-title");
  host.append(overlay);
  const find = <Kind extends HTMLElement>(name: string) =>
    overlay.querySelector<Kind>(`#frame-selector-${name}`)!;
  const [area, track] = [find("stage"), find("track")];
  const use = find<HTMLButtonElement>("use");
  const slider = find<HTMLInputElement>("backdrop-darkness-input");
  // One canvas is reused for the whole life of the overlay and moved into the current item
  // whenever the track is rebuilt.
  const liveCanvas = Object.assign(page.createElement("canvas"), { id: "frame-selector-live-canvas" });

  // Null while the overlay is hidden; handlers then do nothing, though their listeners stay
  // attached.
  let picker: Picker | null = null;
  // Locks navigation, confirming and the layout while the track is moving.
  let isSliding = false;
  let swipe: { id: number; x: number; y: number } | null = null;

  const isVertical = () => window.innerWidth <= MAX_VERTICAL_WIDTH;

  // Copies the picker's current view into the page. It can be called at any time, also while
  // hidden or during a slide.
  function render(): void {
    if (!picker) return;
    const view = picker.view();
    const { kind, current, index, options, backdropDarkness } = view;
    overlay.dataset.kind = kind;
    host.classList.toggle("backdrop-selector-open", kind === "backdrop");
    host.classList.toggle("frame-selector-locked", current.locked === true);
    find("title").textContent = kind === "frame" ? "SELECT FRAME" : "SELECT BACKDROP";
    find("name").textContent = current.label;
    find("position").textContent = `${index + 1} / ${options.length}`;
    find("access").textContent = frameSelectorAccessText(view);
    // The darkness control belongs to backdrops, and is hidden when the current one is required.
    find("backdrop-darkness").hidden = kind !== "backdrop" || current.required === true;
    find("backdrop-darkness-value").textContent = `${backdropDarkness}%`;
    slider.value = String(backdropDarkness);
    use.textContent = frameActionLabel(view);
    // A button that is really disabled would lose the keyboard focus.
    use.setAttribute("aria-disabled", String(pickerAction(view) === null));
    for (const arrow of ["prev", "next"])
      find(arrow).setAttribute("aria-disabled", String(!picker.canMove()));
    // Rebuilding the track during a slide would replace the elements that are moving, so the
    // layout waits for the render at the slide's end.
    if (!isSliding) syncLayout(view);
  }

  /** Sizes the frames in whole screen pixels, and lays out enough of them to fill the window during a slide. */
  function syncLayout(view: PickerView): void {
    const orientation = isVertical() ? "vertical" : "horizontal";
    const { scale, gap } = ORIENTATIONS[orientation];
    const style = getComputedStyle(stage.device);
    // A property that is missing, not numeric or 0 counts as 1, so the product below stays usable.
    const read = (name: string) => Number.parseFloat(style.getPropertyValue(name)) || 1;
    const wanted = read("--frame-size") * read("--ombricase-camera-zoom") * scale;
    // The frame canvas width in CSS pixels when one canvas pixel covers one screen pixel; at a
    // device pixel ratio of 2 it is half the canvas width.
    const unit = FRAME_CANVAS_SIZE.width / (window.devicePixelRatio || 1);
    const fitting = Math.floor(Math.min(area.clientWidth, area.clientHeight) / unit);
    // Whole multiples of the unit keep the pixels even. If 3 units are wanted and 2 fit, the size
    // is 2 units; if none fits, it is still 1.
    const size = unit * Math.max(1, Math.min(fitting, Math.round(wanted / unit)));
    overlay.dataset.orientation = orientation;
    overlay.style.setProperty("--frame-carousel-item-size", `${size}px`);
    overlay.style.setProperty("--frame-carousel-step", `${size + gap}px`);

    const extent = isVertical() ? area.clientHeight : area.clientWidth;
    // How many items lie on each side of the centre. With an extent of 1000, a size of 200 and a
    // gap of 22, 600 / 222 rounds up to 3, giving 7 items. A single option stands alone.
    const radius = view.options.length > 1 ? Math.ceil((extent + size) / 2 / (size + gap)) : 0;
    const offsets = Array.from({ length: 2 * radius + 1 }, (_, place) => place - radius);
    // Backdrops get an empty track, which also detaches the live canvas.
    track.innerHTML =
      view.kind === "frame" ? offsets.map((offset) => carouselItem(view, offset)).join("") : "";
    // prepend moves the canvas rather than copying it, and has to follow the innerHTML assignment,
    // which throws out the old items.
    track.querySelector(".is-current")?.prepend(liveCanvas);
  }

  // Sets the direction that the styles read and switches the sliding classes; 0 ends the slide.
  // Only backdrops also get the background class on the host.
  function setSliding(direction: -1 | 0 | 1): void {
    overlay.style.setProperty("--frame-carousel-direction", String(direction));
    overlay.classList.toggle("is-sliding", direction !== 0);
    host.classList.toggle(
      "frame-carousel-background-out",
      direction !== 0 && overlay.dataset.kind === "backdrop",
    );
  }

  /** Slides one option at a time. Does nothing during another slide. */
  async function navigateToOffset(offset: number): Promise<void> {
    // Remembered so that the loop stops if the overlay is hidden or given another picker during a
    // slide.
    const moved = picker;
    const direction = offset < 0 ? -1 : 1;
    // An offset of 3 makes three slides in a row, with the conditions checked before each. An
    // offset of 0, as from a wheel event without movement, makes none.
    for (
      let left = Math.abs(offset);
      left > 0 && !isSliding && picker === moved && moved?.canMove();
      left -= 1
    ) {
      isSliding = true;
      setSliding(direction);
      try {
        if (!isMotionReduced()) await pause(CAROUSEL_SLIDE_MS);
        // The picker moves after the pause, so its data changes when the slide has been shown.
        // With reduced motion the pause is skipped.
        await moved.move(direction);
      } catch (error) {
        // A failed move is logged, not thrown, so that the lock below is released and the carousel
        // stays usable.
        logger.warn("Frame preview failed:", error);
      }
      // The flag must be cleared before render, or the new layout would be skipped.
      isSliding = false;
      setSliding(0);
      render();
    }
  }

  function confirm(): void {
    if (!isSliding) void picker?.confirm();
  }

  function key(name: string): void {
    const step = STEP_KEYS.get(name);
    if (step) void navigateToOffset(step);
    else if (isBackKey(name)) picker?.cancel();
    else if (isConfirmKey(name)) confirm();
  }

  overlay.addEventListener("keydown", (event) => {
    // Keys pressed in the dialog must not also reach listeners further up the page.
    event.stopPropagation();
    const { key: name, target } = event;
    // Leaves a key to the focused control: confirming on a button other than the main one clicks
    // that button, and step keys on the slider change its value.
    const isForControl = isConfirmKey(name)
      ? target instanceof HTMLButtonElement && target !== use
      : target === slider && STEP_KEYS.has(name);
    if (isForControl || !(STEP_KEYS.has(name) || isBackKey(name) || isConfirmKey(name))) return;
    event.preventDefault();
    // Holding Enter must not go on to buy something.
    if (!event.repeat || STEP_KEYS.has(name)) key(name);
  });
  // The close event arrives later, so an overlay opened again by then is left alone. A close by
  // hide has already cleared the picker; another, such as the browser's own, counts as a cancel.
  overlay.addEventListener("close", () => overlay.open || picker?.cancel());
  overlay.addEventListener(
    "wheel",
    (event) => {
      // Stops the page from scrolling, which works only because the listener is registered as not
      // passive.
      event.preventDefault();
      const { deltaX, deltaY } = event;
      // Uses the carousel's own axis first and the other if that is 0, so a plain vertical wheel
      // also moves a horizontal carousel. sign reduces each event to one step.
      void navigateToOffset(Math.sign(isVertical() ? deltaY || deltaX : deltaX || deltaY));
    },
    { passive: false },
  );
  find("prev").addEventListener("click", () => navigateToOffset(-1));
  find("next").addEventListener("click", () => navigateToOffset(1));
  find("close").addEventListener("click", () => picker?.cancel());
  use.addEventListener("click", confirm);
  slider.addEventListener("input", () => {
    // The picker may clamp the value, so render reads it back into the slider and the percentage.
    picker?.setDarkness(slider.valueAsNumber);
    render();
  });
  track.addEventListener("click", ({ target }) => {
    // The click may land on the image inside an item, so the search goes up to the element that
    // carries the offset. The current item has 0 and does not move.
    const item = target instanceof Element ? target.closest<HTMLElement>("[data-carousel-offset]") : null;
    if (item) void navigateToOffset(Number(item.dataset.carouselOffset));
  });
  // The frames are replaced after every slide, so they must not take the focus.
  track.addEventListener("mousedown", (event) => event.preventDefault());
  area.addEventListener("pointerdown", ({ pointerId, clientX, clientY }) => {
    swipe = { id: pointerId, x: clientX, y: clientY };
  });
  // Listens on the whole overlay, so a swipe that starts on the stage may end over the footer. A
  // pointer other than the one that began it is ignored.
  overlay.addEventListener("pointerup", ({ pointerId, clientX, clientY }) => {
    if (swipe?.id !== pointerId) return;
    const [dx, dy] = [clientX - swipe.x, clientY - swipe.y];
    const [along, across] = isVertical() ? [dy, dx] : [dx, dy];
    swipe = null;
    // The movement must reach 32 pixels and be greater along the carousel than across it, which
    // leaves taps and diagonal drags alone.
    const isSwipe = Math.abs(along) >= SWIPE_MIN_PX && Math.abs(along) > Math.abs(across);
    // The sign is reversed because the content follows the finger: moving 40 pixels left gives +1,
    // the next option.
    if (isSwipe) void navigateToOffset(-Math.sign(along));
  });
  overlay.addEventListener("pointercancel", () => {
    swipe = null;
  });
  // A new window size can change both the orientation and the number of items needed.
  window.addEventListener("resize", render);

  return {
    render,
    key,

    // The picker must be set before render, which otherwise returns at once. Opening again with
    // another picker is allowed, since showModal is called only on a closed dialog.
    open(opened: Picker): void {
      picker = opened;
      host.classList.add("frame-selector-open");
      overlay.classList.add("open");
      if (!overlay.open) overlay.showModal();
      render();
      use.focus({ preventScroll: true });
    },

    hide(): void {
      // Cleared before the dialog closes, so that the close event does not cancel a picker that is
      // already finished.
      picker = null;
      swipe = null;
      setSliding(0);
      host.classList.remove(...BODY_CLASSES);
      overlay.classList.remove("open");
      overlay.close();
      // Returns the keyboard to the game, whose canvas has to be focusable for this.
      stage.gameCanvas.focus({ preventScroll: true });
    },

    /** Shows the game's screen inside the current frame. */
    copyScreen(): void {
      // The canvas is outside the page for backdrops and before the first layout, and copying
      // would then be wasted work.
      if (!liveCanvas.isConnected) return;
      const { width, height } = stage.gameCanvas;
      // Setting a canvas size clears it and resets its context, so this is done only when the size
      // differs.
      if (liveCanvas.width !== width || liveCanvas.height !== height)
        Object.assign(liveCanvas, { width, height });
      liveCanvas.getContext("2d")?.drawImage(stage.gameCanvas, 0, 0);
    },
  };
}

/**
 * Builds the markup of one place in the carousel, at an offset from the current option, or an
 * empty string if there is no image.
 */
function carouselItem({ options, index }: PickerView, offset: number): string {
  // Wrapping fills the places beyond the ends and may repeat options: with 2 options, offsets -1
  // and 1 show the same one.
  const option = options[wrapIndex(index + offset, options.length)];
  if (!option?.asset) return "";
  const { id, label, asset, locked } = option;
  return String(html`
    <button type="button" tabindex="-1" data-frame-id="${id}" data-carousel-offset="${offset}"
      class="frame-selector-carousel-item ${offset === 0 ? "is-current" : ""} ${locked ? "is-locked" : ""}"
      style="--frame-carousel-position: ${offset}" aria-label="${offset === 0 ? `${label} selected` : `Select ${label}`}">
      <img class="frame-selector-carousel-skin" src="${rootUrl(asset)}" alt="" draggable="false" decoding="sync">
      ${locked ? html`<img class="frame-selector-carousel-lock" src="${rootUrl(LOCK_IMAGE)}" alt="" draggable="false">` : ""}
    </button>`);
}
