/**
 * Popups, sheets and questions ignore presses for this long after they open or are uncovered. Otherwise the second tap
 * of a double tap answers what the player has not read.
 */
export const UNREAD_MS = 400;
