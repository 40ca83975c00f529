import {
  BACKDROP_CATALOG,
  COMMON_STYLE_ID,
  FRAME_BITS_COST,
  FRAME_CATALOG,
  type FrameAccount,
  type StyleKind,
} from "../../data/built-in/frames";
import { formatCount } from "../../shared/numbers";
import { DEFAULT_FRAME, type FrameOption } from "./frame-options";
import { backdropUnlockHint, DEFAULT_HINT, frameUnlockHint } from "./unlock-hints";

export interface PickerOption {
  id: string;
  label: string;
  /** The frame's image. Backdrops have none: the page itself previews them. */
  asset?: string;
  locked?: boolean;
  /** The roster can only be shown like this. */
  required?: boolean;
  purchasable?: boolean;
  unlockHint?: string;
}

/** Everything that the selector shows. */
export interface PickerView {
  kind: StyleKind;
  options: readonly PickerOption[];
  index: number;
  current: PickerOption;
  backdropDarkness: number;
  bits: number;
  isSignedIn: boolean;
  purchasePending: boolean;
  /** The outcome of the last purchase or save of the current option. */
  feedback: string;
}

/** The whole catalogue, owned or not. A roster's required frame brings its backdrop and leaves no choice. */
export function pickerOptions(
  kind: StyleKind,
  account: FrameAccount,
  required: FrameOption | null,
): PickerOption[] {
  if (required) return [{ ...required, required: true }];
  if (kind === "frame") {
    const frames = FRAME_CATALOG.map((frame) => ({
      ...frame,
      locked: !frame.defaultUnlocked && !account.unlockedFrameIds.includes(frame.id),
      purchasable: frame.canPurchase,
      unlockHint: frameUnlockHint(frame),
    }));
    return [DEFAULT_FRAME, ...frames];
  }
  const backdrops = BACKDROP_CATALOG.map((backdrop) => ({
    ...backdrop,
    locked: !backdrop.defaultUnlocked && !account.unlockedBackdropIds.includes(backdrop.id),
    purchasable: backdrop.canPurchase,
    unlockHint: backdropUnlockHint(backdrop),
  }));
  return [{ id: COMMON_STYLE_ID, label: DEFAULT_FRAME.label }, ...backdrops];
}

const COST = `${formatCount(FRAME_BITS_COST)} BITS`;

/** What the main button does now; null while it is disabled. */
export function pickerAction({
  current,
  bits,
  isSignedIn,
  purchasePending,
}: PickerView): "save" | "buy" | null {
  if (purchasePending || current.required) return null;
  if (!current.locked) return "save";
  return current.purchasable && isSignedIn && bits >= FRAME_BITS_COST ? "buy" : null;
}

export function frameActionLabel({ kind, current, bits, isSignedIn, purchasePending }: PickerView): string {
  if (current.required) return "FIXED FRAME";
  if (purchasePending) return "BUYING...";
  if (!current.locked) return kind === "frame" ? "USE FRAME" : "USE BACKDROP";
  if (!current.purchasable) return DEFAULT_HINT;
  if (!isSignedIn) return "LOGIN TO BUY";
  return `${bits >= FRAME_BITS_COST ? "BUY" : "NEED"} ${COST}`;
}

/** How to get the current option, or what has just happened to it. */
export function frameSelectorAccessText(view: PickerView): string {
  const { locked, purchasable, unlockHint = DEFAULT_HINT } = view.current;
  if (view.purchasePending) return `BUYING ${view.kind.toUpperCase()}...`;
  if (view.feedback || !locked) return view.feedback;
  if (!purchasable) return unlockHint;
  if (!view.isSignedIn) return `${unlockHint} • LOGIN TO BUY FOR ${COST}`;
  return `${unlockHint} • OR BUY FOR ${COST} • YOU HAVE ${formatCount(view.bits)}`;
}
