import { finiteOr, toInteger } from "../shared/numbers";
import { isRecord } from "../shared/records";
import { textOrNull } from "../shared/stored-values";
import type { DeviceSession, PetId } from "./client/responses";

/** The page and the Android shell both listen for this event. */
export const DEVICE_CONTROL = "zelvo:device-control";

/** The account's active pet. Every change raises the revision. */
export interface AccountSelection {
  activePetId: number | null;
  activePetRevision: number;
  activePetChangedAt: string | null;
}

/** Reports which device controls a pet. */
export interface DeviceControlEvent extends Partial<AccountSelection> {
  status: "active" | "another-device" | "unlinked" | "active-pet-changed";
  petId?: PetId | null;
  session?: DeviceSession | null;
  liveState?: DeviceSession["liveState"];
}

/** Reads the selection from a response or its `session`; null if it has none. */
export function readAccountSelection(response: unknown): AccountSelection | null {
  if (!isRecord(response)) return null;
  if (!Object.hasOwn(response, "activePetRevision")) return readAccountSelection(response.session);
  const petId = finiteOr(response.activePetId, 0);
  return {
    activePetId: petId > 0 ? petId : null,
    activePetRevision: Math.max(0, toInteger(response.activePetRevision)),
    activePetChangedAt: textOrNull(response.activePetChangedAt),
  };
}

/** Returns the response's selection only if the page has not applied it yet. */
export function readNewSelection(
  response: unknown,
  known: { petId: number | null; revision: number },
): AccountSelection | null {
  const selection = readAccountSelection(response);
  if (!selection || selection.activePetRevision < known.revision) return null;
  const isFollowed = selection.activePetRevision === known.revision && selection.activePetId === known.petId;
  return isFollowed ? null : selection;
}

export function dispatchDeviceControl(
  events: Pick<EventTarget, "dispatchEvent">,
  detail: DeviceControlEvent,
): void {
  events.dispatchEvent(new CustomEvent(DEVICE_CONTROL, { detail }));
}
