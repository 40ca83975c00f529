import type { QuestAreaData, QuestEnemyData } from "../../../src/data/quests";
import type { SpeciesEntry } from "../../../src/data/rosters";
import { DEFAULT_BACKGROUND } from "../records";

const FIRST_FIGHTING_STAGE = 3;
const ENEMIES_PER_AREA = 3;
/** Enemies gain this much power with every few areas, and a little with each place in their area. */
const POWER = { perStep: 3, areasPerStep: 4, perPlace: 2 };
const EXPERIENCE = { base: 30, perArea: 5, perPlace: 10 };

/** `place` is 0-based. */
function buildEnemy(rosterId: string, species: SpeciesEntry, area: number, place: number): QuestEnemyData {
  const { name, attribute, stage, basePower = 0 } = species;
  const isBoss = place === ENEMIES_PER_AREA - 1;
  const step = Math.floor((area - 1) / POWER.areasPerStep);
  return {
    name,
    rosterId,
    attribute,
    stage,
    power: basePower + POWER.perStep * step + POWER.perPlace * place,
    experience: EXPERIENCE.base + EXPERIENCE.perArea * area + EXPERIENCE.perPlace * place,
    type: isBoss ? "Boss" : "Battle",
    ...(isBoss && { unlockSpecies: name }),
  };
}

/** One area per species of the roster. The enemies cycle through its fighters, from the youngest to the last. */
export function buildXQuestAreas(rosterId: string, species: readonly SpeciesEntry[]): QuestAreaData[] {
  const cycle = species.filter(({ stage }) => stage >= FIRST_FIGHTING_STAGE);
  return species.map((_, index) => ({
    id: index + 1,
    name: `AREA ${String(index + 1).padStart(2, "0")}`,
    background: DEFAULT_BACKGROUND,
    enemies: Array.from({ length: ENEMIES_PER_AREA }).flatMap((_, place) => {
      const enemy = cycle[(ENEMIES_PER_AREA * index + place) % cycle.length];
      return enemy ? buildEnemy(rosterId, enemy, index + 1, place) : [];
    }),
  }));
}
