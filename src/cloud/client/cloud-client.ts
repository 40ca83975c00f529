import { type ClientCoreDeps, createClientCore } from "./client-core";
import { createEndpoints } from "./endpoints";
import { createInvitationFeed } from "./invitation-feed";

export interface CloudClientDeps extends ClientCoreDeps {
  now(): number;
}

export type CloudClient = ReturnType<typeof createCloudClient>;

/** The page's one client of the game server. */
export function createCloudClient(deps: CloudClientDeps) {
  const client = createClientCore(deps);
  const { storage, fetch, now } = deps;
  return Object.assign(client, createEndpoints(client, storage), {
    listBattleInvitationChanges: createInvitationFeed({ client, fetch, now }),
  });
}
