/*
 * Runs the dialog in which a player dresses and colours a Tamer. `open` loads the stored avatar
 * and the catalog, then `show` opens the dialog, starts the animated preview and returns a promise
 * that `finish` settles after a save or a dismissal. `look` is the appearance being edited, while
 * `saved` and `revision` describe the stored one as far as the editor knows. Clicks replace
 * `look`, and a save sends it together with `revision`, so that a change made on another device
 * comes back as a conflict and is shown instead.
 */
import "./avatar-editor.css";
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { AccountUser } from "../../cloud/client/responses";
import { refreshTamerAvatarCatalog } from "../../cloud/content/avatar-catalog";
import {
  appearanceKey,
  defaultTamerAppearance,
  normalizeTamerAppearance,
  tamerUnlockedItems,
} from "../../core/avatar/appearance";
import { AVATAR_CATEGORIES, type TamerAppearance } from "../../data/avatar";
import type { TamerPainter } from "../../render/avatar/painter";
import type { Confirmations } from "../../render/page/dialog";
import { createModal } from "../../render/page/modal";
import { createTabList } from "../../render/page/tab-list";
import { errorCode, errorDetails, errorMessage, isSignedOutError } from "../../shared/errors";
import { lazy } from "../../shared/lazy";
import type { Logger } from "../../shared/logger";
import { finiteOr } from "../../shared/numbers";
import { startAnimation } from "./animation";
import { createColorPanel } from "./color-panel";
import { EDITOR_MARKUP, itemSection, TABS } from "./editor-markup";
import { withItem } from "./wardrobe";

/** Each animation of the preview, and the millisecond of the cycle at which it ends. */
const PREVIEW_CYCLE = [
  ["idle", 2200],
  ["walk", 4800],
  ["holding", 7000],
] as const;
/** The rest of the cycle is spent asleep. */
const PREVIEW_CYCLE_MS = 9400;
/**
 * A third of a second, the pace at which the preview alternates between holding and throwing.
 */
const THROW_MS = 1000 / 3;

export interface AvatarEditorDeps {
  host: HTMLElement;
  cloudClient: Pick<
    CloudClient,
    "isAuthenticated" | "getTamerAvatarCatalog" | "getTamerAvatar" | "updateTamerAvatar"
  >;
  painter: Pick<TamerPainter, "paintTamerAvatar" | "paintTamerAvatarCanvases">;
  dialog: Pick<Confirmations, "confirm">;
  /** Shows the sign-in screen again, and resolves once the player is signed in. */
  renewSignIn(): Promise<unknown>;
  /** Called each time the editor appears. */
  onOpened(): void;
  /** Called whenever the stored avatar turns out to have changed, by this editor or on another device. */
  onSaved(avatar: { appearance: TamerAppearance; revision: number }): void;
  playSound(sound: "Cursor" | "Decision" | "Cancel"): void;
  logger: Logger;
}

export interface EditorOptions {
  /** The editor can only be left by saving. */
  required?: boolean;
  /** Its avatar is used if the server's cannot be read. */
  user: AccountUser | null;
}

/**
 * "unavailable" means that nobody is signed in, and "already-open" that an earlier `open` has not
 * finished yet.
 */
export type EditorResult = "saved" | "closed" | "unavailable" | "already-open";

/**
 * Picks the first entry whose end lies after the current point of the cycle, or "sleep" if none
 * does. At 5400 ms the entry is "holding" and 5400 / 333.3 gives the even step 16, so it stays. At
 * 5700 ms the step is 17, which turns it into "throw". At 8000 ms nothing matches and the Tamer
 * sleeps, and from 9400 ms the cycle starts over.
 */
function previewAnimation(elapsed: number): string {
  const [animation = "sleep"] = PREVIEW_CYCLE.find(([, end]) => elapsed % PREVIEW_CYCLE_MS < end) ?? [];
  return animation === "holding" && Math.floor(elapsed / THROW_MS) % 2 === 1 ? "throw" : animation;
}

/**
 * Builds one dialog with its listeners and reuses it for each `open`. The variables below
 * therefore outlive a visit, and `open` and `loadStoredAvatar` set them anew.
 */
