/*
 * Turns a catalogue species into a fresh live pet. The sprite details and the roster with its
 * story scenes load side by side, and both must be ready before the constructor runs. The sign-in
 * state, evolution mode and training hook are then set on the new pet before the page is told of
 * it. No saved progress is applied here; the loader does that afterwards with `fromState`.
 */
import { platformEnvironment } from "../../core/environment";
import { detectSpriteFormat } from "../../core/sprites/sheet-formats";
import { withStoryScenes } from "../../core/stories/scene-loading";
import { VPet } from "../../core/vpet";
import type { PetEnvironment } from "../../data/pet";
import type { QuestAreaData } from "../../data/quests";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { SpriteMeta } from "../../data/sprites";
import type { ClientCore } from "../client/client-core";
import type { PetPage } from "../pet-page";
import type { ServerTraining } from "../training/server-training";

/** Fallback for a pet whose sprite sheet is missing. */
const MISSING_SHEET: SpriteMeta = { format: "BAZOK", width: 16, height: 16 };

export interface PetBuilderDeps {
  cloudClient: Pick<ClientCore, "isAuthenticated">;
  page: Pick<PetPage, "onPetCreated" | "loadSheet" | "evolutionMode">;
  training: Pick<ServerTraining, "installTrainingAuthorization">;
  environment?: PetEnvironment;
}

/** The catalogue data that a pet is constructed with. */
export interface PetCatalogueData {
  ombrixData: SpeciesEntry[];
  questsData?: QuestAreaData[];
  roster: Partial<RosterRecord>;
}

export type BuildPet = ReturnType<typeof createPetBuilder>;

/** Builds fresh pet objects with the page's and the server's hooks installed. */
export function createPetBuilder(deps: PetBuilderDeps) {
  const { cloudClient, page, environment = platformEnvironment } = deps;

  async function loadSpriteMeta({ asset, spriteProfile }: SpeciesEntry): Promise<SpriteMeta> {
    const sheet = asset ? await page.loadSheet(asset) : null;
    // A species without an asset and a sheet that loads as null both end here, keeping their own
    // profile. A rejected `loadSheet` is not caught, so it fails the whole build.
    if (!sheet) return { ...MISSING_SHEET, spriteProfile };
    const { naturalWidth, naturalHeight, width = naturalWidth, height = naturalHeight } = sheet;
    return { spriteProfile, format: spriteProfile?.format ?? detectSpriteFormat(sheet), width, height };
  }

  return async (
    species: SpeciesEntry,
    { ombrixData, questsData, roster }: PetCatalogueData,
  ): Promise<VPet> => {
    const [spriteMeta, settings] = await Promise.all([loadSpriteMeta(species), withStoryScenes(roster)]);
    // The spread comes first so that the measured `spriteMeta` and `format` win over fields of the
    // same name in the species.
    const seed = { ...species, spriteMeta, format: spriteMeta.format };
    const pet = new VPet(seed, ombrixData, questsData, settings, environment);
    // Read after the awaits, so it reflects the sign-in state when the pet is constructed.
    pet.requiresServerEvolutionAuthorization = cloudClient.isAuthenticated();
    pet.setEvolutionMode(page.evolutionMode.get());
    deps.training.installTrainingAuthorization(pet);
    page.onPetCreated(pet);
    return pet;
  };
}
