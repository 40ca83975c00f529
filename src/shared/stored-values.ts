import { finiteOr, numberOrZero } from "./numbers";
import { bareRecord, copyData, isRecord } from "./records";

/** Coercions for untrusted values from saves and server responses; none of them throws. */

export function nonNegative(value: unknown): number {
  return Math.max(0, numberOrZero(value));
}

/** Returns null for an object too: converting one calls its own `toString`, which may be anything. */
export function textOrNull(value: unknown): string | null {
  return value === undefined || typeof value === "object" ? null : String(value);
}

/** Returns a string or number as a trimmed string, and "" for anything else. */
export function trimmedText(value: unknown): string {
  return typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
}

export function listOf<Entry>(value: unknown, read: (entry: unknown) => Entry): Entry[] {
  return Array.isArray(value) ? value.map((entry) => read(entry)) : [];
}

/** The distinct non-empty strings of an array, in order of first appearance. */
export function uniqueStrings(value: unknown): string[] {
  const strings = listOf(value, (entry) => textOrNull(entry) ?? "");
  return [...new Set(strings.filter((text) => text !== ""))];
}

export function mapOf<Value>(value: unknown, read: (entry: unknown) => Value): Record<string, Value> {
  const entries = isRecord(value) ? Object.entries(value) : [];
  return bareRecord(entries.map(([key, entry]) => [key, read(entry)]));
}

export const numberMap = (value: unknown) => mapOf(value, (entry) => finiteOr(entry, 0));
export const booleanMap = (value: unknown) => mapOf(value, Boolean);
export const dataMap = (value: unknown) => mapOf(value, copyData);
