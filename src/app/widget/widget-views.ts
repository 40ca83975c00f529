/*
 * Builds the three views that only the widget shows: vitals, evolution candidates and the field
 * guide. Each builder turns the pet into plain data, reusing the rows of the status panels where
 * it can. createWidgetViews serializes the results as JSON and keeps them in two caches, because
 * the guide and the other views go stale for different reasons.
 */
import { rosterLabel } from "../../core/catalogue/roster-labels";
import { compareText, discoveryStatus, petUnlocks, speciesDisplayName } from "../../core/field-guide/entries";
import type { VPet } from "../../core/vpet";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { SpeciesEntry } from "../../data/rosters";
import type { AttributeValues } from "../../panels/page-attributes";
import { chartRequirementItems, sortChartBranches } from "../../panels/status/evolution-chart";
import { facts, mainValues } from "../../panels/status/vitals-page";
import { getEvolutionVitalsRows } from "../../panels/status/vitals-rows";
import { distinctBy } from "../../shared/lists";
import { memoLatest } from "../../shared/memo";
import { alphanumericKey } from "../../shared/names";
import { clamp, toInteger } from "../../shared/numbers";

// The Android widget parses these views: their fields are an external interface.

const MAX_CANDIDATES = 32;
const MAX_REQUIREMENTS = 64;
const MAX_GUIDE_ENTRIES = 128;

const SEPARATOR = { kind: "separator" };

/**
 * Hearts are cut to whole numbers from 0 to FULL_HEARTS, so 2.7 gives "2". A main value without
 * hearts is shown by its text instead.
 */
export function buildVitalsRows(pet: VPet) {
  return [
    ...mainValues(pet, pet.effort).map(({ label, hearts, text }) =>
      hearts === undefined
        ? { kind: "value", label: `${label}:`, value: text }
        : { kind: "heart", label: `${label}:`, value: String(clamp(toInteger(hearts), 0, FULL_HEARTS)) },
    ),
    SEPARATOR,
    ...facts(pet).map(({ label, value }) => ({ kind: "inline", label: `${label}:`, value })),
    SEPARATOR,
    ...getEvolutionVitalsRows(pet).map(({ label, value, button }) => ({
      kind: "metric",
      label,
      value,
      buttonText: button?.text ?? "",
      disabled: button?.disabled ?? false,
    })),
  ];
}

/**
 * An empty format is skipped just like a missing one, so the result is never empty.
 */
function sheetFormat(pet: VPet, species: SpeciesEntry | undefined): string {
  return species?.spriteProfile?.format || species?.format || pet.format || "BAZOK";
}

/** Unlike the status window's chart, this lists story and encounter routes too. */
export function buildEvolutionView(pet: VPet) {
  // Sorting comes before the cut, so a long list loses the candidates at its far end.
  const branches = sortChartBranches(pet.getEvolutionStatus().branches).slice(0, MAX_CANDIDATES);
  const candidates = branches.map((branch) => {
    // Names are compared by key, so spelling differences such as a hyphen do not matter. A branch
    // without a matching species is still listed, with its own asset or none.
    const species = pet.ombrixData.find(({ name }) => alphanumericKey(name) === alphanumericKey(branch.name));
    return {
      name: branch.name || "OMBRIX",
      asset: branch.asset || species?.asset || "",
      format: sheetFormat(pet, species),
      met: branch.isReady,
      locked: branch.locked,
      percent: branch.readiness.percent,
      requirements: chartRequirementItems(branch)
        .slice(0, MAX_REQUIREMENTS)
        .map((item) => ({ summary: "", ...item })),
    };
  });
  return { timeLabel: pet.getEvolutionFormattedTime(), candidates };
}

export function buildFieldGuideView(pet: VPet) {
  const { rosterId, rosterSettings } = pet;
  // Joins the recorded unlocks with those that follow from the pet's present state, such as
  // recruited friends.
  const unlocks = new Set([...pet._fieldGuideUnlocks, ...petUnlocks(pet)]);
  // Drops stage 0 and names without a usable key. The filter returns a new array, so sorting does
  // not reorder the roster's own list.
  const sorted = (rosterSettings.ombrixData ?? pet.ombrixData)
    .filter(({ stage, name }) => stage > 0 && alphanumericKey(name))
    .sort((one, other) => one.stage - other.stage || compareText(one.name, other.name));
  // Duplicates go before the cut, so they do not use up places among the 128 entries.
  const entries = distinctBy(sorted, ({ name }) => alphanumericKey(name))
    .slice(0, MAX_GUIDE_ENTRIES)
    .map((species) => ({
      name: speciesDisplayName(species),
      asset: species.asset ?? "",
      format: sheetFormat(pet, species),
      stage: species.stage,
      ...discoveryStatus(unlocks, species.name),
    }));
  return { rosterId, rosterName: rosterLabel({ ...rosterSettings, id: rosterId }), entries };
}

/** Returns the views as canvas attributes. The guide is rebuilt when its inputs change, the others once a second. */
export function createWidgetViews(): (pet: VPet, now: number) => AttributeValues {
  const cachedGuide = memoLatest<AttributeValues>();
  const cachedStatus = memoLatest<AttributeValues>();
  return (pet, now) => {
    const unlocks = pet._fieldGuideUnlocks;
    // Unlocks are pushed into the same array, so its identity alone would not reveal a new one;
    // the length does. The joined text covers unlocks derived from the pet. The status key is the
    // whole second: 1999 gives 1 and 2000 gives 2.
    return {
      ...cachedGuide([pet, unlocks, unlocks.length, petUnlocks(pet).join()], () => {
        const { rosterName, entries } = buildFieldGuideView(pet);
        return { widgetFieldGuideRosterName: rosterName, widgetFieldGuideEntries: JSON.stringify(entries) };
      }),
      ...cachedStatus([Math.floor(now / 1000)], () => ({
        widgetVitalRows: JSON.stringify(buildVitalsRows(pet)),
        widgetEvolution: JSON.stringify(buildEvolutionView(pet)),
      })),
    };
  };
}
