/*
 * Carries a fusion from the choice of a stored pet to its presentation, and offers other parts of
 * the page its preview, its state and the energy cost of battles. The step advances the
 * presentation and moves the unlocks waiting on the pet into the album.
 */
import { battleEnergyCost } from "../../core/battles/form-select";
import { drainPendingAlbumUnlocks } from "../../core/fusion/device-state";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createFusionLayer } from "../pet/fusion-layer";

/** The fusion of two pets, and what the page needs to know about battle forms. */
export function fusion(game: Game): Feature {
  const { state, renderer, services, panels, account, playSound, logger } = game;
  const { petStorage, storageFusion } = services;
  const presentation = createFusionLayer({ state, renderer, paintAvatar: game.commands.paintTamerAvatar });

  async function fuseWithStoredPet(storedPetId: number): Promise<void> {
    // Begins before the request, so that the images can load while the fusion is being carried
    // out.
    presentation.preload();
    try {
      const pets = await storageFusion.fuse(petStorage.storedPets().find(({ id }) => id === storedPetId));
      // Reached only if the fusion succeeded. If it fails, the panels stay open and the error goes
      // to the caller, but the list is still loaded again.
      presentation.start(pets);
      panels.close();
      playSound("Evolution");
    } finally {
      // The partner must no longer be offered as a material.
      petStorage.list().catch((error) => logger.warn("Stored pets could not be loaded:", error));
    }
  }

  return {
    layers: { fusion: presentation.layer },
    steps: {
      fusion(pet, frame) {
        presentation.advance(frame);
        for (const name of drainPendingAlbumUnlocks(pet)) account.discoveries.recordAlbumUnlock(name);
      },
    },
    commands: {
      battleEnergyCost,
      storageFusionPreview: storageFusion.preview,
      fuseWithStoredPet,
      isFusing: presentation.layer.isOpen,
    },
  };
}
