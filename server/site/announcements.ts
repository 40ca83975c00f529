import { readFile } from "node:fs/promises";
import { join } from "node:path";
import * as v from "valibot";
import { type Announcement, isAllowedImageUrl } from "../../src/data/news";
import { parseJson } from "../../src/shared/storage";

const Text = v.optional(v.string());
const Entry = v.object({
  id: v.pipe(v.union([v.string(), v.number()]), v.transform(String), v.nonEmpty()),
  title: Text,
  message: Text,
  imageUrl: v.fallback(v.optional(v.pipe(v.string(), v.check(isAllowedImageUrl))), undefined),
  altText: Text,
});

/** Reads the file on every call, so that an edit needs no restart. A missing or faulty file means none. */
export async function readAnnouncements(dataFolder: string): Promise<Announcement[]> {
  const list = parseJson(await readFile(join(dataFolder, "announcements.json"), "utf8").catch(() => null));
  if (!Array.isArray(list)) return [];
  return list.flatMap((entry) => {
    const { success, output } = v.safeParse(Entry, entry);
    return success ? [output] : [];
  });
}
