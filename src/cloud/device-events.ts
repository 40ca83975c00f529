import { finiteOr, wholePart } from "../shared/numbers";
import { isRecord } from "../shared/records";
import { textOrNull } from "../shared/stored-values";
import type { DeviceSession, PetId } from "./client/answers";

/** Heard by the page and by the Android shell. */
export const DEVICE_CONTROL = "zelvo:device-control";

/** Which creature the account plays; every change has a higher revision. */
export interface AccountSelection {
  activePetId: number | null;
  activePetRevision: number;
  activePetChangedAt: string | null;
}

/** What the page has learned about who controls a creature. */
export interface DeviceControl extends Partial<AccountSelection> {
  status: "active" | "another-device" | "unlinked" | "active-pet-changed";
  petId?: PetId | null;
  session?: DeviceSession | null;
  liveState?: DeviceSession["liveState"];
}

/** The selection that an answer tells, itself or in its session; null when it tells none. */
export function readAccountSelection(answer: unknown): AccountSelection | null {
  if (!isRecord(answer)) return null;
  if (!Object.hasOwn(answer, "activePetRevision")) return readAccountSelection(answer.session);
  const petId = finiteOr(answer.activePetId, 0);
  return {
    activePetId: petId > 0 ? petId : null,
    activePetRevision: Math.max(0, wholePart(answer.activePetRevision)),
    activePetChangedAt: textOrNull(answer.activePetChangedAt),
  };
}

/** The selection that an answer tells, if the page has not followed it yet. */
export function readNewSelection(
  answer: unknown,
  known: { petId: number | null; revision: number },
): AccountSelection | null {
  const selection = readAccountSelection(answer);
  if (!selection || selection.activePetRevision < known.revision) return null;
  const isFollowed = selection.activePetRevision === known.revision && selection.activePetId === known.petId;
  return isFollowed ? null : selection;
}

export function raiseDeviceControl(events: Pick<EventTarget, "dispatchEvent">, detail: DeviceControl): void {
  events.dispatchEvent(new CustomEvent(DEVICE_CONTROL, { detail }));
}
