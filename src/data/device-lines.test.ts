/*
 * Pins the line matching: padding and capitals are ignored, but "quacolor" fails because no dash
 * follows "quac".
 */
import { expect, it } from "vitest";
import { isOfDeviceLine } from "./device-lines";

it.each([
  ["quac", true],
  [" Quac-V2 ", true],
  ["quacolor", false],
  ["", false],
  [null, false],
])("checks whether %j is a device of the line quac", (device, expected) => {
  expect(isOfDeviceLine(device, "quac")).toBe(expected);
});
