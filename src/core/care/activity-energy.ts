import type { AccountFields } from "../../data/pet-fields";
import { toInteger } from "../../shared/numbers";

/** Records energy already charged to the account; the next activity spends it first. */
export function prepayActivityEnergy(pet: AccountFields, amount = 1): void {
  pet._prepaidActivityEnergy += price(amount);
}

export function hasActivityEnergy(pet: AccountFields, amount = 1): boolean {
  return pet._prepaidActivityEnergy + accountEnergy(pet) >= price(amount);
}

/** Returns false, and spends nothing, if there is not enough energy. */
export function spendActivityEnergy(pet: AccountFields, amount = 1): boolean {
  if (!hasActivityEnergy(pet, amount)) return false;
  const prepaid = Math.min(pet._prepaidActivityEnergy, price(amount));
  const rest = price(amount) - prepaid;
  pet._prepaidActivityEnergy -= prepaid;
  if (rest === 0) return true;
  pet.energy = (pet.accountEnergy ?? pet.energy) - rest;
  if (pet.accountEnergy !== undefined) pet.accountEnergy = pet.energy;
  return true;
}

function accountEnergy(pet: AccountFields): number {
  return Math.max(0, toInteger(pet.accountEnergy ?? pet.energy));
}

function price(amount: number): number {
  return Math.max(1, toInteger(amount));
}
