/*
 * Joins the endpoint methods and the invitation feed onto the core client object itself, so
 * sign-in, active-pet state and requests all run through one shared instance.
 */
import { type ClientCoreDeps, createClientCore } from "./client-core";
import { createEndpoints } from "./endpoints";
import { createInvitationFeed } from "./invitation-feed";

export type CloudClientDeps = ClientCoreDeps;

export type CloudClient = ReturnType<typeof createCloudClient>;

/** The game server's API client. The page creates one. */
export function createCloudClient(deps: CloudClientDeps) {
  const cloudClient = createClientCore(deps);
  const { storage, fetch, now } = deps;
  return Object.assign(cloudClient, createEndpoints(cloudClient, storage), {
    listBattleInvitationChanges: createInvitationFeed({ cloudClient, fetch, now }),
  });
}
