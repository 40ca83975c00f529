/*
 * Plays a scene or an event on the opened pet and then writes the resulting story progress to the
 * stored one. `resolve` does the work and returns only the battle, if there was one; `standing`
 * takes that result and adds the pet and economy as they are when it is called. A refusal thrown
 * during play comes before the pet is updated. Energy is different: it is spent through the
 * economies as soon as a fight begins.
 */
import { countBattle } from "../../src/battle/outcome";
import { buildAttackerSnapshot, normalizeDefenderSnapshot } from "../../src/battle/snapshots";
import { previewOpponent } from "../../src/core/battles/opponent-preview";
import { questProjectionOf } from "../../src/core/battles/quest-projection";
import { isNonBattleEncounter } from "../../src/core/quests/encounters";
import type { QuestPosition } from "../../src/core/quests/positions";
import { ensureQuestState } from "../../src/core/quests/quest-state";
import { recordQuestWin } from "../../src/core/quests/quest-wins";
import type { VPet } from "../../src/core/vpet";
import type { EventCommand } from "../../src/data/events";
import type { QuestEncounter } from "../../src/data/quests";
import type { PetSaveRecord } from "../../src/data/save-record";
import { queueFieldGuideDiscovery } from "../../src/events/scenes/discoveries";
import { isFriendType } from "../../src/events/scenes/encounter-scene";
import { applySceneOutcome } from "../../src/events/scenes/scene-outcomes";
import { unlockDiscovery } from "../../src/events/scenes/story-progress";
import { CROSSOVER_STORY_SCENES } from "../../src/events/stories/quest-scenes";
import type { Random } from "../../src/shared/random";
import { assertCanFight, BATTLE_ENERGY, fightSnapshots } from "../battles/fighters";
import { selectOpenEncounter, unknownEncounter } from "../battles/quest-access";
import type { Economies } from "../economy/economies";
import { staleStateError } from "../errors";
import type { DeviceControl } from "../pets/devices";
import type { PetUpdates } from "../pets/pet-updates";
import type { Pets } from "../pets/pets";
import type { Command } from "../requests";
import { type StoryChoice, storyPath } from "./story-path";

/**
 * The position says where the encounter is and `encounterId` which one the player saw there; the
 * two must agree. `stateRevision` is the pet's revision that the request is based on.
 */
export interface StoryEncounter extends QuestPosition {
  petId: number;
  stateRevision: number;
  encounterId: string;
  choices: StoryChoice[];
}

export interface StoryEncountersDeps {
  pets: Pets;
  petUpdates: PetUpdates;
  economies: Economies;
  devices: DeviceControl;
  random: Random;
}

export type StoryEncounters = ReturnType<typeof createStoryEncounters>;

