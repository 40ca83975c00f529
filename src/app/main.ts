/*
 * Holds the list of the game's features and builds the game with them. `initGameApp` waits for the
 * game object, lets each function in the list make its feature from that one object, installs the
 * results together and passes the game on to `prepareStart`, whose result goes to the caller.
 */
import { adverts } from "./features/adverts";
import { album } from "./features/album";
import { avatar } from "./features/avatar";
import { battles } from "./features/battles";
import { device } from "./features/device";
import { failedImports } from "./features/failed-imports";
import { fieldGuide } from "./features/field-guide";
import { frames } from "./features/frames";
import { fusion } from "./features/fusion";
import { leaving } from "./features/leaving";
import { memoryCards } from "./features/memory-cards";
import { news } from "./features/news";
import { offlinePlay } from "./features/offline-play";
import { online } from "./features/online";
import { pet } from "./features/pet";
import { release } from "./features/release";
import { rewards } from "./features/rewards";
import { settings } from "./features/settings";
import { shops } from "./features/shops";
import { site } from "./features/site";
import { smallWindow } from "./features/small-window";
import { storage } from "./features/storage";
import { stories } from "./features/stories";
import { topBar } from "./features/top-bar";
import { tutorial } from "./features/tutorial";
import { widget } from "./features/widget";
import { createGame } from "./game/game";
import { type App, prepareStart } from "./game/start-up";
import type { PageServices } from "./startup/page-services";

/**
 * These are functions, not finished features. They are called in this order, and their results
 * reach `install` in the same order.
 */
export const FEATURES = [
  device,
  pet,
  album,
  topBar,
  settings,
  frames,
  storage,
  battles,
  stories,
  online,
  fusion,
  memoryCards,
  shops,
  rewards,
  adverts,
  avatar,
  fieldGuide,
  tutorial,
  news,
  smallWindow,
  site,
  widget,
  release,
  offlinePlay,
  leaving,
  failedImports,
];

/** Builds the game and its features. Nothing shows until `start` is called. */
export async function initGameApp(page: PageServices): Promise<App> {
  const game = await createGame(page);
  // `map` runs to its end before `install` is called, so while one feature is being made, none
  // from this list has been installed yet.
  game.features.install(FEATURES.map((create) => create(game)));
  return prepareStart(game);
}
