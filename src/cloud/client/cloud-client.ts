import { type ClientCoreDeps, createClientCore } from "./client-core";
import { createEndpoints } from "./endpoints";
import { createInvitationFeed } from "./invitation-feed";

export type CloudClientDeps = ClientCoreDeps;

export type CloudClient = ReturnType<typeof createCloudClient>;

/** The game server's API client. The page creates one. */
export function createCloudClient(deps: CloudClientDeps) {
  const client = createClientCore(deps);
  const { storage, fetch, now } = deps;
  return Object.assign(client, createEndpoints(client, storage), {
    listBattleInvitationChanges: createInvitationFeed({ client, fetch, now }),
  });
}
