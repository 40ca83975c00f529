/*
 * Passes quest fights and reward claims to the battle service. Both name their encounter with the
 * same four fields, and a claim adds the attempt it belongs to.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { QuestBattles } from "../battles/quest-battles";
import type { PlayerHandlers } from "../requests";
import { Count, Name, PetId } from "../schemas";

export interface QuestBattleDeps extends PlayerHandlers {
  questBattles: QuestBattles;
}

const ENCOUNTER = { petId: PetId, adventureId: Name, areaIndex: Count, encounterIndex: Count };
const Battle = v.object({ ...ENCOUNTER, battleForm: v.optional(Name) });
const Claim = v.object({ ...ENCOUNTER, attemptId: Name });

export function questBattleRoutes({ questBattles, command }: QuestBattleDeps): Hono {
  // These are passed on bare, so they must work without `this`.
  const { fight, claimReward, standing } = questBattles;
  return new Hono()
    .post("/battles", command(Battle, fight, standing))
    .post("/battle-reward", command(Claim, claimReward, standing));
}
