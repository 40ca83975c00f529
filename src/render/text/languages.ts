import type { Locale, MessageKey } from "../../data/built-in/messages";
import { createTranslator, resolveLocale } from "../../data/built-in/translator";
import { toPixelFontText } from "./text-fitting";

/** What the device's letters can write, without its accents. */
const LATIN: ReadonlySet<Locale> = new Set<Locale>(["en", "pt", "es", "de", "fr"]);

/** Speaks the player's language. */
export const translate = createTranslator(resolveLocale(globalThis.navigator?.languages ?? []));

const deviceTranslator = LATIN.has(translate.locale) ? translate : createTranslator("en");

/** A message in the device's own letters. */
export function deviceText(key: MessageKey, values?: Readonly<Record<string, string>>): string {
  return toPixelFontText(deviceTranslator(key, values));
}
