import { bench } from "vitest";
import type { BattleSnapshot } from "../data/battle";
import { simulateSnapshotBattle } from "./simulation";

const attacker: BattleSnapshot = {
  name: "Alpha",
  power: 60,
  attribute: "Vaccine",
  trainingPowerMastery: 20,
  items: ["recovery-patch", "overclock"],
};
const defender: BattleSnapshot = { name: "Beta", power: 55, attribute: "Virus", items: ["guard-patch"] };

let seed = 0;

bench("battles on one core", () => {
  seed += 1;
  simulateSnapshotBattle({ attacker, defender, seed });
});
