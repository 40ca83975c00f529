/** The pages of the status window, in the order of their tabs. Each tab's icon is `tab_<page>.png`. */
export const STATUS_PAGES = ["care", "vitals", "evolution", "album"] as const;
export type StatusPageName = (typeof STATUS_PAGES)[number];

/** The page with the manual evolution button. */
export const EVOLUTION_PAGE = STATUS_PAGES.indexOf("evolution");
export const FIELD_GUIDE_PAGE = STATUS_PAGES.indexOf("album");
