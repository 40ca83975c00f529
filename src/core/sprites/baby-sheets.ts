import type { SpriteMeta } from "../../data/sprites";
import { alphanumericKey } from "../../shared/names";
import { fileStem } from "../../shared/urls";

/** Baby species whose twelve-cell sheets have the sleeping and sick cells swapped. */
const BABY_SPRITE_KEYS: ReadonlySet<string> = new Set([
  "boltu",
  "fimmo",
  "gombo",
  "tinnock",
  "kokku",
  "lillub",
  "lommu",
  "mallip",
  "pebbrin",
  "pubbel",
  "puffel",
  "seddo",
  "wimmou",
]);

interface NamedSheet {
  name?: string;
  localizedName?: string;
  asset?: string;
  spriteMeta?: SpriteMeta | null;
}

/** Matches on the species' names and its image file names. */
export function isBabySprite({ name, localizedName, asset, spriteMeta }: NamedSheet): boolean {
  return [name, localizedName, asset, spriteMeta?.src].some(
    (text) =>
      typeof text === "string" && BABY_SPRITE_KEYS.has(alphanumericKey(fileStem(text.replaceAll("\\", "/")))),
  );
}
