import type { BattleSnapshot } from "../data/battle";
import { deviceOf, isOfDeviceLine } from "../data/device-lines";
import { trimmedKey } from "../shared/names";

/** Maps each attribute to the one it beats. All other attributes are neutral. */
const BEATS = new Map([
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
const DEFAULT_ADVANTAGE = 5;

/** In percentage points: positive if the attacker's attribute beats the defender's, negative if it loses. */
export function getAttributeAdvantage(
  attacker: string | null | undefined,
  defender: string | null | undefined,
  { deviceType }: { deviceType: string | null | undefined },
): number {
  const [own, other] = [trimmedKey(attacker), trimmedKey(defender)];
  if (BEATS.get(own) === other) return lineAdvantage(deviceType);
  if (BEATS.get(other) === own) return -lineAdvantage(deviceType);
  return 0;
}

/** The advantage on the attacker's device, or on the defender's if the attacker has none. */
export function attributeEdge(attacker: BattleSnapshot, defender: BattleSnapshot): number {
  const deviceType = attacker.deviceType || deviceOf(attacker) || defender.deviceType || deviceOf(defender);
  return getAttributeAdvantage(attacker.attribute, defender.attribute, { deviceType });
}

function lineAdvantage(deviceType: string | null | undefined): number {
  const row = LINE_ADVANTAGES.find(({ line }) => isOfDeviceLine(deviceType, line));
  return row?.advantage ?? DEFAULT_ADVANTAGE;
}
