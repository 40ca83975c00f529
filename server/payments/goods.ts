import { applyStoreSku, STORE_SKU_EFFECTS } from "../../src/core/economy/store-items";
import { PRICE_CENTS, SKU } from "../../src/data/economy";
import type { Economies } from "../economy/economies";
import type { MemoryInventories } from "../memory-cards/inventories";

/** Something that is sold for real money. */
export interface Good {
  /** Shown on the checkout page. */
  name: string;
  priceCents: number;
  bits?: number;
  /** True if the account cannot use another one. */
  isOwned?(accountId: number): boolean;
  /** Runs once per paid order, in the transaction that marks it paid. */
  grant(accountId: number): void;
}

export type Goods = ReadonlyMap<string, Good>;

interface GoodsDeps {
  economies: Economies;
  memoryInventories: MemoryInventories;
  now(): number;
}

/** What the checkout sells, by SKU. To sell something new, add a row. */
export function createGoods({ economies, memoryInventories, now }: GoodsDeps): Goods {
  const storeItem = (sku: keyof typeof PRICE_CENTS, name: string): Good => ({
    name,
    priceCents: PRICE_CENTS[sku],
    bits: STORE_SKU_EFFECTS.get(sku)?.bits,
    grant: (accountId) =>
      economies.write(accountId, applyStoreSku(economies.read(accountId), sku, now()).economy),
  });

  return new Map<string, Good>([
    [SKU.BITS_PACK, storeItem(SKU.BITS_PACK, "500 Bits")],
    [SKU.BITS_PACK_PLUS, storeItem(SKU.BITS_PACK_PLUS, "1,500 Bits")],
    [SKU.BITS_PACK_MAX, storeItem(SKU.BITS_PACK_MAX, "5,000 Bits")],
    [
      SKU.REMOVE_ADS,
      {
        ...storeItem(SKU.REMOVE_ADS, "No ads and 5,000 Bits"),
        isOwned: (accountId) => economies.read(accountId).adFree,
      },
    ],
    [
      SKU.OMBRI_MEMORY_CARD,
      {
        name: "OmbriMemory card",
        priceCents: PRICE_CENTS[SKU.OMBRI_MEMORY_CARD],
        grant: memoryInventories.addCard,
      },
    ],
  ]);
}
