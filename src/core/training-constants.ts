/** Where the pointer of the reflex training must be stopped, in hundredths of its track. */
export const REFLEX_TARGET_ZONE = { start: 42, end: 58 };
