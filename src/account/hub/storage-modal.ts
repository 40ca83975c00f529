/*
 * Builds the storage dialog, which shows either the stored pets or the rosters to hatch from.
 * `setMode` records the current mode on the dialog element and swaps the visible sections, and the
 * hatch button reads the mode back from there. `listPets` fills the `pets` array in which the fuse
 * and delete handlers later look up ids. Work that ends the visit goes through `closeAfter`, and
 * work that changes the storage goes through `listAfter`, which lists the pets again.
 */
import type { ListedPet } from "../../cloud/client/responses";
import type { PetStorage } from "../../cloud/pets/pet-storage";
import type { RosterRecord } from "../../data/rosters";
import type { Confirmations } from "../../render/page/dialog";
import { createModal } from "../../render/page/modal";
import { latestOnly } from "../../shared/flight";
import { html } from "../../shared/markup";
import { renderRosterDetail, syncRosterFilterTabs } from "../dock/roster-picker";
import { filterRostersByFamily } from "../dock/roster-views";
import { renderErrorRow, renderList } from "./cloud-markup";
import { createCloudView } from "./cloud-view";
import { renderPetCard, renderRosterPreviewCard } from "./storage-cards";

const STATUS = "pc-status";
const PETS = "pc-pet-list";
const FILTER = "pc-roster-filter";
const PREVIEW = "pc-roster-preview";
const PICKER = "pc-roster-picker";
/**
 * The keys are the values that the filter tabs hand to `showRosters`, and "all" is also the family
 * the hatch view starts with. The values are the tab labels.
 */
const FAMILIES = { all: "All", bazok: "BAZOK", quac: "QuaColor" };

const MARKUP = html`
  <div class="modal-body cloud-panel">
    <button id="btn-hatch-new" class="button button-main" type="button" data-action="hatch-new"></button>
    <p id="${STATUS}" class="cloud-status" role="status"></p>
    <div id="${FILTER}" class="cloud-tabs" role="tablist" aria-label="Storage roster families">
      ${Object.entries(FAMILIES).map(
        ([family, label]) =>
          html`<button type="button" role="tab" data-action="filter" data-roster-filter="${family}" value="${family}">${label} <b>0</b></button>`,
      )}
    </div>
    <div id="${PREVIEW}"></div>
    <div id="${PICKER}" class="cloud-list"></div>
    <div id="${PETS}" class="cloud-list"></div>
  </div>`;

export interface StorageModalDeps {
  host: HTMLElement;
  petStorage: Pick<PetStorage, "list" | "store" | "release" | "saveActivePet">;
  hasPet(): boolean;
  /** The rosters that the player may hatch. */
  listRosters(): readonly RosterRecord[];
  wake(petId: number): Promise<unknown>;
  hatch(roster: RosterRecord): Promise<unknown>;
  /** Opens the roster selection on the device. */
  openRosters(): Promise<unknown>;
  /**
   * Names the result of fusing this pet with the partner, or returns null if there is none. The
   * text appears on the card and in the confirmation.
   */
  fusionTarget(storedPet: ListedPet): string | null;
  fuse(storedPetId: number): Promise<unknown>;
  /** Called after the stored pets have changed. */
  onChanged(): unknown;
  dialog: Pick<Confirmations, "confirm">;
  playSound(sound: "Decision"): void;
}

