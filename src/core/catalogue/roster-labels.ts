import type { RosterRecord } from "../../data/rosters";
import { trimmedKey } from "../../shared/names";

/** The short label of each edition by roster id. */
const ROSTER_LABELS: ReadonlyMap<string, string> = new Map([
  ["wendal", "Ombrix Quorl Wars"],
  ["zurgo", "Tholgrath 70th Edition"],
  ["quac-bvn", "Bolvane"],
  ["quac-kdt", "Kordeth"],
  ["quac-gln", "Gorlun"],
  ["quac-fwn", "Faywen"],
  ["quac-vnt", "Vintor"],
  ["quac-zlm", "Zalmor"],
  ["quac-qmr", "Quenmar"],
  ["quac-wrd", "Wardo"],
  ["fandu20-fula", "Fula"],
  ["fandu20-buru", "Buru"],
  ["fandu20-foma", "Foma"],
  ["fandu20-bedo", "Bedo"],
  ["fandu20-beno", "Beno"],
  ["fandu20-fese", "Fese"],
  ["fandu20-lorvek", "Lorvek"],
  ["fandu20-nerrit", "Nerrit"],
  ["fandu20-binu", "BINU"],
  ["fandu20-fida", "Fida"],
  ["qua20-g20", "Gorlun Ver.20th"],
  ["qua20-z20", "Zalmor Ver.20th"],
  ["qua20-fula", "Fula"],
  ["qua20-biso", "Biso"],
  ["qua20-fonu", "Fonu"],
  ["qua20-femu", "Femu"],
  ["qua20-fero", "Fero"],
  ["qua20-fotu", "Fotu"],
  ["qua20-k", "K"],
  ["qua20-fida", "Fida"],
  ["qua20-fodu", "Fodu"],
  ["qua20-fatu", "Fatu"],
  ["qua20-binu", "BINU"],
]);

const COLOUR_EDITIONS = [...ROSTER_LABELS].flatMap(([id, label]) => (id.startsWith("quac-") ? label : []));

/** Stripped from labels, because the device name is already shown next to them. */
const LINE_PREFIXES = [/^Ombrix Color\s*/i, /^Quavel Color\s*/i, /^Ombrix 20th\s*/i, /^Quavel 20th\s*/i];

/** Published rosters may use name fields that built-in ones do not have. */
type NamedRoster = Partial<Pick<RosterRecord, "id" | "name" | "eggLabel">> & {
  displayName?: string;
  routeLabel?: string;
};

/** Returns the display label for a roster or a roster id. */
export function rosterLabel(roster: NamedRoster | string): string {
  const named: NamedRoster = typeof roster === "string" ? { id: roster } : roster;
  const id = trimmedKey(named.id);
  const version = /^bazok-v0?(\d+)$/.exec(id)?.[1];
  if (version) return `Version ${version}`;
  const known = ROSTER_LABELS.get(id);
  if (known) return known;
  const name = named.displayName || named.eggLabel || named.routeLabel || named.name || named.id || "Roster";
  return LINE_PREFIXES.reduce((text, prefix) => text.replace(prefix, ""), withSingleSpaces(name))
    .replace(/^Ver\.?\s*(\d+)$/i, "Version $1")
    .trim();
}

/** The label of the roster's starting egg. */
export function eggRouteLabel(roster: NamedRoster): string {
  return rosterLabel(roster) || "Egg";
}

/** Abbreviates a roster name to fit on a card. */
export function shortRosterName(name: string): string {
  const plain = withSingleSpaces(name);
  const edition = COLOUR_EDITIONS.find((label) => trimmedKey(plain) === trimmedKey(`Quavel Color ${label}`));
  if (edition) return `QuaC ${edition}`;
  return plain
    .replace(/^Ombrix Color\s*/i, "BAZOK ")
    .replace(/^Quavel Color\s*/i, "QuaC ")
    .trim();
}

function withSingleSpaces(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}
