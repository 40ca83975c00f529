import { openActivities } from "../../core/activities/menu";
import type { VPet } from "../../core/vpet";

const PARAMETER = "widgetTarget";

export interface WidgetTargetDeps {
  location: Pick<Location, "href">;
  history: Pick<History, "state" | "replaceState">;
  getPet(): VPet | null;
  openSettings(): unknown;
  openStorage(): unknown;
  /** Closes whatever covers the pet's screen, redraws and focuses it. */
  showDevice(): unknown;
}

/** Opens what the player tapped on the home-screen widget. Returns false if the URL names no valid target. */
export function openWidgetTarget({ location, history, getPet, ...page }: WidgetTargetDeps): boolean {
  const url = new URL(location.href);
  const pet = getPet();
  const open = pet && targetsOf(pet, page).get(url.searchParams.get(PARAMETER) ?? "");
  if (!open) return false;
  // Remove the parameter so that a reload does not open the target again.
  url.searchParams.delete(PARAMETER);
  history.replaceState(history.state, "", url.href);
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
