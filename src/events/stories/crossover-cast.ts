import { ALIEN_CROSSOVER_ROSTER, SHIP_COMPUTER_SPEAKER } from "../../data/built-in/crossover/names";
import type { SceneCommand } from "../../data/scenes";
import { type Actor, type Pose, say } from "./script";

/** People point or aim in these frames; creatures threaten. */
export const ACT: Pose = [4, 5];
export const LYING: Pose = [6, 7];
export const BEATEN: Pose = [8, 9];
export const LEAP: Pose = [7];
export const DEAD: Pose = [10];

/** The player's pet is drawn by the cells of its own sheet, whose order differs from the actors' frames. */
export const PET_POSES = { run: [0, 1], threaten: [3, 7], beaten: [13, 14] } satisfies Record<string, Pose>;

export const creature = (actorId: string, asset: string): Actor => ({
  actorId,
  asset,
  format: "GGG",
  rosterId: ALIEN_CROSSOVER_ROSTER,
});
export const person = (actorId: string, asset = "Astronaut.png"): Actor => ({
  actorId,
  asset,
  format: "Actor2x5",
  rosterId: ALIEN_CROSSOVER_ROSTER,
});

export const SPECIMEN: Actor = { actorId: "specimen", source: "pet" };
export const NILVASK = creature("nilvask", "Nilvask.png");
export const HOLLIX = creature("hollix", "Hollix.png");
export const SHEEP = creature("sheep", "Sheep.png");
export const PYRREL: Actor = {
  actorId: "pyrrel",
  asset: "rosters/bazok-v1/pyrrel.png",
  format: "BAZOK",
  rosterId: "bazok-v1",
};

/** The glitch colour of the Hollix, and of damaged records. */
export const violet = (alpha: number) => `rgba(177, 76, 255, ${alpha})`;
export const ALARM_RED = "rgba(255, 45, 45, 0.22)";

export function novrak(text: string, delay: number, charactersPerSecond: number): SceneCommand {
  return say(SHIP_COMPUTER_SPEAKER, text, delay, charactersPerSecond);
}
