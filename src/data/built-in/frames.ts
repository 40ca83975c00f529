/*
 * Defines the frames and backdrops that an account can own, and merges server responses into that
 * account. A table grouped by backdrop is expanded into `FRAME_CATALOG`; `BACKDROP_CATALOG` is
 * derived from the finished frames, and the default account from both. These constants are
 * computed while the module loads, so their order matters: moving one above its source would fail
 * at load. Unlock sources are plain data here, and ownership comes from the defaults or the
 * server.
 */
import { slug } from "../../shared/names";
import { clamp, finiteOr, roundHalfUp } from "../../shared/numbers";
import { uniqueStrings } from "../../shared/stored-values";

/** The id of the default frame and backdrop, which every account has. */
export const COMMON_STYLE_ID = "common";
/** The price of every frame and backdrop that is for sale. */
export const FRAME_BITS_COST = 5000;
export const ZABRO_ISLAND_ADVENTURE_ID = "bazok-zabro-island";
/**
 * A percentage. `clampBackdropDarkness` applies it to each merged value, so a request for 95 is
 * stored as 80.
 */
const MAX_BACKDROP_DARKNESS = 80;

export type StyleKind = "frame" | "backdrop";

/**
 * Shared by the source for one finished adventure and the source that lists several.
 */
interface AdventureEnd {
  adventureId: string;
  finalAreaId: number;
}

/** One way to earn a frame or backdrop. The server evaluates it; the page only words it as a hint. */
export type FrameUnlockSource =
  | { type: "first-hatch" | "roster-ownership"; rosterId: string }
  | { type: "roster-family-ownership"; rosterPrefix: string; familyLabel: string }
  | { type: "quest-area-clear"; adventureId: string; areaId: number }
  | ({ type: "quest-adventure-complete" } & AdventureEnd)
  | { type: "quest-adventures-complete"; adventures: readonly AdventureEnd[] }
  | {
      type: "quest-encounter-defeat";
      adventureId: string;
      areaId: number;
      areaLabel: string;
      /** 0-based. */
      encounterIndex: number;
      encounterName: string;
    };

interface StyleRecord {
  id: string;
  /** Upper case, like all labels here. */
  label: string;
  /** The backdrop's image. */
  background: string;
  /** Every account owns it. */
  defaultUnlocked: boolean;
  canPurchase: boolean;
  /** Any one of these unlocks it. */
  unlockSources: readonly FrameUnlockSource[];
}

/** A device image drawn around the screen. */
export interface FrameRecord extends StyleRecord {
  asset: string;
  /** The backdrop that comes with the frame; empty if there is none. */
  backdropId: string;
  /**
   * The label of the frame's group, or "DEFAULT" for frames that have no backdrop of their own.
   */
  backgroundLabel: string;
  /** The roster whose device this is. */
  rosterId?: string;
}

/** A full-page image behind the device. */
export interface BackdropRecord extends StyleRecord {
  /** The frames that unlock this backdrop. */
  frameIds: readonly string[];
}

const FOLDER = "assets/common/Frame";

/** Clearing the quest area unlocks the frame. Some are also free, or come with the roster's first egg. */
type FrameRow = readonly [id: string, folder: string, label: string, areaId: number, also?: "free" | "hatch"];

/**
 * One group yields one backdrop and all its frames. `id` and `label` belong to the backdrop, and
 * `rosterId` also decides which adventure the area numbers refer to.
 */
interface FrameGroup {
  id: string;
  label: string;
  rosterId: string;
  frames: readonly FrameRow[];
}

