import { RENAMED_SPECIES } from "../../data/renamed-species";

/** Matches whole JSON strings, with the album's mark for a species that was only met. */
const FORMER_NAME = new RegExp(`"(__encountered__:)?(${[...RENAMED_SPECIES.keys()].join("|")})"`, "g");

/** Gives renamed species their current names everywhere in a stored value, including its keys. */
export function withCurrentNames<Stored>(stored: Stored): Stored {
  const text = JSON.stringify(stored) ?? "";
  const current = text.replace(
    FORMER_NAME,
    (_, mark = "", former) => `"${mark}${RENAMED_SPECIES.get(former)}"`,
  );
  return current === text ? stored : JSON.parse(current);
}
