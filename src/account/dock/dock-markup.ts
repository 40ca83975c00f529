/*
 * Turns pets and rosters into the markup of the dock's two views: a summary with pet cards, or an
 * introduction for an account without pets. The functions only build markup and attach no
 * listeners; the dock controller inserts the result, finds the buttons in it and paints the sprite
 * canvases. Rosters are looked up by id, and a pet whose roster is unknown still gets a card.
 */
import type { ListedPet } from "../../cloud/client/responses";
import { rosterAssetUrl } from "../../core/catalogue/roster-assets";
import { shortRosterName } from "../../core/catalogue/roster-labels";
import type { RosterRecord } from "../../data/rosters";
import { html, type Markup } from "../../shared/markup";
import {
  countRostersByFamily,
  daySceneUrl,
  deviceIcon,
  figureList,
  filterRostersByFamily,
  rosterKind,
} from "./roster-views";

const PREVIEW_COUNT = 4;

export function summaryStrip(pets: readonly ListedPet[], rosters: readonly RosterRecord[]): Markup {
  const active = pets.filter(({ isActive }) => isActive).length;
  // Pets that share a roster count as one device, and pets without a roster id are left out.
  const rosterIds = new Set(pets.map(({ rosterId }) => rosterId).filter(Boolean));
  // Counts the known rosters in use, or the distinct ids if none is known. Pets on "a" and "b"
  // give 1 when only "a" is listed, and 2 when the list is empty.
  const devices = rosters.filter(({ id }) => rosterIds.has(id)).length || rosterIds.size;
  return figureList(
    [
      [pets.length, pets.length === 1 ? "partner" : "partners"],
      [active, "active"],
      [pets.length - active, "stored"],
      [devices, devices === 1 ? "device" : "devices"],
    ],
    "Stable summary",
  );
}

export function petCard(pet: ListedPet, rosters: readonly RosterRecord[]): Markup {
  // The pet's own fields win over those of its summary, and a default applies only where the
  // merged value is undefined.
  const { name = "Unknown", stage = 0, asset, rosterId, eggRosterId } = { ...pet.summary, ...pet };
  const { wins = 0, battles = 0, winRatio = 0 } = pet.summary ?? {};
  const roster = rosters.find(({ id }) => id === rosterId);
  // The sprite's address is built from the egg's roster when that is listed, otherwise from the
  // pet's current one.
  const eggRoster = rosters.find(({ id }) => id === eggRosterId) ?? roster;
  const rosterName = roster?.name || rosterId || "Unknown roster";
  const sprite =
    asset && eggRoster
      ? html`<canvas class="dock-pet-sprite-canvas" width="64" height="64" role="img" aria-label="${name}"
          data-sprite-url="${rosterAssetUrl(eggRoster, asset)}"></canvas>`
      : null;
  // The value carries the pet's id, by which the dock finds this button to attach its click
  // handler.
  return html`
    <button type="button" class="dock-pet-card${pet.isActive ? " active" : ""}" value="${pet.id}">
      <span class="dock-scene">${roster && html`<img alt="" src="${daySceneUrl(roster)}">`}${sprite}</span>
      <span class="dock-pet-facts">
        <strong>${name} ${pet.isActive ? html`<mark>Active</mark>` : null}</strong>
        <span title="${rosterName}">${deviceIcon(roster)}${shortRosterName(rosterName)}</span>
        <span>Stage ${stage} · ${wins}/${battles} wins · ${winRatio}%</span>
      </span>
    </button>`;
}

function pickOnboardingRosters(rosters: readonly RosterRecord[]): RosterRecord[] {
  const firstTwo = (family: string) => filterRostersByFamily(rosters, family).slice(0, 2);
  // Two of each family come first, then the rest fill up; the Set keeps the first place of a
  // repeated roster. With b1, b2, b3 and q1 listed in that order, the result is b1, b2, q1, b3.
  return [...new Set([...firstTwo("bazok"), ...firstTwo("quac"), ...rosters])].slice(0, PREVIEW_COUNT);
}

export function onboardingView(rosters: readonly RosterRecord[]): Markup {
  const counts = countRostersByFamily(rosters);
  // Adds up the entries of each roster, so eggs count too, and a species listed in two rosters
  // counts twice.
  const species = rosters.reduce((sum, { ombrixData }) => sum + ombrixData.length, 0);
  const previews = pickOnboardingRosters(rosters).map(
    (roster) => html`
      <li data-device-type="${rosterKind(roster).toLowerCase()}">
        <button type="button">
          <span class="dock-scene"><img alt="" src="${daySceneUrl(roster)}">${deviceIcon(roster)}</span>
          ${shortRosterName(roster.name || roster.id)}
          <small>${rosterKind(roster).toUpperCase()}</small>
        </button>
      </li>`,
  );
  // The device total can exceed the two family figures, as a roster of neither family counts only
  // there.
  const figures = [
    [counts.all, "devices"],
    [species, "species"],
    [counts.bazok, "BAZOK"],
    [counts.quac, "QuaColor"],
  ] as const;
  return html`
    <div class="dock-onboarding">
      <p class="dock-eyebrow">Stable 00</p>
      <h2>Your stable is empty</h2>
      <p>Choose a device roster and hatch your first partner. Its progress will stay linked to your cloud account.</p>
      <h3 class="dock-eyebrow">DEVICE DATABASE</h3>
      <ul class="dock-previews" aria-label="Available device rosters">${previews}</ul>
      <p><b>ROSTER LINK ONLINE</b> SELECT A DEVICE TO BEGIN</p>
      ${figureList(figures, "Device database")}
      <p><b>CLOUD SAVE READY</b> Create a V-Pet to initialize partner data.</p>
    </div>`;
}
