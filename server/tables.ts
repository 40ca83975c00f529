/** The tables of the players' data, in the order they came. Add a step at the end; never edit one that has been released. */
export const tables: readonly string[] = [];
