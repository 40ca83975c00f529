// The state of the three shop popups. It lives on the pet and is never saved.

export interface LowEnergyPopup {
  open: boolean;
  loading: boolean;
  /** The item being bought or used. */
  loadingSku: string;
  error: "" | "NO_BITS" | "ERROR";
  energy: number;
  maxEnergy: number;
  bits: number;
  batteryCount: number;
}

export interface CareCleanerPopup {
  open: boolean;
  loading: boolean;
  loadingSku: string;
  loadingMode: "" | "BUY" | "USE";
  selectedSku: string;
  error: "" | "NO_BITS" | "PURCHASE_FAILED" | "USE_FAILED";
  scrollY: number;
  bits: number;
  cleanerCount: number;
  resetterCount: number;
}

export interface BitsShopPopup {
  open: boolean;
  loading: boolean;
  feedback: string;
  /** Milliseconds since the epoch; 0 keeps the feedback until it is replaced. */
  feedbackUntil: number;
  error: boolean;
  scrollY: number;
  bits: number;
  availabilityLoading: boolean;
  paymentsEnabled: boolean;
  paymentMode: string | null;
}

export interface ShopPopups {
  lowEnergyPopup: LowEnergyPopup;
  careCleanerPopup: CareCleanerPopup;
  bitsShopPopup: BitsShopPopup;
}

export function closedPopups(): ShopPopups {
  const closed = { open: false, loading: false, bits: 0 };
  return {
    lowEnergyPopup: { ...closed, loadingSku: "", error: "", energy: 0, maxEnergy: 20, batteryCount: 0 },
    careCleanerPopup: {
      ...closed,
      loadingSku: "",
      loadingMode: "",
      selectedSku: "",
      error: "",
      scrollY: 0,
      cleanerCount: 0,
      resetterCount: 0,
    },
    bitsShopPopup: {
      ...closed,
      feedback: "",
      feedbackUntil: 0,
      error: false,
      scrollY: 0,
      availabilityLoading: false,
      paymentsEnabled: false,
      paymentMode: null,
    },
  };
}
