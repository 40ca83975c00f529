/*
 * Runs the defender tab, where the player publishes a pet as defender and challenges the defenders
 * of others. Entering shows loading rows, fetches opponents, ranking and results together, and
 * fills the lists from the replies. The loaded opponents are kept, because both the opponent cards
 * and the ranking rows pass only an id. A challenge takes two steps: selecting an opponent draws a
 * preview, and confirming there sends the request and plays the battle.
 */
import type { BattleDefender } from "../../data/online-battles";
import { latestOnly } from "../../shared/flight";
import { isSameId } from "../../shared/ids";
import { html } from "../../shared/markup";
import {
  renderBattleHubHeader,
  renderBattlePreview,
  renderBattleResultLine,
  renderBattleSpotlight,
  renderOpponentCard,
} from "./battle-cards";
import { renderEmptyState, renderErrorRow, renderList } from "./cloud-markup";
import type { HubContext, HubTab } from "./hub-tab";
import { renderDefenderRankingRow } from "./player-cards";

const STATUS = "battle-publish-status";
const HEADER = "battle-active-card";
const SPOTLIGHT = "battle-result-spotlight";
const PREVIEW = "battle-preview-panel";
const RANKING = "battle-ranking";
const OPPONENTS = "battle-opponents";
const HISTORY = "battle-history";
/**
 * Limits apply to the rows only. With 25 ranked players the header counts 25 while the list shows
 * 10.
 */
const MAX_RANKING_ROWS = 10;
const MAX_RESULTS = 8;

export const DEFENDER_PANEL = html`
  <div id="${HEADER}" class="cloud-hero"></div>
  <button id="btn-publish-defender" class="button" type="button" data-action="publish-defender">Publish Defender</button>
  <div id="${SPOTLIGHT}" class="cloud-spotlight"></div>
  <p id="${STATUS}" class="cloud-status" role="status"></p>
  <div id="${PREVIEW}" class="cloud-preview"></div>
  <h3>Opponents</h3>
  <div id="${OPPONENTS}" class="cloud-list"></div>
  <h3>Ranking</h3>
  <div id="${RANKING}" class="cloud-list"></div>
  <h3>Results</h3>
  <div id="${HISTORY}" class="cloud-list"></div>`;

export function createDefenderTab({
  view,
  cloudClient,
  online,
  getPet,
  getUser,
  save,
  syncEconomy,
}: HubContext): HubTab {
  // Each load gets its own check for whether a newer one has begun. Entering the tab again, or
  // publishing, starts a new load while an older one may still be running.
  const beginLoad = latestOnly();
  let opponents: readonly BattleDefender[] = [];

  const findOpponent = (id: string) => opponents.find((opponent) => isSameId(opponent.id, id));

  function drawOpponents(selected?: BattleDefender): void {
    // Comparing by identity works because a selected opponent comes out of this same array.
    // Without a selection no card is marked.
    const cards = opponents.map((opponent) =>
      renderOpponentCard(opponent, { selected: opponent === selected }),
    );
    view.show(OPPONENTS, renderList(cards, "No defenders online"));
    view.show(PREVIEW, renderBattlePreview(getPet(), selected));
  }

  function select(id: string): void {
    // An id outside the loaded opponents is ignored. That matters for ranking rows, whose
    // `defenderId` need not be among them.
    const opponent = findOpponent(id);
    if (!opponent) return;
    drawOpponents(opponent);
    // Has to follow the drawing, which replaces the preview's elements and would lose the focus.
    // `preventScroll` leaves the scrolling to `reveal`.
    view.find(PREVIEW).querySelector("button")?.focus({ preventScroll: true });
    view.reveal(PREVIEW);
  }

  async function enter(): Promise<void> {
    const isLatest = beginLoad();
    view.show(HEADER, renderBattleHubHeader(getPet(), getUser(), { Opponents: 0, Ranked: 0, Results: 0 }));
    view.show(SPOTLIGHT, renderBattleSpotlight(online.lastPlayed()));
    // Takes away the preview of an earlier visit, whose opponent may not be in the new list.
    view.show(PREVIEW, renderBattlePreview(null, undefined));
    view.show(OPPONENTS, renderEmptyState("Loading opponents"));
    view.show(RANKING, renderEmptyState("Loading ranking"));
    view.show(HISTORY, renderEmptyState("Loading results"));
    try {
      // The three requests stand or fall together: if one fails, none of the replies is shown and
      // all three lists get the error row.
      const [listed, { ranking = [] }, { challenges = [] }] = await Promise.all([
        cloudClient.listOpponents(),
        cloudClient.listBattleRanking(),
        cloudClient.listChallenges(),
      ]);
      // Drops a slow reply that a newer load has overtaken, which would otherwise put old rows
      // over new ones.
      if (!isLatest()) return;
      opponents = listed.opponents ?? [];
      const counts = { Opponents: opponents.length, Ranked: ranking.length, Results: challenges.length };
      const ranks = ranking.slice(0, MAX_RANKING_ROWS).map(renderDefenderRankingRow);
      const results = challenges.slice(0, MAX_RESULTS).map(renderBattleResultLine);
      view.show(HEADER, renderBattleHubHeader(getPet(), getUser(), counts));
      view.show(RANKING, renderList(ranks, "No ranked players"));
      view.show(HISTORY, renderList(results, "No results yet"));
      drawOpponents();
    } catch (error) {
      // The error is shown here and not thrown on, which keeps the promise that `enter` does not
      // reject.
      if (isLatest()) for (const id of [OPPONENTS, RANKING, HISTORY]) view.show(id, renderErrorRow(error));
    }
  }

  view.onAction(STATUS, {
    challenge: select,
    "challenge-ranking": select,

    async "publish-defender"() {
      const pet = getPet();
      view.say(STATUS, pet ? "Publishing" : "No active partner");
      if (!pet) return;
      await save();
      const { name } = await cloudClient.publishDefender(pet.toState());
      view.say(STATUS, `${name} published.`);
      // Reloads the lists after publishing. The status line is not part of the reload, so the
      // message above stays readable.
      await enter();
    },

    // The order matters: the pet is stored before the server fights with it, the economy is synced
    // from the reply, and the result is written only after the battle has been played, so the text
    // does not give away the ending. A refusal, such as "Not enough energy", rejects and lands in
    // the status line.
    async "confirm-challenge"(id) {
      const opponent = findOpponent(id);
      if (!opponent) return;
      await save();
      const challenge = await cloudClient.createChallenge(opponent.id);
      await syncEconomy(challenge);
      await online.playBattleOnCanvas(challenge, { opponentTamer: opponent.player });
      view.say(STATUS, `${challenge.result?.attackerWon ? "Victory" : "Defeat"} against ${opponent.name}.`);
    },
  });

  return { enter };
}
