/*
 * Pins the attribute triangle in both directions, the size of the edge per device line, and zero
 * for equal, blank or unlisted attributes.
 */
import { describe, expect, it } from "vitest";
import { attributeEdge, getAttributeAdvantage } from "./attributes";

describe("attributes", () => {
  it.each([
    ["Vaccine", "Virus", "bazok", 5],
    ["virus", "DATA", "wendal", 5],
    ["Data", "Vaccine", "quac-v2", 10],
    ["Virus", "Vaccine", "gilov", -32],
    ["Vaccine", "Virus", "QUAZ-wave", 32],
    ["Vaccine", "vaccine", "gilov", 0],
    ["Free", "Virus", "gilov", 0],
    ["", "Data", "gilov", 0],
    ["Variable", "Data", "gilov", 0],
  ])("%s against %s on %s gains %d", (attacker, defender, deviceType, advantage) => {
    expect(getAttributeAdvantage(attacker, defender, { deviceType })).toBe(advantage);
  });

  it("use the device of the first combatant that has one", () => {
    const vaccine = { attribute: "Vaccine" };
    const virus = { attribute: "Virus", rosterId: "quac-v1" };
    expect(attributeEdge(vaccine, virus)).toBe(10);
    expect(attributeEdge({ ...vaccine, rosterSettings: { deviceType: "gilov" } }, virus)).toBe(32);
    // Virus attacks here, so its own quac-v1, found through `rosterId`, outranks the defender's
    // gilov: the loss is 10 points, not 32.
    expect(attributeEdge(virus, { ...vaccine, deviceType: "gilov" })).toBe(-10);
  });
});
