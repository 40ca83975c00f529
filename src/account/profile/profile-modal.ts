/*
 * Shows a player's card in a modal and keeps the page's address in step with it. Opening a name
 * draws the card at once, from the kept profile if it is the same player's, and then loads the
 * profile anew and draws again. Both passes go through one render function, which also restarts
 * the animated scene. The variables in the closure hold the name, the profile and whether the card
 * is open or exporting. The animation is stopped while the card is closed, and at the start of an
 * edit or an export.
 */
import "./profile-modal.css";
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { AccountUser } from "../../cloud/client/responses";
import { refreshTamerAvatarCatalog } from "../../cloud/content/avatar-catalog";
import type { TamerProfile } from "../../data/tamer-profile";
import type { TamerPainter } from "../../render/avatar/painter";
import type { ImageLoader } from "../../render/images/image-loader";
import { createModal } from "../../render/page/modal";
import { paintSpriteCanvases } from "../../render/page/sprite-canvas";
import type { Logger } from "../../shared/logger";
import { trimmedKey } from "../../shared/names";
import { rootUrl } from "../../shared/urls";
import { startAnimation } from "./animation";
import { downloadTamerCardPng } from "./card-export";
import { createCardScene, tamerCardPresentation } from "./card-scene";
import { tamerNameInPath, tamerProfilePath } from "./profile-address";
import { PROFILE_MARKUP, partnerLine, partnerList } from "./profile-markup";

const SHARE_RESULT_MS = 1200;
const BACKDROP_TILE_SIZE = "236px 236px";

export interface ProfileModalDeps {
  host: HTMLElement;
  cloudClient: Pick<CloudClient, "getTamerProfile" | "getTamerAvatarCatalog">;
  paintTamerAvatar: TamerPainter["paintTamerAvatar"];
  loadImage: ImageLoader;
  /** The signed-in player, if any. */
  getViewer(): AccountUser | null;
  /** Resolves once the editor has closed. */
  openEditor(): Promise<unknown>;
  playSound(sound: "Decision" | "Cancel"): void;
  location: Pick<Location, "pathname" | "search" | "hash">;
  history: Pick<History, "pushState" | "replaceState">;
  logger: Logger;
}

