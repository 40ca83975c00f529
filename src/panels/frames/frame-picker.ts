/*
 * Holds the state of one picker visit: the focused id, the darkness, a feedback text and the
 * request in progress. Views are computed afresh from this state and the account, so a purchase
 * shows up without copying anything. Moving changes the focus and previews it; confirming runs a
 * purchase or a save, with onChange called before and after. Closing is final and restores the
 * saved look.
 */
import { clampBackdropDarkness, type StyleKind } from "../../data/built-in/frames";
import { errorCode } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { wrapIndex } from "../../shared/numbers";
import { panelFailureText } from "../overlays/failure-text";
import { DEFAULT_FRAME } from "./frame-options";
import type { Frames } from "./frames";
import { type PickerView, pickerAction, pickerOptions } from "./picker-view";

export interface Wallet {
  bits(): number;
  isSignedIn(): boolean;
}

export interface FramePickerDeps {
  kind: StyleKind;
  /** The option to start on; by default the one in use. */
  focusId?: string | undefined;
  frames: Frames;
  wallet: Wallet;
  /** The view has changed. */
  onChange(): void;
  onClose(): void;
  /** The frame is in use here, but the account did not save it. */
  onFrameNotSaved(): unknown;
  playSound(sound: "Decision" | "Cursor" | "Cancel"): void;
  logger: Logger;
}

export type FramePicker = ReturnType<typeof createFramePicker>;

/** One visit to the frame or backdrop picker: previews the focused option, and saves or buys it. */
export function createFramePicker(deps: FramePickerDeps) {
  const { kind, frames, wallet, playSound, logger } = deps;
  // The focus is kept as an id, not an index, so it stays on the same option when the list
  // changes.
  let draftId =
    deps.focusId ?? (kind === "frame" ? frames.effectiveFrame().id : frames.account.selectedBackdropId);
  let { backdropDarkness } = frames.account;
  let feedback = "";
  // While this is set, move and confirm are refused; cancel still works.
  let pending: "save" | "buy" | null = null;
  let isClosed = false;

  function framePickerView(): PickerView {
    const options = pickerOptions(kind, frames.account, frames.requiredFrame());
    // findIndex gives -1 for an id that is not in the list, and the focus then falls on the first
    // option.
    const index = Math.max(
      0,
      options.findIndex(({ id }) => id === draftId),
    );
    return {
      kind,
      options,
      index,
      current: options[index] ?? DEFAULT_FRAME,
      backdropDarkness,
      bits: wallet.bits(),
      isSignedIn: wallet.isSignedIn(),
      purchasePending: pending === "buy",
      feedback,
    };
  }

  async function preview(): Promise<void> {
    // After closing, a late preview would cover the saved look that close has put back.
    if (isClosed) return;
    const { id } = framePickerView().current;
    await frames.preview(kind === "frame" ? { frameId: id } : { backdropId: id, darkness: backdropDarkness });
  }

  /** Puts the saved frame and backdrop back. */
  function close(): void {
    // The guard makes repeated calls harmless: onClose runs once, even if a save finishes after
    // the player has cancelled.
    if (isClosed) return;
    isClosed = true;
    void frames.preview({});
    deps.onClose();
  }

  function report(text: string, sound: "Decision" | "Cancel"): void {
    feedback = text;
    playSound(sound);
  }

  async function buy(id: string): Promise<void> {
    const name = kind.toUpperCase();
    try {
      // A false result still counts as success, only with another text. The picker stays open,
      // since using the item takes a second confirm.
      const outcome = (await frames.purchase(kind, id)) ? "PURCHASED" : "ALREADY UNLOCKED";
      report(`${name} ${outcome} — PRESS USE ${name}`, "Decision");
    } catch (error) {
      logger.warn("Frame purchase failed:", error);
      report(errorCode(error) === "NOT_ENOUGH_BITS" ? "NOT ENOUGH BITS" : panelFailureText(error), "Cancel");
    }
  }

  async function saveFrame(id: string): Promise<void> {
    // The save is started before closing but awaited after it, so the picker disappears at once
    // and a failure is reported through onFrameNotSaved.
    const saving = frames.selectFrame(id);
    playSound("Decision");
    close();
    if (!(await saving)) await deps.onFrameNotSaved();
  }

  async function saveBackdrop(id: string): Promise<void> {
    // Unlike a frame, a backdrop is awaited first: the picker closes only on success, and
    // otherwise stays open with the failure text.
    if (await frames.selectBackdrop(id, backdropDarkness)) {
      playSound("Decision");
      close();
    } else report("BACKDROP COULD NOT BE SAVED", "Cancel");
  }

  return {
    view: framePickerView,
    preview,
    close,

    /** False while a request is pending, so that its outcome is shown on the right option. */
    canMove: (): boolean => pending === null && framePickerView().options.length > 1,

    async move(direction: 1 | -1): Promise<void> {
      if (pending || isClosed) return;
      const { options, index } = framePickerView();
      // The index wraps, so a step back from the first option leads to the last. An empty list
      // leaves the focus unchanged.
      draftId = options[wrapIndex(index + direction, options.length)]?.id ?? draftId;
      feedback = "";
      playSound("Cursor");
      await preview();
    },

    setDarkness(value: number): void {
      // The value is clamped before it is stored, so the view, the preview and the save share the
      // same number.
      backdropDarkness = clampBackdropDarkness(value);
      void preview();
    },

    cancel(): void {
      playSound("Decision");
      close();
    },

    /** Saves the focused option, or buys it if it is locked. */
    async confirm(): Promise<void> {
      const view = framePickerView();
      // A null action covers a pending request, a closed picker and an option that allows nothing;
      // each gives just the Cancel sound.
      const action = pending || isClosed ? null : pickerAction(view);
      if (!action) {
        playSound("Cancel");
        return;
      }
      const run = action === "buy" ? buy : kind === "frame" ? saveFrame : saveBackdrop;
      // pending must be set before onChange, so that the redraw shows the purchase as running and
      // a second confirm is refused.
      pending = action;
      feedback = "";
      deps.onChange();
      await run(view.current.id);
      pending = null;
      deps.onChange();
    },
  };
}
