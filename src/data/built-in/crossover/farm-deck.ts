/*
 * Describes the farm deck incident as a list of event commands: an opening scene, a choice that
 * cannot be cancelled, then the scene, battle and result of the chosen route. Both routes come
 * from one builder, so they share opponent and rewards and differ in ids, scenes and background.
 */
import type { EventCommand, GameEventDefinition } from "../../events";
import { ALIEN_CROSSOVER_ROSTER, CROSSOVER_BACKGROUNDS, SHIP_COMPUTER_SPEAKER } from "./names";

export const FARM_DECK_EVENT = "alien:quest:farm-deck-lockdown";
/**
 * Unlocked on the success branch and named by the adventure's encounter as `replayStoryUnlock`, so
 * both must use this constant.
 */
export const FARM_DECK_UNLOCK = "farm-deck-runner-defeated";

type Route = "release" | "lure";
/**
 * Expands to seven names: the outbreak, two routes, and a success and a failure for each route.
 */
export type FarmDeckScene = "outbreak" | Route | `${Route}-${"success" | "failure"}`;

/**
 * "lure-success" gives "alien:scene:farm-deck-lure-success".
 */
export const farmDeckSceneId = (scene: FarmDeckScene) => `alien:scene:farm-deck-${scene}`;

export const FARM_DECK_RUNNER_OPPONENT = {
  name: "SHEEP-BORN RUNNER",
  asset: "Runner.png",
  rosterId: ALIEN_CROSSOVER_ROSTER,
  attribute: "Virus",
  stage: 4,
  power: 56,
  skill: 5,
} as const;

function play(id: string, scene: FarmDeckScene): EventCommand {
  return { id, type: "scene.play", sceneRef: farmDeckSceneId(scene), cancelable: false };
}

function call(id: string, name: string, args: Record<string, unknown> = {}): EventCommand {
  return { id, type: "call", name, args };
}

/**
 * The route prefixes the command ids, which keeps them distinct although both routes sit in one
 * event.
 */
function buildContainmentRoute(route: Route, background: string): EventCommand[] {
  // A replay takes the success branch even if its battle is lost. Otherwise a loss plays the
  // failure scene and skips both unlocks and the completion of the encounter.
  return [
    play(`${route}-scene`, route),
    {
      id: `${route}-battle`,
      type: "battle.start",
      opponent: FARM_DECK_RUNNER_OPPONENT,
      background,
      storeAs: "battleResult",
    },
    {
      id: `${route}-result`,
      type: "flow.if",
      condition: {
        any: [
          { fact: "runtime.battleWon", op: "eq", value: true },
          { fact: "runtime.replay", op: "eq", value: true },
        ],
      },
      then: [
        play(`${route}-success-scene`, `${route}-success`),
        call(`${route}-unlock-quadruped`, "event.unlockDiscovery", { id: "host:quadruped" }),
        call(`${route}-mark-runner-incident`, "event.unlockDiscovery", { id: FARM_DECK_UNLOCK }),
        call(`${route}-complete-encounter`, "quest.completeEncounter"),
      ],
      else: [play(`${route}-failure-scene`, `${route}-failure`)],
    },
  ];
}

export const CROSSOVER_GAME_EVENTS: GameEventDefinition[] = [
  {
    schemaVersion: 1,
    id: FARM_DECK_EVENT,
    version: 1,
    activation: { listen: ["manual"], edge: "always" },
    occurrence: { scope: "unlimited" },
    presentation: { priority: 90, safeScreens: ["ENEMY_SELECT", "GAME"], deferWhileSleeping: false },
    replay: { enabled: true, archiveId: FARM_DECK_EVENT, useRecordedChoices: true },
    commands: [
      play("farm-deck-outbreak", "outbreak"),
      {
        id: "farm-deck-response",
        type: "choice.show",
        choiceId: "farmDeckResponse",
        storeAs: "farmDeckResponse",
        speaker: SHIP_COMPUTER_SPEAKER,
        prompt: "SELECT CONTAINMENT RESPONSE",
        background: CROSSOVER_BACKGROUNDS.medlab,
        cancelable: false,
        options: [
          {
            label: "RELEASE SPECIMEN",
            value: "release",
            commands: buildContainmentRoute("release", CROSSOVER_BACKGROUNDS.farm),
          },
          {
            label: "LURE TO LAB",
            value: "lure",
            commands: buildContainmentRoute("lure", CROSSOVER_BACKGROUNDS.medlab),
          },
        ],
      },
      { id: "farm-deck-finish", type: "event.complete" },
    ],
  },
];
