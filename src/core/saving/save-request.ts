import type { ServerAndEventFields } from "../../data/pet-fields";

/** Makes the next tick request an immediate save. */
export function forceSave(pet: ServerAndEventFields): void {
  pet._needsSave = true;
  pet._forceSave = true;
}
