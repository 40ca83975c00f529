/*
 * Keeps the store's orders in the database, from the first request to payment or expiry. An order
 * is opened under a request key, later settled or expired by its id, and reversed by its payment's
 * id. Reversals live in a table of their own and are joined in on reading, so an order's own row
 * still says that it was paid. Opening and settling each run in a transaction, so that their
 * checks and writes belong together.
 */
import { randomUUID } from "node:crypto";
import { CodedError } from "../../src/shared/errors";
import { DAY_SECONDS } from "../../src/shared/time";
import type { Database } from "../data/database";
import { conflict, tooManyRequestsError } from "../errors";
import type { Good, Goods } from "./goods";

const HOUR_SECONDS = 3600;
const MAX_UNPAID_PER_HOUR = 20;
/** Far longer than a checkout stays open and its payment is reported. */
const UNPAID_LIFETIME_MS = 30 * DAY_SECONDS * 1000;

export type Reversal = "refunded" | "disputed";

export interface Order {
  id: string;
  accountId: number;
  sku: string;
  priceCents: number;
  /** "live" if real money is taken, otherwise "test". */
  mode: string;
  status: "open" | "expired" | "paid" | Reversal;
  good: Good;
}

export interface OrdersDeps {
  database: Database;
  goods: Goods;
  now(): number;
  log(text: string): void;
}

export type Orders = ReturnType<typeof createOrders>;

export function createOrders({ database, goods, now, log }: OrdersDeps) {
  function goodOf(sku: string): Good {
    const good = goods.get(sku);
    if (!good) throw conflict("UNKNOWN_SKU", "This item is not for sale");
    return good;
  }

  function find(id: string): Order | undefined {
    // A reversal hides the order's own status. It is matched by payment, so one that is stored
    // before the order is settled shows as soon as the order gets that payment_id.
    const row = database.get<Omit<Order, "good">>(
      `SELECT id, account_id AS accountId, sku, price_cents AS priceCents, mode,
              coalesce(reversal.status, orders.status) AS status
       FROM orders LEFT JOIN payment_reversals AS reversal USING (payment_id) WHERE id = ?`,
      id,
    );
    // Throws UNKNOWN_SKU if the SKU has left the goods, so a SKU has to stay there for as long as
    // its orders are looked up.
    return row && { ...row, good: goodOf(row.sku) };
  }

  /** Throws a 404 for an unknown order, and for another account's if one is given. */
  function load(id: string, accountId?: number): Order {
    const order = find(id);
    if (order && (accountId === undefined || order.accountId === accountId)) return order;
    throw new CodedError("Unknown checkout", { status: 404, code: "NOT_FOUND" });
  }

  function limitUnpaid(accountId: number): void {
    // Expired orders count as unpaid too. Refunded and disputed ones do not, since their row still
    // says paid, so they are never deleted here.
    const unpaid = "FROM orders WHERE account_id = ? AND status != 'paid'";
    database.run(`DELETE ${unpaid} AND created_at < ?`, accountId, now() - UNPAID_LIFETIME_MS);
    const recent = database.all(
      `SELECT 1 ${unpaid} AND created_at > ?`,
      accountId,
      now() - HOUR_SECONDS * 1000,
    );
    // The new order is not stored yet: with 19 recent ones it is let through as the 20th, and with
    // 20 it is refused.
    if (recent.length >= MAX_UNPAID_PER_HOUR) {
      throw tooManyRequestsError("Too many unfinished checkouts. Try again later.", HOUR_SECONDS);
    }
  }

  return {
    find,
    load,

    /** A repeated key returns the same order. */
    open: (request: { accountId: number; sku: string; mode: string; key: string | undefined }): Order =>
      database.transaction(() => {
        const { accountId, sku, mode, key = randomUUID() } = request;
        const good = goodOf(sku);
        const earlier = database.get<{ id: string; sku: string }>(
          "SELECT id, sku FROM orders WHERE account_id = ? AND request_key = ?",
          accountId,
          key,
        );
        // Comes before the checks for ownership and the limit, so that repeating a request still
        // works when a new order would be refused.
        if (earlier?.sku === sku) return load(earlier.id);
        if (earlier) throw conflict("IDEMPOTENCY_CONFLICT", "This key belongs to another request");
        if (good.isOwned?.(accountId)) throw conflict("ALREADY_OWNED", "You already own this");
        limitUnpaid(accountId);
        const id = randomUUID();
        database.run(
          `INSERT INTO orders (id, account_id, request_key, sku, price_cents, mode, created_at)
           VALUES (?, ?, ?, ?, ?, ?, ?)`,
          ...[id, accountId, key, sku, good.priceCents, mode, now()],
        );
        // The insert names no status, so the row is read back to return what was really stored.
        return load(id);
      }),

    /** Marks the order paid and grants its goods, once, however often it is called. */
    settleOrder({ id, accountId, good }: Order, paymentId: string | null = null): void {
      database.transaction(() => {
        // The condition on the status makes the grant happen once: a second call changes no row.
        // An expired order can still be paid.
        const { changes } = database.run(
          "UPDATE orders SET status = 'paid', payment_id = ? WHERE id = ? AND status != 'paid'",
          paymentId,
          id,
        );
        if (changes > 0) good.grant(accountId);
      });
    },

    // Only an open order expires, so a late report cannot undo a payment.
    expire: (id: string) =>
      void database.run("UPDATE orders SET status = 'expired' WHERE id = ? AND status = 'open'", id),

    /** Nothing is taken back: that is for the operator to decide. */
    reverse(paymentId: string, status: Reversal): void {
      database.run(
        "INSERT OR REPLACE INTO payment_reversals (payment_id, status) VALUES (?, ?)",
        paymentId,
        status,
      );
      log(`Payment ${paymentId} was ${status}`);
    },
  };
}

/** Where a checkout sends the browser afterwards. Arriving there grants nothing. */
export function returnPaths({ id }: Order) {
  return { success: `/?checkout=stripe_success&session_id=${id}`, cancel: "/?checkout=stripe_cancel" };
}
