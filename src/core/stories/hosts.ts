import { ALIEN_CROSSOVER_ROSTER } from "../../data/built-in/crossover/names";
import type { HostOption } from "../../data/device-line-fields";
import type { Pet } from "../../data/pet";
import type { PetFields } from "../../data/pet-fields";
import { alphanumericKey } from "../../shared/names";
import { clamp, wrapIndex } from "../../shared/numbers";
import { lacksHost } from "../device-lines/alien-lineage";
import { hadFirstContact, startLifeScene, VECTOR_UNLOCK } from "./first-contact";

/** The one species that can be taken from the storage as a host. */
export const STORED_HOST = "pyrrel";

const HOST_KINDS = ["human", "human-royal", "quadruped", "engineer", "sevrath"];
const HOLLIX_HOSTS = ["cat", "sheep"];

type HostSeeker = Partial<
  Pick<PetFields, "name" | "questStoryRecords" | "questStoryUnlocks" | "alienStoredPyrrelCount">
>;

const isHollix = ({ name }: HostSeeker) => alphanumericKey(name) === "hollix";
const unlocksOf = ({ questStoryUnlocks }: HostSeeker) => questStoryUnlocks?.[ALIEN_CROSSOVER_ROSTER] ?? [];

function hostOption(id: string, source: HostOption["source"] = "record"): HostOption {
  return { id, label: id.toUpperCase().replace("-", " / "), source };
}

export function isStoredHostSpecies(name: string | null | undefined): boolean {
  return alphanumericKey(name) === STORED_HOST;
}

export function canTakeStoredHost(pet: PetFields): boolean {
  return hadFirstContact(pet) && lacksHost(pet) && !isHollix(pet) && !pet.isDead;
}

export function needsHostSelection(pet: PetFields): boolean {
  if (!lacksHost(pet) || pet.isDead) return false;
  if (isHollix(pet)) return pet.timeToEvolve > 0 && pet.evolvedTime >= pet.timeToEvolve;
  return hasMetVector(pet);
}

/** Whether the story has come to where a larva takes its host. */
export function hasMetVector(pet: HostSeeker): boolean {
  return hadFirstContact(pet) || unlocksOf(pet).includes(VECTOR_UNLOCK);
}

export function listHostOptions(pet: HostSeeker): HostOption[] {
  if (isHollix(pet)) return HOLLIX_HOSTS.map((id) => hostOption(id));
  if (!hadFirstContact(pet)) return [hostOption("human")];
  const unlocks = unlocksOf(pet);
  const isUnlocked = (kind: string) =>
    kind === "human" ||
    unlocks.includes(`host:${kind}`) ||
    (kind === "human-royal" && unlocks.includes("royal-chamber"));
  const options = HOST_KINDS.filter(isUnlocked).map((id) => hostOption(id));
  return pet.alienStoredPyrrelCount ? [...options, hostOption(STORED_HOST, "storage")] : options;
}

/** Lists the options again and keeps the selection within them. */
export function refreshHostOptions(pet: PetFields, selection = pet.alienHostSelection): void {
  pet.alienHostOptions = listHostOptions(pet);
  pet.alienHostSelection = clamp(selection, 0, pet.alienHostOptions.length - 1);
}

/** Returns false if the pet needs no host now. */
export function openAlienHostSelection(pet: Pet): boolean {
  if (!needsHostSelection(pet)) return false;
  refreshHostOptions(pet);
  pet.screen = "ALIEN_HOST_SELECT";
  pet.queueSound("Decision");
  return true;
}

/** No button leaves the screen, so it closes itself if the pet dies or gets its host elsewhere. */
export function updateHostSelect(pet: Pet): void {
  if (!needsHostSelection(pet)) pet.screen = "GAME";
}

export function moveAlienHostSelection(pet: Pet, step = 1): void {
  pet.alienHostSelection = wrapIndex(pet.alienHostSelection + step, pet.alienHostOptions.length);
  pet.queueSound("Cursor");
}

/** Starts the host's scene, which sets the host when it is finished, or asks the page for a stored host. */
export function selectAlienHostOption(pet: Pet, index = pet.alienHostSelection): boolean {
  if (!needsHostSelection(pet)) return false;
  refreshHostOptions(pet, index);
  const option = pet.alienHostOptions[pet.alienHostSelection];
  if (option?.source !== "storage") return option !== undefined && startHostPreparation(pet, option);
  pet._pendingAlienHostAction = "pyrrel-select";
  pet.queueSound("Decision");
  return true;
}

export function confirmStoredHostOption(pet: Pet): boolean {
  const index = listHostOptions(pet).findIndex(({ source }) => source === "storage");
  return index >= 0 && selectAlienHostOption(pet, index);
}

function startHostPreparation(pet: Pet, { id, label }: HostOption): boolean {
  const { scenes, hostScenes } = pet.rosterSettings.story ?? {};
  const first = id === "human" && !hadFirstContact(pet) && scenes?.firstHumanImplantation;
  return startLifeScene(pet, label, first || hostScenes?.[id]);
}

/** Shows the implantation, once the server has consumed the stored host. */
export function startHostImplantationScene(pet: Pet): boolean {
  const scene = pet.rosterSettings.story?.hostScenes?.[STORED_HOST];
  return pet.alienLineage?.host === STORED_HOST && startLifeScene(pet, "PYRREL IMPLANTATION", scene);
}
