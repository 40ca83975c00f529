/*
 * Builds a layer that shows a pending battle invitation, or for a few seconds a text notice, and
 * turns presses on it into an answer. Drawing, speech, hit tests and the question id share one
 * lookup, which reads the played pet afresh at each call, so no invitation is cached here. An
 * answer first clears the popout from the pet, then either queues the acceptance or hands the
 * invitation to the decline callback. The caller gets the layer together with the function that
 * sets the notice.
 */
import { requestOnlineActionWithForm } from "../../core/battles/online-menus";
import type { BattleInvitation } from "../../data/online-battles";
import type { PetSound } from "../../data/screens";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import {
  drawInviteNotice,
  drawLiveInvite,
  hitLiveInvite,
  liveInviteTexts,
} from "../../render/widgets/live-invite";
import type { Layer } from "../device/layers";
import { isTimedScreen } from "../loop/frame-pacing";
import { type PageState, playedPet } from "../state";

const NOTICE_MS = 4000;

export interface InvitationLayerDeps {
  state: Readonly<PageState>;
  renderer: CanvasRenderer;
  decline(invitation: BattleInvitation): unknown;
  /** Closes the panels, which would cover the choice of a battle form. */
  showDevice(): void;
  isFusing(): boolean;
  playSound(sound: PetSound): void;
  monotonicNow(): number;
}

/** An incoming invitation, or a notice about one. It floats over panels and takes only presses on itself. */
export function createInvitationLayer(deps: InvitationLayerDeps) {
  const { state, renderer, playSound, monotonicNow } = deps;
  let notice = { text: "", until: 0 };

  /** Waits for the end of a tapping game, which it would cover and where the next tap could answer it. */
  function invitation(): BattleInvitation | undefined {
    const pet = playedPet(state);
    const isInGame = isTimedScreen(pet?.screen) && !pet?.playState?.phaseResult;
    return isInGame ? undefined : pet?.liveInvitePopout?.invitation;
  }

  const layer: Layer = {
    // Needs an invitation or an unexpired notice, and stays closed on the battle screen and during
    // a fusion. A notice set when the clock reads 1000 keeps the layer open while it reads less
    // than 5000.
    isOpen: () =>
      (invitation() !== undefined || monotonicNow() < notice.until) &&
      state.pet?.screen !== "BATTLE" &&
      !deps.isFusing(),

    draw() {
      const shown = invitation();
      if (shown) drawLiveInvite(renderer, shown);
      else drawInviteNotice(renderer, notice.text);
    },

    speak() {
      const shown = invitation();
      if (!shown) return notice.text;
      const { title, lines } = liveInviteTexts(shown);
      return `${title}: ${lines.join(", ")}. Answer here or in the Battle Hub.`;
    },

    // Every poll replaces the invitation, but not its id.
    question: () => invitation()?.id,
    placeAt: (point) => (hitLiveInvite(point) && invitation()?.id) || undefined,
    risk: (input) => ("key" in input || !hitLiveInvite(input) ? null : "cost"),

    press(point) {
      // The invitation is read here, before the popout is cleared below, because both answers
      // still need it afterwards.
      const [pet, shown, hit] = [state.pet, invitation(), hitLiveInvite(point)];
      if (!pet || !shown || !hit) return false;
      if (hit === "LIVE_INVITE_PANEL") return true;
      pet.liveInvitePopout = null;
      if (hit === "LIVE_INVITE_ACCEPT") {
        playSound("select");
        deps.showDevice();
        requestOnlineActionWithForm(pet, { type: "accept-invite", invitationId: shown.id });
      } else {
        playSound("Decision");
        deps.decline(shown);
      }
      return true;
    },

    // Undefined means the point is off the popout, false that it is on the panel but on no button.
    hover(point) {
      const hit = invitation() && hitLiveInvite(point);
      if (!hit) return undefined;
      renderer.hoverIndex = -1;
      renderer.hoverMenuHint = hit === "LIVE_INVITE_PANEL" ? null : hit;
      return renderer.hoverMenuHint !== null;
    },
  };

  return {
    layer,
    showNotice(text: string): void {
      notice = { text, until: monotonicNow() + NOTICE_MS };
    },
  };
}
