import { isBusy } from "../../core/battles/server-starts";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createImportRecovery } from "../startup/failed-imports";

/** Reloads the page when code that loads on first use cannot be loaded otherwise. */
export function failedImports({ cloudClient, state, services, dialog, logger }: Game): Feature {
  const recover = createImportRecovery({
    pingServer: cloudClient.getSite,
    isBusy: () => state.pet !== null && !state.pet.isDead && isBusy(state.pet),
    ensureSaved: services.ensureSaved,
    dialog,
    reload: () => location.reload(),
    logger,
  });
  // The bundler reports a failed import() with this event.
  return { onReady: () => window.addEventListener("vite:preloadError", recover) };
}
