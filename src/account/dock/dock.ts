/*
 * Builds the stable page inside the host and runs it: showing it loads the pets, and choosing one
 * or creating another leads away from it. Each load replaces the list's markup and then attaches
 * the click handlers to the new elements. Both ways out go through one function, which allows a
 * single action at a time and hides the page only on success.
 */
import "./dock.css";
import type { ListedPet } from "../../cloud/client/responses";
import type { RosterRecord } from "../../data/rosters";
import { paintSpriteCanvases } from "../../render/page/sprite-canvas";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { html } from "../../shared/markup";
import { onboardingView, petCard, summaryStrip } from "./dock-markup";

export interface PetDockDeps {
  host: HTMLElement;
  rosters: readonly RosterRecord[];
  listPets(): Promise<readonly ListedPet[]>;
  /** The dock closes when either of these resolves, and shows the error when it rejects. */
  onSelectPet(pet: ListedPet): Promise<unknown>;
  onCreatePet(): Promise<unknown>;
  logger: Logger;
}

/** The "Partner Stable": a page that lists the account's pets, to continue with one or create another. */
export function createPetDockController({
  host,
  rosters,
  listPets,
  onSelectPet,
  onCreatePet,
  logger,
}: PetDockDeps) {
  const screen = document.createElement("section");
  Object.assign(screen, { id: "vpet-dock-screen", hidden: true, ariaLabel: "Partner Stable" });
  screen.innerHTML = `
    <header>
      <div><p class="dock-eyebrow">Cloud link</p><h1>Partner Stable</h1><p class="dock-ready">CLOUD READY</p></div>
      <button id="btn-dock-create" class="button button-main" type="button">CREATE V-PET</button>
    </header>
    <p class="dock-toolbar"><b>PARTNER REGISTRY</b> <span id="vpet-dock-status" role="status"></span></p>
    <div id="vpet-dock-list"></div>`;
  host.append(screen);
  const list = screen.querySelector("#vpet-dock-list")!;
  const status = screen.querySelector("#vpet-dock-status")!;
  // The header's button is the first on the page, and the list is still empty at this point.
  const create = screen.querySelector("button")!;
  // Shared by pet choice and creation, so neither can start while the other is pending.
  let isLeaving = false;

  async function leave(text: string, action: () => Promise<unknown>): Promise<void> {
    if (isLeaving) return;
    isLeaving = true;
    status.textContent = text;
    try {
      await action();
      screen.hidden = true;
      // Hands the keyboard focus to the game without scrolling to it; nothing happens if the
      // canvas does not exist.
      document.getElementById("gameCanvas")?.focus({ preventScroll: true });
    } catch (error) {
      status.textContent = errorMessage(error);
    }
    // Reached after success and failure alike, so the user can try again or use the dock when it
    // is next shown.
    isLeaving = false;
  }

  // The empty text clears an error left by an earlier attempt.
  const startCreation = () => leave("", onCreatePet);

  function showPets(pets: readonly ListedPet[]): void {
    const cards = pets.map((pet) => petCard(pet, rosters));
    list.innerHTML = String(
      pets.length > 0 ? html`${summaryStrip(pets, rosters)}${cards}` : onboardingView(rosters),
    );
    for (const pet of pets) {
      const choose = () => leave(`Loading ${pet.name || "V-Pet"}`, () => onSelectPet(pet));
      // Looks the card up by the id in its value, which ties each handler to its own pet.
      list.querySelector(`[value="${pet.id}"]`)?.addEventListener("click", choose);
    }
    // Finds nothing when pet cards are shown. In the empty view, each preview starts the same
    // creation, whichever device it shows.
    for (const preview of list.querySelectorAll(".dock-previews button")) {
      preview.addEventListener("click", startCreation);
    }
    // Not awaited, so the cards can be clicked before their sprites are drawn.
    void paintSpriteCanvases(list, { selector: "canvas.dock-pet-sprite-canvas[data-sprite-url]" });
  }

  async function refresh(): Promise<void> {
    list.innerHTML = `<p class="dock-note">Loading V-Pets</p>`;
    status.textContent = "";
    try {
      showPets(await listPets());
    } catch (error) {
      logger.warn("Failed to load V-Pet dock:", error);
      list.innerHTML = String(html`
        <p class="dock-note" role="alert">${errorMessage(error)} <button class="button" type="button">Retry</button></p>`);
      // The failed load replaced the whole list, so the only button in it is Retry.
      list.querySelector("button")?.addEventListener("click", refresh);
    }
  }

  create.addEventListener("click", startCreation);

  return {
    show(): Promise<void> {
      // The page has to be visible first, because a hidden button cannot take the focus.
      screen.hidden = false;
      create.focus();
      return refresh();
    },
  };
}
