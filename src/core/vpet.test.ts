/*
 * Checks what the constructor alone establishes, before any update: the opening action and its
 * animation, the position, and the time until evolution.
 */
import { describe, expect, it } from "vitest";
import { testPet } from "./testing";

describe("a new pet", () => {
  it("starts centered, hatching if it is an egg and walking otherwise", () => {
    const egg = testPet("Mossegg");
    expect(egg).toMatchObject({ currentAction: "HATCHING", timeToEvolve: 5, x: 32, drawSize: 32 });
    expect(egg.currentAnimation?.name).toBe("hatching");

    const grown = testPet("Brindle");
    expect(grown).toMatchObject({ currentAction: "WALKING", timeToEvolve: 6 * 3600, basePower: 30 });
    expect(grown.currentAnimation?.name).toBe("walking");
  });
});