/** Frames grouped by their backdrop. The double spaces in some folder names are intentional. */
const FRAMES_BY_BACKDROP: readonly FrameGroup[] = [
  {
    id: "bazok-v1-day",
    label: "GRASSLANDS",
    rosterId: "bazok-v1",
    frames: [
      ["bazok-v1-red", "Version 1 - Red", "VERSION 1 RED", 3, "free"],
      ["bazok-v1-grey", "Version 1 - Grey", "VERSION 1 GREY", 6, "hatch"],
    ],
  },
  {
    id: "bazok-v2-day",
    label: "DESERT",
    rosterId: "bazok-v2",
    frames: [
      ["bazok-v2-white", "Version 2 - White", "VERSION 2 WHITE", 5, "free"],
      ["bazok-v2-black", "Version 2 - Black", "VERSION 2 BLACK", 7, "hatch"],
    ],
  },
  {
    id: "bazok-v3-day",
    label: "FOREST",
    rosterId: "bazok-v3",
    frames: [
      ["bazok-v3-purple", "Version 3 - Purple", "VERSION 3 PURPLE", 1, "hatch"],
      ["bazok-v3-orange", "Version 3 - Orange", "VERSION 3 ORANGE", 8],
    ],
  },
  {
    id: "bazok-v4-day",
    label: "MOUNTAINS",
    rosterId: "bazok-v4",
    frames: [
      ["bazok-v4-crimson", "Version 4 - Crimson", "VERSION 4 CRIMSON", 2, "hatch"],
      ["bazok-v4-white", "Version 4 - White", "VERSION 4 WHITE", 9],
    ],
  },
  {
    id: "bazok-v5-day",
    label: "BEACH",
    rosterId: "bazok-v5",
    frames: [
      ["bazok-v5-green", "Version 5 - Green", "VERSION 5 GREEN", 4, "hatch"],
      ["bazok-v5-glow", "Version 5 - Glow", "VERSION 5 GLOW", 10],
    ],
  },
  {
    id: "quac-bvn-lakeside-day",
    label: "LAKESIDE",
    rosterId: "quac-bvn",
    frames: [
      ["quac-bvn-blue", "Quavel - Bolvane - Blue", "BOLVANE BLUE", 1, "hatch"],
      ["quac-bvn-black", "Quavel - Bolvane - Black", "BOLVANE BLACK", 2],
    ],
  },
  {
    id: "quac-kdt-underwater-day",
    label: "UNDERWATER",
    rosterId: "quac-kdt",
    frames: [
      ["quac-kdt-blue-orange", "Quavel - Kordeth - Blue Orange", "KORDETH BLUE ORANGE", 1, "hatch"],
      ["quac-kdt-blue-white", "Quavel - Kordeth - Blue White", "KORDETH BLUE WHITE", 2],
    ],
  },
  {
    id: "quac-gln-castle-day",
    label: "CASTLE",
    rosterId: "quac-gln",
    frames: [
      ["quac-gln-crimson", "Quavel - Gorlun - Crimson", "GORLUN CRIMSON", 1, "hatch"],
      ["quac-gln-blue", "Quavel - Gorlun - Blue", "GORLUN BLUE", 2],
    ],
  },
  {
    id: "quac-fwn-flower-field-day",
    label: "FLOWER FIELD",
    rosterId: "quac-fwn",
    frames: [
      ["quac-fwn-green", "Quavel -  Faywen - Green", "FAYWEN GREEN", 1, "hatch"],
      ["quac-fwn-bronze", "Quavel -  Faywen - Bronze", "FAYWEN BRONZE", 2],
    ],
  },
  {
    id: "quac-vnt-factories-day",
    label: "FACTORIES",
    rosterId: "quac-vnt",
    frames: [
      ["quac-vnt-black", "Quavel -  Vintor - Black", "VINTOR BLACK", 1, "hatch"],
      ["quac-vnt-yellow", "Quavel -  Vintor - Yellow", "VINTOR YELLOW", 2],
    ],
  },
  {
    id: "quac-zlm-sky-day",
    label: "SKY",
    rosterId: "quac-zlm",
    frames: [
      ["quac-zlm-gold", "Quavel -  Zalmor - Gold", "ZALMOR GOLD", 1, "hatch"],
      ["quac-zlm-golden", "Quavel -  Zalmor - Golden", "ZALMOR GOLDEN", 2],
      ["quac-zlm-silver", "Quavel -  Zalmor - Silver", "ZALMOR SILVER", 3],
    ],
  },
  {
    id: "quac-qmr-quimba-continent-day",
    label: "QUIMBA CONTINENT",
    rosterId: "quac-qmr",
    frames: [
      ["quac-qmr-red-yellow", "Quavel -  Quenmar (Original Red-Yellow)", "QUENMAR RED YELLOW", 1, "hatch"],
    ],
  },
  {
    id: "quac-wrd-wobrel-island-day",
    label: "WOBREL ISLAND",
    rosterId: "quac-wrd",
    frames: [["quac-wrd-white-red", "Quavel - Wardo - White-Red", "WARDO WHITE RED", 1, "hatch"]],
  },
];

