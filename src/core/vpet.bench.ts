import { bench, describe } from "vitest";
import { testPet } from "./testing";

describe("a tick", () => {
  const awake = testPet("Brindle");
  const FRAME = 1 / 30;
  bench("of a creature awake", () => {
    awake.update(FRAME);
  });
});
