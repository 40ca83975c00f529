/*
 * Brings rosters from different sources into one form with a fixed order. Each species gets its
 * labels, canon status, egg timer and attack ids filled in where they are missing, then the
 * rosters are sorted and their keys put in order. The input records are copied, not changed.
 */
import { deviceEffectReference } from "../../src/battle/skill-effects";
import type { RosterRecord, SpeciesEntry, SpeciesMove } from "../../src/data/rosters";
import { stableStringify } from "../../src/shared/stable-json";

const EGG_SECONDS = 5;
const EGG_LABEL = "Bovella";

/** Derives an attack's ids and name from its image number: 5 becomes "vpet-effect-004". */
function attackIdentity(skill: number): Partial<SpeciesEntry> {
  const digits = String(skill - 1).padStart(3, "0");
  const [skillId, effectAssetRef] = [`vpet-effect-${digits}`, deviceEffectReference(skill)];
  const move: SpeciesMove = {
    effectAssetRef,
    legacyAssetId: skill,
    name: `V-Pet Effect ${digits}`,
    primary: true,
    skillId,
  };
  return { skillId, effectAssetRef, moves: [move] };
}

function compileSpecies(species: SpeciesEntry, canonStatus: RosterRecord["canonStatus"]): SpeciesEntry {
  const { stage, skill, evolutionSeconds = EGG_SECONDS } = species;
  const stageLabel = species.stageLabel ?? (stage === 0 ? EGG_LABEL : `Stage ${stage}`);
  // Order matters: canonStatus stands before the spread, so a species can override that of its
  // roster, while the derived values after it win. An egg with 30 seconds gets a timeToEvolve of
  // 0.5 minutes.
  return {
    canonStatus,
    ...species,
    stageLabel,
    encyclopediaStage: species.encyclopediaStage ?? stageLabel,
    ...(stage === 0 && { evolutionSeconds, timeToEvolve: evolutionSeconds / 60 }),
    ...(typeof skill === "number" && !species.skillId && attackIdentity(skill)),
  };
}

function compileRoster({ questAdventures: _, ...roster }: RosterRecord): RosterRecord {
  const canonStatus = roster.canonStatus ?? "official";
  return { ...roster, ombrixData: roster.ombrixData.map((species) => compileSpecies(species, canonStatus)) };
}

/** Normalizes rosters from all sources: sorted by id, with sorted keys and without their adventures. */
export function compileRosters(rosters: readonly RosterRecord[]): RosterRecord[] {
  const compiled = rosters.map(compileRoster).sort((a, b) => (a.id < b.id ? -1 : 1));
  // Parsing the sorted text back yields new plain objects that keep this key order.
  return JSON.parse(stableStringify(compiled));
}