/**
 * Expands the short rows of one group into full records. The group's `id` and `label` are renamed
 * on the way in because each row has its own.
 */
function defineFrames({
  id: backdropId,
  label: backgroundLabel,
  rosterId,
  frames,
}: FrameGroup): FrameRecord[] {
  // The bazok rosters share one adventure, so their area numbers must be read together: the ten
  // bazok rows use areas 1 to 10 once each. Any other roster has an adventure with its own id, and
  // its rows start again at area 1.
  const adventureId = rosterId.startsWith("bazok-") ? ZABRO_ISLAND_ADVENTURE_ID : rosterId;
  // The folder name is part of both image paths, so "Version 1 - Red" gives
  // "assets/common/Frame/Version 1 - Red/frame.png". "free" sets `defaultUnlocked`, "hatch" puts a
  // first-hatch source before the area source, and a row with neither is earned by its area or
  // bought.
  return frames.map(([id, folder, label, areaId, also]) => ({
    id,
    label,
    asset: `${FOLDER}/${folder}/frame.png`,
    background: `${FOLDER}/${folder}/background.jpg`,
    backdropId,
    backgroundLabel,
    rosterId,
    defaultUnlocked: also === "free",
    canPurchase: true,
    unlockSources: [
      ...(also === "hatch" ? [{ type: "first-hatch", rosterId } as const] : []),
      { type: "quest-area-clear", adventureId, areaId },
    ],
  }));
}

/**
 * The three frames added after the groups have an empty `backdropId`, so no derived backdrop
 * includes them. They share one brick image, are not for sale, and unlock through any roster whose
 * id starts with "xckd-".
 */
export const FRAME_CATALOG: readonly FrameRecord[] = [
  ...FRAMES_BY_BACKDROP.flatMap(defineFrames),
  ...["Yellow", "White", "Black"].map(
    (colour): FrameRecord => ({
      id: `xckd-xelcord-${colour.toLowerCase()}`,
      label: `XELCORD ${colour.toUpperCase()}`,
      asset: `${FOLDER}/Xelcord/${colour}.png`,
      background: `${FOLDER}/brick.png`,
      backdropId: "",
      backgroundLabel: "DEFAULT",
      defaultUnlocked: false,
      canPurchase: false,
      unlockSources: [{ type: "roster-family-ownership", rosterPrefix: "xckd-", familyLabel: "XELCORD" }],
    }),
  ),
];

/**
 * Builds a group's backdrop from its finished frames, so a backdrop can be earned in any way that
 * one of its frames can. "DESERT" takes its image from the white frame, is unlocked by default
 * because that frame is free, and has three sources: area 5, the first hatch and area 7.
 */
function deriveBackdrop({ id, label }: FrameGroup): BackdropRecord {
  // Reads `FRAME_CATALOG`, which must therefore be complete before this is called. Catalogue order
  // follows row order, so the first row of a group supplies the image.
  const frames = FRAME_CATALOG.filter(({ backdropId }) => backdropId === id);
  return {
    id,
    label,
    background: frames[0]?.background ?? "",
    frameIds: frames.map((frame) => frame.id),
    defaultUnlocked: frames.some((frame) => frame.defaultUnlocked),
    canPurchase: true,
    unlockSources: frames.flatMap((frame) => frame.unlockSources),
  };
}

