import type { SpriteMeta } from "../../data/sprites";
import { fileStem } from "../../shared/addresses";
import { alphanumericKey } from "../../shared/names";

/** First-stage species whose sheets of twelve cells have the sleeping and the sick cells the other way round. */
const BABY_SPRITE_KEYS: ReadonlySet<string> = new Set([
  "boltu",
  "fimmo",
  "gombo",
  "klinkum",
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

/** Told by the species' names and by the files of its picture. */
export function isBabySprite({ name, localizedName, asset, spriteMeta }: NamedSheet): boolean {
  return [name, localizedName, asset, spriteMeta?.src].some(
    (text) =>
      typeof text === "string" && BABY_SPRITE_KEYS.has(alphanumericKey(fileStem(text.replaceAll("\\", "/")))),
  );
}
