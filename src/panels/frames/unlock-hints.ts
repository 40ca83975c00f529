import {
  type BackdropRecord,
  type FrameRecord,
  type FrameUnlockSource,
  ZABRO_ISLAND_ADVENTURE_ID,
} from "../../data/built-in/frames";

export const DEFAULT_HINT = "UNLOCK IN GAME";

/** By the part of a roster id that follows its device line. */
const ROSTER_DISPLAY_NAMES: Readonly<Record<string, string>> = {
  bvn: "BOLVANE",
  kdt: "KORDETH",
  gln: "GORLUN",
  fwn: "FAYWEN",
  vnt: "VINTOR",
  zlm: "ZALMOR",
  qmr: "QUENMAR",
  wrd: "WARDO",
  zov: "ZOVRIN",
  grv: "GRAVOK",
  fvr: "FENVAR",
};

function rosterUnlockLabel(rosterId: string): string {
  const [line, edition = ""] = rosterId.split("-");
  if (line === "bazok") return `OMBRIX VER.${edition.slice(1)}`;
  const name = ROSTER_DISPLAY_NAMES[edition] ?? edition.toUpperCase();
  return line === "quaz" ? `QUAVEL Z ${name}` : name;
}

/** `scene` names the area of a quest source. */
function phraseOf(source: FrameUnlockSource, scene: string): string {
  switch (source.type) {
    case "first-hatch":
      return `HATCH ${rosterUnlockLabel(source.rosterId)}`;
    case "roster-ownership":
      return `OWN ${rosterUnlockLabel(source.rosterId)}`;
    case "roster-family-ownership":
      return `OWN ANY ${source.familyLabel} ROSTER`;
    case "quest-area-clear":
      return `CLEAR ${scene} IN QUEST PATH`;
    case "quest-adventure-complete":
      return source.adventureId === ZABRO_ISLAND_ADVENTURE_ID
        ? "CLEAR ALL OF ZABRO ISLAND"
        : "CLEAR THE ENTIRE QUEST PATH";
    case "quest-adventures-complete":
      return "CLEAR ALL SIX GINTRA CONTINENT QUEST PATHS";
    case "quest-encounter-defeat":
      return `DEFEAT ${source.encounterName.toUpperCase()} IN ${source.areaLabel}`;
  }
}

/** Lists every way to earn the frame. */
export function frameUnlockHint({ unlockSources, backgroundLabel }: FrameRecord): string {
  return unlockSources.map((source) => phraseOf(source, backgroundLabel)).join(" OR ") || DEFAULT_HINT;
}

/** Names one way to earn the backdrop, preferring any other to a quest area. */
export function backdropUnlockHint({ unlockSources, label }: BackdropRecord): string {
  const source = unlockSources.find(({ type }) => type !== "quest-area-clear") ?? unlockSources[0];
  return source ? phraseOf(source, label) : DEFAULT_HINT;
}