/** A player's public card. The page's address follows it. */
export function createTamerProfileModal(deps: ProfileModalDeps) {
  const { cloudClient, playSound, location, history, logger } = deps;
  // Both callbacks lead to close, which itself closes the modal. Its isOpen guard turns a repeated
  // call into a no-op.
  const modal = createModal({
    host: deps.host,
    id: "tamer-profile",
    title: "TAMER CARD",
    markup: String(PROFILE_MARKUP),
    onDismiss: close,
    onClosed: close,
  });
  const part = <Kind extends HTMLElement>(name: string) => modal.find<Kind>(`#tamer-profile-${name}`);
  const avatarButton = part<HTMLButtonElement>("avatar-action");
  const shareButton = part<HTMLButtonElement>("share");
  const surface = modal.find(".tamer-profile-share-surface");
  const scene = createCardScene({
    canvas: part("scene"),
    loadImage: deps.loadImage,
    paintTamerAvatar: deps.paintTamerAvatar,
  });
  modal.closeButton.setAttribute("aria-label", "Close Tamer profile");

  // The requested name at first, then the player's own spelling once the profile has loaded.
  let username = "";
  let profile: TamerProfile | null = null;
  let isOpen = false;
  let isExporting = false;
  let returnAddress = "/";
  /** Counts the loads, so that only the latest one is shown. */
  let loads = 0;
  let stopScene = () => {};

  // Stops the running scene first, so that two never paint at once. It can be called at any time:
  // without a profile it clears the canvas, and on a closed card it starts nothing.
  function startScene(): void {
    stopScene();
    if (!profile) scene.clear();
    if (!profile || !isOpen) return;
    stopScene = startAnimation(scene.show(profile), (error) =>
      logger.warn("Public Tamer Card scene could not be painted:", error),
    );
  }

  // The handle comes from the username variable and not from the name given, so a failed load
  // still shows the address that was asked for. Set username before calling this.
  function showNameplate(name: string, activeName: string, activeMeta = ""): void {
    part("username").textContent = name.toUpperCase();
    part("handle").textContent = tamerProfilePath(username);
    part("active-name").textContent = activeName.toUpperCase();
    part("active-meta").textContent = activeMeta;
  }

  function showOwnership(): void {
    const viewer = deps.getViewer();
    // An id may arrive as text or as a number, so "12" and 12 have to count as equal.
    const isOwn = viewer !== null && profile !== null && Number(viewer.id) === Number(profile.user.id);
    avatarButton.disabled = !isOwn;
    avatarButton.title = isOwn ? "Customize your Tamer" : "";
    avatarButton.setAttribute(
      "aria-label",
      avatarButton.title || `${profile?.user.username ?? "Tamer"} avatar`,
    );
    part("owner-mark").hidden = !isOwn;
  }

  /** Shows everything but the nameplate, which is all that loading and failure differ in. */
  function render(): void {
    const stored = profile?.partners.filter(({ isActive }) => isActive !== true) ?? [];
    part("storage-count").textContent = String(stored.length);
    part("storage-count").setAttribute("aria-label", `${stored.length} storage ombrix`);
    part("partner-list").innerHTML = profile ? String(partnerList(stored)) : "";
    // Not awaited: the card appears at once, and the sprites fill in as they load.
    void paintSpriteCanvases(modal.element, { selector: ".tamer-profile-partner-sprite canvas" });
    shareButton.disabled = !profile;
    showOwnership();
    startScene();

    const { style, dataset } = part("dialog");
    style.removeProperty("--tamer-card-backdrop-image");
    // Without a profile the nameplate stays as the caller set it, with "LOADING..." or "TAMER NOT
    // FOUND". With one, the lines below replace the loading text, so a kept profile shows its
    // details at once.
    if (!profile) return;
    const { frameId, backdropId, backgroundAsset, backgroundFit, activePartner } =
      tamerCardPresentation(profile);
    style.setProperty("--tamer-card-backdrop-image", `url("${rootUrl(backgroundAsset)}")`);
    style.setProperty("--tamer-card-backdrop-size", backgroundFit === "cover" ? "cover" : BACKDROP_TILE_SIZE);
    Object.assign(dataset, { frameId, backdropId });
    showNameplate(
      username,
      activePartner?.name ?? "NO ACTIVE OMBRIX",
      activePartner ? partnerLine(activePartner) : "",
    );
  }

  // Both requests run side by side, and the card waits for the avatar catalog as well as the
  // profile. A failure is logged and becomes null, which the caller shows as a player not found.
  async function fetchProfile(name: string): Promise<TamerProfile | null> {
    try {
      const [response] = await Promise.all([
        cloudClient.getTamerProfile(name),
        refreshTamerAvatarCatalog(cloudClient, logger),
      ]);
      if (!response.profile?.user) throw new Error("Tamer not found");
      return response.profile;
    } catch (error) {
      logger.warn("Public Tamer profile could not be loaded:", error);
      return null;
    }
  }

  async function refresh(): Promise<void> {
    if (!isOpen) return;
    const load = ++loads;
    const loaded = await fetchProfile(username);
    // If Bob is opened while Ann is loading, Ann's answer belongs to load 1 while loads is 2, so
    // it is ignored. Closing the card does not raise the count: the answer is still stored, but
    // startScene starts nothing.
    if (load !== loads) return;
    profile = loaded;
    username = loaded?.user.username || username;
    // This has to be set here, because render leaves the nameplate alone when there is no profile.
    if (!loaded) showNameplate("TAMER NOT FOUND", "NO ACTIVE OMBRIX");
    render();
  }

  async function open(name: string): Promise<void> {
    username = name.trim();
    if (!username) return;
    // Another player's profile must not show under the new name while loading. For the same player
    // it is kept, so the card does not go blank.
    if (trimmedKey(profile?.user.username ?? "") !== trimmedKey(username)) profile = null;
    const shownName = tamerNameInPath(location.pathname);
    // Only an address that is not a card's is remembered. Going from "/?from=home" to one card and
    // on to another still returns to "/?from=home"; a page that starts on a card's address returns
    // to "/".
    if (!shownName) returnAddress = location.pathname + location.search + location.hash;
    if (shownName !== username)
      history.pushState({ zelvoTamerProfile: username }, "", tamerProfilePath(username));
    // Set before render, because startScene does nothing on a closed card.
    isOpen = true;
    showNameplate(username, "LOADING...");
    render();
    modal.open();
    playSound("Decision");
    modal.closeButton.focus();
    await refresh();
  }

  function close(): void {
    if (!isOpen) return;
    // Cleared before modal.close(), so that a callback from the modal ends at the guard above and
    // does not play the sound twice.
    isOpen = false;
    stopScene();
    modal.close();
    playSound("Cancel");
    // After the browser's back button, the address has already moved on.
    if (tamerNameInPath(location.pathname)) history.replaceState(null, "", returnAddress);
  }

  avatarButton.addEventListener("click", async () => {
    stopScene();
    await deps.openEditor().catch((error) => logger.warn("The Tamer editor could not be opened:", error));
    // Uses the profile held at this moment, so a refresh during editing is taken into account. If
    // the card was closed meanwhile, nothing starts.
    startScene();
  });

  shareButton.addEventListener("click", async () => {
    // The button stays enabled while saving, so this is what keeps a second click from starting
    // another export.
    if (isExporting) return;
    isExporting = true;
    stopScene();
    shareButton.textContent = "SAVING...";
    try {
      // The share button lies outside this surface, so its changing text is not in the picture.
      await downloadTamerCardPng(surface, username);
      shareButton.textContent = "DOWNLOADED";
      playSound("Decision");
    } catch (error) {
      shareButton.textContent = "DOWNLOAD FAILED";
      logger.warn("Tamer Card PNG download failed:", error);
    }
    isExporting = false;
    startScene();
    setTimeout(() => {
      // If a new export began within the 1200 ms, its "SAVING..." must not be overwritten by the
      // timer of the one before.
      if (!isExporting) shareButton.textContent = "SHARE CARD";
    }, SHARE_RESULT_MS);
  });

  return { open, close, refresh };
}
