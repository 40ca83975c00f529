/*
 * Builds the header bar with energy, bits, clock, pause button and player menu, and returns the
 * function that refreshes it. Each refresh gathers plain values with `topBarTexts` and compares
 * them with `shown`, the values written last; `write` touches the DOM only if one differs. The
 * clicks change nothing in the bar themselves but call the dependencies, and their effect appears
 * with the next refresh.
 */
import { formatCount } from "../../shared/numbers";
import "./top-bar.css";
import { energyRefillCountdown } from "../../core/economy/economy";
import type { VPet } from "../../core/vpet";
import { type EconomyRecord, SKU } from "../../data/economy";
import { writeMarquee } from "../../render/page/marquee";
import { clamp, toInteger } from "../../shared/numbers";
import { type PageState, playedPet } from "../state";
import { createPlayerMenu, type PlayerMenuDeps } from "./player-menu";

/**
 * The number of cells in the energy meter, whatever the maximum energy is.
 */
const CELLS = 10;

export interface TopBarDeps extends PlayerMenuDeps {
  /** The bar is inserted as this element's first child. */
  host: HTMLElement;
  state: Readonly<PageState>;
  /**
   * Called on every refresh, so it should be cheap and must not return a promise.
   */
  economy(): Pick<EconomyRecord, "energy" | "maxEnergy" | "bits">;
  openLowEnergyPopup(): unknown;
  openBitsShop(): unknown;
  resume(): void;
  /** Resolves to false when there is nothing to paint. */
  paintAvatar(canvas: HTMLCanvasElement, appearance: unknown): Promise<boolean>;
}

/**
 * `createTopBar` finds its parts by these ids and classes, and `data-economy-sku` decides which
 * shop a buy button opens. A change here has to be matched there.
 */
const MARKUP = `
  <div class="hud-resource hud-energy">
    <img src="/assets/common/app/topbar_energy.png" alt="Energy">
    <span id="topbar-energy"></span>
    <span id="topbar-energy-meter" role="img"></span>
    <button class="hud-buy" type="button" data-economy-sku="energy_full" aria-label="Buy Energy" title="Buy Energy"></button>
  </div>
  <div class="hud-resource hud-bits">
    <img src="/assets/common/app/topbar_bits.png" alt="">
    <span id="topbar-bits"></span>
    <span class="resource-label">Bits</span>
    <button class="hud-buy" type="button" data-economy-sku="bits_pack" aria-label="Buy Bits" title="Buy Bits"></button>
  </div>
  <div class="hud-times">
    <span id="cloud-sync" role="status" data-sync="idle"></span>
    <time id="game-clock" aria-label="Partner's clock"></time>
  </div>
  <div class="hud-notes">
    <div id="topbar-energy-refill" title="Sleeping time until full Energy"></div>
    <button id="topbar-paused" type="button">Paused. Resume</button>
  </div>`;

/**
 * Placed inside the player menu's button, so the avatar and the name are part of what the player
 * presses.
 */
const BADGE = `
  <span class="player-badge"><canvas id="topbar-tamer-avatar" width="32" height="22" aria-hidden="true"></canvas></span>
  <span id="topbar-player-name"></span>`;

/** The displayed values. The DOM is updated only when one of them changes. */
interface TopBarTexts {
  name: string;
  /**
   * The avatar's revision as text, or "" without an appearance. It serves only to notice a change;
   * the picture is painted from the player's state.
   */
  avatar: string;
  time: string;
  /**
   * A whole number from 0 up. It may be larger than `maxEnergy`.
   */
  energy: number;
  /**
   * At least 1, because the energy meter divides by it.
   */
  maxEnergy: number;
  /**
   * An empty text hides the countdown.
   */
  refill: string;
  isPaused: boolean;
  bits: number;
  /** The shops open on the pet's screen, so they need a pet that this page plays. */
  canShop: boolean;
}

