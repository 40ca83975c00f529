/*
 * Checks a story reported by the page against the quest that the server derives from the stored
 * pet. The position is looked up first, and the id found there must equal the reported one.
 * Nothing is written, so the revision in the answer is the one that came in.
 */
import { questAdventuresOf } from "../../src/core/quests/adventures";
import { areaEncounters, isNonBattleEncounter } from "../../src/core/quests/encounters";
import { CodedError } from "../../src/shared/errors";
import { staleStateError } from "../errors";
import type { PetFactory } from "./pet-factory";
import type { Pets } from "./pets";

/** A story's position in a quest. Areas count from 1, encounters from 0. */
export interface StoryEncounter {
  petId: number;
  stateRevision: number;
  adventureId: string;
  areaIndex: number;
  encounterIndex: number;
  encounterId: string;
}

export type ResolveStory = ReturnType<typeof createStories>;

/** Confirms that the quest has this story. */
export function createStories(pets: Pets, petFactory: PetFactory) {
  return function resolveStory(accountId: number, story: StoryEncounter): object {
    const pet = pets.load(accountId, story.petId);
    if (story.stateRevision !== pet.revision) throw staleStateError();
    const roster = petFactory.rosterOf(pet.state);
    const adventures = questAdventuresOf({ ...roster, rosterId: roster?.id });
    const adventure = adventures.find(({ id }) => id === story.adventureId);
    // Area 3 is read from `areas[2]`. Area 0 becomes index -1 and finds nothing, just like an
    // unknown adventure.
    const encounter = areaEncounters(adventure?.areas[story.areaIndex - 1])[story.encounterIndex];
    // A missing encounter has no id, so it fails the same comparison as a wrong one.
    if (encounter?.id !== story.encounterId || !isNonBattleEncounter(encounter)) {
      throw new CodedError("This quest has no such story", { status: 422, code: "UNKNOWN_ENCOUNTER" });
    }
    return { stateRevision: pet.revision, result: { projection: {}, stateRevision: pet.revision } };
  };
}
