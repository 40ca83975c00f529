/*
 * Builds the markup of the field guide dialog: its filters, the progress summary, the sections and
 * the cards. The work is split in two, as `renderFieldGuide` outputs group headings with empty
 * grids and `fieldGuideCards` yields the cards to fill them, one group at a time. Both get their
 * groups from `groupSlotsByCategory` and `groupsOf`, so they agree only when called with the same
 * slots and sort order. A card starts with its first variant, and `renderFieldGuideVariant` can
 * build the others later by index.
 */
import { rosterAssetUrl } from "../../core/catalogue/roster-assets";
import { rosterLabel } from "../../core/catalogue/roster-labels";
import {
  compareText,
  FIELD_GUIDE_CATEGORIES,
  type FieldGuideEntry,
  fieldGuideEntries,
  fieldLabel,
  type GuideSource,
  rosterField,
  speciesDisplayName,
  stageLabelOf,
  visibleRosters,
} from "../../core/field-guide/entries";
import {
  countFound,
  type FieldGuideSlot,
  type GuideSort,
  groupSlotsByCategory,
} from "../../core/field-guide/slots";
import { distinctBy, groupBy } from "../../shared/lists";
import { html, type Markup } from "../../shared/markup";

/**
 * The value identifies an option or a group, while the label is what the reader sees.
 */
type Option = readonly [value: string, label: string];

/** The group that a card is listed under, by sort order. */
const GROUPS: Record<GuideSort, (slot: FieldGuideSlot) => Option> = {
  stage: ({ stage, stageLabel }) => [String(stage), stageLabel],
  // The first letter decides the group, so " kovo" goes under "K" and a blank name under "#".
  alpha: ({ name }) => sameLabel(name.trim().charAt(0).toUpperCase() || "#"),
  roster: ({ rosterId, rosterName }) => [rosterId, rosterName],
};

/**
 * An `undefined` value becomes an empty string for both parts.
 */
function sameLabel(value = ""): Option {
  return [value, value];
}

/**
 * Joins the names whose flag is true, so `{ locked: true, owned: false }` gives "locked".
 */
function classes(flags: Record<string, boolean>): string {
  return Object.keys(flags)
    .filter((name) => flags[name])
    .join(" ");
}

/**
 * Duplicates are recognised by value, but the order follows the label.
 */
function uniqueSortedOptions(options: readonly Option[]): Option[] {
  return distinctBy(options, ([value]) => value).sort(([, one], [, other]) => compareText(one, other));
}

export function renderFieldGuideFilters(source: GuideSource): Markup {
  const rosters = visibleRosters(source.rosters, source.viewerUserId);
  const entries = fieldGuideEntries(source);
  const select = (id: string, name: string, options: readonly Option[]) =>
    html`<select id="field-guide-${id}" name="${name}" aria-label="${name}">${options.map(
      ([value, label]) => html`<option value="${value}">${label}</option>`,
    )}</select>`;
  // Puts the "all" choice first, which makes it the one selected at the start. The sort list goes
  // through `select` directly because it has no such choice.
  const filter = (name: string, all: string, options: readonly Option[]) =>
    select(`${name}-filter`, name, [["all", all], ...options]);
  const categories = FIELD_GUIDE_CATEGORIES.map(({ id, label }): Option => [id, label]);
  const fields = rosters.map((roster): Option => [rosterField(roster), fieldLabel(roster)]);
  const names = rosters.map((roster): Option => [roster.id, rosterLabel(roster)]);
  const stages = entries.map((entry): Option => [String(entry.stage), stageLabelOf(entry)]);
  const attributes = entries.map(({ attribute }) => sameLabel(attribute));
  // Fields, stages and attributes repeat across rosters and entries, so they are reduced and
  // sorted. Categories and rosters keep the order of their source lists.
  return html`${[
    filter("category", "All categories", categories),
    filter("field", "All fields", uniqueSortedOptions(fields)),
    filter("roster", "All rosters", names),
    filter("stage", "All stages", uniqueSortedOptions(stages)),
    filter("attribute", "All attributes", uniqueSortedOptions(attributes)),
    select("sort", "sort", Object.entries({ stage: "Stage", alpha: "Alphabet", roster: "Roster" })),
  ]}`;
}

/** The cards of each group follow later, from `fieldGuideCards`. */
export function renderFieldGuide(slots: readonly FieldGuideSlot[], sort: GuideSort): Markup {
  const found = countFound(slots);
  // With 40 slots of which 12 are found, the counters read Found 12, Missing 28 and Entries 40.
  const counters = Object.entries({ Found: found, Missing: slots.length - found, Entries: slots.length });
  const categories = groupSlotsByCategory(slots).map(
    ({ id, label, slots: members }) => html`
      <section class="field-guide-category" data-field-guide-category="${id}">
        <h3>${label}</h3>${renderGroups(members, sort)}
      </section>`,
  );
  return html`
    <div class="field-guide-summary" role="group" aria-label="Field guide progress">
      ${counters.map(([caption, count]) => html`<div><strong>${count}</strong> <span>${caption}</span></div>`)}
    </div>
    ${slots.length > 0 ? categories : html`<p class="cloud-row cloud-empty muted">No entries match these filters.</p>`}`;
}

