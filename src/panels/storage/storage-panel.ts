/*
 * Turns keys, presses and taps into StorageHit values and carries them out on one StorageState,
 * which the drawing, speech and attributes also use. A hit passes through perform, which drops it
 * while a request runs, and from there opens a sheet or the shop, steps back, or starts a request.
 * Choosing a pet opens a sheet, whose buttons either act at once or replace it with a yes or no
 * question. The requests object shares the same state and owns the loading flag, the error line
 * and the periodic refresh, so update must be called while the panel is open.
 */
import type { ListedPet } from "../../cloud/client/responses";
import type { Cover, PetStorage } from "../../cloud/pets/pet-storage";
import type { PetSound } from "../../data/screens";
import { type WheelScale, wheelStep } from "../../render/touch/wheel-step";
import { clamp } from "../../shared/numbers";
import { answerRisk, confirmationKey } from "../overlays/confirmation";
import { isBackKey, isConfirmKey, type Panel, STEP_KEYS } from "../overlays/panel";
import { QUESTIONS } from "./action-sheet";
import { drawStorageOverlay } from "./draw";
import { hitStorageOverlay, itemHit, keyChoices } from "./hits";
import {
  canScrollStorage,
  easeStorageScroll,
  scrollStorage,
  selectStorageItem,
  storageGridLayout,
} from "./layout";
import { spokenStorage } from "./speech";
import { createStorageRequests, type StorageRequestDeps } from "./storage-requests";
import {
  createStorageOverlay,
  type QuestionType,
  type SheetAction,
  type StorageHit,
  type StorageSheet,
  sheetPet,
  storageSlotCount,
} from "./storage-state";

const WHEEL: WheelScale = { scale: 0.3, min: 0, max: 34 };
const ACTION_FAILED = "Canvas storage action failed:";

/**
 * Hits that merely step back, which risk therefore reports as free of cost.
 */
const LEAVING: ReadonlySet<StorageHit["type"]> = new Set<StorageHit["type"]>([
  "back",
  "action-close",
  "storage-shop-close",
]);

export interface StoragePanelDeps extends StorageRequestDeps {
  petStorage: Pick<
    PetStorage,
    "list" | "saveActivePet" | "wake" | "view" | "reclaim" | "store" | "release" | "unlink"
  >;
  mobileApp: boolean;
  /** The size of the device's screen. */
  screen: { readonly width: number; readonly height: number };
  /** The species that fusing the active pet with this one would give; null if they cannot fuse. */
  storageFusionPreview(pet: ListedPet): string | null;
  fuse(petId: number): Promise<unknown>;
  /** Makes a stored pet the host of the active one. Hosts are not offered without it. */
  transferHost?(petId: number): Promise<unknown>;
  openRosters(): Promise<unknown>;
  /** Loads a woken pet and shows it in the panel's place. */
  enterGame: Cover;
  close(): void;
  playSound(sound: PetSound): void;
}

/**
 * Derived from the function because the result has an update method on top of what Panel declares.
 */
export type StoragePanel = ReturnType<typeof createStoragePanel>;

