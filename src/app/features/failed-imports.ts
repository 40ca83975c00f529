import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createFailedImportHandler } from "../startup/failed-imports";

/** Offers a reload when code that loads on first use cannot be loaded without one. */
export function failedImports({ client, dialog }: Game): Feature {
  const onFailure = createFailedImportHandler({
    pingServer: client.getSite,
    dialog,
    reload: () => location.reload(),
  });
  // The bundler reports a failed import() with this event.
  return { onReady: () => window.addEventListener("vite:preloadError", onFailure) };
}