/**
 * Groups by the value of the option, not its label, so two rosters with the same name stay apart.
 */
function groupsOf(slots: readonly FieldGuideSlot[], sort: GuideSort) {
  return [...groupBy(slots, (slot) => GROUPS[sort](slot)[0]).values()];
}

function renderGroups(slots: readonly FieldGuideSlot[], sort: GuideSort): Markup[] {
  // The grid is left empty for `fieldGuideCards`. `--cards` gives the style sheet the final number
  // of cards before they exist.
  return groupsOf(slots, sort).map(
    (members) => html`
      <section class="field-guide-group" style="--cards: ${members.length}">
        <h4>${GROUPS[sort](members[0])[1]} <span class="field-guide-group-count">${members.length}</span></h4>
        <div class="field-guide-grid"></div>
      </section>`,
  );
}

/** The cards of one group after another, in the order in which `renderFieldGuide` lists the groups. */
export function* fieldGuideCards(slots: readonly FieldGuideSlot[], sort: GuideSort): Generator<Markup> {
  // Yields once per group across all categories, so the nth result belongs in the nth empty grid
  // of the dialog. Being a generator, it builds a group's cards only when the next value is asked
  // for, which lets the caller spread the work.
  for (const category of groupSlotsByCategory(slots)) {
    for (const members of groupsOf(category.slots, sort)) yield html`${members.map(renderFieldGuideCard)}`;
  }
}

function renderFieldGuideCard(slot: FieldGuideSlot): Markup {
  // `owned` wins over `unlocked` in the card's state text, although the two classes are set
  // independently.
  const { key, owned, unlocked, variants } = slot;
  // The other variants are built when their dots are pressed: together they have most of the dialog's elements.
  return html`<article class="field-guide-card ${classes({ locked: !unlocked, owned })}"
    data-field-guide-card data-species-key="${key}"
    ><span class="field-guide-state">${owned ? "Owned" : unlocked ? "Found" : "Missing"}</span>${[
      renderFieldGuideVariant(variants[0], 0),
      variants.length > 1 ? renderVariantDots(slot) : null,
    ]}</article>`;
}

function renderVariantDots({ name, variants }: FieldGuideSlot): Markup {
  // A dot's index is the variant's position in `slot.variants`, and the same number marks the
  // variant's panel. The first dot starts out pressed because the first variant is the one already
  // rendered.
  const dots = variants.map(
    ({ rosterName }, index) =>
      html`<button type="button" class="${classes({ active: index === 0 })}" data-field-guide-variant="${index}"
        aria-label="${rosterName}" aria-pressed="${String(index === 0)}"></button>`,
  );
  return html`<div class="field-guide-variant-dots" role="group" aria-label="${name} variations">${dots}</div
    ><span class="field-guide-variant-count">${countFound(variants)}/${variants.length} variants</span>`;
}

/**
 * `index` must be the variant's position in its slot. Any index other than 0 gives a panel without
 * the active class, so whoever adds such a panel has to activate it.
 */
export function renderFieldGuideVariant(entry: FieldGuideEntry, index: number): Markup {
  const { roster, spriteCandidates, asset, attribute, basePower, owned, unlocked } = entry;
  // An empty candidate list counts as none, and the entry's single asset is used instead.
  const paths = spriteCandidates?.length ? spriteCandidates : [asset];
  // The first path is the sprite's address and the rest become fallbacks in the same order, joined
  // with "|". Three candidates thus give one address and two fallbacks.
  const [url, ...fallbacks] = paths.map((path) => rosterAssetUrl(roster, path));
  const sprite = html`<canvas class="field-guide-sprite" width="58" height="58" aria-hidden="true"
    data-sprite-url="${url}" data-sprite-fallbacks="${fallbacks.join("|")}"></canvas>`;
  // Empty tags are dropped below. The check for a finite number leaves out a missing power but
  // keeps 0, as "Power 0" is not an empty string.
  const tags = [
    stageLabelOf(entry),
    attribute,
    fieldLabel(roster),
    Number.isFinite(basePower) ? `Power ${basePower}` : "",
  ];
  return html`<div class="field-guide-variant ${classes({ active: index === 0, locked: !unlocked, owned })}"
    data-field-guide-panel="${index}"
    ><div class="field-guide-sprite-frame">${url ? sprite : null}</div
    ><strong>${speciesDisplayName(entry)}</strong><span>${entry.rosterName}</span
    ><ul>${tags.filter(Boolean).map((tag) => html`<li>${tag}</li>`)}</ul></div>`;
}