/** The storage box: the account's pets in their slots, and what can be done with each. */
export function createStoragePanel(deps: StoragePanelDeps) {
  const { petStorage, getPet, monotonicNow, playSound, transferHost } = deps;
  const state = createStorageOverlay({ mobileApp: deps.mobileApp, offersHosts: transferHost !== undefined });
  const requests = createStorageRequests(state, deps);
  const layout = () => storageGridLayout(deps.screen);
  /** The index into `keyChoices`; -1 for none. */
  let choiceIndex = -1;
  // Whether the last input came from the keys. While true, draw shows a cursor and lets the key
  // selection replace the pointer's hover.
  let usesKeys = false;

  // The list is not reloaded here, since enterGame puts the woken pet in the panel's place.
  const enter = (how: "wake" | "view" | "reclaim", id: number) =>
    requests.run(ACTION_FAILED, () => petStorage[how](id, deps.enterGame));

  // Runs a request that alters the list. The refresh is part of the action, so input stays blocked
  // until the new list is in. The status is written last because both run and refresh clear the
  // error line.
  async function change(warning: string, action: () => Promise<unknown>, status = ""): Promise<void> {
    const isDone = await requests.run(warning, () => action().then(() => requests.refresh()));
    if (isDone && status) state.error = status;
  }

  function openSheet(type: StorageSheet["type"], pet: ListedPet): void {
    // The preview is needed for the sheet that offers a fusion and for the question that confirms
    // it; other questions get null.
    const kinvexTarget = type === "actions" || type === "kinvex" ? deps.storageFusionPreview(pet) : null;
    state.confirm = { type, petId: pet.id, kinvexTarget, openedAt: monotonicNow() };
    // The primary button comes after the fusion button, if there is one.
    choiceIndex = kinvexTarget ? 1 : 0;
  }

  // Wake, resume and view start their request at once. The others swap the sheet for a question,
  // and the request waits for a yes.
  const sheetActions: Record<`action-${SheetAction}`, (pet: ListedPet) => unknown> = {
    "action-wake": ({ id }) => enter("wake", id),
    "action-resume": ({ id }) => enter("wake", id),
    "action-view": ({ id }) => enter("view", id),
    "action-kinvex": (pet) => openSheet("kinvex", pet),
    "action-reclaim": (pet) => openSheet("reclaim", pet),
    "action-host": (pet) => openSheet("host", pet),
    "action-release": (pet) => openSheet("release", pet),
    "action-unlink": (pet) => openSheet("unlink", pet),
  };

  // What a yes does for each question. Store, release and unlink reload the list themselves, while
  // a fusion or host transfer leaves it to the next periodic refresh.
  const confirmed: Record<QuestionType, (id: number) => unknown> = {
    store: (id) => change("Canvas storage store failed:", () => petStorage.store(id)),
    release: (id) => change("Canvas storage delete failed:", () => petStorage.release(id)),
    kinvex: (id) => requests.run("Canvas storage Kinvex failed:", () => deps.fuse(id)),
    unlink: (id) => change("Canvas mobile unlink failed:", () => petStorage.unlink(id), "MOBILE UNLINKED"),
    reclaim: (id) => enter("reclaim", id),
    // The async wrapper gives run a promise even when transferHost is absent.
    host: (id) => requests.run("Alien host transfer failed:", async () => transferHost?.(id)),
  };

  // Closes whatever covers the slots first, and the panel itself only when nothing does. A player
  // without a pet has to stay and is told why, but not before a list has arrived, since the hint
  // depends on whether there are pets.
  function goBack(): void {
    const isCovered = state.confirm !== null || state.shop !== null;
    const mustStay = !isCovered && !getPet();
    playSound(mustStay ? "Cursor" : "Decision");
    if (isCovered) Object.assign(state, { confirm: null, shop: null });
    else if (!mustStay) deps.close();
    else if (state.isListed) requests.showWakeHint();
  }

  function chooseSlot({ type, index }: Extract<StorageHit, { index: number }>): void {
    const pet = state.pets[index];
    state.selectedIndex = index;
    playSound(pet ? "select" : "Decision");
    // The active pet can only be stored, so it goes straight to the question. An empty slot saves
    // the active pet before the rosters open; if saving fails, they stay closed.
    if (pet) openSheet(type === "active" ? "store" : "actions", pet);
    else void requests.run(ACTION_FAILED, () => petStorage.saveActivePet().then(deps.openRosters));
  }

  function openShop(): void {
    // One past the last slot is the EXPAND button, so closing the shop leaves that button
    // selected.
    state.selectedIndex = storageSlotCount(state);
    state.shop = { loading: false, feedback: "", feedbackUntil: 0, error: false };
    // Nothing is selected yet, so pressing Enter twice buys nothing.
    choiceIndex = -1;
  }

  function answerSheet(type: "confirm-yes" | keyof typeof sheetActions): void {
    const { confirm } = state;
    const pet = sheetPet(state);
    // A refresh may have removed the pet, in which case the sheet closes and nothing is sent.
    if (!confirm || !pet) state.confirm = null;
    else if (type !== "confirm-yes") sheetActions[type](pet);
    else if (confirm.type !== "actions") confirmed[confirm.type](pet.id);
  }

  // The single gate for taps and keys. A running request blocks everything, even going back. While
  // the list is loading or has yet to arrive, only "back" gets through.
  function perform(hit: StorageHit): unknown {
    if (requests.isActing() || ((state.loading || !state.isListed) && hit.type !== "back")) return;
    // The action may remove the control under the pointer, so its highlight must not outlive it.
    state.hoverHit = null;
    switch (hit.type) {
      case "storage-shop-panel":
        return;
      case "back":
      case "confirm-no":
      case "action-close":
      case "storage-shop-close":
        return goBack();
      case "active":
      case "row":
      case "hatch":
        return chooseSlot(hit);
    }
    playSound("Decision");
    if (hit.type === "storage-shop-buy") return requests.buy(hit.sku);
    return hit.type === "unlock" ? openShop() : answerSheet(hit.type);
  }

  function step(direction: number): void {
    // An open sheet or shop supplies its own choices; otherwise the step moves through the slots.
    // From -1, a step in either direction lands on choice 0.
    const choices = keyChoices(state);
    if (choices.length > 0) choiceIndex = clamp(choiceIndex + direction, 0, choices.length - 1);
    else if (canScrollStorage(state)) selectStorageItem(state, layout(), state.selectedIndex + direction);
    else return;
    playSound("Cursor");
  }

  const choice = () => keyChoices(state)[choiceIndex];

  // Translates a key into the hit it stands for, without side effects, so that risk can ask about
  // a key before it is carried out. A question takes its own yes and no keys, and other keys give
  // nothing.
  function keyHit(key: string): StorageHit | null | undefined {
    const { confirm, shop } = state;
    if (confirm && confirm.type !== "actions") {
      const type = confirmationKey(key);
      return type && { type };
    }
    if (isBackKey(key)) return { type: "back" };
    if (!isConfirmKey(key)) return null;
    return confirm || shop ? choice() : itemHit(state, state.selectedIndex);
  }

  const panel: Panel = {
    draw(renderer) {
      easeStorageScroll(state);
      // Looked up anew for each drawing, because the choices change as sheets open and close.
      if (usesKeys) state.hoverHit = choice() ?? null;
      const view = { monotonicNow: monotonicNow(), bits: deps.economy().bits, showsCursor: usesKeys };
      drawStorageOverlay(renderer, state, view);
    },
    hover(point) {
      if (point) usesKeys = false;
      state.hoverHit = point && hitStorageOverlay(state, point);
      // The shop's background is a hit too, but not something to press, so it does not count as a
      // control.
      return state.hoverHit !== null && state.hoverHit.type !== "storage-shop-panel";
    },
    // Where the slots can scroll, acting is left to the returned tap, so that a drag begun on a
    // slot does not open it. In other cases, and for "back", the hit is performed at once and
    // nothing is returned.
    press(point) {
      usesKeys = false;
      // Found when the press begins, so a tap acts on what was under the finger then.
      const hit = hitStorageOverlay(state, point);
      const tap = () => void (hit && perform(hit));
      if (!canScrollStorage(state) || hit?.type === "back") return tap();
      return { tap, drag: (pixels) => void scrollStorage(state, layout(), pixels, true) };
    },
    key(key) {
      usesKeys = true;
      const direction = STEP_KEYS.get(key);
      const hit = keyHit(key);
      if (direction) step(direction);
      else if (hit) perform(hit);
    },
    wheel(deltaY) {
      // The sound is played only if the wheel moved the slots.
      if (scrollStorage(state, layout(), wheelStep(deltaY, WHEEL))) playSound("Cursor");
    },
    section: () => (state.shop ? "shop" : "chambers"),
    // Once a purchase is done, the shop counts as new, so that a double tap buys once.
    question: () => state.confirm ?? (state.shop?.loading ? "buying" : state.shop),
    // Rates an input before it is performed. An open question has its own rating; elsewhere a hit
    // counts as a cost unless it steps back, and a miss is null.
    risk(input) {
      const type = state.confirm?.type;
      if (type && type !== "actions") return answerRisk(layout().confirmation, input, QUESTIONS[type].risk);
      const hit = "key" in input ? keyHit(input.key) : hitStorageOverlay(state, input);
      return !hit || LEAVING.has(hit.type) ? null : "cost";
    },
    speak: () => spokenStorage(state, choice()),
    attributes: () => ({
      screen: "CANVAS_STORAGE",
      canvasPanel: "storage",
      canvasPanelLoading: state.loading,
      canvasPanelError: state.error,
      canvasPanelSelection: state.selectedIndex,
      canvasPanelScrollY: Math.round(state.scrollY),
      canvasPanelConfirm: state.confirm?.type ?? "",
      canvasPanelRequiresWake: !getPet(),
    }),
  };

  // The first listing starts here and is not awaited, so the panel opens in its loading state.
  void requests.refresh();
  return { ...panel, update: requests.update };
}
