/*
 * Leaves the form menu in both possible ways and checks that the waiting invitation is dropped
 * each time. Only the destination differs: the close box leads to the game, BACK to the stored
 * return screen.
 */
import { expect, it } from "vitest";
import { testPet } from "../../core/testing";
import { testRenderer, testTapper } from "../testing";
import { formMenu } from "./form-menu";

const { tap } = testTapper({ WENDAL_FORM_SELECT: formMenu }, testRenderer().renderer);

it.each([
  ["the close box", 90, 6, "GAME"],
  ["BACK", 10, 88, "STATUS"],
])("releases the invitation that waits for a form when left by %s", (_, x, y, screen) => {
  const pet = testPet("Brindle", {
    state: {
      screen: "WENDAL_FORM_SELECT",
      wendalBattleReturnScreen: "STATUS",
      wendalPendingOnlineAction: { type: "accept-invite", invitationId: 7 },
    },
  });
  tap(pet, x, y);
  expect(pet).toMatchObject({ screen, wendalPendingOnlineAction: null });
});