/** A backdrop that comes with no frame. Only those that a first egg unlocks are also for sale. */
function defineBackdrop(id: string, name: string, file: string, source: FrameUnlockSource): BackdropRecord {
  // `frameIds` stays empty, so `backdropIdsForFrames` never returns such a backdrop; it has to be
  // unlocked by its own source.
  return {
    id,
    label: name.toUpperCase(),
    background: `assets/common/Backdrop/${file}`,
    frameIds: [],
    defaultUnlocked: false,
    canPurchase: source.type === "first-hatch",
    unlockSources: [source],
  };
}

/**
 * The name supplies the id, the label and the image folder. Changing it therefore moves the image
 * path and can orphan ids that accounts already store.
 */
const questBackdrop = (name: string, source: FrameUnlockSource) =>
  defineBackdrop(slug(name), name, `${name}/background.jpg`, source);

/**
 * The keys are whole roster ids here, while those of `GINTRA_REGIONS` are fragments that get a
 * prefix.
 */
const XELCORD_ROSTERS = { "xckd-zov": "Zovrin", "xckd-grv": "Gravok", "xckd-fvr": "Fenvar" };
/**
 * Each code is used twice: "bvn" becomes the roster "quaz-bvn", whose first egg unlocks a
 * backdrop, and the adventure "quac-bvn", which counts towards the completed continent. A new
 * entry here thus adds a backdrop and also makes the completion backdrop harder to earn.
 */
const GINTRA_REGIONS = {
  bvn: "Bolvane",
  kdt: "Kordeth",
  gln: "Gorlun",
  fwn: "Faywen",
  vnt: "Vintor",
  zlm: "Zalmor",
};

/**
 * Derived backdrops come first, then those of single rosters, then the quest rewards.
 * `backdropIdsForFrames` returns ids in this order.
 */
export const BACKDROP_CATALOG: readonly BackdropRecord[] = [
  ...FRAMES_BY_BACKDROP.map(deriveBackdrop),
  ...Object.entries(XELCORD_ROSTERS).map(([rosterId, name]) =>
    defineBackdrop(`${rosterId}-${slug(name)}`, name, `${name}.png`, { type: "roster-ownership", rosterId }),
  ),
  ...Object.entries(GINTRA_REGIONS).map(([code, name]) =>
    defineBackdrop(`quaz-${code}-gintra-continent`, name, `Quavel Z/${name}/background.jpg`, {
      type: "first-hatch",
      rosterId: `quaz-${code}`,
    }),
  ),
  questBackdrop("Zabro Island Complete", {
    type: "quest-adventure-complete",
    adventureId: ZABRO_ISLAND_ADVENTURE_ID,
    finalAreaId: 16,
  }),
  questBackdrop("Gintra Continent Complete", {
    type: "quest-adventures-complete",
    adventures: Object.keys(GINTRA_REGIONS).map((code) => ({ adventureId: `quac-${code}`, finalAreaId: 10 })),
  }),
  questBackdrop("Metal Torvane Virus", {
    type: "quest-encounter-defeat",
    adventureId: ZABRO_ISLAND_ADVENTURE_ID,
    areaId: 13,
    areaLabel: "GRASSLANDS NIGHT",
    encounterIndex: 2,
    encounterName: "Metal Torvane (Virus)",
  }),
];

/**
 * Returns null for an unknown id and also for `COMMON_STYLE_ID`, which has no catalogue entry, so
 * callers must handle the default look themselves.
 */
export function findFrame(id: string): FrameRecord | null {
  return FRAME_CATALOG.find((frame) => frame.id === id.trim()) ?? null;
}

/**
 * As with `findFrame`, the default id gives null.
 */
export function findBackdrop(id: string): BackdropRecord | null {
  return BACKDROP_CATALOG.find((backdrop) => backdrop.id === id.trim()) ?? null;
}

