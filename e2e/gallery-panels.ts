/*
 * Prepares panels in fixed states so that each can be looked at without clicking through to it. A
 * PANELS entry is called once with the pet, which builds the panel's state, and the drawing it
 * returns is then called for every frame. Entries for the roster selection change a new state
 * through the same functions for opening, hitting and scrolling, while the others wrap a finished
 * panel and stop its clock at a chosen time. Callbacks are stubs, so nothing is hatched, played or
 * saved from here.
 */
import { loadRosterCatalogue } from "../src/core/catalogue/roster-catalogue";
import { eggOptionsForDevice } from "../src/core/eggs/egg-options";
import type { VPet } from "../src/core/vpet";
import type { RosterRecord } from "../src/data/rosters";
import { createEggNoticePanel } from "../src/panels/overlays/egg-notice";
import { createHostPicker } from "../src/panels/overlays/host-picker";
import type { Panel } from "../src/panels/overlays/panel";
import { createWelcomePanel } from "../src/panels/overlays/welcome";
import { drawRosterSelect } from "../src/panels/roster-selection/draw";
import {
  applyRosterSelectHit,
  createRosterSelectState,
  openEggUnlockInfo,
  openRosterCategory,
  type RosterSelectState,
  scrollRosterList,
  setRosterSearchQuery,
} from "../src/panels/roster-selection/roster-selection";
import type { CanvasRenderer } from "../src/render/canvas-renderer";

/** Draws a panel over the pet's screen. */
export type PanelDrawing = (renderer: CanvasRenderer) => void;

/**
 * Awaited at the top level because the tables below read the rosters while the module loads.
 */
const { rosters } = await loadRosterCatalogue({ logger: console });

/**
 * One very long and one very short name, to test the layout at both ends. The rest is borrowed
 * from the first two rosters, with a bare record as fallback, and the ids are replaced so they
 * differ from their sources.
 */
const longNames: RosterRecord[] = ["Wendelhorn Expedition Anniversary Edition", "Ox"].map((name, index) => ({
  ...(rosters[index] ?? { id: "", startOmbrix: "", ombrixData: [] }),
  id: `long-${index}`,
  name,
  deviceType: `long-${index}`,
  icon: "devices/crossovers.png",
  eggLabel: name,
}));

/** A device whose later eggs are locked. */
const lockedRosters = rosters.map((roster, index) =>
  index === 0
    ? {
        ...roster,
        eggUnlock: { questAdventureComplete: "x", questAdventureLabel: "the crossing of Zabro Island" },
      }
    : roster,
);

/**
 * The state is created inside the returned function, so showing one entry for several hours gives
 * each preview its own, which then lasts across its frames.
 */
function selection(change: (state: RosterSelectState) => void, list = rosters): () => PanelDrawing {
  return () => {
    const state = createRosterSelectState({ rosters: list, customRosterMarketplaceEnabled: true });
    change(state);
    return (renderer) => drawRosterSelect(renderer, state);
  };
}

/**
 * The category is opened first, as the index refers to a row of the list then shown.
 */
const row = (category: string, index: number) => (state: RosterSelectState) => {
  openRosterCategory(state, category);
  applyRosterSelectHit(state, { type: "row", index });
};

const nothing = () => {};

/** Creates a panel and advances its clock by `seconds`. */
function panel(create: (now: () => number, pet: VPet) => Panel, seconds = 0): (pet: VPet) => PanelDrawing {
  // The panel is created at time 0 and the clock then jumps once, so the panel sees itself as that
  // old and stays there. For welcome, 5 becomes 5000 milliseconds.
  return (pet) => {
    let clock = 0;
    const shown = create(() => clock, pet);
    clock = seconds * 1000;
    return (renderer) => shown.draw(renderer);
  };
}

const welcome = (now: () => number) =>
  createWelcomePanel({ monotonicNow: now, playSound: nothing, onFinished: nothing });

/**
 * Makes one pet per id; the entries below use six, one and none to reach the picker's different
 * states.
 */
function hostPicker(ids: readonly number[]): (pet: VPet) => PanelDrawing {
  const asset = "assets/sprites/sheets/pyrrel.png";
  return panel(() =>
    createHostPicker({
      // Being asynchronous, the list arrives only after the panel is created, so an early frame
      // may lack it and a later one shows it.
      listPets: async () =>
        ids.map((id) => ({ id, name: "Pyrrel", isActive: false, rosterId: "bazok-v1", asset })),
      chooseHost: async () => null,
      close: nothing,
      playSound: nothing,
      logger: console,
    }),
  );
}

/** Panel states to preview, by the name that `panel=` takes. */
export const PANELS: Readonly<Record<string, (pet: VPet) => PanelDrawing>> = {
  "roster-types": selection(() => {}),
  "roster-list": selection((state) => openRosterCategory(state, "official")),
  "roster-search": selection((state) => {
    openRosterCategory(state, "official");
    setRosterSearchQuery(state, "quavel bolvane");
    state.searchFocused = true;
  }),
  "roster-none": selection((state) => {
    openRosterCategory(state, "official");
    setRosterSearchQuery(state, "nobody");
  }),
  "roster-custom": selection((state) => openRosterCategory(state, "custom")),
  "roster-long": selection(
    (state) => {
      // The list passed below holds the long names twice to make it longer, and the second copies
      // get ids such as long-0b to keep them distinct.
      openRosterCategory(state, "official");
      scrollRosterList(state, 30);
      state.hoverHit = { type: "row", index: 2 };
    },
    [...rosters, ...longNames, ...longNames.map((roster) => ({ ...roster, id: `${roster.id}b` }))],
  ),
  "roster-detail": selection(row("original", 0)),
  "roster-detail-long": selection(row("official", 2), [...rosters, ...longNames]),
  "roster-egg": selection(row("official", 0)),
  "roster-egg-wait": selection((state) => {
    // row returns a function that changes the state, hence the second call.
    row("official", 1)(state);
    state.loading = true;
  }),
  "roster-locked": selection((state) => {
    row("official", 0)(state);
    state.selectedEggIndex = 0;
    state.hoverHit = { type: "hatch" };
  }, lockedRosters),
  "roster-locked-info": selection((state) => {
    row("official", 0)(state);
    state.selectedEggIndex = 0;
    openEggUnlockInfo(state);
  }, lockedRosters),
  "egg-unlocked": panel(() => {
    // Falls back to the first roster if this id is missing, and shows just the first egg of the
    // device.
    const [egg] = eggOptionsForDevice(rosters.find(({ id }) => id === "quac-vnt") ?? rosters[0]!);
    return createEggNoticePanel({ egg: egg!, deviceName: "Quavel" }, nothing);
  }),
  "host-picker": hostPicker([4, 8, 15, 16, 23, 42]),
  "host-question": hostPicker([12345678]),
  "host-none": hostPicker([]),
  "welcome-silent": panel(welcome),
  "welcome-speaks": panel(welcome, 1),
  welcome: panel(welcome, 5),
};
