import { FIELD_GUIDE_PATH } from "../../data/site";
import { foldedSlug } from "../../shared/names";

/** Marks the page as shown in a frame of the game. */
export const EMBED_QUERY = "?embed=profile";
/** The framed page posts this type of message to be closed. */
export const EVOLUTION_GUIDE_CLOSE_MESSAGE = "zelvo:close-evolution-field-guide-profile";

/** The URL of a species' public page. A name without letters or digits gives the list of all species. */
export function fieldGuideProfileUrl(name: string, rosterId = "", query = ""): string {
  const slug = foldedSlug(name);
  const fragment = slug && rosterId.trim() ? `#${encodeURIComponent(rosterId.trim())}` : "";
  return FIELD_GUIDE_PATH + slug + query + fragment;
}
