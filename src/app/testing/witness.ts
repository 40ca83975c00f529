import type { CloudClient } from "../../cloud/client/cloud-client";
import type { ListedPet } from "../../cloud/client/responses";
import { secondsPerEnergyPoint } from "../../core/economy/economy";
import { normalizePendingProgressionEvents } from "../../core/queues/progression-queue";
import type { PetSaveRecord } from "../../data/save-record";
import { isRecord } from "../../shared/records";
import { parseJson } from "../../shared/storage";
import { uniqueStrings } from "../../shared/stored-values";
import type { ManualServer } from "./headless-game";

const MAX_ENERGY = 20;
const POINT_SECONDS = secondsPerEnergyPoint(MAX_ENERGY);
/** While any of the tested species sleeps. */
const isDeepNight = (moment: number) => new Date(moment).getUTCHours() < 6;
/** How long a pet stays up after the player has woken it, with some reserve. */
const AWAKE_SECONDS = 4200;
const SLEEP_STEP_SECONDS = 600;
/** A slow response makes the device's clock look wrong by as much until the next one. */
const MAX_DRIFT_SECONDS = 30;
/** By one training. */
const MAX_WEIGHT_LOSS = 3;
/** The shortest time between two lost hearts, and between two droppings, by stage. */
const heartSeconds = (stage: number) => (stage < 3 ? 225 : 900);
const droppingSeconds = (stage: number) => [0, 3000, 9000][stage] ?? 18_000;
/** A pet that falls ill unseen still has this long to live once it is watched. */
const GRACE_SECONDS = 3500;

/** What the server has answered to the devices since the last check. */
const nothingSeen = () => ({
  /** Energy paid for trainings and battles. */
  charges: 0,
  /** The same for Offline Play, which the server learns of later. */
  lateCharges: 0,
  /** Trainings whose result has been applied to the pet. */
  judgedTrainings: 0,
  hasUsedItem: false,
});

interface Observation {
  id: number;
  state: PetSaveRecord;
  /** The moment up to which the pet has lived, in epoch milliseconds. */
  livedUntil: number;
  /** Raised whenever another pet becomes active. */
  selection: number;
  energy: number;
}

export interface WitnessOptions {
  server: ManualServer;
  /** Signed in to the account, on a device of its own. */
  cloudClient: CloudClient;
  /** Whether any device shows the game, and whether it is paused there. */
  isWatched(): boolean;
  isPaused(): boolean;
}

/**
 * Watches an account from outside: through a client that changes nothing, and through what the server answers to the
 * devices. Each `check` returns what cannot have happened since the last one.
 */
