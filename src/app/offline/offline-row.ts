/*
 * Describes the Offline Play switch as a settings row whose value, help and disabled state are
 * worked out from the callbacks at each call, so the row keeps no state of its own.
 */
import type { SettingsRow } from "../../panels/settings/settings-row";
import { singleFlight } from "../../shared/flight";

export interface OfflineRowDeps {
  isEligible(): boolean;
  isLeased(): boolean;
  isOnline(): boolean;
  toggle(): Promise<void>;
}

const HELP = {
  off: "Enable while connected, then care, train and sleep without internet.",
  online: "Offline Play owns this Ombrix. Turn it off to sync and use battles, rewards or the store.",
  offline: "Offline progress is protected on this device. Reconnect before turning Offline Play off.",
};

/** The Offline Play switch, for the settings panel and the dialog. */
export function offlineRow({ isEligible, isLeased, isOnline, toggle }: OfflineRowDeps): SettingsRow {
  return {
    value: () => (isLeased() ? "ON" : "OFF"),
    choose: singleFlight(toggle),
    isAvailable: isEligible,
    // Only turning the switch on needs a connection here. While the lease is held the row stays
    // enabled, even offline.
    isDisabled: () => !isLeased() && !isOnline(),
    help() {
      if (!isLeased()) return HELP.off;
      return isOnline() ? HELP.online : HELP.offline;
    },
  };
}
