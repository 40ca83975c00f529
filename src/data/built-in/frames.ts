import { slug } from "../../shared/names";
import { clamp, finiteOr, roundHalfUp } from "../../shared/numbers";
import { uniqueStrings } from "../../shared/stored-values";

/** The id of the default frame and backdrop, which every account has. */
export const COMMON_STYLE_ID = "common";
const MAX_BACKDROP_DARKNESS = 80;

/** A device image drawn around the screen. */
export interface FrameRecord {
  id: string;
  /** Upper case, like all labels here. */
  label: string;
  asset: string;
  isFree: boolean;
}

/** A full-page image behind the device. */
export interface BackdropRecord {
  id: string;
  label: string;
  background: string;
  /** The frames that unlock this backdrop. */
  frameIds: readonly string[];
}

const FOLDER = "assets/common/Frame";

type FrameRow = readonly [id: string, folder: string, label: string, isFree?: "free"];

/** Frames grouped by their backdrop. The double spaces in some folder names are intentional. */
const FRAMES_BY_BACKDROP: readonly { id: string; label: string; frames: readonly FrameRow[] }[] = [
  {
    id: "bazok-v1-day",
    label: "GRASSLANDS",
    frames: [
      ["bazok-v1-red", "Version 1 - Red", "VERSION 1 RED", "free"],
      ["bazok-v1-grey", "Version 1 - Grey", "VERSION 1 GREY"],
    ],
  },
  {
    id: "bazok-v2-day",
    label: "DESERT",
    frames: [
      ["bazok-v2-white", "Version 2 - White", "VERSION 2 WHITE", "free"],
      ["bazok-v2-black", "Version 2 - Black", "VERSION 2 BLACK"],
    ],
  },
  {
    id: "bazok-v3-day",
    label: "FOREST",
    frames: [
      ["bazok-v3-purple", "Version 3 - Purple", "VERSION 3 PURPLE"],
      ["bazok-v3-orange", "Version 3 - Orange", "VERSION 3 ORANGE"],
    ],
  },
  {
    id: "bazok-v4-day",
    label: "MOUNTAINS",
    frames: [
      ["bazok-v4-crimson", "Version 4 - Crimson", "VERSION 4 CRIMSON"],
      ["bazok-v4-white", "Version 4 - White", "VERSION 4 WHITE"],
    ],
  },
  {
    id: "bazok-v5-day",
    label: "BEACH",
    frames: [
      ["bazok-v5-green", "Version 5 - Green", "VERSION 5 GREEN"],
      ["bazok-v5-glow", "Version 5 - Glow", "VERSION 5 GLOW"],
    ],
  },
  {
    id: "quac-bvn-lakeside-day",
    label: "LAKESIDE",
    frames: [
      ["quac-bvn-blue", "Quavel - Bolvane - Blue", "BOLVANE BLUE"],
      ["quac-bvn-black", "Quavel - Bolvane - Black", "BOLVANE BLACK"],
    ],
  },
  {
    id: "quac-kdt-underwater-day",
    label: "UNDERWATER",
    frames: [
      ["quac-kdt-blue-orange", "Quavel - Kordeth - Blue Orange", "KORDETH BLUE ORANGE"],
      ["quac-kdt-blue-white", "Quavel - Kordeth - Blue White", "KORDETH BLUE WHITE"],
    ],
  },
  {
    id: "quac-gln-castle-day",
    label: "CASTLE",
    frames: [
      ["quac-gln-crimson", "Quavel - Gorlun - Crimson", "GORLUN CRIMSON"],
      ["quac-gln-blue", "Quavel - Gorlun - Blue", "GORLUN BLUE"],
    ],
  },
  {
    id: "quac-fwn-flower-field-day",
    label: "FLOWER FIELD",
    frames: [
      ["quac-fwn-green", "Quavel -  Faywen - Green", "FAYWEN GREEN"],
      ["quac-fwn-bronze", "Quavel -  Faywen - Bronze", "FAYWEN BRONZE"],
    ],
  },
  {
    id: "quac-vnt-factories-day",
    label: "FACTORIES",
    frames: [
      ["quac-vnt-black", "Quavel -  Vintor - Black", "VINTOR BLACK"],
      ["quac-vnt-yellow", "Quavel -  Vintor - Yellow", "VINTOR YELLOW"],
    ],
  },
  {
    id: "quac-zlm-sky-day",
    label: "SKY",
    frames: [
      ["quac-zlm-gold", "Quavel -  Zalmor - Gold", "ZALMOR GOLD"],
      ["quac-zlm-golden", "Quavel -  Zalmor - Golden", "ZALMOR GOLDEN"],
      ["quac-zlm-silver", "Quavel -  Zalmor - Silver", "ZALMOR SILVER"],
    ],
  },
  {
    id: "quac-qmr-quimba-continent-day",
    label: "QUIMBA CONTINENT",
    frames: [["quac-qmr-red-yellow", "Quavel -  Quenmar (Original Red-Yellow)", "QUENMAR RED YELLOW"]],
  },
  {
    id: "quac-wrd-wobrel-island-day",
    label: "WOBREL ISLAND",
    frames: [["quac-wrd-white-red", "Quavel - Wardo - White-Red", "WARDO WHITE RED"]],
  },
];

