import type { VPet } from "../../core/vpet";
import type { MenuHitId } from "../../render/hits";
import type { PageState } from "../state";

/** The energy cost of presses. */
export interface PressEnergy {
  /** Prepays a press on the server and resolves to whether that succeeded. Null if it needs no prepayment. */
  pay(pet: VPet, hit: MenuHitId): Promise<boolean> | null;
  /** Whether the press will fail for lack of energy. */
  lacksEnergy(pet: VPet, hit: MenuHitId): boolean;
  /** Opens the low-energy popup. */
  offer(): void;
}

/** Runs a press now, or after its prepayment. It is dropped if the pet or its screen changes meanwhile. */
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
