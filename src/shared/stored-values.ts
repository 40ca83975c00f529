import { finiteOr, numberOrZero } from "./numbers";
import { bareRecord, copyData, isRecord } from "./records";

/** Readers for records that come from saves and from the server; none of them fails. */

export function nonNegative(value: unknown): number {
  return Math.max(0, numberOrZero(value));
}

export function textOrNull(value: unknown): string | null {
  return value === null || value === undefined ? null : String(value);
}

/** Texts and numbers as trimmed text; everything else is empty. */
export function trimmedText(value: unknown): string {
  return typeof value === "string" || typeof value === "number" ? String(value).trim() : "";
}

export function listOf<Entry>(value: unknown, read: (entry: unknown) => Entry): Entry[] {
  return Array.isArray(value) ? value.map((entry) => read(entry)) : [];
}

/** Each text once, in the order in which the texts first stand. */
export function distinctTexts(value: unknown): string[] {
  const texts = listOf(value, (entry) => textOrNull(entry) ?? "");
  return [...new Set(texts.filter((text) => text !== ""))];
}

export function mapOf<Value>(value: unknown, read: (entry: unknown) => Value): Record<string, Value> {
  const entries = isRecord(value) ? Object.entries(value) : [];
  return bareRecord(entries.map(([key, entry]) => [key, read(entry)]));
}

export const numberMap = (value: unknown) => mapOf(value, (entry) => finiteOr(entry, 0));
export const booleanMap = (value: unknown) => mapOf(value, Boolean);
export const dataMap = (value: unknown) => mapOf(value, copyData);
