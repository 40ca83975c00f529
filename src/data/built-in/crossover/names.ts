/**
 * Holds the ids, image names and completion record that the crossover modules share, so that
 * adventures, events and roster agree on the same strings. It imports nothing, so those modules
 * can import it without a cycle.
 */
export const ALIEN_CROSSOVER_ROSTER = "alien-crossover";
export const CROSSOVER_ASSETS_PATH = "assets/rosters/original/alien-crossover/";
export const FIRST_CONTACT_RECORD = "alien-crossover:first-contact";
export const SHIP_COMPUTER_SPEAKER = "NOVRAK";

export const CROSSOVER_BACKGROUNDS = {
  ship: "rq318.png",
  hold: "breathing-hold.png",
  medlab: "eidolon-medlab.png",
  medlabBlood: "eidolon-medlab-blood.png",
  corridor: "eidolon-corridor.png",
  kennel: "kennel-cargo.png",
  farm: "eidolon-farm-deck.png",
  engineer: "engineer-vault.png",
  trophy: "trophy-deck.png",
  garden: "white-garden.png",
  royal: "royal-chamber.png",
  nursery: "genetic-nursery.png",
  glass: "glass-menagerie.png",
  vents: "ventilation-maze.png",
  watching: "watching-room.png",
} as const;

/**
 * Taken from the keys, so a new background is a valid room at once and a misspelt one fails to
 * compile.
 */
export type Room = keyof typeof CROSSOVER_BACKGROUNDS;

/** Completes the first record, and with it the first adventure. */
export const FIRST_CONTACT_COMPLETION = {
  id: FIRST_CONTACT_RECORD,
  replayable: true,
  adventureId: "alien-incident-records",
  area: 1,
  progress: 1,
} as const;
