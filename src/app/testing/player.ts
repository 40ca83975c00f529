import { FULL_TRAINING_MASTERY } from "../../battle/power";
import { feedMeat, feedProtein } from "../../core/care/player-care";
import { getEvolutionBranches } from "../../core/evolution/choice";
import { getRequirementState, isEvolutionClockReady, speciesEntryOfPet } from "../../core/evolution/clock";
import { requestManualEvolution } from "../../core/evolution/step";
import { REBIRTH_SECONDS } from "../../core/evolution/timing";
import { clearedCounts, questAdventuresOf } from "../../core/quests/adventures";
import { areaEncounters } from "../../core/quests/encounters";
import { type QuestPosition, selectQuestEncounter } from "../../core/quests/positions";
import { currentQuestFamily } from "../../core/quests/quest-state";
import { scheduleSleep } from "../../core/sleep/sleep-actions";
import { SHOOT_PATTERNS } from "../../core/training/constants";
import { isTraining } from "../../core/training/screens";
import type { RequirementCheck } from "../../data/evolution";
import { FULL_HEARTS } from "../../data/pet-fields";
import type { PetScreen } from "../../data/screens";
import { DAY_SECONDS } from "../../shared/time";
import { type HeadlessGame, settled } from "./headless-game";

const BATTLE_PROMPTS: readonly PetScreen[] = ["WENDAL_EVENT", "GILOV_EVENT", "ZURGO_EVENT"];
const QUEST_MENUS: readonly PetScreen[] = ["BATTLE_SELECT", "QUEST_STAGE_SELECT", "ENEMY_SELECT"];
const QUEST_MODE = 2;
const HARD = 2;
/** The longest frame that a training game plays in full. */
const TRAINING_FRAME_SECONDS = 0.25;
/** Just too short for a care call to become a mistake. */
const AWAKE_STEP_SECONDS = 590;
const ASLEEP_STEP_SECONDS = 3000;
/** Enough for a battle in the dearest form. */
const MIN_ENERGY = 3;
/** Requirements that a well-kept pet cannot work towards. */
const OUT_OF_REACH = /^(CARE MISTAKES|(NO )?KELSITE FRAGMENT)|(NOT CLEARED|NEXT LIFE)$/;
/** Some routes ask for poor care, and a fallback opens only when the care is too poor for the others. */
const POOR_CARE = /^(FALLBACK|CARE MISTAKES)/;
const MAX_TURNS = 1500;

export type Player = ReturnType<typeof createPlayer>;