export function createWitness({
  server,
  cloudClient,
  isWatched,
  isPaused: isPausedOnDevice,
}: WitnessOptions) {
  let last: Observation | null = null;
  let seen = nothingSeen();
  /** The ids of the trainings and battles that have been paid for. A repeated response costs nothing. */
  const paid = new Set<string>();
  let touchedAt = Number.NEGATIVE_INFINITY;
  /** The last save said that the game is paused. */
  let isPaused = false;
  let leasedUntil = 0;
  let hasPausedOffline = false;
  /** The pet need not have lived all the time since the last check. */
  let hasStoodStill = false;
  /** By how much the pet has lived more than the time that has passed. */
  let driftSeconds = 0;
  /** The most that the account can have. */
  let highestEnergy = MAX_ENERGY;
  let checkedAt = server.now();
  /** How long each pet has been watched since it was last well. */
  const watchedSeconds = new Map<number, number>();

  const watchedSecondsOf = ({ id }: Observation) => watchedSeconds.get(id) ?? 0;

  function pay(id: string, kind: "charges" | "lateCharges" = "charges"): void {
    if (!paid.has(id)) seen[kind] += 1;
    paid.add(id);
  }

  function note(path: string, sent: unknown, answer: Record<string, unknown>): void {
    if (path.endsWith("/training/challenges")) pay(`training ${answer.id}`);
    if (path === "/api/quest/battles" && isRecord(answer.attempt)) pay(`battle ${answer.attempt.id}`);
    if (path.endsWith("/complete")) seen.judgedTrainings += 1;
    if (path === "/api/economy/items/use") seen.hasUsedItem = true;
    if (path.endsWith("/sync")) noteOfflineTrainings(sent, answer.progressionReceipt);
    if (isRecord(answer.lease)) leasedUntil = Date.parse(String(answer.lease.expiresAt));
    if (answer.released === true) leasedUntil = 0;
  }

  function noteOfflineTrainings(sent: unknown, receipt: unknown): void {
    const state = isRecord(sent) && isRecord(sent.state) ? sent.state : {};
    const accepted = uniqueStrings(isRecord(receipt) ? receipt.acceptedEventIds : []);
    for (const { id, type } of normalizePendingProgressionEvents(state._pendingProgressionEvents)) {
      if (type === "training.completed" && accepted.includes(id)) pay(id, "lateCharges");
    }
  }

  /** The server, as the devices reach it. */
  const observedServer: ManualServer = {
    ...server,
    pass(seconds) {
      if (last && isWatched()) watchedSeconds.set(last.id, watchedSecondsOf(last) + seconds);
      server.pass(seconds);
    },
    async request(path, init) {
      const response = await server.request(path, init);
      if (response.ok && /\/state$|\/release$/.test(path)) {
        isPaused = /"paused":true/.test(String(init?.body));
        hasStoodStill ||= isPaused;
      }
      if (response.ok && /challenges$|\/complete$|\/battles$|\/use$|\/offline-lease/.test(path)) {
        const answer = parseJson(await response.clone().text());
        const sent = parseJson(typeof init?.body === "string" ? init.body : null);
        if (isRecord(answer)) note(path, sent, answer);
      }
      return response;
    },
  };

  /** Seconds in which the pet slept for certain. */
  function sleptSeconds(from: number, to: number): number {
    let slept = 0;
    for (let moment = from; moment + SLEEP_STEP_SECONDS * 1000 <= to; moment += SLEEP_STEP_SECONDS * 1000) {
      const isUp = moment < touchedAt + AWAKE_SECONDS * 1000;
      if (!isUp && isDeepNight(moment) && isDeepNight(moment + SLEEP_STEP_SECONDS * 1000))
        slept += SLEEP_STEP_SECONDS;
    }
    return slept;
  }

  async function observe(): Promise<Observation | null> {
    const { pets = [], activePetRevision = 0, activePetChangedAt } = await cloudClient.listPets();
    const active = pets.find(({ isActive }: ListedPet) => isActive);
    const state = active?.state;
    if (!active || !state) return null;
    // A stored pet stands still until it is active again.
    const moments = [state._serverProgression?.updatedAt, activePetChangedAt];
    const livedUntil = Math.max(...moments.map((moment) => Date.parse(String(moment))));
    return { id: active.id, state, livedUntil, selection: activePetRevision, energy: state.energy ?? 0 };
  }

  function compare(before: Observation, now: Observation): string[] {
    const [old, state] = [before.state, now.state];
    const faults: string[] = [];
    const expect = (isSound: boolean, fault: string) => void (isSound || faults.push(fault));
    const elapsed = (now.livedUntil - before.livedUntil) / 1000;

    const isSame = before.id === now.id && before.selection === now.selection;
    const isSamePet =
      isSame && old._serverCompetitiveIdentity?.changedAt === state._serverCompetitiveIdentity?.changedAt;
    const isAlive = !old.isDead && !state.isDead && (old.stage ?? 0) > 0;
    const slept = isSame && isAlive && !hasStoodStill ? sleptSeconds(before.livedUntil, now.livedUntil) : 0;
    const rested = Math.max(0, Math.floor(slept / POINT_SECONDS) - 1);

    const spent = seen.charges + seen.lateCharges;
    const lowestEnergy = Math.min(MAX_ENERGY, before.energy + rested) - spent;
    const change = `energy went from ${before.energy} to ${now.energy} with ${spent} spent`;
    expect(seen.hasUsedItem || now.energy >= lowestEnergy, `${change} and at least ${rested} restored`);
    expect(
      seen.hasUsedItem || now.energy <= highestEnergy,
      `${change} and at most ${highestEnergy} possible`,
    );
    if (!isSamePet || hasStoodStill) driftSeconds = 0;
    if (!isSamePet) return faults;

    expect(
      (state.battles ?? 0) >= (old.battles ?? 0) && (state.wins ?? 0) >= (old.wins ?? 0),
      "a battle was undone",
    );
    expect((state.trainingCount ?? 0) >= (old.trainingCount ?? 0), "a training was undone");
    if (state.isDead && !old.isDead) {
      expect(
        watchedSecondsOf(now) >= GRACE_SECONDS || (old.injuryCount ?? 0) > 10,
        `died after ${watchedSecondsOf(now)} s of being watched`,
      );
    }
    if (!isAlive) return faults;
    // Only trainings make a pet thinner, so a smaller weight shows that a meal was undone.
    const thinner = (old.weight ?? 0) - (state.weight ?? 0);
    expect(
      thinner <= (seen.judgedTrainings + seen.lateCharges) * MAX_WEIGHT_LOSS,
      `weight fell from ${old.weight} to ${state.weight}`,
    );

    if (!hasStoodStill) driftSeconds += (state.evolvedTime ?? 0) - (old.evolvedTime ?? 0) - elapsed;
    const isOnTime = Math.abs(driftSeconds) <= MAX_DRIFT_SECONDS;
    expect(
      isOnTime,
      `lived ${Math.round(driftSeconds)} s more than the ${Math.round(elapsed)} s that passed`,
    );
    for (const vital of ["hunger", "strength"] as const) {
      const lost = (old[vital] ?? 0) - (state[vital] ?? 0);
      expect(
        lost <= 1 + Math.max(0, elapsed) / heartSeconds(old.stage ?? 0),
        `${vital} fell from ${old[vital]} to ${state[vital]} in ${Math.round(elapsed)} s`,
      );
    }
    const dropped = (state.poopCount ?? 0) - (old.poopCount ?? 0);
    expect(
      dropped <= 1 + Math.max(0, elapsed) / droppingSeconds(old.stage ?? 0),
      `droppings rose from ${old.poopCount} to ${state.poopCount}`,
    );
    return faults;
  }

  /** Raises it by what sleep can have restored. A device without a connection may report that much later. */
  function updateHighestEnergy(): void {
    const restedSeconds = (server.now() - checkedAt) / 1000;
    const restored = seen.hasUsedItem ? MAX_ENERGY : restedSeconds / POINT_SECONDS;
    highestEnergy = Math.min(MAX_ENERGY, highestEnergy + restored) - seen.charges;
  }

  return {
    server: observedServer,
    /** The player has touched the pet, which may have woken it. */
    touch(): void {
      touchedAt = server.now();
    },

    async check() {
      const now = await observe();
      updateHighestEnergy();
      if (isPausedOnDevice() || hasPausedOffline) hasStoodStill = true;
      // Saves under a lease do not say that the game is paused.
      if (leasedUntil <= server.now()) hasPausedOffline = false;
      else hasPausedOffline ||= isPausedOnDevice();
      // What was not synced before the end of a lease is not lived again.
      if (last && leasedUntil > last.livedUntil && leasedUntil <= server.now()) hasStoodStill = true;
      const faults = last && now ? compare(last, now) : [];
      // A pet that has been woken stays up for an hour of its own life, and a pause does not count.
      if (hasStoodStill) touchedAt = server.now();
      if (now && !now.state.isSick && (now.state.careScore ?? 0) > 0) watchedSeconds.delete(now.id);
      hasStoodStill = isPaused || isPausedOnDevice();
      last = now;
      seen = nothingSeen();
      checkedAt = server.now();
      return { faults, ...now };
    },
  };
}
