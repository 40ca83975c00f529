import type { VPet } from "../../core/vpet";
import type { MenuHitId } from "../../render/hits";
import type { PageState } from "../state";

/** What presses cost the player's account. */
export interface PressEnergy {
  /** Some presses count only once the server has taken their energy; null when nothing is to be paid first. */
  pay(pet: VPet, hit: MenuHitId): Promise<boolean> | null;
  /** Whether the creature will refuse the press for want of energy. */
  isShort(pet: VPet, hit: MenuHitId): boolean;
  /** Offers the player more energy. */
  offer(): void;
}

/** Performs a press now, or once it is paid for; not when the creature has gone elsewhere meanwhile. */
export function pressPaid(
  { energy, state }: { energy: PressEnergy; state: Readonly<PageState> },
  pet: VPet,
  hit: MenuHitId,
  press: () => boolean,
): boolean {
  const { screen } = pet;
  const payment = energy.pay(pet, hit);
  if (!payment) return press();
  void payment.then((isPaid) => isPaid && state.pet === pet && pet.screen === screen && press());
  return true;
}