export function createTamerAvatarEditor(deps: AvatarEditorDeps) {
  const { host, cloudClient, painter, playSound, logger } = deps;
  const modal = createModal({
    host,
    id: "tamer-avatar",
    title: "CUSTOMIZE YOUR TAMER",
    markup: String(EDITOR_MARKUP),
    onDismiss: () => void dismiss(),
    // Browsers close a dialog on a repeated back gesture without asking.
    onClosed: () => finish && !isSigningIn && modal.open(),
  });
  const { find } = modal;
  const status = find("#tamer-avatar-status");
  const items = find("#tamer-avatar-catalog");
  const preview = find<HTMLCanvasElement>("#tamer-avatar-preview");
  modal.closeButton.setAttribute("aria-label", "Close Tamer customization");
  modal.element.setAttribute("aria-describedby", status.id);

  // The stored look, used for RESET and to tell whether there are changes to lose.
  let saved = defaultTamerAppearance();
  let look = defaultTamerAppearance();
  let unlocked = tamerUnlockedItems(null, saved);
  // Revision of the stored avatar that the edits are based on. It goes out with each save.
  let revision = 0;
  let tab = "face";
  // Set for the whole visit, including the loading before the dialog appears, whereas `isSaving`
  // covers just the save.
  let isBusy = false;
  let isRequired = false;
  let isSaving = false;
  // Lets the dialog stay closed during sign-in, when `onClosed` would otherwise open it again.
  let isSigningIn = false;
  /** Closes the editor; set while it is showing. */
  let finish: ((result: EditorResult) => void) | null = null;

  // Not requested until the editor is first opened.
  const loadCatalog = lazy(() => refreshTamerAvatarCatalog(cloudClient, logger));
  // The panel gets a function for the look because `look` is reassigned on edits, and a value
  // passed here would go stale.
  const colors = createColorPanel({ find, look: () => look, onColorChosen: renderItems, playSound });
  const tabList = createTabList(find(".tamer-avatar-tabs"), (value) => {
    playSound("Cursor");
    showTab(value);
  });

  function setStatus(text: string, tone: "" | "success" | "error" = ""): void {
    status.textContent = text;
    status.dataset["tone"] = tone;
  }

  // Rebuilds the item buttons of the current tab from `look`. Replacing the markup destroys the
  // focused button, so its position is noted first and the button now in that position gets the
  // focus, without scrolling. With nothing focused the index is -1 and no button is found.
  function renderItems(): void {
    const buttons = () => [...items.querySelectorAll("button")];
    const focused = buttons().findIndex((button) => button.matches(":focus"));
    items.innerHTML =
      TABS[tab]?.categories.map((category) => itemSection(category, look, unlocked)).join("") ?? "";
    buttons()[focused]?.focus({ preventScroll: true });
    // The new markup brings new canvases, which have to be painted each time. Nothing waits for
    // this.
    void painter.paintTamerAvatarCanvases(items);
  }

  function showTab(id: string): void {
    tab = id;
    tabList.select(id);
    renderItems();
    items.scrollTop = 0;
    // The colour panel starts with the last category of the tab, and falls back to the eyes if the
    // tab is unknown or has none.
    colors.show(TABS[id]?.categories.at(-1) ?? "eyes");
  }

  // Replaces the edited look and redraws both the items and the colours, which would otherwise
  // show the previous one.
  function showLook(appearance: unknown): void {
    look = normalizeTamerAppearance(appearance);
    renderItems();
    colors.refresh();
  }

  // Takes over an avatar as the stored one. It also replaces `look`, so edits that are not part of
  // it are gone.
  function adoptStored(appearance: unknown, storedRevision: number): void {
    saved = normalizeTamerAppearance(appearance);
    revision = storedRevision;
    showLook(saved);
    deps.onSaved({ appearance: saved, revision });
  }

  // The attribute only marks the footer buttons. The clicks themselves are stopped in `onClick`.
  function setSaving(value: boolean): void {
    isSaving = value;
    // Not `disabled`, which would drop the keyboard focus.
    for (const button of find("footer").children) button.setAttribute("aria-disabled", String(value));
  }

  function showSaveFailure(error: unknown): void {
    logger.warn("Tamer avatar save failed:", error);
    // Failures other than a conflict leave the look and the revision untouched, so the player can
    // simply try again.
    if (errorCode(error) !== "STALE_TAMER_AVATAR") {
      setStatus(errorMessage(error) || "Your Tamer could not be saved.", "error");
      return;
    }
    const { currentAppearance, currentRevision } = errorDetails(error);
    // Taking over the newer revision lets the next save go through. If the details hold no usable
    // number, the known revision is kept.
    if (currentAppearance) adoptStored(currentAppearance, finiteOr(currentRevision, revision));
    setStatus("Your Tamer changed on another device. The newest version is now shown.", "error");
  }

  /** The sign-in screen is part of the page, which an open dialog covers. */
  async function signInAgain(): Promise<void> {
    // Must be set before closing, because `finish` is still set and `onClosed` would reopen the
    // dialog over the sign-in screen.
    isSigningIn = true;
    modal.close();
    await deps.renewSignIn();
    isSigningIn = false;
    modal.open();
  }

  // Sends the look and, on success, adopts the answer and ends the visit. After a failure the
  // editor stays open with a message.
  async function saveAppearance(): Promise<void> {
    setSaving(true);
    setStatus("Saving your Tamer…");
    try {
      const sent = normalizeTamerAppearance(look);
      const { avatar } = await cloudClient.updateTamerAvatar(sent, revision);
      // An answer without an avatar counts as accepting what was sent, with the revision one
      // higher, for example 5 after 4.
      adoptStored(avatar?.appearance ?? sent, avatar?.revision ?? revision + 1);
      setStatus("Tamer saved.", "success");
      playSound("Decision");
      finish?.("saved");
    } catch (error) {
      // Signs in and then runs the whole save again with the same look. The retry is awaited
      // inside this call, and it asks for another sign-in if it is refused for the same reason.
      if (isSignedOutError(error)) await signInAgain().then(saveAppearance);
      else showSaveFailure(error);
    } finally {
      setSaving(false);
    }
  }

  // Does nothing during a save or in a required editor. Looks are compared by key, so a change
  // that was undone by hand raises no question.
  async function dismiss(): Promise<void> {
    if (isSaving || isRequired) return;
    const mayClose =
      appearanceKey(look) === appearanceKey(saved) ||
      (await deps.dialog.confirm({
        title: "Discard Tamer Changes?",
        message: "Your unsaved Tamer changes will be lost.",
        confirmLabel: "Discard",
        cancelLabel: "Keep Editing",
        tone: "danger",
      }));
    if (!mayClose) return;
    playSound("Cancel");
    finish?.("closed");
  }

  // Registers a click handler that is skipped while a save runs, which prevents double saves and
  // edits to a look already on its way.
  function onClick(selector: string, action: (event: Event) => unknown): void {
    find(selector).addEventListener("click", (event) => isSaving || action(event));
  }

  // Listens on the container because `renderItems` keeps replacing the buttons inside it.
  onClick("#tamer-avatar-catalog", ({ target }) => {
    const data = target instanceof Element ? target.closest("button")?.dataset : undefined;
    // Turns the attribute's text into a known category. Clicks beside a button, or on one without
    // a category, end here.
    const category = AVATAR_CATEGORIES.find((name) => name === data?.["category"]);
    if (!category) return;
    look = withItem(look, category, data?.["itemId"] ?? "");
    playSound("Cursor");
    renderItems();
    // The colour panel follows the item just clicked, so its colours can be changed straight away.
    colors.show(category);
  });
  onClick("#tamer-avatar-reset", () => {
    showLook(saved);
    setStatus("Changes reset.");
  });
  // A required editor saves the default look immediately. Otherwise the look is just selected and
  // still has to be confirmed.
  onClick("#tamer-avatar-default", () => {
    showLook(defaultTamerAppearance());
    if (isRequired) void saveAppearance();
    else setStatus("Default look selected. Confirm to save.");
  });
  onClick("#tamer-avatar-confirm", saveAppearance);

  // Fetches the avatar and the catalog together and waits for both before setting any state. A
  // failed avatar request is logged and becomes an undefined response, which leads to the
  // fallbacks below.
  async function loadStoredAvatar(user: AccountUser | null): Promise<void> {
    const [response] = await Promise.all([
      cloudClient.getTamerAvatar().catch((error) => logger.warn("Tamer avatar could not be loaded:", error)),
      loadCatalog(),
    ]);
    const avatar = response ? response.avatar : undefined;
    // The server's value comes first, then the one known from the user, then 0. If the read fails
    // and the user has revision 2, saves are sent with 2.
    revision = avatar?.revision ?? user?.avatarRevision ?? 0;
    saved = normalizeTamerAppearance(
      avatar?.appearance ?? user?.avatarAppearance ?? defaultTamerAppearance(),
    );
    // Editing starts from the stored look, so closing without a change asks nothing.
    look = normalizeTamerAppearance(saved);
    unlocked = tamerUnlockedItems(avatar?.unlockedItems, saved);
  }

  // Fills the dialog before opening it, then hands out a promise that stays pending until `finish`
  // is called.
  function show(): Promise<EditorResult> {
    modal.closeButton.hidden = isRequired;
    setStatus(
      isRequired
        ? "Create your Tamer before choosing your first Ombri-Egg."
        : "Choose the look that represents you.",
    );
    colors.setExpanded(false);
    showTab("face");
    modal.open();
    deps.onOpened();
    playSound("Decision");
    tabList.tabs[0]?.focus();
    // The callback reads `look` on each paint, so edits appear in the preview without restarting
    // the animation.
    const stopPreview = startAnimation(
      (elapsed) => painter.paintTamerAvatar(preview, look, { animation: previewAnimation(elapsed), elapsed }),
      (error) => logger.warn("Tamer preview could not be painted:", error),
    );
    return new Promise((resolve) => {
      finish = (result) => {
        // Cleared before closing, because `onClosed` reopens the dialog for as long as `finish` is
        // set.
        finish = null;
        stopPreview();
        modal.close();
        resolve(result);
      };
    });
  }

  return {
    /** Resolves once the editor has closed. */
    async open({ required = false, user }: EditorOptions): Promise<EditorResult> {
      if (!cloudClient.isAuthenticated()) return "unavailable";
      if (isBusy) return "already-open";
      // Set before the first wait, so a second call during loading is turned away too. The
      // `finally` releases it even if loading or showing fails.
      isBusy = true;
      isRequired = required;
      try {
        await loadStoredAvatar(user);
        return await show();
      } finally {
        isBusy = false;
      }
    },
  };
}
