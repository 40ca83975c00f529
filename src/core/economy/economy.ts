import type { EconomyRecord } from "../../data/economy";
import { errorMessage } from "../../shared/errors";
import { clamp, finiteOr, numberOrZero, toInteger } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";
import { hoursMinutesSeconds } from "../../shared/time";

export const DEFAULT_MAX_ENERGY = 20;
const MIN_STORAGE_SLOTS = 6;

/** Six hours of sleep fill an empty bar, whatever its capacity. */
const FULL_REFILL_SECONDS = 21_600;

/** Fills in defaults and fixes invalid values in an economy from the server or local storage. */
export function normalizeEconomy(stored: unknown, now: number): EconomyRecord {
  const source = isRecord(stored) ? stored : {};
  const { energy, maxEnergy } = readEnergy(source);
  const refilledAt = numberOrZero(source.lastEnergyRefillAt);
  return {
    energy,
    maxEnergy,
    bits: Math.max(0, toInteger(source.bits)),
    lastEnergyRefillAt: refilledAt > 0 ? refilledAt : now,
    nextEnergyRefillAt: null,
    sleepEnergyProgressSeconds: energy < maxEnergy ? nonNegative(source.sleepEnergyProgressSeconds) : 0,
    sleepEnergyTotalPoints: nonNegative(source.sleepEnergyTotalPoints),
    revision: nonNegative(source.revision),
    storageSlots: Math.max(MIN_STORAGE_SLOTS, numberOrZero(source.storageSlots)),
    usedStorageSlots: nonNegative(source.usedStorageSlots),
    inventory: readInventory(source.inventory),
    adFree: source.adFree === true,
  };
}

function readInventory(stored: unknown): Record<string, number> {
  const counts = Object.entries(isRecord(stored) ? stored : {}).map(
    ([sku, count]) => [sku, toInteger(count)] as const,
  );
  return Object.fromEntries(counts.filter(([, count]) => count >= 1));
}

interface EnergyLevel {
  energy?: number;
  maxEnergy?: number;
}

/** Reads energy and capacity from an economy or a pet record; "dp" is the legacy field name. */
export function readEnergy(
  stored: Readonly<Record<string, unknown>>,
  defaults: EnergyLevel = {},
): Required<EnergyLevel> {
  const capacity = [stored.maxEnergy, stored.maxDp].map(numberOrZero).find((value) => value > 0);
  const maxEnergy = Math.max(1, capacity ?? defaults.maxEnergy ?? DEFAULT_MAX_ENERGY);
  const energy = finiteOr(stored.energy, finiteOr(stored.dp, defaults.energy ?? maxEnergy));
  return { energy: clamp(energy, 0, maxEnergy), maxEnergy };
}

/** The account's energy according to a pet's state. */
export interface EnergyUpdate {
  energy?: unknown;
  maxEnergy?: unknown;
  sleepEnergyProgressSeconds?: unknown;
  sleepEnergyTotalPoints?: unknown;
  usedStorageSlots?: unknown;
  /** False while only the server's own record may change the energy. */
  allowIncrease?: boolean;
}

export function mergeServerEconomy(current: unknown, update: EnergyUpdate, now: number): EconomyRecord {
  const { allowIncrease = false } = update;
  const stored = isRecord(current) ? current : {};
  const economy = normalizeEconomy(
    {
      ...stored,
      maxEnergy: allowIncrease ? finiteOr(update.maxEnergy, stored.maxEnergy) : stored.maxEnergy,
      usedStorageSlots: update.usedStorageSlots ?? stored.usedStorageSlots,
    },
    now,
  );
  const updated = finiteOr(update.energy, null);
  if (!allowIncrease || updated === null) return economy;
  const wasFull = economy.energy >= economy.maxEnergy;
  return normalizeEconomy(
    {
      ...economy,
      energy: toInteger(updated),
      lastEnergyRefillAt: wasFull ? now : economy.lastEnergyRefillAt,
      sleepEnergyProgressSeconds: finiteOr(
        update.sleepEnergyProgressSeconds,
        economy.sleepEnergyProgressSeconds,
      ),
      sleepEnergyTotalPoints: update.sleepEnergyTotalPoints ?? economy.sleepEnergyTotalPoints,
    },
    now,
  );
}

/** Whether an error message means "not enough energy", in any of its wordings. */
export function isEnergyShortage(error: unknown): boolean {
  return /(?:no|low)[ _-]?energy|not[ _]enough[ _]energy/i.test(errorMessage(error));
}

/** Seconds of sleep for one point of energy. */
export function secondsPerEnergyPoint(maxEnergy: number): number {
  return FULL_REFILL_SECONDS / wholePointsOf(maxEnergy);
}

/** Falls back to the default capacity. */
function wholePointsOf(maxEnergy: number): number {
  return Math.max(1, toInteger(maxEnergy || DEFAULT_MAX_ENERGY));
}

/** Formats "03:49:00 until full energy", omitting leading zero hours and minutes; "" for a full bar. */
export function energyRefillCountdown(energy: number, maxEnergy: number, progressSeconds = 0): string {
  const missing = wholePointsOf(maxEnergy) - Math.max(0, toInteger(energy));
  if (missing <= 0) return "";
  const left = missing * secondsPerEnergyPoint(maxEnergy) - Math.max(0, progressSeconds);
  const clock = hoursMinutesSeconds(Math.max(0, Math.ceil(left)));
  return `${clock.replace(/^00:(00:)?/, "")} until full energy`;
}
