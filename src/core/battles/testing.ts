import { simulateSnapshotBattle } from "../../battle/simulation";
import type { DecidedBattle } from "../../data/battle-scene";
import type { SignalPayload } from "../../data/signals";
import { type TestPetOptions, testPet } from "../testing";
import type { VPet } from "../vpet";

const FRAME_SECONDS = 1 / 60;

const questAdventures = [
  {
    id: "meadow",
    areas: [
      {
        id: 1,
        encounters: [
          { name: "Slouch", power: 1, background: "bog.png" },
          { name: "Fenwick", power: 1, type: "boss" },
        ],
      },
      { id: 2, encounters: [{ name: "Oracan", power: 900 }] },
    ],
  },
];

/** A pet in front of the first of three quest battles: two that it wins and, in area 2, one that it loses. */
export function questingPet({ roster, state, ...options }: TestPetOptions = {}) {
  const pet = testPet("Brindle", {
    ...options,
    roster: { questAdventures, ...roster },
    state: { screen: "ENEMY_SELECT", energy: 5, ...state },
  });
  const signals: [string, SignalPayload][] = [];
  pet.onTutorialSignal = (name, payload) => name.startsWith("battle.") && signals.push([name, payload]);
  return { pet, signals };
}

export function decidedBattle({ attackerWins = true, seed = 7 } = {}): Required<DecidedBattle> {
  const attackerSnapshot = { name: "Brindle", stage: 3, power: attackerWins ? 90 : 20 };
  const defenderSnapshot = { name: "Slouch", stage: 3, power: attackerWins ? 20 : 90 };
  const result = simulateSnapshotBattle({ attacker: attackerSnapshot, defender: defenderSnapshot, seed });
  return { result, attackerSnapshot, defenderSnapshot };
}

/** Ticks at 60 frames a second, by default until the battle is over. Returns the seconds that took. */
export function playUntil(pet: VPet, isDone = () => pet.screen !== "BATTLE"): number {
  let seconds = 0;
  for (; !isDone(); seconds += FRAME_SECONDS) {
    if (seconds > 300) throw new Error("The battle never got there");
    pet.update(FRAME_SECONDS);
  }
  return seconds;
}
