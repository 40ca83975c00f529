/*
 * Holds the update notes as finished dialog content, with the table of features turned into list
 * items once, when the module loads.
 */
import { html } from "../../shared/markup";
import type { NewsContent } from "./news-modal";

/**
 * Pairs of a name and its text. The template adds a full stop after the name, so a name here ends
 * without one.
 */
const FEATURES = [
  ["Quests and battles", "From its third stage, your Ombrix can take on quests and other Tamers."],
  ["Storage", "Keep several partners, and wake the one you want to raise."],
  ["Frames and backdrops", "Earn new looks for your device, and choose them in the settings."],
  ["Small window", "Keep an eye on your partner while you do other things."],
] as const;

/** A new text needs a new `RELEASE_NOTES_KEY`. */
export const RELEASE_NOTES: NewsContent = {
  id: "release-notes",
  heading: "WHAT IS NEW",
  closeLabel: "Close update notes",
  body: html`
    <small>Version 0.1</small>
    <h3>MORE TO DO TOGETHER</h3>
    <p>Your partner is just as you left it, and its world has grown.</p>
    <ul>${FEATURES.map(([name, text]) => html`<li><strong>${name}.</strong> ${text}</li>`)}</ul>
    <small>You can replay the tutorial at any time: Settings, Help.</small>`,
};
