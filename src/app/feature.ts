import type { ListedPet } from "../cloud/client/responses";
import type { CloudSaveHydration } from "../cloud/pets/hydration";
import type { VPet } from "../core/vpet";
import type { StyleKind } from "../data/built-in/frames";
import type { QuestStoryResolution } from "../data/quest-fields";
import type { PetSaveRecord } from "../data/save-record";
import type { SettingsRow } from "../panels/settings/settings-row";
import type { FeaturePages } from "../panels/status/status-page";
import type { AvatarPainter } from "../render/battle/tamers";
import type { DeviceScreens } from "../render/device-screen";
import type { DevicePopup } from "../render/draw-device";
import type { Layer } from "./device/layers";
import type { FrameStep } from "./loop/frame-loop";
import type { PlayerMenuAction } from "./top-bar/player-menu";

/** Drawn first to last; input goes to the last open layer first. */
export const LAYERS = ["pet", "fusion", "tutorial", "panel", "invitation", "rosters"] as const;

/** Run in this order in every frame in which the pet is ticked. */
export const STEPS = [
  "clock",
  "autosave",
  "offlinePlay",
  "fusion",
  "memoryArchive",
  "life",
  "questStories",
  "evolution",
  "sounds",
  "playRewards",
  "discoveries",
  "eggUnlocks",
  "frameUnlocks",
  "unlockNotices",
  "growth",
  "hosts",
  "questRewards",
] as const;

/** Prompts shown one after another when the player enters the game. */
export const GREETINGS = ["releaseNotes", "avatar", "announcements", "dailyReward", "installOffer"] as const;

/** Rows of the settings panel that belong to other features. The panel decides where each goes. */
export type SettingsRowName = "pip" | "push" | "tutorial" | "offline" | "widget" | "version";

/** What features can ask of each other. Exactly one feature provides each command. */
export interface Commands {
  openSettings(): unknown;
  /** Opens the settings on the frame or backdrop picker, by default at the one in use. */
  openStylePicker(kind: StyleKind, id?: string): Promise<void>;
  openStorage(): unknown;
  openDock(): unknown;
  openSpeciesProfile(species: { rosterId: string; name: string }): unknown;
  /** Paints the 32 × 22 head badge. Resolves to false when nothing was painted. */
  paintAvatar(canvas: HTMLCanvasElement, appearance: unknown): Promise<boolean>;
  /** Paints one animation frame of the whole figure, for battle intros. */
  paintTamerAvatar: AvatarPainter;
  /** Paints the whole figure on every `canvas[data-tamer-avatar]` under the root. */
  paintTamerAvatarCanvases(root: ParentNode): Promise<void>;

  openBitsShop(): unknown;
  openCareShop(): unknown;
  openLowEnergyPopup(): unknown;
  reviveFromBackup(): unknown;
  /** Offers a reward dialog's place for a banner advert; null once the dialog has closed. */
  showDialogBanner(placement: "reward" | "spin", host: HTMLElement | null): void;
  /** The player pressed a dead pet's grave. */
  pressGrave(pet: VPet): unknown;

  /** Energy that a battle costs in the form the player has chosen. */
  battleEnergyCost(pet: VPet): number;
  /** The species that fusing the active pet with a stored one would give; null if they cannot fuse. */
  storageFusionPreview(storedPet: ListedPet): string | null;
  /** Fuses the active pet with a stored one. */
  fuseWithStoredPet(storedPetId: number): Promise<unknown>;
  /** Whether the animation of that fusion is showing. */
  isFusing(): boolean;
  /** Makes a stored pet the host of the active one. */
  transferHostPet(storedPetId: number): Promise<unknown>;

  /** Asks first, unless the player has already confirmed. */
  restartPartner(options?: { isConfirmed: boolean }): Promise<void>;
  logout(): Promise<void>;
  /** Sends a finished story to the server. Its quest progress is taken over only after the last one. */
  reportStory(petId: number, story: QuestStoryResolution, options: { isLast: boolean }): Promise<unknown>;
  /** Keeps a story finished during Offline Play until the next sync. */
  queueOfflineStory(petId: number, story: QuestStoryResolution): Promise<void>;
  /** Pauses or resumes the pet. Refuses, with a notice, while Offline Play has expired. */
  setPaused(isPaused: boolean): void;
}

/** Events that any number of features can listen to. They are called in the order of `FEATURES`. */
export interface FeatureHooks {
  /** A new pet object was built: on load, evolution and rebirth. It is not in `state` yet. */
  onPetCreated(pet: VPet): void;
  /** A pet was loaded from its record and is now `state.pet`. Awaited. */
  onPetLoaded(pet: VPet, record: PetSaveRecord): unknown;
  /** The player is signed in and the account is known. The first screen waits for this. */
  beforeFirstScreen(start: CloudSaveHydration): unknown;
  /** The first screen is showing. */
  onReady(): void;
  /** Once per display frame, before the pet is ticked, and also while it is not. */
  onFrame(): void;
  /** After every frame that changed the screen or was requested with `render`, and a few times a second otherwise. */
  afterDraw(): void;
  /** Awaited while the player is still signed in. */
  beforeSignOut(): unknown;
}

/**
 * What one file in `features/` adds to the page. Features are created while the sign-in screen may still be showing:
 * anything that needs the account belongs in a hook.
 */
export interface Feature extends Partial<FeatureHooks> {
  screens?: DeviceScreens;
  statusPages?: FeaturePages;
  popups?: readonly DevicePopup[];
  layers?: Partial<Record<(typeof LAYERS)[number], Layer>>;
  steps?: Partial<Record<(typeof STEPS)[number], FrameStep>>;
  /** Each resolves once its prompt has been closed, or at once when it has nothing to show. */
  greetings?: Partial<Record<(typeof GREETINGS)[number], () => unknown>>;
  menuEntries?: Partial<Record<PlayerMenuAction, () => unknown>>;
  settingsRows?: Partial<Record<SettingsRowName, SettingsRow>>;
  commands?: Partial<Commands>;
}