/** Resolves the quest encounters that are scenes or events, with the stored pet and the server's own content. */
export function createStoryEncounters({ pets, petUpdates, economies, devices, random }: StoryEncountersDeps) {
  /** Returns the battle, if the story has one. */
  function resolve({ accountId, deviceId, body }: Command<StoryEncounter>): { result: { battle?: object } } {
    const pet = pets.loadActive(accountId, body.petId);
    // Resolving raises the revision, so the same request cannot play its encounter a second time.
    if (body.stateRevision !== pet.revision) throw staleStateError();
    const vpet = petUpdates.open(pet);
    // A battle encounter is refused here even if its id is right.
    const isStory = (found: QuestEncounter) => found.id === body.encounterId && isNonBattleEncounter(found);
    const encounter = selectOpenEncounter(vpet, body, isStory, "story");

    // Set from inside the callback, and left undefined by a scene or an event without a fight.
    let battle: object | undefined;
    if (!encounter.eventRef) playScene(vpet, encounter);
    else {
      playEvent(vpet, encounter.eventRef, body.choices, (command) => {
        // The device matters only once a battle starts; a story without one passes without this
        // check.
        devices.check(accountId, deviceId);
        const fought = fight(accountId, vpet, command);
        battle = fought;
        return fought.result.attackerWon;
      });
    }
    const { _fieldGuideDiscoveryQueue } = vpet;
    // Must be read after the play, since it carries the wins, unlocks and queued discoveries over
    // to the stored pet.
    const told = { ...storyProjectionOf(vpet), _fieldGuideDiscoveryQueue };
    petUpdates.update(pet, (stored) => ensureQuestState(Object.assign(stored, told)));
    return { result: { battle } };
  }

  // The order counts. A pet that cannot fight is refused before any energy is spent, and the
  // preview comes before the defender's snapshot, which is made from `opponentPreview`. The battle
  // is counted and the opponent queued as a discovery after a defeat too.
  function fight(accountId: number, vpet: VPet, command: EventCommand) {
    assertCanFight(vpet);
    economies.spendEnergy(accountId, BATTLE_ENERGY);
    // A command without an `opponent` describes the opponent in its own fields.
    previewOpponent(vpet, command.opponent ?? command);
    const attackerSnapshot = buildAttackerSnapshot(vpet);
    const defenderSnapshot = normalizeDefenderSnapshot(vpet.opponentPreview ?? {});
    const result = fightSnapshots({ economies, random }, accountId, attackerSnapshot, defenderSnapshot);
    countBattle(vpet, result.attackerWon);
    queueFieldGuideDiscovery(vpet, defenderSnapshot.name, defenderSnapshot.rosterId);
    return { result, attackerSnapshot, defenderSnapshot, background: command.background };
  }

  /** Adds the pet and the economy as they are now, since a request may be repeated much later. */
  function standing(
    { accountId, body }: Command<StoryEncounter>,
    { result }: { result: { battle?: object } },
  ): object {
    // Uses `load`, not `loadActive` as in `resolve`, because the player may have switched pets
    // before a repeat.
    const { state, revision: stateRevision } = pets.load(accountId, body.petId);
    const battle = result.battle && { ...result.battle, economy: economies.read(accountId) };
    return { stateRevision, result: { projection: storyProjectionOf(state), stateRevision, battle } };
  }

  return { resolve, standing };
}

function playScene(vpet: VPet, { name, type, rosterId, scene, sceneId }: QuestEncounter): void {
  if (isFriendType(type)) queueFieldGuideDiscovery(vpet, name, rosterId);
  // The encounter's own scene goes before one found by `sceneId`. With neither, there are no
  // outcomes, but the encounter still counts as done.
  const { outcomes = [] } = scene ?? CROSSOVER_STORY_SCENES.find(({ id }) => id === sceneId) ?? {};
  for (const outcome of outcomes) applySceneOutcome(vpet, outcome);
  recordQuestWin(vpet);
}

/** `fight` returns whether the pet won. */
function playEvent(
  vpet: VPet,
  eventId: string,
  choices: readonly StoryChoice[],
  fight: (command: EventCommand) => boolean,
): void {
  // An event that the registry lacks is refused like an encounter that does not exist.
  const definition = vpet.gameEventRuntime?.registry.getEvent(eventId);
  if (!definition) throw unknownEncounter("story");
  // Shared with `storyPath`, which runs only as far as this loop asks. The battle's result is
  // therefore stored before the next branch is evaluated; collecting the commands into an array
  // first would break that.
  const locals: Record<string, unknown> = {};
  for (const command of storyPath({ pet: vpet, locals, choices }, definition.commands)) {
    const { type, name, args = {}, storeAs = "" } = command;
    // Nothing after this runs, so an event counts as a win only if its path passes
    // `quest.completeEncounter` earlier.
    if (type === "event.complete" || type === "event.cancel") return;
    if (type === "battle.start") locals[storeAs] = { won: fight(command) };
    else if (name === "event.unlockDiscovery") unlockDiscovery(vpet, args);
    else if (name === "quest.completeEncounter") recordQuestWin(vpet);
  }
}

/**
 * Takes an opened pet or a saved state, so `resolve` and `standing` work with the same fields.
 */
function storyProjectionOf(
  pet: Parameters<typeof questProjectionOf>[0] & Pick<PetSaveRecord, "questStoryUnlocks">,
): PetSaveRecord {
  return { ...questProjectionOf(pet), questStoryUnlocks: pet.questStoryUnlocks };
}