/** An attentive player for tests. Nothing is seeded: energy comes from sleep, and every gain from the server. */
export function createPlayer(game: HeadlessGame) {
  const { pet, step, energy } = game;
  let chosenMap: string | null = null;

  /** Repeats the turn until the goal is reached. Throws with what is still missing if it never is. */
  async function repeat(goal: () => unknown, turn: () => Promise<unknown>, wanted = () => ""): Promise<void> {
    for (let turns = 0; !goal(); turns++) {
      const { name, screen, isDead } = pet();
      if (isDead || turns > MAX_TURNS) {
        throw new Error(`${name} is ${isDead ? "dead" : "stuck"} on ${screen} ${wanted()}`);
      }
      await turn();
    }
  }

  async function pressB(): Promise<void> {
    if ((await energy.pay(pet(), "B")) !== false) pet().handleButtonB();
    await pet()._questEncounterSceneLoadPromise;
    await settled();
  }

  /** Plays battles, scenes and prompts until a menu or the home screen is back. */
  async function playOn(): Promise<void> {
    const isOver = () =>
      ["GAME", "EVOLUTION_SELECT", ...QUEST_MENUS].includes(pet().screen) && !pet().pendingQuestBattleReward;
    await repeat(isOver, async () => {
      const { screen, wendalBattleForms: forms = [] } = pet();
      if (screen === "WENDAL_FORM_SELECT") {
        const powers = forms.map(({ species }) => species.basePower ?? 0);
        pet().wendalBattleFormSelection = powers.indexOf(Math.max(...powers));
      }
      if (BATTLE_PROMPTS.includes(screen) && pet().energy < 1) pet().handleButtonC();
      else if (screen !== "BATTLE" && !QUEST_MENUS.includes(screen)) await pressB();
      await step(pet().screen === "BATTLE" ? 20 : 1);
    });
  }

  async function goHome(): Promise<void> {
    await playOn();
    if (QUEST_MENUS.includes(pet().screen)) pet().screen = "GAME";
  }

  async function care(): Promise<void> {
    await goHome();
    const current = pet();
    if (current.stage === 0 || current.isEvolving) return;
    if (current.isSleeping) {
      if (current.lightsOn) scheduleSleep(current);
      return;
    }
    if (current.poopCount > 0 && current.clean()) await step(5);
    while (pet().isSick && pet().heal()) await step(5);
    while (pet().hunger < FULL_HEARTS && feedMeat(pet())) await step(5);
    while (pet().strength < FULL_HEARTS && feedProtein(pet())) await step(5);
  }

  /** Lets some time pass, with a nap if energy is low. */
  async function wait(): Promise<void> {
    if (pet().energy < MIN_ENERGY && pet().lightsOn) scheduleSleep(pet());
    const isBrief = pet().stage === 0 || pet().isEvolving || pet()._sleepPendingTimer > 0;
    if (isBrief) await step(5);
    else await game.leave(pet().isSleeping ? ASLEEP_STEP_SECONDS : AWAKE_STEP_SECONDS);
  }

  /** Wins the shooting game on the hardest level, or both phases of the crossover device's training. */
  async function train(): Promise<void> {
    pet().train();
    if (pet().screen === "TRAINING_SELECT") {
      pet().handleButtonA();
      pet().handleButtonB();
      while (pet().trainingDifficulty !== HARD) pet().handleButtonA();
      pet().handleButtonB();
    }
    await settled();
    while (pet().trainingAction) {
      const current = pet();
      if (current.screen === "TRAINING_EASY") for (const _ of [1, 2]) current.handleButtonB();
      else if (isTraining(current)) {
        const isUp = SHOOT_PATTERNS[current.currentTraining]?.[current.offsetTraining];
        if (isUp) current.handleButtonA();
        else current.handleButtonB();
      }
      await step(TRAINING_FRAME_SECONDS);
    }
    await repeat(() => !isTraining(pet()) && pet().screen !== "TRAINING_RESULTS", step);
  }

  /** The open encounters of the chosen map, or else of the pet's own campaign: the cleared ones, then the next. */
  function openEncounters(): QuestPosition[] {
    const open: QuestPosition[] = [];
    const maps = chosenMap
      ? questAdventuresOf(pet()).filter(({ id }) => id === chosenMap)
      : (currentQuestFamily(pet())?.adventures ?? []);
    for (const adventure of maps) {
      const cleared = clearedCounts(pet(), adventure);
      for (const [area, fields] of adventure.areas.entries()) {
        for (const encounterIndex of areaEncounters(fields).keys()) {
          open.push({ adventureId: adventure.id, areaIndex: area + 1, encounterIndex });
          if (encounterIndex >= (cleared[area] ?? 0)) return open;
        }
      }
    }
    return open;
  }

  /** Takes on the challenger that the battle menu announces, or else this encounter. */
  async function fight(position: QuestPosition | undefined): Promise<void> {
    pet().openBattleMenu();
    while (pet().battleModeSelection !== QUEST_MODE) pet().handleButtonA();
    await pressB();
    if (position && pet().screen === "BATTLE_SELECT") {
      selectQuestEncounter(pet(), position);
      pet().screen = "ENEMY_SELECT";
      await pressB();
    }
    await playOn();
  }

  const fightEasiest = () => fight(openEncounters()[0]);

  /** Trains until the pet is in form, then tries the quest's next enemy. A loss is followed by more practice. */
  async function advance(): Promise<void> {
    if (pet().trainingMastery < FULL_TRAINING_MASTERY) return train();
    const { battles, wins } = pet();
    await fight(openEncounters().at(-1));
    if (pet().battles === battles || pet().wins > wins) return;
    await goHome();
    if (isFit()) await train();
  }

  const isFit = () =>
    pet().screen === "GAME" &&
    pet().lightsOn &&
    !pet().isSleeping &&
    !pet().isEvolving &&
    pet().energy >= MIN_ENERGY;

  /** What the evolution chart lists as missing on the shortest way to this species. */
  function missingFor(target: string): RequirementCheck[] {
    const unmet = (checks: RequirementCheck[]): RequirementCheck[] =>
      checks.flatMap((check) => {
        if (check.options) return check.met ? [] : shortest(check.options.map((one) => unmet(one.checks)));
        const isChancy = check.label.startsWith("WIN RATIO") && (check.influence ?? 1) < 1;
        return check.met && !isChancy ? [] : check;
      });
    const branches = getEvolutionBranches(getRequirementState(pet()), speciesEntryOfPet(pet()));
    return shortest(
      branches
        .filter(({ name, routeKind }) => name === target.toUpperCase() && routeKind === "natural")
        .map(({ reqs }) => unmet(reqs)),
    );
  }

  async function ignoreCall(): Promise<void> {
    const { careMistakes, name } = pet();
    await repeat(
      () => pet().careMistakes > careMistakes || pet().name !== name,
      () => step(AWAKE_STEP_SECONDS),
    );
  }

  const remedies: readonly [RegExp, () => Promise<void>][] = [
    [/^(TRAINING|EFFORT|KELSITES |CARE SCORE: \d+\/[1-9])/, train],
    [/^(CLEAR|QUEST|ALBUM|EVENT)/, advance],
    [/^(LEVEL|STAGE|BATTLES|WIN)/, fightEasiest],
    [POOR_CARE, ignoreCall],
  ];

  return {
    pressB,
    chooseMap(adventureId: string): void {
      chosenMap = adventureId;
    },

    /** Plays the quest until the goal is reached. */
    quest: (goal: () => unknown) =>
      repeat(goal, async () => {
        await care();
        await (isFit() ? advance() : wait());
      }),

    /** Stops caring until the pet has died. */
    async neglect(): Promise<void> {
      await goHome();
      await repeat(
        () => pet().isDead,
        async () => {
          // It only dies while it is watched.
          await game.leave(DAY_SECONDS);
          game.touch();
          await step(ASLEEP_STEP_SECONDS);
        },
      );
    },

    async rebirth(): Promise<void> {
      pet().startRebirth();
      await step(REBIRTH_SECONDS);
    },

    /** Does what the evolution chart asks for, until the pet has become this species. */
    async raise(target: string): Promise<void> {
      const source = pet().name;
      const labels = () => missingFor(target).map(({ label }) => label);
      async function evolve(): Promise<void> {
        if (!isEvolutionClockReady(pet(), Date.now())) return wait();
        // A long frame always leaves something to save, and that holds an evolution back.
        await game.ensureSaved();
        requestManualEvolution(pet());
        await step();
        if (pet().screen !== "EVOLUTION_SELECT") await wait();
      }
      async function choose(): Promise<void> {
        pet().evolutionChoiceSelection = pet().evolutionChoices.indexOf(target);
        await pressB();
        await step();
      }
      await repeat(
        () => pet().name !== source,
        async () => {
          if (pet().screen === "EVOLUTION_SELECT") return choose();
          if (pet().screen === "STATUS") await pressB();
          const isNeglected = labels().some((label) => POOR_CARE.test(label));
          if (!isNeglected) await care();
          const missing = labels();
          if (missing.length === 0) return evolve();
          const remedy = remedies.find(([pattern]) => missing.some((label) => pattern.test(label)));
          return isFit() && remedy ? remedy[1]() : wait();
        },
        () => `without ${labels().join(", ")}`,
      );
    },
  };
}

/** The shortest list of unmet checks, of those that effort can still meet. */
function shortest(lists: RequirementCheck[][]): RequirementCheck[] {
  const sorted = lists.toSorted((one, other) => one.length - other.length);
  return sorted.find((checks) => !checks.some(({ label }) => OUT_OF_REACH.test(label))) ?? sorted[0] ?? [];
}
