/*
 * Turns stored or received appearance data into a complete look, and a look into the image layers
 * that paint it. Everything passes through normalizeTamerAppearance, which checks ids against the
 * current catalogue and bounds the colour numbers, so the later steps can rely on its shape. The
 * layers then come from choosing what shows, looking up path and depth in the catalogue, and
 * sorting. Results depend on the catalogue installed at the time of the call.
 */
import {
  AVATAR_CATEGORIES,
  type AvatarCategory,
  type GroupShifts,
  type TamerAppearance,
  type TamerColorShift,
} from "../../data/avatar";
import { clamp } from "../../shared/numbers";
import { isRecord, recordOrEmpty } from "../../shared/records";
import { listOf, uniqueStrings } from "../../shared/stored-values";
import {
  resolveTamerItemId,
  tamerAvatarCatalogSnapshot,
  tamerItemIds,
  tamerLayerPath,
  tamerLayerZ,
} from "./catalog";

/**
 * The hue may shift by this much in either direction.
 */
const MAX_HUE_SHIFT = 360;
const MAX_FACTOR = 3;

/**
 * Null for the base and for suits, which carry no colour shift.
 */
export type LayerShift = TamerColorShift | GroupShifts | null;

export interface AvatarLayer {
  category: AvatarCategory;
  id: string;
  hsv: LayerShift;
  path: string;
  z: number;
}

/**
 * Numeric text counts as its number, and null and "" count as 0. Undefined, objects and other text
 * give the fallback.
 */
function boundedNumber(value: unknown, fallback: number, min: number, max: number): number {
  // Converting an object from the network could throw.
  const number = typeof value === "object" && value !== null ? Number.NaN : Number(value);
  // A hue of 500 becomes 360, and a saturation of -2 becomes 0. Infinity is not clamped but gives
  // the fallback.
  return Number.isFinite(number) ? clamp(number, min, max) : fallback;
}

/**
 * Missing parts become h 0, s 1 and v 1.
 */
export function normalizeColorShift(value: unknown): TamerColorShift {
  const { h, s, v } = recordOrEmpty(value);
  return {
    h: boundedNumber(h, 0, -MAX_HUE_SHIFT, MAX_HUE_SHIFT),
    s: boundedNumber(s, 1, 0, MAX_FACTOR),
    v: boundedNumber(v, 1, 0, MAX_FACTOR),
  };
}

function normalizeGroupShifts(value: unknown): GroupShifts {
  const { main, details, details2 } = recordOrEmpty(value);
  return {
    main: normalizeColorShift(main),
    details: normalizeColorShift(details),
    details2: normalizeColorShift(details2),
  };
}

/** Turns anything into a new, complete appearance. Its keys are in a fixed order, so equal looks give equal JSON. */
export function normalizeTamerAppearance(value: unknown): TamerAppearance {
  const { version, defaultAppearance } = tamerAvatarCatalogSnapshot();
  const input = recordOrEmpty(value);
  const hsv = recordOrEmpty(input["hsv"]);
  // Read by accessory id further down. A worn accessory without an entry here takes the shared
  // accessory shift, and entries for accessories that are not worn are left out.
  const ownShifts = recordOrEmpty(hsv["accessories"]);
  // Resolved before the mode, because suit mode holds only with a suit that the catalogue knows.
  const suit = resolveTamerItemId("suit", input["suit"]);
  // Ids are resolved before duplicates are removed, so "goggles1.png" and "Goggles1" end up as one
  // item.
  const accessories = uniqueStrings(
    listOf(input["accessories"], (id) => resolveTamerItemId("accessory", id)),
  );
  // These categories must always hold something, so an unknown id falls back to the default. Suit
  // and hat have no such fallback and may be null.
  const item = (category: "base" | "eyes" | "hair" | "shirt" | "pants") =>
    resolveTamerItemId(category, input[category]) ?? defaultAppearance[category];
  return {
    v: version,
    mode: input["mode"] === "suit" && suit ? "suit" : "outfit",
    base: item("base"),
    eyes: item("eyes"),
    hair: item("hair"),
    shirt: item("shirt"),
    pants: item("pants"),
    suit,
    hat: resolveTamerItemId("hat", input["hat"]),
    accessories,
    hsv: {
      eyes: normalizeColorShift(hsv["eyes"]),
      hair: normalizeColorShift(hsv["hair"]),
      shirt: normalizeGroupShifts(hsv["shirt"]),
      pants: normalizeGroupShifts(hsv["pants"]),
      hat: normalizeGroupShifts(hsv["hat"]),
      accessory: normalizeColorShift(hsv["accessory"]),
      accessories: Object.fromEntries(
        accessories.map((id) => [id, normalizeColorShift(ownShifts[id] ?? hsv["accessory"])]),
      ),
    },
  };
}

