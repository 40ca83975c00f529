/*
 * Turns the advert setting into checked settings, or null when adverts are off. The word "test"
 * selects fixed settings that skip the schema, while anything else is read as a JSON file and must
 * pass it. A bad file throws instead of quietly turning adverts off.
 */
import { readFileSync } from "node:fs";
import * as v from "valibot";
import { BANNER_FORMATS, BANNER_PLACEMENTS, SLOT_ORIGIN_PATTERN } from "../../src/data/adverts";
import { errorMessage } from "../../src/shared/errors";

/**
 * Refuses 0, fractions such as 1.5 and numbers written as strings.
 */
const Positive = v.pipe(v.number(), v.integer(), v.minValue(1));
const Unit = v.object({ available: v.optional(v.boolean(), true), width: Positive, height: Positive });

/**
 * Strict at the top level only: a misspelt "banner" or "rewarded" is an error, while unknown keys
 * inside them are dropped. Either part may be left out, which leaves that kind of advert off.
 */
const AdvertFile = v.strictObject({
  banner: v.optional(
    v.object({
      slotOrigin: v.pipe(v.string(), v.regex(SLOT_ORIGIN_PATTERN, "Expected https://host"), v.toLowerCase()),
      breakpoint: v.optional(Positive),
      placements: v.record(
        v.picklist(BANNER_PLACEMENTS),
        v.object({ formats: v.record(v.picklist(BANNER_FORMATS), Unit) }),
      ),
    }),
  ),
  rewarded: v.optional(
    v.object({
      adUnitPath: v.string(),
      scriptUrl: v.pipe(v.string(), v.url(), v.startsWith("https://")),
      durationMs: Positive,
      /** Further origins from which the library loads scripts, frames and data. */
      origins: v.optional(v.array(v.pipe(v.string(), v.regex(/^https:\/\/(?:\*\.)?[a-z0-9.-]+$/i))), []),
    }),
  ),
});

export type AdvertSettings = v.InferOutput<typeof AdvertFile> & { isTest: boolean };

/** Under /api/, because the release worker refuses unsigned scripts anywhere else. */
export const TEST_TAG_PATH = "/rewarded-ad/test-tag.js";
/**
 * Sets both the countdown of the test advert and, as 5000 ms, the time that the server demands, so
 * the two must stay tied to this one value.
 */
export const TEST_AD_SECONDS = 5;

const unit = (width: number, height: number) => ({ available: true, width, height });
const IN_DIALOG = { formats: { mobile: unit(300, 50), desktop: unit(320, 50) } };

const TEST_ADVERTS: AdvertSettings = {
  isTest: true,
  banner: {
    slotOrigin: "",
    placements: {
      game: { formats: { mobile: unit(320, 50), desktop: unit(728, 90) } },
      reward: IN_DIALOG,
      spin: IN_DIALOG,
    },
  },
  rewarded: {
    adUnitPath: "/test/rewarded",
    scriptUrl: `/api${TEST_TAG_PATH}`,
    durationMs: TEST_AD_SECONDS * 1000,
    origins: [],
  },
};

/** `setting` is "test" or the path of a JSON file. */
export function readAdvertSettings(setting: string | undefined): AdvertSettings | null {
  if (!setting) return null;
  if (setting === "test") return TEST_ADVERTS;
  try {
    // `isTest` comes from here and not from the file, so an operator's file cannot switch on test
    // mode.
    return { ...v.parse(AdvertFile, JSON.parse(readFileSync(setting, "utf8"))), isTest: false };
  } catch (error) {
    // Names the first field that failed the schema. An unreadable file or broken JSON has no such
    // field, so only its message is given.
    const field = v.isValiError(error) ? `${v.getDotPath(error.issues[0])}: ` : "";
    throw new Error(`ZELVO_ADS must be "test" or a valid JSON file (${field}${errorMessage(error)})`);
  }
}
