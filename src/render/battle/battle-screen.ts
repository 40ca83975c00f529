/*
 * Connects battles to the device screen: drawing, taps and the spoken description. Each draw asks
 * for the lazily loaded drawing module and hands over to it once it is there; until then the
 * banner stands in, except during the intro, when nothing is drawn.
 */
import { hasWonBattle } from "../../battle/outcome";
import type { VPet } from "../../core/vpet";
import type { DeviceScreen } from "../device-screen";
import { lazyDrawing } from "../lazy-drawing";
import { drawBattleBanner } from "./banner";
import type { AvatarPainter } from "./tamers";

const loadDrawing = lazyDrawing(() => import("./draw-battle"));

/** The rest of this folder is loaded when the first battle starts, behind its banner. */
export function createBattleScreen(paintAvatar: AvatarPainter): DeviceScreen {
  return {
    draw(renderer, pet) {
      const drawing = loadDrawing();
      if (drawing) drawing.drawBattleScreen(renderer, pet, paintAvatar);
      else if (!pet.battleIntroActive) drawBattleBanner(renderer, pet.battleBannerTimer);
    },
    // On the result screen a tap anywhere counts as button B; at other times taps do nothing.
    hit: (_point, pet) => (pet.battleSubState === "RESULT" ? "B" : null),
    speak: spokenBattle,
  };
}

function spokenBattle({ battleSubState, battlePlayerWon, battleHits, opponent }: VPet): string {
  const name = opponent?.name ?? "an opponent";
  if (battleSubState !== "RESULT") return `Battle against ${name}`;
  return `${hasWonBattle({ battlePlayerWon, battleHits }) ? "Won" : "Lost"} against ${name}`;
}
