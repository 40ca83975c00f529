import { clamp } from "../../shared/numbers";

/** Which share of its way the wheel moves a list, and the shortest and longest step of one turn. */
export interface WheelPace {
  share: number;
  least: number;
  most: number;
}

export function wheelStep(deltaY: number, { share, least, most }: WheelPace): number {
  return Math.sign(deltaY) * clamp(Math.abs(deltaY) * share, least, most);
}
