/*
 * Lists the stored pets that can be a host, asks for confirmation and passes the chosen pet's id
 * to chooseHost. One mutable state object, private to each picker, is shared by drawing,
 * hit-testing, speech and attributes. Presses and the confirm and back keys become hits that
 * perform carries out, while arrow keys and the wheel go through step. Both requests run through
 * busy, which sets loading while they are pending and turns a failure into the error text. The
 * first request starts as soon as the picker is created.
 */
import type { ListedPet } from "../../cloud/client/responses";
import { findRoster } from "../../core/catalogue/current-catalogue";
import { defaultAssetsPath } from "../../core/catalogue/roster-assets";
import type { PetSound } from "../../data/screens";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenPoint } from "../../render/device-screen";
import { drawBox } from "../../render/pixel-shapes";
import { drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { headerCloseBox, hitsCloseBox } from "../../render/widgets/close-button";
import { drawScrollbar } from "../../render/widgets/scrolling";
import type { Logger } from "../../shared/logger";
import { alphanumericKey } from "../../shared/names";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { drawImageContain, rosterImage, speciesCell } from "../panel-images";
import { drawPanelHeader, drawPlainBackground } from "../panel-widgets";
import { answerRisk, type ConfirmAnswer, drawConfirmation, hitConfirmation } from "./confirmation";
import { panelFailureText } from "./failure-text";
import { isBackKey, isConfirmKey, type Panel, STEP_KEYS } from "./panel";

export interface HostPickerDeps {
  listPets(): Promise<readonly ListedPet[]>;
  /** Makes the stored pet the host of the active one. A rejection is shown and can be retried. */
  chooseHost(petId: number): Promise<unknown>;
  close(): void;
  playSound(sound: PetSound): void;
  logger: Logger;
}

/**
 * A row's index counts from the start of pets, not from the first visible row.
 */
type HostPickerHit = { type: "back" | ConfirmAnswer } | { type: "row"; index: number };

interface HostPickerState {
  pets: readonly ListedPet[];
  selectedIndex: number;
  /** Index of the first visible row. */
  visibleStart: number;
  /**
   * True while the list is being fetched and again while a host choice is pending.
   */
  loading: boolean;
  /**
   * Empty when the last request didn't fail.
   */
  error: string;
  /** Whether the confirmation for the selected pet is open. */
  isConfirming: boolean;
  hoverHit: HostPickerHit | null;
}

const HOST_SPECIES = "pyrrel";
const VISIBLE_ROWS = 4;

/** The stored pets that can be a host. */
function hostSpeciesPets(pets: readonly ListedPet[]): ListedPet[] {
  // The first name that isn't empty decides, and it is compared as a normalised key, so "PYRREL"
  // matches too. The active pet is left out because it is the one that needs a host.
  return pets.filter(
    ({ isActive, name, summary, state }) =>
      !isActive && alphanumericKey(name || summary?.name || state?.name) === HOST_SPECIES,
  );
}

/** Lets the player choose which stored pet becomes the host of the active one. */
export function createHostPicker(deps: HostPickerDeps): Panel {
  const state: HostPickerState = {
    pets: [],
    selectedIndex: 0,
    visibleStart: 0,
    loading: true,
    error: "",
    isConfirming: false,
    hoverHit: null,
  };
  // busy reads and writes state before its first await, so this call has to come after state is
  // set up.
  void busy("Pyrrel host selection failed:", async () => {
    state.pets = hostSpeciesPets(await deps.listPets());
    // With a single candidate, go straight to the confirmation.
    state.isConfirming = state.pets.length === 1;
  });

  // Catches what work throws, so callers can drop the promise with void. Starting a new request
  // clears the previous error.
  async function busy(warning: string, work: () => Promise<unknown>): Promise<void> {
    Object.assign(state, { loading: true, error: "" });
    try {
      await work();
    } catch (error) {
      deps.logger.warn(warning, error);
      state.error = panelFailureText(error);
    }
    state.loading = false;
  }

  function select(index: number): void {
    // The inner max keeps the index at 0 when the list is empty, where the upper bound would
    // otherwise be -1.
    state.selectedIndex = clamp(index, 0, Math.max(0, state.pets.length - 1));
    const [first, last] = [state.selectedIndex - VISIBLE_ROWS + 1, state.selectedIndex];
    // Scrolls no further than needed to keep the selection among the four visible rows. With index
    // 5 and visibleStart 0, the allowed range is 2 to 5, so visibleStart becomes 2; going back to
    // index 4 leaves it there.
    state.visibleStart = clamp(state.visibleStart, Math.max(0, first), last);
  }

  function step(direction: number): void {
    if (state.loading || state.isConfirming || state.pets.length === 0) return;
    select(state.selectedIndex + direction);
    deps.playSound("Cursor");
  }

  function perform(hit: HostPickerHit): void {
    // Comes before the loading check, so the player can leave while a request is pending. With a
    // confirmation open, "back" falls through and closes just that.
    if (hit.type === "back" && !state.isConfirming) {
      deps.playSound("Decision");
      deps.close();
      return;
    }
    if (state.loading) return;
    deps.playSound(hit.type === "row" ? "select" : "Decision");
    if (hit.type === "row") select(hit.index);
    // A row opens the confirmation, if there are pets; YES, NO and "back" close it. After a failed
    // request the list is therefore showing again, and picking a row is the way to retry.
    state.isConfirming = hit.type === "row" && state.pets.length > 0;
    // Read after select, so it is the pet of a row that was just pressed. It is undefined when the
    // list is empty.
    const chosen = state.pets[state.selectedIndex];
    // busy sets loading at once, so another YES is ignored until this request ends.
    if (hit.type === "confirm-yes" && chosen)
      void busy("Alien host transfer failed:", () => deps.chooseHost(chosen.id));
  }

  return {
    draw: (renderer) => drawHostPicker(renderer, state),
    hover(point) {
      state.hoverHit = point && hitHostPicker(state, point);
      return state.hoverHit !== null;
    },
    press(point) {
      const hit = hitHostPicker(state, point);
      if (hit) perform(hit);
    },
    key(key) {
      const direction = STEP_KEYS.get(key);
      if (direction) step(direction);
      else if (isConfirmKey(key)) {
        // Enter acts in two steps: on the list it opens the confirmation for the selected row, and
        // there it answers YES.
        perform(state.isConfirming ? { type: "confirm-yes" } : { type: "row", index: state.selectedIndex });
      } else if (isBackKey(key)) perform({ type: state.isConfirming ? "confirm-no" : "back" });
    },
    // Moves by one row per wheel event, whatever its size: a delta of 120 and one of 3 both give
    // 1.
    wheel: (deltaY) => step(Math.sign(deltaY)),
    question: () => state.isConfirming,
    risk: (input) => answerRisk(ANSWERS, input, "loss"),
    speak: () => spokenHostPicker(state),
    attributes: () => ({
      screen: "ALIEN_PYRREL_SELECT",
      canvasPanel: "alien-pyrrel-host",
      canvasPanelLoading: state.loading,
      canvasPanelError: state.error,
      canvasPanelSelection: state.selectedIndex,
      canvasPanelConfirm: state.isConfirming ? "alien-host" : "",
    }),
  };
}

function labelOf(pet: ListedPet | undefined): string {
  return pet ? `PYRREL #${pet.id}` : "";
}

function spokenHostPicker({ pets, selectedIndex, loading, error, isConfirming }: HostPickerState): string {
  if (loading) return "Loading";
  // A failed listing also leaves pets empty, so the error has to win over the message about an
  // empty storage.
  if (error || pets.length === 0) return error || "No Pyrrel in storage";
  const name = labelOf(pets[selectedIndex]);
  return isConfirming ? `Use ${name} as host?` : `Select Pyrrel: ${name}`;
}

/**
 * These boxes don't depend on the width, so risk can test them without a layout. On a 96-pixel
 * screen they span x 17 to 79, centred in a panel that spans 8 to 88.
 */
const ANSWERS = { no: { x: 17, y: 59, w: 29, h: 13 }, yes: { x: 50, y: 59, w: 29, h: 13 } };

function hostPickerLayout(width: number) {
  return {
    close: headerCloseBox(width),
    // The rows start at y 16, 33, 50 and 67, one pixel apart. The last ends at 83, which is also
    // where the scrollbar ends.
    row: (place: number): LayoutRect => ({ x: 5, y: 16 + 17 * place, w: width - 10, h: 16 }),
    panel: { x: 8, y: 25, w: width - 16, h: 54 },
    ...ANSWERS,
  };
}

function hitHostPicker(state: HostPickerState, point: ScreenPoint): HostPickerHit | null {
  const layout = hostPickerLayout(point.width);
  const { close, row } = layout;
  const { x, y } = point;
  // Tested before the confirmation, so the X keeps working while the question is open.
  if (hitsCloseBox(close, point)) return { type: "back" };
  // The rows under an open question can't be hit: a point outside NO and YES gives null.
  if (state.isConfirming) {
    const type = hitConfirmation(layout, point);
    return type && { type };
  }
  const place = visiblePets(state).findIndex((_, index) => insideRect(row(index), x, y));
  return place < 0 ? null : { type: "row", index: state.visibleStart + place };
}

function visiblePets({ pets, visibleStart }: HostPickerState): readonly ListedPet[] {
  return pets.slice(visibleStart, visibleStart + VISIBLE_ROWS);
}

function drawHostPicker(renderer: CanvasRenderer, state: HostPickerState): void {
  const { width, height } = renderer.ctx.canvas;
  const { pets, selectedIndex, visibleStart, loading, error, hoverHit } = state;
  const layout = hostPickerLayout(width);
  drawPlainBackground(renderer);
  drawPanelHeader(renderer, "SELECT PYRREL", hoverHit?.type === "back" ? "hovered" : "plain");
  if (loading) {
    drawCenteredFittedText(renderer, "LOADING", 5, 45, width - 10);
    return;
  }
  // With an error, the list may be empty just because it couldn't be fetched, so the storage isn't
  // called empty.
  if (pets.length === 0 && !error) {
    drawCenteredFittedText(renderer, "NO PYRREL", 5, 39, width - 10, THEME.danger);
    drawCenteredFittedText(renderer, "IN STORAGE", 5, 50, width - 10);
  }
  visiblePets(state).forEach((pet, place) => {
    const index = visibleStart + place;
    const isHovered = hoverHit?.type === "row" && hoverHit.index === index;
    drawPetRow(renderer, pet, layout.row(place), isHovered || index === selectedIndex);
  });
  drawScrollbar(renderer, {
    x: width - 4,
    y: 16,
    height: 67,
    scrollY: visibleStart,
    maxScroll: pets.length - VISIBLE_ROWS,
    viewportHeight: VISIBLE_ROWS,
    totalHeight: pets.length,
  });
  // Drawn below the rows, so the list stays in view after a failed choice.
  drawCenteredFittedText(renderer, error, 5, height - 9, width - 10, THEME.danger);
  if (!state.isConfirming) return;
  const question = {
    title: "USE AS HOST?",
    titleColour: THEME.danger,
    subject: labelOf(pets[selectedIndex]),
    risk: "loss",
  } as const;
  drawConfirmation(renderer, layout, question, { hovered: hoverHit?.type });
}

function drawPetRow(
  renderer: CanvasRenderer,
  pet: ListedPet,
  { x, y, w, h }: LayoutRect,
  isChosen: boolean,
): void {
  const { ctx } = renderer;
  drawBox(ctx, { x, y, w, h }, 1, isChosen ? "#dff7ff" : "#ffffff", isChosen ? THEME.accent : THEME.border);
  const id = pet.rosterId || pet.summary?.rosterId || "";
  const folder = findRoster(id) ?? { id, assetsPath: defaultAssetsPath(id) };
  const sheet = rosterImage(renderer, folder, pet.asset || pet.summary?.asset);
  // Without a sheet the row is drawn with its label alone.
  if (sheet) drawImageContain(ctx, sheet, speciesCell(sheet, {}, 1), { x: x + 2, y, w: 16, h: 16 });
  drawFittedText(renderer, labelOf(pet), x + 21, y + 5, w - 24);
}
