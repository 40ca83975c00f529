/*
 * Applies an authored scene outcome to the pet by looking up its type in a table of handlers. A
 * handler checks the outcome's loosely typed fields, changes the pet directly and says whether
 * anything changed. Unlocks and story records are passed on to the story progress functions;
 * lineage, evolution and activity rewards are handled here.
 */
import type { Pet } from "../../data/pet";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { SceneOutcome } from "../../data/scenes";
import { trimmedKey } from "../../shared/names";
import { clamp, numberOrZero } from "../../shared/numbers";
import { trimmedText } from "../../shared/stored-values";
import {
  authoredCompletion,
  completeStoryRecord,
  unlockDiscovery,
  unlockStoryBackground,
} from "./story-progress";

/** Handlers by outcome type; each returns whether it changed the pet. */
const OUTCOMES = new Map<string, (pet: Pet, outcome: SceneOutcome) => boolean>([
  ["set-lineage-tag", setLineageTag],
  ["unlock-discovery", unlockDiscovery],
  ["unlock-host", (pet, outcome) => unlockDiscovery(pet, outcome, "host:")],
  ["unlock-origin", (pet, outcome) => unlockDiscovery(pet, outcome, "origin:")],
  ["unlock-background", unlockStoryBackground],
  ["complete-record", (pet, outcome) => completeStoryRecord(pet, authoredCompletion(outcome))],
  ["queue-evolution", queueEvolution],
  ["set-evolution-ready", makeReadyToEvolve],
  ["activity-reward", rewardActivity],
]);

export function applySceneOutcome(pet: Pet, outcome: SceneOutcome): boolean {
  // An unknown type is ignored and reported as no change.
  return OUTCOMES.get(trimmedKey(outcome.type))?.(pet, outcome) ?? false;
}

/** The host tag cannot be changed once it is set. */
function setLineageTag({ alienLineage }: Pet, { key, value }: SceneOutcome): boolean {
  const tag = trimmedText(key);
  // Only tags that the lineage already has can be set, so an outcome cannot add new or inherited
  // keys.
  if (!alienLineage || !Object.hasOwn(alienLineage, tag)) return false;
  const tags: Record<string, unknown> = { ...alienLineage };
  // Setting the same value again is no change. A host that is still empty can be set once.
  if (tags[tag] === value || (tag === "host" && tags.host)) return false;
  Object.assign(alienLineage, { [tag]: value });
  return true;
}

function queueEvolution(pet: Pet, { name, value }: SceneOutcome): boolean {
  const target = trimmedText(name) || trimmedText(value);
  // A later outcome replaces a target that is still pending; an empty one leaves it alone.
  if (target) pet._pendingStoryEvolution = target;
  return target !== "";
}

function makeReadyToEvolve(pet: Pet): boolean {
  // Never lowers the time: 9 with 5 needed stays 9 and returns false.
  if (pet.evolvedTime >= pet.timeToEvolve) return false;
  pet.evolvedTime = pet.timeToEvolve;
  return true;
}

function rewardActivity(pet: Pet, { activity, care, strength }: SceneOutcome): boolean {
  // Kept from before the changes, because the gains are measured from the pet and not taken from
  // the outcome. Limits can make them smaller than what was authored.
  const { careScore, strength: hearts } = pet;
  pet.updateCareScore(numberOrZero(care));
  pet.strength = clamp(hearts + numberOrZero(strength), 0, FULL_HEARTS);
  const careGain = pet.careScore - careScore;
  const strengthGain = pet.strength - hearts;
  // Sent even when both gains are 0; only the return value tells the difference.
  pet.emitGameEvent(`${trimmedText(activity) || "activity"}.completed`, {
    companion: pet.questEncounterScene?.encounter.name ?? null,
    careGain,
    strengthGain,
  });
  return careGain !== 0 || strengthGain !== 0;
}
