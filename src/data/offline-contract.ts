/** The rules and content that offline progress is made under. Progress from other versions cannot be synced. */
export interface OfflineContract {
  rulesVersion: string;
  contentVersion: string;
}

export const OFFLINE_CONTRACT: OfflineContract = {
  rulesVersion: "offline-progression-v2",
  contentVersion: "offline-content-v2",
};
