import { skillEffectAssetPath } from "../battle/skill-effects";
import type { RosterBackgrounds } from "../data/backgrounds";
import type { RosterRecord } from "../data/rosters";
import { PET_SOUNDS } from "../data/screens";
import { STATUS_PAGES } from "../data/status-pages";
import type { CanvasRenderer } from "./canvas-renderer";
import { rosterFrameConfig } from "./device-frame";
import type { SpriteFallbacks } from "./images/assets";
import type { SoundPlayer } from "./sounds/sounds";
import { MENU_ICON_NAMES } from "./widgets/care-bar";

export interface AssetBatchResult {
  loaded: number;
  /** Logical paths, in the order of the batch. */
  failedPaths: string[];
}

export interface PreloadDeps {
  renderer: Pick<CanvasRenderer, "assets" | "setRosterSettings">;
  /** A release candidate throws if any image fails to load. */
  isReleaseCandidate: boolean;
}

/** Large and rarely played, so it is loaded on demand. */
const RARE_SOUND = "Death_Music";

const COMMON_PRELOAD_IMAGES = [
  ...["popups", "Balloon", "Poop", "Switch", "TinyFont", "common/fonts/bazok-battle-small"],
  ...["Meat1", "Meat2", "Meat3", "Meat4", "Protein1", "Protein2", "Protein3"],
  ...["Emojis/Happy", "Emojis/Mad", "DefaultBanner", "Hit", "Critical", "Guard", "Wave"],
  ...["legacy/battle_banner", "legacy/Punchbag", "legacy/Shield", "common/EvoBG", "common/Podium"],
  ...[
    "common/RankedBattle",
    "common/RankedBg1",
    "common/RankedBg2",
    "common/RankedFrame",
    "common/RankedYou",
  ],
  ...["legacy/evolution", "Grave", "Counter/full", "Counter/empty"],
  ...STATUS_PAGES.map((page) => `common/tab_${page}`),
  "common/general/Lock_icon",
  ...MENU_ICON_NAMES.flatMap((name) => [`icon_${name}_dark`, `icon_${name}_light`]),
].map((name) => `assets/${name}.png`);

/** Loads the images shared by all rosters. */
export async function preloadCommon(deps: PreloadDeps): Promise<AssetBatchResult> {
  const result = await loadImages(deps, COMMON_PRELOAD_IMAGES);
  return assertCandidateAssetsLoaded(deps, result, "common");
}

/** Sequential, so that on a slow connection sounds do not delay more urgent requests. */
export async function preloadSounds(sounds: Pick<SoundPlayer, "loadSound">): Promise<void> {
  for (const sound of PET_SOUNDS) {
    if (sound !== RARE_SOUND) await sounds.loadSound(sound);
  }
}

/** Makes the roster active on the renderer and loads its images. */
export async function preloadRoster(
  deps: PreloadDeps,
  roster: RosterRecord,
  spriteFallbacks?: SpriteFallbacks,
): Promise<AssetBatchResult> {
  deps.renderer.setRosterSettings(roster, spriteFallbacks);
  // A release candidate also checks the backdrop, which the style sheet loads by itself, and the skill effects.
  const checked = [rosterFrameConfig(roster).background, ...skillImagePaths(roster)];
  const awaited = [
    ...COMMON_PRELOAD_IMAGES,
    ...rosterImagePaths(roster),
    ...(deps.isReleaseCandidate ? checked : []),
  ];
  const result = await loadImages(deps, awaited);
  return assertCandidateAssetsLoaded(deps, result, `roster ${roster.id}`);
}

/** Skill effects are only needed in battles, so nothing waits for them. */
export function preloadSkillEffects(renderer: PreloadDeps["renderer"], roster: RosterRecord): void {
  void loadImages({ renderer }, skillImagePaths(roster));
}

/** Returns the logical paths of a roster's frame, backgrounds and sprites. */
function rosterImagePaths(roster: RosterRecord): string[] {
  const { asset } = rosterFrameConfig(roster);
  const species = roster.ombrixData.filter(({ asset = "" }) => asset.endsWith(".png"));
  const own = [
    ...backgroundFiles(roster.settings?.backgrounds),
    ...species.map(({ asset = "" }) => asset),
    ...(roster.questsData ?? []).flatMap((quest) => quest.background ?? []),
  ];
  return [asset, ...own.map((path) => `assets/${path}`)];
}

export function skillImagePaths({ ombrixData }: RosterRecord): string[] {
  return ombrixData
    .filter(({ skill, skillId, effectAssetRef }) => skill || skillId || effectAssetRef)
    .map(skillEffectAssetPath);
}

function backgroundFiles(backgrounds: RosterBackgrounds = {}): string[] {
  const { day, dusk, night, training, byStoryUnlock = {}, bySpecies = {}, kelsiteLevels = [] } = backgrounds;
  const sets = [...Object.values(byStoryUnlock), ...Object.values(bySpecies), ...kelsiteLevels];
  const files = sets.flatMap((set) => (typeof set === "string" ? set : [set.day, set.dusk, set.night]));
  return [day, dusk, night, training, ...files].filter((file) => file !== undefined);
}

async function loadImages(
  { renderer }: Pick<PreloadDeps, "renderer">,
  paths: readonly string[],
): Promise<AssetBatchResult> {
  const { assets } = renderer;
  const distinct = [...new Set(paths)];
  const images = await Promise.all(distinct.map((path) => assets.loadAsset(assets.getAssetPath(path))));
  const failedPaths = distinct.filter((_, index) => images[index] === null);
  return { loaded: distinct.length - failedPaths.length, failedPaths };
}

/** Throws for an incomplete release candidate, which rolls back to the previous release. */
function assertCandidateAssetsLoaded(
  { isReleaseCandidate }: PreloadDeps,
  result: AssetBatchResult,
  label: string,
): AssetBatchResult {
  const { failedPaths } = result;
  if (!isReleaseCandidate || failedPaths.length === 0) return result;
  const named = failedPaths.slice(0, 5).join(", ");
  const more = failedPaths.length > 5 ? ` (+${failedPaths.length - 5})` : "";
  throw new Error(`Release candidate ${label} assets failed to load: ${named}${more}`);
}
