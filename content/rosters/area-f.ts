/*
 * Derives from the evolution routes which species clearing area F leads to in each roster, and
 * which species can take that route.
 */
import type { RosterRecord } from "../../src/data/rosters";
import type { AreaFRule } from "../../src/data/runtime-tables";

const AREA = "F";

/** Finds the rosters in which clearing the last stage of Qasseth unlocks a species. */
export function buildAreaFRules(rosters: readonly RosterRecord[]): Record<string, AreaFRule> {
  const rules: Record<string, AreaFRule> = {};
  for (const { id, ombrixData } of rosters) {
    const routes = ombrixData.flatMap(({ name, nextEvolutions = [] }) =>
      nextEvolutions
        .filter(({ requirements }) => requirements?.clearArea === AREA)
        .map((route) => ({ from: name, to: route.name })),
    );
    const target = routes[0]?.to;
    // A roster without such a route gets no entry.
    if (target === undefined) continue;
    // A rule holds a single target, so several sources may share one but two different targets
    // stop the build.
    if (routes.some(({ to }) => to !== target)) throw new Error(`Area ${AREA} unlocks two species in ${id}`);
    rules[id] = { target, sources: routes.map(({ from }) => from) };
  }
  return rules;
}
