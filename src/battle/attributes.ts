import type { BattleSnapshot } from "../data/battle";
import { deviceOf, isOfDeviceLine } from "../shared/device-lines";
import { trimmedKey } from "../shared/names";

/** Each attribute with the one it beats. Every other attribute is free: it neither wins nor loses. */
const BEATEN_BY = new Map([
  ["vaccine", "virus"],
  ["virus", "data"],
  ["data", "vaccine"],
]);

/** Percentage points by device line. */
const LINE_ADVANTAGES = [
  { line: "gilov", advantage: 32 },
  { line: "quaz", advantage: 32 },
  { line: "quac", advantage: 10 },
];
const USUAL_ADVANTAGE = 5;

/** What the first attribute gains on the second: above 0 when it beats it, below 0 when it is beaten. */
export function attributeAdvantage(
  attacker: string | null | undefined,
  defender: string | null | undefined,
  { deviceType }: { deviceType: string | null | undefined },
): number {
  const [own, other] = [trimmedKey(attacker), trimmedKey(defender)];
  if (BEATEN_BY.get(own) === other) return lineAdvantage(deviceType);
  if (BEATEN_BY.get(other) === own) return -lineAdvantage(deviceType);
  return 0;
}

/** The advantage between two combatants, by the device of the first that names one. */
export function attributeEdge(attacker: BattleSnapshot, defender: BattleSnapshot): number {
  const deviceType = attacker.deviceType || deviceOf(attacker) || defender.deviceType || deviceOf(defender);
  return attributeAdvantage(attacker.attribute, defender.attribute, { deviceType });
}

function lineAdvantage(deviceType: string | null | undefined): number {
  const row = LINE_ADVANTAGES.find(({ line }) => isOfDeviceLine(deviceType, line));
  return row?.advantage ?? USUAL_ADVANTAGE;
}
