/*
 * Runs the ranked ladder tab: its static markup, and the handlers that fill it. Entering the tab
 * shows placeholders, disables both buttons and starts a load, whose result goes through `draw`
 * into the hero, the ladder, the status and the buttons. Joining or leaving feeds its own answer
 * to the same `draw`, while a challenge just reports its outcome and hands over to `online`. Each
 * of these requests waits for `save` first. While the tab is open, a change in the ranked battles
 * that the watcher reports starts another load.
 */
import { rankedBattlesKey } from "../../cloud/battles/invitation-rules";
import { isEntryOf } from "../../core/battles/player-lists";
import type { RankedState } from "../../data/online-battles";
import { errorMessage } from "../../shared/errors";
import { latestOnly } from "../../shared/flight";
import { html } from "../../shared/markup";
import { renderBattleSpotlight } from "./battle-cards";
import { renderEmptyState, renderErrorRow, renderList } from "./cloud-markup";
import type { HubContext, HubTab } from "./hub-tab";
import { renderRankedHero, renderRankingRow } from "./player-cards";

const STATUS = "battle-ranked-status";
const SUMMARY = "battle-ranked-summary";
const SPOTLIGHT = "battle-ranked-spotlight";
const LADDER = "battle-ranked-list";
const MAX_ROWS = 20;

export const RANKED_PANEL = html`
  <div id="${SUMMARY}" class="cloud-hero"></div>
  <div class="cloud-actions">
    <button id="btn-ranked-toggle" class="button" type="button" data-action="toggle-ranked">Join Ranked</button>
    <button id="btn-ranked-challenge" class="button button-main" type="button" data-action="challenge-ranked">Challenge Next</button>
  </div>
  <p id="${STATUS}" class="cloud-status" role="status"></p>
  <div id="${SPOTLIGHT}" class="cloud-spotlight"></div>
  <h3>Ranked Ladder</h3>
  <div id="${LADDER}" class="cloud-list"></div>`;

/**
 * Chooses the challenge button's label and the default status. Participation is checked first, so
 * a player who has not opted in is told to join even if the state names an opponent. With an
 * offline opponent of rank 4 and no name, the result is "Challenge #4" and "Offline auto-accept
 * ready for the next tamer."
 */
function describeStanding({ participating, nextOpponent: next }: RankedState) {
  if (!participating) return { button: "Join First", status: "Opt in to enter the ranked ladder." };
  if (!next) return { button: "Top Rank Held", status: "You are holding the top rank." };
  const kind = next.online ? "Online invite" : "Offline auto-accept";
  return {
    button: `Challenge #${next.rank}`,
    status: `${kind} ready for ${next.player?.name || "the next tamer"}.`,
  };
}

export function createRankedTab({
  view,
  cloudClient,
  online,
  getPet,
  getPetId,
  save,
  syncEconomy,
}: HubContext): HubTab {
  const toggle = view.find<HTMLButtonElement>("btn-ranked-toggle");
  const challenge = view.find<HTMLButtonElement>("btn-ranked-challenge");
  // Gives each load its own check, so that a slow answer cannot overwrite what a later load has
  // drawn.
  const beginLoad = latestOnly();
  // Participation as last drawn. The toggle sends the opposite of this, which is why the button
  // stays disabled from `enter` until a state has been drawn.
  let isParticipating = false;

  // Paints a whole state, with defaults for fields the state leaves out. A given `status` replaces
  // the standing's own line, so joining can say "You joined ranked battles." while the buttons
  // still follow the new state.
  function draw(state: RankedState, status?: string): void {
    const { participating = false, canChallenge = false, ranking = [], me, nextOpponent } = state;
    const standing = describeStanding(state);
    // Cut to the first 20 entries, so a player ranked below them has no highlighted row in the
    // list.
    const rows = ranking
      .slice(0, MAX_ROWS)
      .map((entry) =>
        renderRankingRow(entry, { isMe: isEntryOf(entry, me), isNext: isEntryOf(entry, nextOpponent) }),
      );
    isParticipating = participating;
    view.show(SUMMARY, renderRankedHero(state, getPet()));
    view.show(LADDER, renderList(rows, "No ranked tamers yet"));
    view.say(STATUS, status ?? standing.status);
    Object.assign(toggle, { disabled: false, textContent: participating ? "Leave Ranked" : "Join Ranked" });
    Object.assign(challenge, { disabled: !canChallenge, textContent: standing.button });
  }

  view.onAction(STATUS, {
    async "toggle-ranked"() {
      const isJoining = !isParticipating;
      view.say(STATUS, isJoining ? "Joining ranked" : "Leaving ranked");
      // The request waits for the save, and a save that rejects ends the action before
      // participation is changed.
      await save();
      const state = await cloudClient.updateRankedBattleParticipation(isJoining, getPetId());
      draw(state, isJoining ? "You joined ranked battles." : "You left ranked battles.");
    },

    async "challenge-ranked"() {
      view.say(STATUS, "Sending ranked challenge");
      await save();
      const invitation = await cloudClient.createRankedBattleChallenge(getPetId());
      // Synced before the two outcomes part, so it is done whether the battle opens now or the
      // invite has to wait for an answer.
      await syncEconomy(invitation);
      // An invitation that already carries a challenge can be played at once. Without one, the
      // watcher is refreshed after the invite is reported.
      if (invitation.challenge) {
        const isAuto = invitation.autoAccepted;
        view.say(STATUS, isAuto ? "Opponent offline. Ranked battle auto accepted." : "Ranked battle ready.");
        return online.battles.playOnce(invitation);
      }
      view.say(STATUS, `Ranked invite sent to ${invitation.recipient?.name || "the next tamer"}.`);
      return online.watcher.refresh();
    },
  });

  async function load(): Promise<void> {
    const isLatest = beginLoad();
    try {
      await save();
      const state = await cloudClient.getRankedBattleState(getPetId());
      if (isLatest()) draw(state);
    } catch (error) {
      // A superseded load drops its error too, or it would cover the newer result with error rows.
      if (!isLatest()) return;
      for (const id of [SUMMARY, LADDER]) view.show(id, renderErrorRow(error));
      view.say(STATUS, errorMessage(error));
    }
  }

  return {
    async enter() {
      view.show(SUMMARY, renderEmptyState("Loading ranked ladder"));
      view.show(LADDER, renderEmptyState("Loading ranks"));
      view.show(SPOTLIGHT, renderBattleSpotlight(online.lastPlayed()));
      view.say(STATUS, "");
      for (const button of [toggle, challenge]) button.disabled = true;
      // Null means that nothing has been reported yet. The first report only sets the baseline,
      // since `enter` loads anyway: reports of A, A, B start one extra load, at B.
      let shownBattles: string | null = null;
      // Registered before the first load is awaited, so a change that arrives meanwhile starts a
      // newer load, and the older one is then ignored.
      online.watcher.watchClosely(({ invitations }) => {
        const battles = rankedBattlesKey(invitations);
        if (shownBattles !== null && battles !== shownBattles) void load();
        shownBattles = battles;
      });
      await load();
    },
    leave: () => online.watcher.watchClosely(null),
  };
}
