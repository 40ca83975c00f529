/*
 * Turns a combatant's snapshot into the frozen descriptor of its fusion intro. The active form's
 * kind and source are normalized first and decide whether there is an intro at all. Components are
 * then cleaned one by one, with the base form standing in when none is left, while the result is
 * taken mainly from the snapshot itself.
 */
import type { BattleSnapshot } from "../data/battle";
import type { FusionIntroComponent, FusionIntroDescriptor, FusionIntros } from "../data/battle-scene";
import { trimmedKey } from "../shared/names";
import { deepFreeze, isRecord } from "../shared/records";
import { trimmedText } from "../shared/stored-values";

/** The fusion that a combatant shows before the battle; null unless it fights in a fused form. */
export function getFusionIntro(snapshot: BattleSnapshot | null): FusionIntroDescriptor | null {
  const form = snapshot?.battleForm ?? snapshot?.wendalActiveBattleForm;
  if (!snapshot || !isRecord(form)) return null;
  const source = trimmedKey(form.source);
  const kind = introKind(trimmedKey(form.kind), source);
  if (!kind) return null;

  // An empty roster id counts as absent here, so the next candidate is tried.
  const baseRosterId = form.baseRosterId || snapshot.rosterId || null;
  // Unnamed entries become null and are flattened away, so the length check below counts usable
  // components only.
  const componentsOf = (entries: readonly (string | Partial<FusionIntroComponent>)[] = []) =>
    entries.flatMap((entry) => fusionIntroComponent(entry, baseRosterId) ?? []);
  const components = componentsOf(form.components);
  return deepFreeze({
    recipeId: trimmedText(form["recipeId"]) || null,
    kind,
    source: source || "roster",
    components: components.length > 0 ? components : componentsOf([form.baseName]),
    result: {
      name: snapshot.name || form.name,
      asset: snapshot.asset ?? null,
      rosterId: snapshot.rosterId || form.targetRosterId || null,
      stage: snapshot.stage ?? 0,
      attribute: snapshot.attribute ?? null,
      spriteProfile: snapshot.spriteProfile ?? null,
    },
  });
}

function introKind(kind: string, source: string): FusionIntroDescriptor["kind"] | null {
  // This test must come first, or a normal form whose source is kinvex would get an intro.
  if (kind === "normal" || kind === "mode-change" || source === "mode-change") return null;
  // The kind outranks the source: an ombrimemory form from source kinvex stays ombrimemory.
  if (kind === "ombrimemory") return kind;
  if (kind === "kinvex" || source === "kinvex") return "kinvex";
  return kind === "ombriquorl" ? kind : null;
}

/** Returns null for an entry without a name. */
export function fusionIntroComponent(
  entry: string | Partial<FusionIntroComponent> | undefined,
  baseRosterId: string | null,
): FusionIntroComponent | null {
  const component = typeof entry === "object" ? entry : { name: entry };
  const name = trimmedText(component.name);
  if (!name) return null;
  // These defaults replace undefined only, whereas an empty roster id is also replaced below.
  const {
    rosterId,
    asset = null,
    stage = 0,
    attribute = null,
    spriteProfile = null,
    source = null,
  } = component;
  return { name, rosterId: rosterId || baseRosterId, asset, stage, attribute, spriteProfile, source };
}

export function hasFusionIntro(fusions: FusionIntros | null): boolean {
  return Boolean(fusions?.player || fusions?.opponent);
}
