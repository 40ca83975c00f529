/**
 * Carries the fields of a stored record over, known or not. A key named like a member of the target's class
 * must not replace it.
 */
export function carryFields(target: object, stored: Readonly<Record<string, unknown>>): void {
  const members = Object.getPrototypeOf(target);
  const fields = Object.entries(stored).filter(([key]) => !(key in members));
  Object.assign(target, Object.fromEntries(fields));
}