/** The key under which the notice for an unlock is claimed. */
export function presentationKey(kind: StyleKind, id: string): string {
  // The kind keeps a frame and a backdrop with equal ids apart: "frame-unlock:bazok-v1-red".
  return `${kind}-unlock:${id}`;
}

/** The backdrops that come with any of these frames. */
export function backdropIdsForFrames(frameIds: readonly string[]): string[] {
  // The search runs over backdrops rather than frames, so two frames of one group give their
  // backdrop once: both version 1 frames yield just "bazok-v1-day". Unknown ids and frames without
  // a backdrop add nothing.
  const isIncluded = ({ frameIds: own }: BackdropRecord) => own.some((id) => frameIds.includes(id));
  return BACKDROP_CATALOG.filter(isIncluded).map(({ id }) => id);
}

/** Returns an integer percentage. */
export function clampBackdropDarkness(value: unknown): number {
  // Both limits are whole numbers, so clamping after rounding still gives an integer: 12.6 becomes
  // 13 and 95 becomes 80.
  return clamp(roundHalfUp(finiteOr(value, 0)), 0, MAX_BACKDROP_DARKNESS);
}

/** The frames and backdrops that an account owns and has selected. */
export interface FrameAccount {
  unlockedFrameIds: string[];
  unlockedBackdropIds: string[];
  /**
   * A catalogue id or `COMMON_STYLE_ID`; the latter is not listed among the unlocked ids.
   */
  selectedFrameId: string;
  selectedBackdropId: string;
  /**
   * A whole percentage from 0 to 80.
   */
  backdropDarkness: number;
}

/** The frame fields of a server response; any may be missing. */
export type FrameAccountUpdate = {
  /**
   * Null and undefined both mean that the server sent nothing for the field.
   */
  [Field in keyof FrameAccount]?: FrameAccount[Field] | null | undefined;
};

/**
 * Backdrops are not listed separately: the default account derives them from these frames.
 */
const FREE_FRAMES = FRAME_CATALOG.filter(({ defaultUnlocked }) => defaultUnlocked).map(({ id }) => id);

/**
 * One object shared by the whole module. Replace its lists instead of changing them in place, or
 * later accounts would start with the changes.
 */
export const DEFAULT_FRAME_ACCOUNT: FrameAccount = {
  unlockedFrameIds: FREE_FRAMES,
  unlockedBackdropIds: backdropIdsForFrames(FREE_FRAMES),
  selectedFrameId: COMMON_STYLE_ID,
  selectedBackdropId: COMMON_STYLE_ID,
  backdropDarkness: 0,
};

/** Merges a server response into the account; omitted fields keep their value. */
export function updateFrameAccount(account: Partial<FrameAccount>, update: FrameAccountUpdate): FrameAccount {
  // `??` lets an empty list through, so the server can take all frames away; null or undefined
  // keeps the current ones.
  const unlockedFrameIds = uniqueStrings(update.unlockedFrameIds ?? account.unlockedFrameIds);
  // Stays undefined if neither side lists backdrops, and only then are they derived from the
  // merged frames. A list already in the account is kept as it is, even if the update brings new
  // frames.
  const backdropIds = update.unlockedBackdropIds ?? account.unlockedBackdropIds;
  // The selected ids use `||`, so an empty string keeps the current choice and finally falls back
  // to the common style. Darkness uses `??` because 0 is a real setting: 0 after 40 gives 0.
  return {
    unlockedFrameIds,
    unlockedBackdropIds: uniqueStrings(backdropIds ?? backdropIdsForFrames(unlockedFrameIds)),
    selectedFrameId: update.selectedFrameId || account.selectedFrameId || COMMON_STYLE_ID,
    selectedBackdropId: update.selectedBackdropId || account.selectedBackdropId || COMMON_STYLE_ID,
    backdropDarkness: clampBackdropDarkness(update.backdropDarkness ?? account.backdropDarkness),
  };
}
