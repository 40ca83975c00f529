import { openActivities } from "../../core/activities/menu";
import type { VPet } from "../../core/vpet";

const PARAMETER = "widgetTarget";

export interface WidgetTargetDeps {
  location: Pick<Location, "href">;
  history: Pick<History, "state" | "replaceState">;
  getPet(): VPet | null;
  openSettings(): unknown;
  openStorage(): unknown;
  /** Closes what lies over the creature's screen, draws and takes the keys. */
  showDevice(): unknown;
}

/** Opens what the player tapped on the home-screen widget; false when the game was not opened from there. */
export function openWidgetTarget({ location, history, getPet, ...page }: WidgetTargetDeps): boolean {
  const address = new URL(location.href);
  const pet = getPet();
  const open = pet && targetsOf(pet, page).get(address.searchParams.get(PARAMETER) ?? "");
  if (!open) return false;
  // A reload is no second tap.
  address.searchParams.delete(PARAMETER);
  history.replaceState(history.state, "", address.href);
  open();
  return true;
}

function targetsOf(
  pet: VPet,
  {
    openSettings,
    openStorage,
    showDevice,
  }: Pick<WidgetTargetDeps, "openSettings" | "openStorage" | "showDevice">,
): Map<string, () => unknown> {
  const onDevice = (openMenu: (pet: VPet) => boolean) => () => {
    openMenu(pet);
    showDevice();
  };
  return new Map([
    ["training", onDevice(openActivities)],
    ["battle", onDevice((own) => own.openBattleMenu())],
    ["settings", openSettings],
    ["storage", openStorage],
  ]);
}
