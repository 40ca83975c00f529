/*
 * Connects two dialogs, the avatar editor and the public player card, to the places that open
 * them: the address bar, the menu, the start of the game and an invitation. The code of both loads
 * on first use, and one painter serves them and the paint commands. A saved avatar flows from the
 * editor into the current user, then into a new render and the open card.
 */
import { claimAvatarInvitation } from "../../account/profile/invitation";
import { tamerNameInPath } from "../../account/profile/profile-address";
import { createTamerPainter } from "../../render/avatar/painter";
import { errorMessage } from "../../shared/errors";
import { lazy } from "../../shared/lazy";
import type { Feature } from "../feature";
import type { Game } from "../game/game";

/** The player's avatar, its editor, and every player's public card. */
export function avatar({
  cloudClient,
  state,
  renderer,
  render,
  dialog,
  overlay,
  prompts,
  signIn,
  playSound,
  logger,
}: Game): Feature {
  const loadImage = renderer.assets.loadFresh;
  const painter = createTamerPainter({ loadImage, logger });
  // A function rather than a value, so that the editor, the card and the greetings see whoever is
  // the user at the moment of the call.
  const viewer = () => state.player.user;
  /** Set once a card has been opened. */
  let card: Awaited<ReturnType<typeof loadCard>> | undefined;

  const loadEditor = lazy(async () => {
    const { createTamerAvatarEditor } = await import("../../account/profile/avatar-editor");
    return createTamerAvatarEditor({
      host: document.body,
      cloudClient,
      painter,
      dialog,
      renewSignIn: signIn.renew,
      // A new player waits for the editor behind the loading screen.
      onOpened: overlay.hide,
      onSaved({ appearance, revision }) {
        // Without a user the values land on a throwaway object, so a save that finishes then
        // changes nobody.
        Object.assign(viewer() ?? {}, { avatarAppearance: appearance, avatarRevision: revision });
        void render();
        void card?.refresh();
      },
      playSound,
      logger,
    });
  });

  const loadCard = lazy(async () => {
    const { createTamerProfileModal } = await import("../../account/profile/profile-modal");
    return createTamerProfileModal({
      host: document.body,
      cloudClient,
      paintTamerAvatar: painter.paintTamerAvatar,
      loadImage,
      getViewer: viewer,
      openEditor,
      playSound,
      location,
      history,
      logger,
    });
  });

  async function openEditor(required = false): Promise<void> {
    await (await loadEditor()).open({ required, user: viewer() });
  }

  const isInvited = () => claimAvatarInvitation(cloudClient, viewer(), logger);

  async function openTamerProfile(username: string): Promise<void> {
    try {
      // Assigned before open is awaited, so that a popstate event or a saved avatar can already
      // reach the card while it is opening.
      card = await loadCard();
      await card.open(username);
    } catch (error) {
      logger.warn("The Tamer card could not be opened:", error);
      void dialog.alert({ title: "Tamer Profile", message: errorMessage(error) });
    }
  }

  // Runs once at creation and again on each popstate. A path with a player's name opens that card;
  // one without a name closes the card if it has been loaded.
  function followAddress(): void {
    const name = tamerNameInPath(location.pathname);
    if (name) void openTamerProfile(name);
    else card?.close();
  }

  // Cards are public, so a link to one opens it over the sign-in screen too.
  followAddress();
  addEventListener("popstate", followAddress);

  return {
    async beforeFirstScreen({ source }) {
      // Only now is it known whether an open card is the player's own.
      void card?.refresh();
      // The editor is required only if source is "none" and there is a user without an appearance.
      // In the other cases the first screen does not wait for it.
      if (source !== "none" || !viewer() || viewer()?.avatarAppearance) return;
      await openEditor(true);
    },
    // Without an active pet there are no greetings.
    async onReady() {
      if (!state.pet && (await isInvited())) await openEditor();
    },
    greetings: {
      async avatar() {
        if (!(await isInvited())) return;
        // Loading comes before the wait for a free moment. The other way round, another prompt
        // could appear while the editor's code is still on its way.
        await loadEditor();
        await prompts.whenFree();
        await openEditor();
      },
    },
    menuEntries: { "tamer-profile": () => openTamerProfile(viewer()?.username ?? "") },
    commands: {
      paintAvatar: painter.paintTamerAvatarBadge,
      paintTamerAvatar: painter.paintTamerAvatar,
      paintTamerAvatarCanvases: painter.paintTamerAvatarCanvases,
    },
  };
}
