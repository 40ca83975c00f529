import type { SpeciesProfile, SpeciesSearchResult } from "../../data/field-guide";
import { alphanumericKey } from "../../shared/names";
import { isRecord, recordOrEmpty } from "../../shared/records";
import { SPECIES_API } from "../../shared/species-api";

const UNKNOWN_NAME_STATUSES = [400, 404];
const SEARCH_PAGE_SIZE = "10";

export interface SpeciesProfileEntry {
  readonly status: "loading" | "ready" | "error";
  /** Empty unless ready. */
  readonly data: SpeciesProfile;
}

/** The name as written, then split into words at its capitals. */
export function profileNameCandidates(name: string): string[] {
  const plain = name.trim();
  const spaced = plain.replace(/([a-z0-9](?=[A-Z])|[A-Z](?=[A-Z][a-z]))/g, "$1 ").replace(/\s+/g, " ");
  return plain ? [...new Set([plain, spaced])] : [];
}

function bestSearchMatch(results: readonly SpeciesSearchResult[], candidates: readonly string[]) {
  const keys = candidates.map(alphanumericKey);
  return results.find(({ name }) => keys.includes(alphanumericKey(String(name)))) ?? results[0];
}

/** The service may be someone else's, so a list can be missing or malformed. */
export function recordsIn<Entry extends object>(list: Entry[] | undefined): Entry[] {
  return Array.isArray(list) ? list.filter(isRecord) : [];
}

/** Prefers English, then the reference book. */
export function profileDescription(profile: SpeciesProfile): string {
  const descriptions = recordsIn(profile.descriptions);
  const english = descriptions.filter(({ language }) => language === "en_us");
  const choices = english.length > 0 ? english : descriptions;
  return String((choices.find(({ origin }) => origin === "reference_book") ?? choices[0])?.description ?? "");
}

/** Looks a species up by name, falling back to the service's search. */
export async function fetchSpeciesProfile(
  name: string,
  fetch: (url: string) => Promise<Response>,
): Promise<SpeciesProfile> {
  const candidates = profileNameCandidates(name);
  const lookUp = (nameOrId: string | number) =>
    fetch(`${SPECIES_API}/ombrix/${encodeURIComponent(nameOrId)}`);
  for (const candidate of candidates) {
    const response = await lookUp(candidate);
    if (response.ok) return recordOrEmpty(await response.json());
    if (!UNKNOWN_NAME_STATUSES.includes(response.status)) {
      throw new Error(`Ombri-API returned HTTP ${response.status}.`);
    }
  }
  for (const candidate of candidates) {
    const query = new URLSearchParams({ name: candidate, pageSize: SEARCH_PAGE_SIZE });
    const search = await fetch(`${SPECIES_API}/ombrix?${query}`);
    if (!search.ok) continue;
    const id = bestSearchMatch(recordsIn((await search.json())?.content), candidates)?.id;
    const response = id ? await lookUp(id) : null;
    if (response?.ok) return recordOrEmpty(await response.json());
  }
  throw new Error(`No Ombri-API profile found for ${name}.`);
}

/**
 * Returns a function that gives a species' cache entry, starting its lookup on first use. The entry is replaced when
 * the lookup settles, and a failure is not retried.
 */
export function createProfileCache(fetchProfile: (name: string) => Promise<SpeciesProfile>) {
  const entries = new Map<string, SpeciesProfileEntry>();
  return function requestSpeciesProfile(name: string): SpeciesProfileEntry {
    const key = name.toLowerCase();
    const cached = entries.get(key);
    if (cached) return cached;
    const loading = { status: "loading", data: {} } as const;
    entries.set(key, loading);
    fetchProfile(name).then(
      (data) => entries.set(key, { status: "ready", data }),
      () => entries.set(key, { status: "error", data: {} }),
    );
    return loading;
  };
}
