/*
 * Covers the choice of a locale from browser-style tags, the filling of placeholders, and the
 * agreement of all languages on those placeholders.
 */
import { expect, test } from "vitest";
import { MESSAGES } from "./messages";
import { createTranslator, resolveLocale } from "./translator";

// The longest row skips an empty and an unknown tag, then trims " fr-CA " and reduces it to "fr"
// before "de" gets a turn.
test.each([
  [["zh-TW"], "zh-Hant"],
  [["ZH-HK"], "zh-Hant"],
  [["zh-Hant-SG"], "zh-Hant"],
  [["zh"], "zh-Hans"],
  [["zh-CN"], "zh-Hans"],
  [["pt-BR"], "pt"],
  [["", "xx", " fr-CA ", "de"], "fr"],
  [[], "en"],
])("the languages %j resolve to %s", (languages, locale) => {
  expect(resolveLocale(languages)).toBe(locale);
});

test("an unsupported language falls back to the next", () => {
  expect(resolveLocale(["zh-TW", "de"], ["en", "de"])).toBe("de");
});

test("a placeholder is filled only from an own property", () => {
  const translate = createTranslator("en");
  expect(translate("evolution.countdown", { time: "5:00" })).toBe("IN 5:00");
  expect(translate("evolution.countdown")).toBe("IN {time}");
  // `Object.create` puts `time` on the prototype, so it must be ignored.
  expect(translate("evolution.countdown", Object.create({ time: "5:00" }))).toBe("IN {time}");
});

test("every language fills in the same placeholders", () => {
  // Gives null for a text without placeholders, which also has to match. The order counts too, so
  // translations must keep it.
  const placeholders = (text: string) => text.match(/\{\w+\}/g);
  for (const messages of Object.values(MESSAGES)) {
    for (const [key, text] of Object.entries(MESSAGES.en)) {
      expect(placeholders(messages[key as keyof typeof messages]), text).toEqual(placeholders(text));
    }
  }
});
