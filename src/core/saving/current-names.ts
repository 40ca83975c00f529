import { RENAMED_SPECIES } from "../../data/renamed-species";
import { SHEET_FOLDER } from "../../data/sprites";
import { encounteredMarker } from "../../events/scenes/discoveries";
import { slug } from "../../shared/names";
import { isRecord } from "../../shared/records";

/** Everything by which records refer to a species: its name, album marker, id and image. */
const REFERENCES: readonly ((name: string) => string)[] = [
  (name) => name,
  encounteredMarker,
  slug,
  (name) => `${SHEET_FOLDER}${slug(name)}.png`,
];

/** Pairs each reference to a renamed species with its current form. */
export const renamedReferences = (former: string, name: string) =>
  REFERENCES.map((referenceTo) => [referenceTo(former), referenceTo(name)] as const);

const CURRENT_REFERENCES: ReadonlyMap<string, string> = new Map(
  [...RENAMED_SPECIES].flatMap((names) => renamedReferences(...names)),
);

const FORMER_REFERENCES: ReadonlyMap<string, string> = new Map(
  [...CURRENT_REFERENCES].map(([former, current]) => [current, former]),
);

/**
 * Gives renamed species their current names everywhere in a value, including its keys. Whatever was sent or stored by
 * another version of the game passes through here before it is used.
 */
export function withCurrentNames<Stored>(stored: Stored): Stored;
export function withCurrentNames(stored: unknown): unknown {
  return hasFormerName(stored) ? rename(stored, CURRENT_REFERENCES) : stored;
}

/** The value as it was before any species was renamed. */
export const withFormerNames = (value: unknown) => rename(value, FORMER_REFERENCES);

/** Much faster than copying the value, since hardly any save has one. */
function hasFormerName(value: unknown): boolean {
  if (typeof value === "string") return CURRENT_REFERENCES.has(value);
  if (Array.isArray(value)) return value.some(hasFormerName);
  if (!isRecord(value)) return false;
  for (const key in value) if (CURRENT_REFERENCES.has(key) || hasFormerName(value[key])) return true;
  return false;
}

function rename(value: unknown, names: ReadonlyMap<string, string>): unknown {
  if (typeof value === "string") return names.get(value) ?? value;
  if (Array.isArray(value)) return value.map((entry) => rename(entry, names));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, entry]) => [names.get(key) ?? key, rename(entry, names)]),
  );
}
