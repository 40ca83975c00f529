import type { PetFields } from "../../data/pet-fields";

/** What a battle is fought for. The context decides how the finish settles it; a quest battle needs none. */
type BattleContexts = Pick<
  PetFields,
  "wendalBattleContext" | "gilovBattleContext" | "zurgoBattleContext" | "eventBattleContext"
>;

/** Sets the given context and clears the others. */
export function setBattleContext(pet: BattleContexts, context: Partial<BattleContexts>): void {
  clearBattleContexts(pet);
  Object.assign(pet, context);
}

export function clearBattleContexts(pet: BattleContexts): void {
  pet.wendalBattleContext = null;
  pet.gilovBattleContext = null;
  pet.zurgoBattleContext = null;
  pet.eventBattleContext = null;
}

/** The kind of event that the battle is fought for, if any. */
export function eventContextKind(pet: BattleContexts): "wendal" | "gilov" | "zurgo" | "event" | null {
  if (pet.wendalBattleContext?.kind === "event") return "wendal";
  if (pet.gilovBattleContext?.kind === "event") return "gilov";
  if (pet.zurgoBattleContext?.kind === "random") return "zurgo";
  return pet.eventBattleContext?.kind === "event" ? "event" : null;
}
