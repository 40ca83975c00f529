/**
 * Copies all fields of a stored record, known or not, except keys that would shadow a member of the target's
 * class.
 */
export function assignStoredFields(target: object, stored: Readonly<Record<string, unknown>>): void {
  const members = Object.getPrototypeOf(target);
  const fields = Object.entries(stored).filter(([key]) => !(key in members));
  Object.assign(target, Object.fromEntries(fields));
}
