import { eggUnlockMarker } from "../../src/core/eggs/egg-options";
import type { TamerAvatarCatalog } from "../../src/data/avatar";
import { BUILT_IN_AVATAR_CATALOG } from "../../src/data/built-in/avatar-catalog";
import type { Albums } from "./album";

const LORVEK_ROSTER_ID = "fandu20-lorvek";
const YESTLE_SPECIES_COUNT = 25;
/** Album entries with this prefix record something other than a raised species. */
const MARKER_PREFIX = "__";

type AccountAlbums = ReturnType<Albums["all"]>;

function countRaisedSpecies(albums: AccountAlbums): number {
  const entries = Object.values(albums).flat();
  return new Set(entries.filter((entry) => !entry.startsWith(MARKER_PREFIX))).size;
}

/** The items that an account may wear. Suits are earned through the album, which outlasts every pet. */
export function grantedAvatarItems(albums: AccountAlbums): TamerAvatarCatalog["defaultUnlocked"] {
  const { defaultUnlocked } = BUILT_IN_AVATAR_CATALOG;
  const suit = [...(defaultUnlocked.suit ?? [])];
  if (countRaisedSpecies(albums) >= YESTLE_SPECIES_COUNT) suit.push("Yestle");
  if (albums[LORVEK_ROSTER_ID]?.includes(eggUnlockMarker(LORVEK_ROSTER_ID))) suit.push("Lorvek");
  return { ...defaultUnlocked, suit };
}
