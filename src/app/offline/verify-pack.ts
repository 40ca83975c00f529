/*
 * Gathers the files that a pet can show offline and has the release worker fetch them pack by
 * pack. The required pack comes from planOfflineAssetPack; screen images, the roster's folder,
 * skill images and quest pictures go into extra packs. Quest pictures are found by walking the
 * quest and story data, not from a fixed list. The promise rejects as soon as planning or one
 * request fails.
 */
import { findRoster } from "../../core/catalogue/current-catalogue";
import { resolveSpriteFrames } from "../../core/catalogue/entry-sprites";
import { defaultAssetsPath } from "../../core/catalogue/roster-assets";
import { spriteCandidatesFor } from "../../core/catalogue/sprite-candidates";
import { questAdventuresOf } from "../../core/quests/adventures";
import { loadAdventureQuestScenes, loadStoryScene } from "../../core/stories/scene-loading";
import type { VPet } from "../../core/vpet";
import type { PetSaveRecord } from "../../data/save-record";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { skillImagePaths } from "../../render/preload";
import { trimmedText } from "../../shared/stored-values";
import { withoutLeadingSlashes } from "../../shared/urls";
import {
  manifestPaths,
  planExtraPacks,
  planOfflineAssetPack,
  requestOfflineAssetPrefetch,
} from "./asset-pack";

/** The packaged client ships this roster's files. */
const PACKAGED_ROSTER_ID = "bazok-v1";

/** Menus, items and quest maps, which load only when their screen opens, and the default frame. */
const SCREEN_IMAGES =
  /^assets\/(?:[^/]+|common\/(?:Frame\/|Backdrop\/)?[^/]+|common\/(?:app|fonts|general|Items)\/.+|adventures\/.+)$/;

export interface OfflinePackDeps {
  renderer: Pick<CanvasRenderer, "assets" | "backgroundThemes" | "getActiveFrameConfig">;
  pet: VPet | null;
}

/** Resolves once everything that the pet shows and plays offline is in the release cache. */
export async function verifyOfflinePack(
  state: PetSaveRecord,
  { renderer, pet }: OfflinePackDeps,
): Promise<void> {
  // Saves without their own rosterId fall back to the id in their roster settings.
  const rosterId = trimmedText(state.rosterId || state.rosterSettings?.id);
  const isPackaged = document.documentElement.dataset["zelvoPackagedClient"] === "true";
  if (isPackaged && rosterId === PACKAGED_ROSTER_ID) return;
  const roster = findRoster(rosterId);
  if (!roster) throw new Error("The active roster is unavailable for Offline Play");

  const manifest = await renderer.assets.loadGraphicsManifest();
  // The function is detached from renderer.assets here and called without it later, so it must not
  // depend on `this`.
  const resolveAssetPath = renderer.assets.getAssetPath;
  const pack = planOfflineAssetPack({
    manifest,
    state,
    roster,
    selectedTheme: renderer.backgroundThemes.selected,
    frame: renderer.getActiveFrameConfig(),
    resolveAssetPath,
  });
  const rosterFolder = withoutLeadingSlashes(roster.assetsPath || defaultAssetsPath(rosterId));
  // Names that the manifest does not list drop out in planExtraPacks, so a missing extra does not
  // stop the check. Repeats within the extras go too, but a file such as assets/Hit.png can be in
  // both the required pack and an extra one.
  const extras = planExtraPacks(manifest, [
    ...manifest.files.filter((path) => SCREEN_IMAGES.test(path) || path.startsWith(rosterFolder)),
    ...manifestPaths(skillImagePaths(roster), resolveAssetPath),
    ...manifestPaths(pet ? await questImages(pet) : [], resolveAssetPath),
  ]);
  // Packs go one after another, the required one first. A failure ends the loop, so later packs
  // are not requested.
  for (const next of [pack, ...extras]) {
    await requestOfflineAssetPrefetch(navigator.serviceWorker?.controller, next);
  }
}

/** The backgrounds, opponents and actors that the pet's quests and their stories name. */
async function questImages(pet: VPet): Promise<unknown[]> {
  const paths: unknown[] = [];
  const seen = new Set<object>();
  const sceneIds = new Set<string>();

  // Walks any value depth first. The seen set stops endless recursion on objects that refer to
  // each other and keeps shared ones from being read twice.
  function visit(value: unknown): void {
    if (typeof value === "string" && value.endsWith(".png")) paths.push(value);
    if (typeof value !== "object" || value === null || seen.has(value)) return;
    seen.add(value);
    const text = (field: string) => trimmedText(Reflect.get(value, field));
    const subject = { name: text("name"), asset: text("asset"), rosterId: text("rosterId") || pet.rosterId };
    // Every object is tried as a possible opponent or actor, whether or not it has a name or
    // asset. Empty results may enter the list because manifestPaths skips them.
    paths.push(spriteCandidatesFor(subject)[0], subject.asset && resolveSpriteFrames(subject)?.asset);
    if (text("sceneId")) sceneIds.add(text("sceneId"));
    // An eventRef is only an id, so the event it names is looked up and walked as well.
    visit(pet.gameEventRuntime?.registry.getEvent(text("eventRef")));
    for (const part of Object.values(value)) visit(part);
  }

  visit(questAdventuresOf(pet));
  visit(await loadAdventureQuestScenes());
  // A Set's loop also reaches ids added while it runs, so scenes named by other scenes are loaded
  // too, each id once. A scene that fails to load becomes null, which visit ignores.
  for (const id of sceneIds) visit(await loadStoryScene(id).catch(() => null));
  return paths;
}
