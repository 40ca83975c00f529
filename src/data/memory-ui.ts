/** The animation that stores a dead pet on a memory card while its egg appears, on the frame clock. */
export interface ArchivePresentation {
  startedAt: number;
  endsAt: number;
}

/** The state of the memory-card popups. It lives on the pet and is never saved. */
export interface MemoryUiState {
  ombriMemoryDeathPopup?: { open: true } | null;
  ombriMemoryConfirmPopup?: {
    open: true;
    action: "rewrite" | "erase" | "reset";
    /** Null if the dead pet itself would be lost. */
    memoryId: string | null;
    memoryName: string;
  } | null;
  ombriMemoryShopPopup?: { open: boolean; loading: boolean };
  /** An archive or erase request is running. */
  ombriMemoryLoading?: boolean;
  ombriMemoryArchivePresentation?: ArchivePresentation | null;
  /** The memory that the details panel shows. */
  ombriMemoryStatusDetailsId?: string | null;
  ombriMemoryDetailsScrollY?: number;
}
