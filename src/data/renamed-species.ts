/** Species whose name changed; saves from before the change still carry the former name. Never remove a row. */
export const RENAMED_SPECIES: ReadonlyMap<string, string> = new Map([
  ["Klinkum", "Tinnock"],
  ["Klinkum Egg", "Tinnock Egg"],
  ["Metropod", "Quaylossus"],
  ["Petalin", "Posykin"],
  ["Vulprin", "Tinderkit"],
]);
