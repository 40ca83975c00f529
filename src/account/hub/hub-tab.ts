import type { OnlineBattles } from "../../cloud/battles/online-battles";
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { EconomyResponse } from "../../cloud/client/responses";
import type { VPet } from "../../core/vpet";
import type { PlayerProfile } from "../../data/online-battles";
import type { CloudView } from "./cloud-view";

/** What every tab of the battle hub works with. */
export interface HubContext {
  view: CloudView;
  cloudClient: CloudClient;
  online: OnlineBattles;
  getPet(): VPet | null;
  getPetId(): number | null;
  getUser(): PlayerProfile | null;
  /** The server fights with the stored pet, so it is saved before each request that uses it. */
  save(): Promise<unknown>;
  syncEconomy(response: EconomyResponse): Promise<unknown>;
}

export interface HubTab {
  /** Loads the tab's lists. Never rejects. */
  enter(): Promise<void>;
  leave?(): void;
}
