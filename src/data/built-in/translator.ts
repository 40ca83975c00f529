/*
 * Picks a supported locale and creates the function that looks up messages in it and fills in
 * their values.
 */
import { LOCALES, type Locale, MESSAGES, type MessageKey } from "./messages";

export interface Translator {
  (key: MessageKey, values?: Readonly<Record<string, string>>): string;
  readonly locale: Locale;
}

const PLACEHOLDER = /\{(\w+)\}/g;
/**
 * Tested against lower-cased tags: a script subtag or one of three regions selects the traditional
 * script.
 */
const TRADITIONAL_CHINESE = /hant|-(?:tw|hk|mo)/;

/** Returns the first supported locale among language tags such as "pt-BR", or English. */
export function resolveLocale(languages: readonly string[], locales: readonly Locale[] = LOCALES): Locale {
  const find = (name: string) => locales.find((locale) => locale.toLowerCase() === name);
  for (const language of languages) {
    const tag = language.trim().toLowerCase();
    const script = TRADITIONAL_CHINESE.test(tag) ? "zh-hant" : "zh-hans";
    // Tries the Chinese script, then the whole tag, then its first part, so "pt-br" ends at "pt".
    const locale = (tag.startsWith("zh") && find(script)) || find(tag) || find(tag.split("-")[0] ?? "");
    if (locale) return locale;
  }
  // Returned even if `locales` does not contain it.
  return "en";
}

export function createTranslator(locale: Locale): Translator {
  // A missing message shows its key, and a placeholder without a value stays visible as "{time}".
  const translate = (key: MessageKey, values: Readonly<Record<string, string>> = {}) =>
    (MESSAGES[locale][key] ?? key).replace(PLACEHOLDER, (placeholder, name: string) =>
      Object.hasOwn(values, name) ? String(values[name]) : placeholder,
    );
  return Object.assign(translate, { locale });
}
