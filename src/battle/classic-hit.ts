/*
 * Turns the attacker's share of the total power into a percentage, shifts it by the attribute edge
 * and modifier, and clamps it.
 */
import { isOfDeviceLine } from "../data/device-lines";
import { clamp } from "../shared/numbers";
import { getAttributeAdvantage } from "./attributes";

export interface ClassicShot {
  attackerPower: number;
  defenderPower: number;
  attackerAttribute: string;
  defenderAttribute: string;
  deviceType: string;
  hitRateModifier?: number;
}

/** The hit chance of a shot in the three-hit battle, in percent. */
export function classicHitChance(shot: ClassicShot): number {
  const { deviceType, attackerAttribute, defenderAttribute, hitRateModifier = 0 } = shot;
  const own = Math.max(0, shot.attackerPower);
  const total = own + Math.max(0, shot.defenderPower);
  // 60 against 40 gives 60, and a gilov edge raises it to 92. Without power on either side the
  // chance is even.
  const base = total === 0 ? 50 : (own * 100) / total;
  const advantage = getAttributeAdvantage(attackerAttribute, defenderAttribute, { deviceType });
  const [min, max] = isOfDeviceLine(deviceType, "wendal") ? [0, 99] : [5, 95];
  return clamp(base + advantage + hitRateModifier, min, max);
}
