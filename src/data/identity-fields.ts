/*
 * Types the part of a pet's state that ties it to a species and a roster, along with its sprite,
 * skill and care limits. It holds no logic, so code that builds a pet must supply every field not
 * marked optional.
 */
import type { QuestAdventure, QuestAreaData } from "./quests";
import type { RosterRecord, SpeciesEntry } from "./rosters";
import type { SpriteFormat, SpriteMeta, SpriteProfile } from "./sprites";

/** The pet's species and roster. */
export interface IdentityFields {
  /** The server id; "single_save" for a pet stored only on this device. */
  id: number | string | null;
  cloudPetId: number | string | null;
  ombrixData: SpeciesEntry[];
  questsData: QuestAreaData[];
  /**
   * Any setting may be missing: without a `deviceType`, `deviceOf` falls back to `rosterId`.
   */
  rosterSettings: Partial<RosterRecord>;
  questAdventures: QuestAdventure[];
  rosterId: string;
  canonicalRosterId: string;
  eggRosterId: string;
  eggRouteId: string | null;
  name: string;
  stage: number;
  asset: string;
  entryId: string | null;
  speciesId: string | null;
  spriteVariantId: string | null;
  spriteCandidates: string[];
  format: SpriteFormat;
  spriteProfile: SpriteProfile | null;
  spriteMeta: SpriteMeta | null;
  skill: number | string;
  skillId: string | null;
  effectAssetRef: string | null;
  attribute: string;
  type: string;
  basePower: number;
  /**
   * Can be absent or null, so readers must handle both; the next three can be absent but not null.
   */
  sleepTime?: number | null;
  hungerLossMinutes?: number;
  strengthLossMinutes?: number;
  lifeExpectancy?: number;
  minWeight: number;
  stomachCapacity: number;
  movementStep: number;
  healDoses: number;
  maxSlotUnlocked: number;
  unlockedSlots: number[];
}