export const FRAME_CATALOG: readonly FrameRecord[] = [
  ...FRAMES_BY_BACKDROP.flatMap(({ frames }) =>
    frames.map(([id, folder, label, isFree]) => ({
      id,
      label,
      asset: `${FOLDER}/${folder}/frame.png`,
      isFree: isFree === "free",
    })),
  ),
  ...["Yellow", "White", "Black"].map((colour) => ({
    id: `xckd-xelcord-${colour.toLowerCase()}`,
    label: `XELCORD ${colour.toUpperCase()}`,
    asset: `${FOLDER}/Xelcord/${colour}.png`,
    isFree: false,
  })),
];

/** Backdrops that come with no frame. */
const STANDALONE_BACKDROPS: readonly (readonly [id: string, label: string, file: string])[] = [
  ["xckd-zov-zovrin", "ZOVRIN", "Zovrin.png"],
  ["xckd-grv-gravok", "GRAVOK", "Gravok.png"],
  ["xckd-fvr-fenvar", "FENVAR", "Fenvar.png"],
  ["quaz-bvn-gintra-continent", "BOLVANE", "Quavel Z/Bolvane/background.jpg"],
  ["quaz-kdt-gintra-continent", "KORDETH", "Quavel Z/Kordeth/background.jpg"],
  ["quaz-gln-gintra-continent", "GORLUN", "Quavel Z/Gorlun/background.jpg"],
  ["quaz-fwn-gintra-continent", "FAYWEN", "Quavel Z/Faywen/background.jpg"],
  ["quaz-vnt-gintra-continent", "VINTOR", "Quavel Z/Vintor/background.jpg"],
  ["quaz-zlm-gintra-continent", "ZALMOR", "Quavel Z/Zalmor/background.jpg"],
  ...["Zabro Island Complete", "Gintra Continent Complete", "Metal Torvane Virus"].map(
    (name) => [slug(name), name.toUpperCase(), `${name}/background.jpg`] as const,
  ),
];

export const BACKDROP_CATALOG: readonly BackdropRecord[] = [
  ...FRAMES_BY_BACKDROP.map(({ id, label, frames }) => ({
    id,
    label,
    background: `${FOLDER}/${frames[0]?.[1]}/background.jpg`,
    frameIds: frames.map(([frameId]) => frameId),
  })),
  ...STANDALONE_BACKDROPS.map(([id, label, file]) => ({
    id,
    label,
    background: `assets/common/Backdrop/${file}`,
    frameIds: [],
  })),
];

export function findBackdrop(id: string): BackdropRecord | null {
  return BACKDROP_CATALOG.find((backdrop) => backdrop.id === id.trim()) ?? null;
}

/** The backdrops that come with any of these frames. */
export function backdropIdsForFrames(frameIds: readonly string[]): string[] {
  const isIncluded = ({ frameIds: own }: BackdropRecord) => own.some((id) => frameIds.includes(id));
  return BACKDROP_CATALOG.filter(isIncluded).map(({ id }) => id);
}

/** Returns an integer percentage. */
export function clampBackdropDarkness(value: unknown): number {
  return clamp(roundHalfUp(finiteOr(value, 0)), 0, MAX_BACKDROP_DARKNESS);
}

/** The frames and backdrops that an account owns and has selected. */
export interface FrameAccount {
  unlockedFrameIds: string[];
  unlockedBackdropIds: string[];
  selectedFrameId: string;
  selectedBackdropId: string;
  backdropDarkness: number;
  /** A reviewer's account, for which unlocks are not announced. */
  isLocalReview: boolean;
}

/** The frame fields of a server response; any may be missing. */
export type FrameAccountUpdate = {
  [Field in keyof FrameAccount]?: FrameAccount[Field] | null | undefined;
};

const FREE_FRAMES = FRAME_CATALOG.filter(({ isFree }) => isFree).map(({ id }) => id);

export const DEFAULT_FRAME_ACCOUNT: FrameAccount = {
  unlockedFrameIds: FREE_FRAMES,
  unlockedBackdropIds: backdropIdsForFrames(FREE_FRAMES),
  selectedFrameId: COMMON_STYLE_ID,
  selectedBackdropId: COMMON_STYLE_ID,
  backdropDarkness: 0,
  isLocalReview: false,
};

/** Merges a server response into the account; omitted fields keep their value. */
export function updateFrameAccount(account: Partial<FrameAccount>, update: FrameAccountUpdate): FrameAccount {
  const unlockedFrameIds = uniqueStrings(update.unlockedFrameIds ?? account.unlockedFrameIds);
  const backdropIds = update.unlockedBackdropIds ?? account.unlockedBackdropIds;
  return {
    unlockedFrameIds,
    unlockedBackdropIds: uniqueStrings(backdropIds ?? backdropIdsForFrames(unlockedFrameIds)),
    selectedFrameId: update.selectedFrameId || account.selectedFrameId || COMMON_STYLE_ID,
    selectedBackdropId: update.selectedBackdropId || account.selectedBackdropId || COMMON_STYLE_ID,
    backdropDarkness: clampBackdropDarkness(update.backdropDarkness ?? account.backdropDarkness),
    isLocalReview: update.isLocalReview === true,
  };
}
