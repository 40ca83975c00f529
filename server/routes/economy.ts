/*
 * Exposes the player's economy in two routers built from the same dependencies: one for balances,
 * purchases, item use and level rewards, the other for the daily reward and the prize wheel.
 * Handlers pass the account id and checked body to the matching service, and leave prices, limits
 * and refusals to it. Several replies wrap the result in `economy` or `status`, while claims,
 * spins and item use return the service's own object.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { DailyRewards } from "../economy/daily-reward";
import type { Economies } from "../economy/economies";
import type { PlayRewards } from "../economy/play-rewards";
import type { PrizeWheel } from "../economy/prize-wheel";
import type { Store } from "../economy/store";
import { NoBody, type PlayerHandlers } from "../requests";
import { Count, Name, PetId } from "../schemas";

export interface EconomyDeps extends PlayerHandlers {
  economies: Economies;
  store: Store;
  dailyRewards: DailyRewards;
  prizeWheel: PrizeWheel;
  playRewards: PlayRewards;
}

/**
 * Checks only the form of the `sku`. Whether such an item exists is for `store` to decide,
 * separately for `buy` and `buyStorage`.
 */
const Item = v.object({ sku: Name });
/**
 * Using an item names a pet and a revision of its state, unlike buying, which needs only the
 * `sku`.
 */
const ItemUse = v.object({
  sku: Name,
  petId: PetId,
  stateRevision: Count,
});
/**
 * Spending takes a whole number from 1 to 100, so 0, 1.5 and 101 are refused before the store is
 * called. The lower bound also keeps a negative amount from reaching `spendEnergy`.
 */
const Amount = v.object({ amount: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(100)) });

/**
 * Both counts are reported by the client and handed unchanged to `playRewards.claim`.
 */
const ClearedLevel = v.object({ level: Count, pops: Count });

export function economyRoutes({ economies, store, playRewards, query, command }: EconomyDeps): Hono {
  return new Hono()
    .get(
      "/",
      query(({ accountId }) => ({ economy: economies.read(accountId) })),
    )
    .post(
      "/spend-energy",
      command(Amount, ({ accountId, body }) => ({ economy: store.spendEnergy(accountId, body.amount) })),
    )
    .post(
      "/purchase",
      command(Item, ({ accountId, body }) => ({ economy: store.buy(accountId, body.sku) })),
    )
    .post(
      "/storage",
      command(Item, ({ accountId, body }) => ({ economy: store.buyStorage(accountId, body.sku) })),
    )
    .post(
      "/play-level-reward",
      command(ClearedLevel, ({ accountId, body }) => playRewards.claim(accountId, body)),
    )
    .post(
      "/items/use",
      command(ItemUse, ({ accountId, deviceId, body }) => store.useItem({ accountId, deviceId, ...body })),
    );
}

/**
 * Both claim and spin use `NoBody`: the client sends no choice or amount, and the outcome comes
 * from the service alone.
 */
export function rewardRoutes({ dailyRewards, prizeWheel, query, command }: EconomyDeps): Hono {
  return new Hono()
    .get(
      "/daily-reward",
      query(({ accountId }) => ({ status: dailyRewards.status(accountId) })),
    )
    .post(
      "/daily-reward/claim",
      command(NoBody, ({ accountId }) => dailyRewards.claim(accountId)),
    )
    .get(
      "/prize-wheel",
      query(({ accountId }) => ({ status: prizeWheel.status(accountId) })),
    )
    .post(
      "/prize-wheel/spin",
      command(NoBody, ({ accountId }) => prizeWheel.spin(accountId)),
    );
}
