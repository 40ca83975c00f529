/** Names come from records whose fields may be missing; a missing name gives an empty key. */
type Name = string | null | undefined;

const COMBINING_MARKS = /[\u0300-\u036f]/g;
const NON_ASCII = /[^ -~]/;

/** Ignores case and surrounding whitespace. */
export function trimmedKey(name: Name): string {
  return (name ?? "").trim().toLowerCase();
}

/** Like `trimmedKey`, but also ignores accents. For search fields. */
export function searchKey(name: Name): string {
  return trimmedKey(name?.normalize("NFD").replace(COMBINING_MARKS, ""));
}

/** Keeps only a-z and 0-9; accented letters are dropped. */
export function alphanumericKey(name: Name): string {
  return (name ?? "").toLowerCase().replace(/[^a-z0-9]/g, "");
}

/** Like `alphanumericKey`, but an accented letter counts as its base letter. */
export function speciesKey(name: Name): string {
  return alphanumericKey(foldAccents(name));
}

/** Lower-case words joined by single hyphens; an accented letter acts as a separator. */
export function slug(name: Name): string {
  return trimmedKey(name)
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
}

/** Like `slug`, but an accented letter counts as its base letter. */
export function foldedSlug(name: Name): string {
  return slug(foldAccents(name));
}

/** The id of a species known only by its name: "MetalFang2X" gives "metal-fang2-x". */
export function speciesSlug(name: Name): string {
  const plain = (name ?? "").normalize("NFD").replace(COMBINING_MARKS, "");
  return slug(plain.replace(/([a-z0-9])([A-Z])/g, "$1-$2"));
}

function foldAccents(name: Name): string {
  if (!name || !NON_ASCII.test(name)) return name ?? "";
  return name.normalize("NFKD").replace(COMBINING_MARKS, "");
}
