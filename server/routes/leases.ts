/*
 * Manages a lease from acquiring it, through renewals and synced batches, to its release.
 * Acquiring and renewing send the contract versions, and a sync adds a batch id and the pet state.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { Leases } from "../leases/leases";
import { NoBody, type PlayerHandlers, type PlayerRequest } from "../requests";
import { Name, PetState } from "../schemas";

export interface LeaseDeps extends PlayerHandlers {
  leases: Leases;
}

const Contract = v.object({ rulesVersion: Name, contentVersion: Name });
/**
 * Reuses the fields of `Contract`, so a version rule changed there also applies to syncs.
 */
const Batch = v.object({ ...Contract.entries, batchId: Name, state: PetState });

/**
 * Adds the lease id from the path to the sender's details; an absent id becomes an empty string.
 */
const holderOf = (request: PlayerRequest) => ({ ...request, leaseId: request.path.param("leaseId") ?? "" });

export function leaseRoutes({ leases, command }: LeaseDeps): Hono {
  return new Hono()
    .post(
      "/",
      command(Contract, ({ body, ...phone }) => leases.acquire(phone, body)),
    )
    .post(
      "/:leaseId/renew",
      command(Contract, ({ body, ...request }) => leases.renew(holderOf(request), body)),
    )
    .post(
      "/:leaseId/sync",
      command(Batch, ({ body, ...request }) => leases.sync(holderOf(request), body)),
    )
    .delete(
      "/:leaseId",
      command(NoBody, (request) => leases.release(holderOf(request))),
    );
}
