import { platformEnvironment } from "../../core/environment";
import { detectSpriteFormat } from "../../core/sprites/sheet-formats";
import { VPet } from "../../core/vpet";
import type { PetEnvironment } from "../../data/pet";
import type { QuestAreaData } from "../../data/quests";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { SpriteMeta } from "../../data/sprites";
import type { ClientCore } from "../client/client-core";
import type { PetPage } from "../pet-page";
import type { ServerTraining } from "../training/server-training";

/** What a creature without a picture is measured by. */
const MISSING_SHEET: SpriteMeta = { format: "BAZOK", width: 16, height: 16 };

export interface PetBuilderDeps {
  client: Pick<ClientCore, "isAuthenticated">;
  page: Pick<PetPage, "equipPet" | "loadSheet" | "evolutionMode">;
  training: Pick<ServerTraining, "equip">;
  environment?: PetEnvironment;
}

/** Where a species is at home, and what the creature will know of it. */
export interface PetHome {
  ombrixData: SpeciesEntry[];
  questsData?: QuestAreaData[];
  roster: Partial<RosterRecord>;
}

export type BuildPet = ReturnType<typeof createPetBuilder>;

/** Builds creatures that have not lived yet, ready for the page and for the server. */
export function createPetBuilder(deps: PetBuilderDeps) {
  const { client, page, environment = platformEnvironment } = deps;

  async function readSheet({ asset, spriteProfile }: SpeciesEntry): Promise<SpriteMeta> {
    const sheet = asset ? await page.loadSheet(asset) : null;
    if (!sheet) return { ...MISSING_SHEET, spriteProfile };
    const { naturalWidth, naturalHeight, width = naturalWidth, height = naturalHeight } = sheet;
    return { spriteProfile, format: spriteProfile?.format ?? detectSpriteFormat(sheet), width, height };
  }

  return async (species: SpeciesEntry, { ombrixData, questsData, roster }: PetHome): Promise<VPet> => {
    const spriteMeta = await readSheet(species);
    const seed = { ...species, spriteMeta, format: spriteMeta.format };
    const pet = new VPet(seed, ombrixData, questsData, roster, environment);
    pet.requiresServerEvolutionAuthorization = client.isAuthenticated();
    pet.setEvolutionMode(page.evolutionMode.get());
    deps.training.equip(pet);
    page.equipPet(pet);
    return pet;
  };
}
