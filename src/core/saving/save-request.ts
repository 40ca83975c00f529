import type { ServerAndEventFields } from "../../data/pet-fields";

/** The next tick asks the frame loop for a save that does not wait. */
export function forceSave(pet: ServerAndEventFields): void {
  pet._needsSave = true;
  pet._forceSave = true;
}
