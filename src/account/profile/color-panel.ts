/*
 * Lets a player recolor one wardrobe category, by preset swatches or by three HSV sliders. The
 * panel remembers only the current category and color group; the shifts live in the working copy
 * that look() returns. Showing a category reads its shift and sets the swatches and sliders from
 * it, while a click or a drag writes a new shift back. The markup has to be in place before the
 * panel is created, because its elements are looked up then.
 */
import {
  type AvatarCategory,
  COLOR_GROUPS,
  type ColorGroup,
  type TamerAppearance,
  type TamerColorShift,
} from "../../data/avatar";
import { hexToHsvPercent, hsvPercentToHex } from "../../render/avatar/colors";
import { shiftedPaletteHex, shiftForHexColor, shiftWithHairHue } from "../../render/avatar/recolor";
import type { Modal } from "../../render/page/modal";
import { createTabList } from "../../render/page/tab-list";
import { html } from "../../shared/markup";
import { colorGroupsOf, editedShift } from "./wardrobe";

const GROUP_LABELS: Readonly<Record<ColorGroup, string>> = {
  main: "Main",
  details: "Detail 1",
  details2: "Detail 2",
};

/**
 * The order matters: the swatch buttons are rendered from this list and matched to it again by
 * index.
 */
const PRESETS = [
  { label: "Original", fill: "#d8e0e5", shift: { h: 0, s: 1, v: 1 } },
  { label: "Red", fill: "#e14f63", shift: { h: -35, s: 1.25, v: 1 } },
  { label: "Green", fill: "#54b86a", shift: { h: 80, s: 1.2, v: 0.95 } },
  { label: "Blue", fill: "#547ee0", shift: { h: 175, s: 1.25, v: 1 } },
  { label: "Purple", fill: "#a96bda", shift: { h: 225, s: 1.15, v: 1 } },
  { label: "Black", fill: "#20272a", shift: { h: 0, s: 0.35, v: 0.38 } },
  { label: "White", fill: "#f4f7f8", shift: { h: 0, s: 0.2, v: 1.85 } },
] as const;
const PRESET_TOLERANCE = 0.001;

/**
 * Hue stops at 359 because 360 would be the same color as 0. Saturation and brightness are
 * percentages, as the HSV conversions here expect.
 */
const SLIDERS = [
  { key: "h", name: "hue", max: 359, unit: "" },
  { key: "s", name: "saturation", max: 100, unit: "%" },
  { key: "v", name: "brightness", max: 100, unit: "%" },
] as const;

export const COLOR_PANEL_MARKUP = html`
  <section id="tamer-avatar-colors">
    <header>
      <h3>Colors</h3>
      <div role="tablist" aria-label="Color channel">
        ${COLOR_GROUPS.map((group) => html`<button type="button" role="tab" value="${group}">${GROUP_LABELS[group]}</button>`)}
      </div>
    </header>
    <div class="tamer-swatches">
      ${PRESETS.map(({ label }) => html`<button type="button" aria-label="${label}" title="${label}"></button>`)}
    </div>
    <button id="tamer-avatar-color-toggle" type="button" aria-controls="tamer-avatar-color-picker">
      CUSTOM COLOR <span id="tamer-avatar-color-toggle-label"></span>
    </button>
    <div id="tamer-avatar-color-picker" role="group" aria-label="CUSTOM COLOR">
      <p><i id="tamer-avatar-color-picker-preview"></i><span id="tamer-avatar-color-picker-value"></span></p>
      ${SLIDERS.map(
        ({ name, max }) => html`
          <label for="tamer-avatar-color-${name}">${name.toUpperCase()}</label>
          <input id="tamer-avatar-color-${name}" type="range" min="0" max="${max}">
          <span id="tamer-avatar-color-${name}-value" aria-hidden="true"></span>`,
      )}
    </div>
  </section>`;

export interface ColorPanelDeps {
  find: Modal["find"];
  /** The working copy, whose shifts the panel changes in place. */
  look(): TamerAppearance;
  /** Called for a swatch, and when a slider is released. */
  onColorChosen(): void;
  playSound(sound: "Cursor"): void;
}