/** The storage as a page dialog. Returns the function that opens it. */
export function createStorageModal(deps: StorageModalDeps): () => Promise<void> {
  const { petStorage, listRosters } = deps;
  const modal = createModal({
    host: deps.host,
    id: "pc",
    title: "Storage",
    markup: String(MARKUP),
    onDismiss() {
      // The sound belongs to dismissing the dialog. `closeAfter` closes it directly and stays
      // silent here.
      deps.playSound("Decision");
      modal.close();
    },
  });
  modal.element.classList.add("cloud-modal");
  modal.closeButton.setAttribute("aria-label", "Close storage");
  const view = createCloudView(modal.element, () => {});
  // Listings can overlap, for example when the dialog is opened again during a slow one, and only
  // the latest may fill the list.
  const beginListing = latestOnly();
  // The last list that loaded successfully. A failed listing leaves it as it was.
  let pets: readonly ListedPet[] = [];
  // Remembered so that previewing a roster keeps the chosen filter.
  let family = "all";

  // Switches the visible sections and clears the status, so a message from one mode does not
  // linger in the other.
  function setMode(mode: "storage" | "hatch"): void {
    const isHatching = mode === "hatch";
    modal.element.dataset["mode"] = mode;
    for (const id of [FILTER, PREVIEW, PICKER]) view.find(id).hidden = !isHatching;
    view.find(PETS).hidden = isHatching;
    view.find("btn-hatch-new").setAttribute("aria-pressed", String(isHatching));
    view.say("btn-hatch-new", isHatching ? "Back to Storage" : "Hatch New");
    view.say(STATUS, "");
  }

  // Shows a failed listing as an error row instead of rejecting, so callers need no handling of
  // their own for it.
  async function listPets(): Promise<void> {
    const isLatest = beginListing();
    view.show(PETS, html`<div class="cloud-row cloud-empty muted">Loading</div>`);
    try {
      // The list is still worth showing if the save fails.
      await petStorage.saveActivePet().catch(() => {});
      const listed = await petStorage.list();
      // Checked before `pets` is replaced, so the array keeps matching the cards on screen.
      if (!isLatest()) return;
      pets = listed;
      // The active pet gets no target, because it is the partner that a stored pet would be fused
      // with.
      const cards = pets.map((pet) => renderPetCard(pet, pet.isActive ? null : deps.fusionTarget(pet)));
      view.show(PETS, renderList(cards, "No pets in storage."));
    } catch (error) {
      if (isLatest()) view.show(PETS, renderErrorRow(error));
    }
  }

  function showRosters(shownFamily: string, selectedId = ""): void {
    family = shownFamily;
    const rosters = filterRostersByFamily(listRosters(), family);
    // The first roster stands in when the id is not in this family. Choosing a filter tab passes
    // no id, so it moves the preview to the first roster of that family. An empty family leaves
    // `roster` undefined.
    const roster = rosters.find(({ id }) => id === selectedId) ?? rosters[0];
    setMode("hatch");
    syncRosterFilterTabs(view.find(FILTER), listRosters(), family);
    renderRosterDetail(view.find(PREVIEW), roster);
    view.show(
      PICKER,
      html`${rosters.map((one) => renderRosterPreviewCard(one, { selected: one === roster }))}`,
    );
  }

  // Takes work that has already started. If it rejects, the dialog stays open and the rejection
  // passes on to the caller.
  async function closeAfter(work: Promise<unknown>): Promise<void> {
    await work;
    modal.close();
  }

  // Refreshes this list and tells the owner at the same time, but only once the work has
  // succeeded.
  async function listAfter(work: Promise<unknown>): Promise<void> {
    await work;
    view.say(STATUS, "");
    await Promise.all([listPets(), deps.onChanged()]);
  }

  view.onAction(STATUS, {
    // Button values arrive as strings, while pet ids are numbers, hence the conversion here and in
    // the handlers below.
    activate: (id) => closeAfter(deps.wake(Number(id))),
    store: (id) => listAfter(petStorage.store(Number(id))),
    async kinvex(id) {
      const pet = pets.find((one) => one.id === Number(id));
      const target = pet && deps.fusionTarget(pet);
      // The target is worked out again on the click, so a fusion that is no longer possible ends
      // here without a question.
      if (!target) return;
      const isConfirmed = await deps.dialog.confirm({
        title: "Kinvex",
        message: `Fuse ${pet.name} with your partner into ${target}? This cannot be undone.`,
        confirmLabel: "Fuse",
        cancelLabel: "Keep both",
        tone: "danger",
      });
      if (isConfirmed) await closeAfter(deps.fuse(pet.id));
    },
    async delete(id) {
      // The name is needed only for the question. A pet without one, or one not in the list, is
      // called "this Ombrix".
      const name = pets.find((pet) => pet.id === Number(id))?.name || "this Ombrix";
      const isConfirmed = await deps.dialog.confirm({
        title: "Delete Ombrix",
        message: `Delete ${name}? This cannot be undone.`,
        confirmLabel: "Delete",
        cancelLabel: "Keep",
        tone: "danger",
      });
      if (isConfirmed) await listAfter(petStorage.release(Number(id)));
    },

    "hatch-new"() {
      // With a pet present, the choice is made on the device and this dialog closes. Without one,
      // the button flips between the two modes, and entering hatch mode starts again from all
      // families.
      if (deps.hasPet()) return closeAfter(deps.openRosters());
      return modal.element.dataset["mode"] === "hatch" ? setMode("storage") : showRosters("all");
    },
    filter: showRosters,
    "preview-roster"(id) {
      showRosters(family, id);
      view.reveal(PREVIEW);
    },
    "hatch-roster"(id) {
      // Looked up afresh among the rosters the player may hatch, so an id that is not among them
      // does nothing.
      const roster = listRosters().find((one) => one.id === id);
      return roster && closeAfter(deps.hatch(roster));
    },
  });

  // Each opening starts in storage mode. The returned promise settles when the pets have been
  // listed, not when the dialog closes.
  return function showStorageModal() {
    setMode("storage");
    modal.open();
    return listPets();
  };
}
