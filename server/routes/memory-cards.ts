/*
 * Maps archiving, erasing and buying memory cards to the methods of `memoryCards`, which get the
 * checked request directly.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { MemoryCards } from "../memory-cards/memory-cards";
import { NoBody, type PlayerHandlers } from "../requests";
import { Name } from "../schemas";

export interface MemoryCardDeps extends PlayerHandlers {
  memoryCards: MemoryCards;
}

/**
 * `replaceMemoryId` may be absent or null, so an archive request need not name a card to replace.
 */
const Archive = v.object({ replaceMemoryId: v.nullish(Name) });

/**
 * The methods are passed without their object, so they must not rely on `this`.
 */
export function memoryCardRoutes({ memoryCards, command }: MemoryCardDeps): Hono {
  return new Hono()
    .post("/pets/:petId/ombrimemories", command(Archive, memoryCards.archive))
    .delete("/pets/:petId/ombrimemories/:memoryId", command(NoBody, memoryCards.erase))
    .post("/economy/ombrimemory", command(NoBody, memoryCards.buyWithBits));
}