export function defaultTamerAppearance(): TamerAppearance {
  // Normalising adds the version and gives the caller a new object instead of the frozen one in
  // the catalogue.
  return normalizeTamerAppearance(tamerAvatarCatalogSnapshot().defaultAppearance);
}

/** Equal for appearances that normalise to the same record. */
export function appearanceKey(appearance: unknown): string {
  // Works as a comparison key only because the normalised keys come in a fixed order.
  return JSON.stringify(normalizeTamerAppearance(appearance));
}

type Candidate = readonly [category: AvatarCategory, id: string, hsv: LayerShift];

/** A suit replaces hair, clothes and hat; a hat replaces the hair. */
function clothing({ mode, suit, hat, hair, eyes, shirt, pants, hsv }: TamerAppearance): Candidate[] {
  // The eyes show in every mode, beside a suit, a hat or hair.
  const face: Candidate = ["eyes", eyes, hsv.eyes];
  if (mode === "suit" && suit) return [["suit", suit, null], face];
  // The order within these lists matters only between layers of equal depth: the eyes go over the
  // hair but under a hat.
  const head: Candidate[] = hat ? [face, ["hat", hat, hsv.hat]] : [["hair", hair, hsv.hair], face];
  return [["pants", pants, hsv.pants], ["shirt", shirt, hsv.shirt], ...head];
}

/** The layers of an appearance in drawing order. */
export function tamerAvatarLayers(appearance: unknown): AvatarLayer[] {
  const look = normalizeTamerAppearance(appearance);
  // After normalising, this record has exactly the worn accessories as its keys, each with its
  // final shift.
  const extras = Object.entries(look.hsv.accessories).map(([id, hsv]): Candidate => ["accessory", id, hsv]);
  const candidates: Candidate[] = [["base", look.base, null], ...clothing(look), ...extras];
  // Items without a path are dropped, such as a default that an installed catalogue does not list.
  // The sort is stable, so layers of equal depth keep the order of the candidates.
  return candidates
    .map(([category, id, hsv]) => ({
      category,
      id,
      hsv,
      path: tamerLayerPath(category, id),
      z: tamerLayerZ(category, id),
    }))
    .filter(({ path }) => path !== "")
    .sort((a, b) => a.z - b.z);
}

/** The items of a category that an appearance holds, whether or not they show. */
export function heldItems(appearance: TamerAppearance, category: AvatarCategory): string[] {
  // A suit or hat that is null gives an empty list.
  return category === "accessory" ? appearance.accessories : uniqueStrings([appearance[category]]);
}

function grantedItems(grant: unknown, category: AvatarCategory): readonly string[] {
  // True, "*" and "all" in any case grant the whole category.
  if (grant === true || (typeof grant === "string" && /^(\*|all)$/i.test(grant)))
    return tamerItemIds(category);
  // In a record only the value true grants an item; 1 or "yes" does not. Ids are not checked
  // against the catalogue here.
  return isRecord(grant) ? Object.keys(grant).filter((id) => grant[id] === true) : uniqueStrings(grant);
}

export type UnlockedItems = ReadonlyMap<AvatarCategory, ReadonlySet<string>>;

/** The items a player may pick: those granted, or the catalogue's defaults, and those already worn. */
export function tamerUnlockedItems(grants: unknown, appearance: TamerAppearance): UnlockedItems {
  // A record of grants replaces the defaults as a whole. A category that it leaves out offers only
  // what is worn, not the catalogue's defaults.
  const granted = isRecord(grants) ? grants : tamerAvatarCatalogSnapshot().defaultUnlocked;
  // Worn items are added last, so a player can keep the current look even if its items are no
  // longer granted.
  return new Map(
    AVATAR_CATEGORIES.map((category) => [
      category,
      new Set([...grantedItems(granted[category], category), ...heldItems(appearance, category)]),
    ]),
  );
}