/** The swatches and the custom colour picker for one category of the working copy. */
export function createColorPanel({ find, look, onColorChosen, playSound }: ColorPanelDeps) {
  const panel = find("#tamer-avatar-colors");
  const channelList = find("#tamer-avatar-colors [role=tablist]");
  const swatches = [...find(".tamer-swatches").querySelectorAll("button")];
  const toggle = find("#tamer-avatar-color-toggle");
  const picker = find("#tamer-avatar-color-picker");
  const slider = (name: (typeof SLIDERS)[number]["name"]) =>
    find<HTMLInputElement>(`#tamer-avatar-color-${name}`);
  // Until show is first called, refresh works on this pair.
  let category: AvatarCategory = "eyes";
  let group: ColorGroup = "main";

  const channels = createTabList(channelList, (value) => {
    playSound("Cursor");
    show(category, value);
  });

  // Each preset is compared in the form that a click would store for this category and group. It
  // counts as selected if h, s and v each differ by less than 0.001, so tiny rounding errors do
  // not matter.
  function markSwatches(shift: TamerColorShift): void {
    PRESETS.forEach((preset, index) => {
      const own = shiftWithHairHue(category, group, preset.shift);
      const isSelected = SLIDERS.every(({ key }) => Math.abs(shift[key] - own[key]) < PRESET_TOLERANCE);
      swatches[index]?.setAttribute("aria-pressed", String(isSelected));
    });
  }

  /** Returns the sliders' colour. */
  function showReadouts(): string {
    const hsv = { h: 0, s: 0, v: 0 };
    for (const { key, name, unit } of SLIDERS) {
      hsv[key] = Number(slider(name).value);
      find(`#tamer-avatar-color-${name}-value`).textContent = `${hsv[key]}${unit}`;
    }
    const hex = hsvPercentToHex(hsv);
    find("#tamer-avatar-color-picker-value").textContent = hex;
    picker.style.setProperty("--custom-color", hex);
    // The current hue at full saturation and brightness, for example #ff0000 at hue 0.
    picker.style.setProperty("--picker-hue-color", hsvPercentToHex({ h: hsv.h, s: 100, v: 100 }));
    return hex;
  }

  /** Falls back to the item's first colour group if it lacks the wanted one. */
  function show(shownCategory: AvatarCategory, wantedGroup = "main"): void {
    category = shownCategory;
    const groups = colorGroupsOf(look(), category);
    group = groups.find((name) => name === wantedGroup) ?? groups[0] ?? "main";
    const shift = editedShift(look(), category, group);
    // Without a shift there is nothing to recolor, so the panel hides and its controls keep their
    // old state.
    panel.hidden = !shift;
    if (!shift) return;
    channelList.hidden = groups.length < 2;
    for (const tab of channels.tabs) tab.hidden = !groups.some((name) => name === tab.value);
    channels.select(group);
    markSwatches(shift);
    const hsv = hexToHsvPercent(shiftedPaletteHex(category, group, shift));
    // Setting a value from code fires no input event, so showing a color does not write it back to
    // the look. Range inputs also round to whole steps, and the readouts that follow show those
    // rounded numbers.
    for (const { key, name } of SLIDERS) slider(name).value = String(hsv[key]);
    showReadouts();
  }

  function setShift(shift: TamerColorShift): void {
    // The values are copied into the existing shift object, so the look itself changes. If this
    // group has no shift, they go into a throwaway object and nothing is stored.
    Object.assign(editedShift(look(), category, group) ?? {}, shift);
    markSwatches(shift);
  }

  // Creating the panel does not call this, so the toggle lacks its SHOW or HIDE text until the
  // owner calls it or the player clicks.
  function setExpanded(isExpanded: boolean): void {
    picker.hidden = !isExpanded;
    toggle.setAttribute("aria-expanded", String(isExpanded));
    find("#tamer-avatar-color-toggle-label").textContent = isExpanded ? "HIDE" : "SHOW";
  }

  const refresh = () => show(category, group);

  PRESETS.forEach(({ fill, shift }, index) => {
    swatches[index]?.style.setProperty("--swatch-color", fill);
    swatches[index]?.addEventListener("click", () => {
      setShift(shiftWithHairHue(category, group, shift));
      // Moves the sliders to the swatch's color, which setShift alone does not do.
      refresh();
      onColorChosen();
    });
  });
  toggle.addEventListener("click", () => {
    playSound("Cursor");
    setExpanded(Boolean(picker.hidden));
  });
  // Input events of all three sliders bubble up to the picker. A refresh here would set the
  // sliders back from the stored color while they are dragged: at brightness 0 every hue gives
  // black, so the chosen hue could be lost.
  picker.addEventListener("input", () => setShift(shiftForHexColor(category, group, showReadouts())));
  picker.addEventListener("change", onColorChosen);

  return { show, refresh, setExpanded };
}