/** Returns a function that updates the bar. */
export function createTopBar(deps: TopBarDeps): () => void {
  const bar = document.createElement("header");
  bar.id = "hud-container";
  bar.innerHTML = MARKUP;
  const menu = createPlayerMenu(deps);
  // The badge and the menu have to be in the bar before `parts` is collected, since the avatar and
  // the name are looked up there too.
  menu.button.innerHTML = BADGE;
  bar.prepend(menu.root);
  deps.host.prepend(bar);
  // The `!` holds as long as each selector matches something in `MARKUP` or `BADGE`.
  const find = <Kind extends HTMLElement>(selector: string) => bar.querySelector<Kind>(selector)!;
  const parts = {
    badge: find(".player-badge"),
    avatar: find<HTMLCanvasElement>("#topbar-tamer-avatar"),
    name: find("#topbar-player-name"),
    time: find("#game-clock"),
    energy: find("#topbar-energy"),
    meter: find("#topbar-energy-meter"),
    refill: find("#topbar-energy-refill"),
    paused: find("#topbar-paused"),
    bits: find("#topbar-bits"),
  };
  // Empty at first, so the first update finds a difference and writes everything.
  let shown: Partial<TopBarTexts> = {};

  parts.paused.addEventListener("click", () => {
    // Moves the focus away from the pause button, which the next update hides once the game runs.
    deps.focusGame();
    deps.resume();
    deps.playSound("Decision");
  });

  const buyButtons = bar.querySelectorAll<HTMLButtonElement>("[data-economy-sku]");
  for (const button of buyButtons) {
    button.addEventListener("click", () => {
      deps.playSound("Decision");
      // Any other item, here the energy one, leads to the low-energy popup.
      if (button.dataset["economySku"] === SKU.BITS_PACK) deps.openBitsShop();
      else deps.openLowEnergyPopup();
    });
  }

  async function showAvatar(appearance: unknown): Promise<void> {
    // Without an appearance nothing is painted and the class is removed. Otherwise the class waits
    // for the painting to finish, so the badge isn't marked as having an avatar too early.
    const isPainted = Boolean(appearance) && (await deps.paintAvatar(parts.avatar, appearance));
    parts.badge.classList.toggle("has-tamer-avatar", isPainted);
  }

  function write(texts: TopBarTexts): void {
    const { name, avatar, time, energy, maxEnergy, refill, isPaused, bits } = texts;
    parts.name.textContent = name;
    menu.button.title = name;
    // Repaints only for a new revision, not on every clock tick. On the first write `shown.avatar`
    // is undefined, so this also runs for a player without an avatar.
    if (avatar !== shown.avatar) void showAvatar(deps.state.player.user?.avatarAppearance);
    parts.time.textContent = time;
    parts.energy.textContent = `${energy}/${maxEnergy}`;
    renderEnergyMeter(parts.meter, energy, maxEnergy);
    parts.bits.textContent = formatCount(bits);
    for (const button of buyButtons) button.disabled = !texts.canShop;
    parts.paused.hidden = !isPaused;
    parts.refill.hidden = refill === "";
    if (refill !== shown.refill) writeMarquee(parts.refill, refill);
    // Has to come last: the avatar and countdown checks above compare with the previous values.
    shown = texts;
  }

  return () => {
    const texts = topBarTexts(deps);
    const keys = Object.keys(texts) as (keyof TopBarTexts)[];
    // `!==` is enough because all the values are strings, numbers or booleans. An object built
    // anew in `topBarTexts` would differ each time and cause a write on every update.
    if (keys.some((key) => texts[key] !== shown[key])) write(texts);
  };
}

/**
 * Energy comes from the pet's account fields, then from the pet's own, then from the account. `??`
 * passes over only null and undefined, so an account energy of 0 counts and is shown as 0. Clock
 * and energy use any pet in the state, while pausing and shopping depend on `playedPet`.
 */
function topBarTexts({ state, economy }: TopBarDeps): TopBarTexts {
  const { pet } = state;
  const { name, user } = state.player;
  const account = economy();
  const energy = Math.max(0, toInteger(pet?.accountEnergy ?? pet?.energy ?? account.energy));
  const maxEnergy = Math.max(1, toInteger(pet?.maxAccountEnergy ?? pet?.maxEnergy ?? account.maxEnergy));
  return {
    name,
    avatar: user?.avatarAppearance ? String(user.avatarRevision ?? 0) : "",
    time: pet?.getGameTime() ?? "00:00",
    energy,
    maxEnergy,
    refill: pet?.isSleeping ? refillHint(pet, energy, maxEnergy) : "",
    isPaused: playedPet(state)?.isPaused === true,
    bits: Math.max(0, toInteger(account.bits)),
    canShop: playedPet(state) !== null,
  };
}

function refillHint(pet: VPet, energy: number, maxEnergy: number): string {
  return energyRefillCountdown(energy, maxEnergy, pet._sleepEnergyProgressSeconds);
}

function renderEnergyMeter(meter: HTMLElement, energy: number, maxEnergy: number): void {
  // Energy above the maximum fills the meter but no more: 25 of 20 counts as 20 here, while the
  // text beside it still says 25/20.
  const present = clamp(energy, 0, maxEnergy);
  // Rounds to the nearest cell, so a little energy can show none: 1 of 30 gives 0.33 and fills 0
  // cells.
  const filled = Math.round((present / maxEnergy) * CELLS);
  meter.setAttribute("aria-label", `Energy ${present}/${maxEnergy}`);
  // Skips rebuilding the cells if their number is unchanged. The label is set before this, because
  // it can change alone: 7/20 and 8/20 both fill 4 cells.
  if (meter.dataset["energyMeter"] === `${filled}/${CELLS}`) return;
  meter.dataset["energyMeter"] = `${filled}/${CELLS}`;
  meter.replaceChildren(
    ...Array.from({ length: CELLS }, (_, index) => {
      const cell = meter.ownerDocument.createElement("span");
      cell.className = index < filled ? "energy-meter-cell is-filled" : "energy-meter-cell";
      return cell;
    }),
  );
}
