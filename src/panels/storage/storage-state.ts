import type { ListedPet } from "../../cloud/client/responses";
import type { ConfirmAnswer } from "../overlays/confirmation";

const MIN_SLOTS = 6;

export type QuestionType = "store" | "release" | "kinvex" | "unlink" | "reclaim" | "host";

/** The action sheet or a confirmation. */
export interface StorageSheet {
  type: "actions" | QuestionType;
  petId: number;
  /** The species that a fusion with this pet would give. */
  kinvexTarget?: string | null;
  openedAt: number;
}

export type SheetAction = "wake" | "view" | "resume" | "reclaim" | "host" | "kinvex" | "release" | "unlink";

export type StorageHit =
  | { type: "back" | "unlock" | "action-close" | "storage-shop-close" | "storage-shop-panel" }
  | { type: ConfirmAnswer | `action-${SheetAction}` }
  | { type: "storage-shop-buy"; sku: string }
  | { type: "active" | "row" | "hatch"; index: number };

export interface SlotShop {
  loading: boolean;
  feedback: string;
  /** On the frame clock. */
  feedbackUntil: number;
  error: boolean;
}

/** The active pet, as far as it decides who can be its host. */
export interface HostSeeker {
  rosterId?: string | null;
  name: string;
  alienLineage?: { host?: string | null } | null;
}

export interface StorageState {
  /** Whether the page runs in the Android app. */
  mobileApp: boolean;
  offersHosts: boolean;
  /** False until a list has arrived: empty slots would look as if the pets were gone. */
  isListed: boolean;
  pets: readonly ListedPet[];
  activePet: HostSeeker | null;
  storageSlots: number;
  /** A slot, or the EXPAND button after the last one. */
  selectedIndex: number;
  scrollY: number;
  /** The scroll that is drawn, which eases towards `scrollY`. */
  visualScrollY: number;
  loading: boolean;
  /** A failure or status line. */
  error: string;
  confirm: StorageSheet | null;
  shop: SlotShop | null;
  /** The control under the pointer, or the one selected with the keys. */
  hoverHit: StorageHit | null;
}

export function createStorageOverlay(
  abilities: Pick<StorageState, "mobileApp" | "offersHosts">,
): StorageState {
  return {
    ...abilities,
    isListed: false,
    pets: [],
    activePet: null,
    storageSlots: MIN_SLOTS,
    selectedIndex: 0,
    scrollY: 0,
    visualScrollY: 0,
    loading: false,
    error: "",
    confirm: null,
    shop: null,
    hoverHit: null,
  };
}

export function storageSlotCount({ storageSlots, pets }: StorageState): number {
  return Math.max(MIN_SLOTS, storageSlots, pets.length);
}

/** The pet that the open sheet is about; undefined if it is no longer listed. */
export function sheetPet({ pets, confirm }: StorageState): ListedPet | undefined {
  return pets.find(({ id }) => id === confirm?.petId);
}

/** Whether the pet is the active one and no phone holds it. */
export function isPlayedHere(pet: ListedPet): boolean {
  return pet.isActive && !pet.mobileSession;
}
