/** Parameters that name what the player wanted to open. */
export const DEEP_LINK_PARAMETERS = ["battleInvite", "widgetTarget"] as const;

/** Returns `target` with those of the named parameters that have a value in `current`. */
export function withCarriedParameters(target: string, current: string, names: readonly string[]): URL {
  const url = new URL(target, current);
  const { searchParams } = new URL(current);
  for (const name of names) {
    const value = searchParams.get(name);
    if (value) url.searchParams.set(name, value);
  }
  return url;
}
