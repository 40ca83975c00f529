/** What only battles in a fusion form need. Loaded on first use. */
export { drawFusionBlastTags } from "./blast-tag";
export { drawFusionIntro } from "./fusion-intro";
