import type { Locale, MessageKey } from "../../data/built-in/messages";
import { createTranslator, resolveLocale } from "../../data/built-in/translator";
import { toPixelFontText } from "./text-fitting";

/** Locales that the pixel font can display once accents are stripped. */
const LATIN: ReadonlySet<Locale> = new Set<Locale>(["en", "pt", "es", "de", "fr"]);

/** Translates into the browser's language. */
export const translate = createTranslator(resolveLocale(globalThis.navigator?.languages ?? []));

const deviceTranslator = LATIN.has(translate.locale) ? translate : createTranslator("en");

/** Translates a message for the pixel font, in English if the font cannot display the locale. */
export function deviceText(key: MessageKey, values?: Readonly<Record<string, string>>): string {
  return toPixelFontText(deviceTranslator(key, values));
}
