/*
 * Decides what the sheet for a stored pet says and which buttons it offers. The mobile session of
 * the pet and the kind of client select the main action, and each button names its rectangle in
 * the layout by key. Drawing, hit testing and key navigation all read the same button list, so
 * they agree on what can be pressed.
 */
import type { ListedPet } from "../../cloud/client/responses";
import { DEFAULT_MAX_ENERGY } from "../../core/economy/economy";
import { storedPetName } from "../../core/saving/stored-pets";
import type { Risk } from "../../render/touch/unread";
import { alphanumericKey } from "../../shared/names";
import { clamp } from "../../shared/numbers";
import type { StorageLayout } from "./layout";
import { type QuestionType, type SheetAction, type StorageState, sheetPet } from "./storage-state";

/**
 * `risk` also picks the outline of the question when it is drawn: "loss" gets the danger colour,
 * "cost" the accent.
 */
export const QUESTIONS: Readonly<Record<QuestionType, { title: string; risk: Risk }>> = {
  store: { title: "STORE?", risk: "cost" },
  release: { title: "RELEASE?", risk: "loss" },
  kinvex: { title: "KINVEX?", risk: "loss" },
  unlink: { title: "UNLINK?", risk: "loss" },
  reclaim: { title: "RECLAIM?", risk: "loss" },
  host: { title: "USE AS HOST?", risk: "loss" },
};

export interface SheetButton {
  /** Null for a button that only states a fact. */
  action: SheetAction | null;
  label: string;
  place: keyof Pick<StorageLayout, "actionKinvex" | "actionWake" | "actionRelease">;
}

function storedPetDisplayName(pet: ListedPet | undefined): string {
  return storedPetName(pet ?? {}).toUpperCase();
}

export function storedPetEnergyLabel(pet: ListedPet | undefined): string {
  // Unknown energy counts as full. With energy 25.7 and a maximum of 20 the label reads "ENERGY
  // 20/20"; a maximum of 0 is raised to 1.
  const max = Math.max(1, Math.floor(pet?.maxEnergy ?? DEFAULT_MAX_ENERGY));
  return `ENERGY ${clamp(Math.floor(pet?.energy ?? max), 0, max)}/${max}`;
}

/**
 * The active pet must not have a host yet. Names are compared by their alphanumeric key instead of
 * as typed.
 */
function isHostEligible({ activePet, offersHosts }: StorageState, pet: ListedPet): boolean {
  return (
    offersHosts &&
    activePet?.rosterId === "alien-crossover" &&
    alphanumericKey(activePet.name) === "nilvask" &&
    !activePet.alienLineage?.host &&
    alphanumericKey(storedPetName(pet)) === "pyrrel"
  );
}

/**
 * Without a mobile session the pet can be used as host or woken. With one, reclaiming goes before
 * viewing and resuming, and needs `ownedByDevice` to be exactly false: an unset value does not
 * offer it.
 */
export function storagePrimaryAction(pet: ListedPet, state: StorageState): SheetAction {
  const { mobileSession: link } = pet;
  if (!link) return isHostEligible(state, pet) ? "host" : "wake";
  if (state.mobileApp && link.ownedByDevice === false) return "reclaim";
  return link.live ? "view" : "resume";
}

/** The pet that the sheet is about and, before a fusion, what it would become. */
export function sheetSubject(state: StorageState): string {
  const name = storedPetDisplayName(sheetPet(state));
  const target = state.confirm?.kinvexTarget;
  return target ? `${name} > ${target.toUpperCase()}` : name;
}

/** The buttons of the action sheet, top to bottom. */
export function sheetButtons(state: StorageState): SheetButton[] {
  const pet = sheetPet(state);
  if (!pet) return [{ action: null, label: "---", place: "actionWake" }];
  // A null action becomes the label "MOBILE LINKED", a button that is shown but cannot be pressed.
  const button = (place: SheetButton["place"], action: SheetAction | null): SheetButton => ({
    place,
    action,
    label: action === "host" ? "USE AS HOST" : (action?.toUpperCase() ?? "MOBILE LINKED"),
  });
  // In the mobile app a linked pet can be neither unlinked nor released from here.
  const unlink = state.mobileApp ? null : "unlink";
  return [
    ...(state.confirm?.kinvexTarget ? [button("actionKinvex", "kinvex")] : []),
    button("actionWake", storagePrimaryAction(pet, state)),
    button("actionRelease", pet.mobileSession ? unlink : "release"),
  ];
}
