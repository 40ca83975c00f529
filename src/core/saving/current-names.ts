import { RENAMED_SPECIES } from "../../data/renamed-species";
import { isRecord } from "../../shared/records";

/** The album's mark for a species that was only met. */
const MARK = "__encountered__:";

/** Matches whole JSON strings. */
const FORMER_NAME = new RegExp(`"(${MARK})?(${[...RENAMED_SPECIES.keys()].join("|")})"`, "g");

/** Gives renamed species their current names everywhere in a stored value, including its keys. */
export function withCurrentNames<Stored>(stored: Stored): Stored {
  if (!holdsFormerName(stored)) return stored;
  const current = JSON.stringify(stored).replace(
    FORMER_NAME,
    (_, mark = "", former) => `"${mark}${RENAMED_SPECIES.get(former)}"`,
  );
  return JSON.parse(current);
}

/** Much faster than going through the JSON, since hardly any save has one. */
function holdsFormerName(value: unknown): boolean {
  if (typeof value === "string") return isFormerName(value);
  if (Array.isArray(value)) return value.some(holdsFormerName);
  if (!isRecord(value)) return false;
  for (const key in value) if (isFormerName(key) || holdsFormerName(value[key])) return true;
  return false;
}

function isFormerName(text: string): boolean {
  return RENAMED_SPECIES.has(text.startsWith(MARK) ? text.slice(MARK.length) : text);
}
