import { isBusy } from "../../core/battles/server-starts";
import type { VPet } from "../../core/vpet";
import { isSameId } from "../../shared/ids";
import type { Logger } from "../../shared/logger";
import { trimmedKey } from "../../shared/names";
import { toInteger } from "../../shared/numbers";
import type { KeyValueStore } from "../../shared/storage";
import { uniqueStrings } from "../../shared/stored-values";
import type { CloudClient } from "../client/cloud-client";
import type { BattleChallenge, BattleInvitationResponse as Invitation, PetId } from "../client/responses";
import { QUIET_MS } from "./invitation-rules";
import type { OnlineBattleOptions } from "./online-battle-launch";

const STARTED_KEY = "quenor_live_invites_started";
const MAX_STARTED = 50;
const GRACE_MS = 5000;

/** Before protocol 2, the banner waits until both players have reported ready. */
const handshakeId = ({ id, protocolVersion, autoAccepted }: Invitation) =>
  toInteger(protocolVersion) < 2 && !autoAccepted ? id : null;

function defenderBattleContext(invitation: Invitation): OnlineBattleOptions {
  return {
    opponentSnapshot: invitation.challenge?.attackerSnapshot,
    initialProjectileOwner: "OPPONENT",
    playerSide: "defender",
    playerTamer: invitation.recipient,
    opponentTamer: invitation.requester,
    invitationId: handshakeId(invitation),
  };
}

function attackerBattleContext(invitation: Invitation): OnlineBattleOptions {
  return {
    playerSide: "attacker",
    playerTamer: invitation.requester,
    opponentTamer: invitation.recipient,
    invitationId: handshakeId(invitation),
  };
}

/** The server leaves the battle out of older completed invitations. */
export const isAwaitingBattle = ({ status, phase, challenge }: Invitation) =>
  trimmedKey(status) === "accepted" && phase !== "completed" && !challenge;

export interface InvitationBattlesDeps {
  cloudClient: Pick<CloudClient, "markBattleInvitationReady" | "userId">;
  /** Null while another device plays the pet. */
  getPet(): VPet | null;
  storage: KeyValueStore;
  playBattleOnCanvas(challenge: BattleChallenge, options?: OnlineBattleOptions): Promise<void>;
  now(): number;
  serverAheadMs(): number;
  logger: Logger;
}

export type InvitationBattles = ReturnType<typeof createInvitationBattles>;

/** Starts the battle of each accepted invitation, once. */
export function createInvitationBattles(deps: InvitationBattlesDeps) {
  const { cloudClient, getPet, storage, playBattleOnCanvas, now, serverAheadMs, logger } = deps;
  const watchingSince = now();
  /** Also kept in memory, since storage may be unavailable. */
  const started = new Set<string>();
  const readied = new Set<string>();

  const storedIds = () => uniqueStrings(storage.getJson(STARTED_KEY));
  const isStarted = (id: PetId) => started.has(String(id)) || storedIds().includes(String(id));
  const isRecipient = ({ recipientUserId }: Invitation) => isSameId(recipientUserId, cloudClient.userId);

  function setStarted(invitationId: PetId, isOn: boolean): void {
    const id = String(invitationId);
    const others = storedIds().filter((other) => other !== id);
    if (isOn) started.add(id);
    else started.delete(id);
    storage.setJson(STARTED_KEY, (isOn ? [...others, id] : others).slice(-MAX_STARTED));
  }

  /** On this device's clock; NaN if unknown. */
  function timeOf({ updatedAt, challenge, createdAt }: Invitation): number {
    const times = [updatedAt, challenge?.createdAt, createdAt].map((time) => Date.parse(time ?? ""));
    return (times.find(Number.isFinite) ?? Number.NaN) - serverAheadMs();
  }

  function isAlreadyPlayed(pet: VPet, time: number): boolean {
    const { _battleStartedAtMs: from, _lastBattleEndedAtMs: until } = pet;
    if (pet.screen === "BATTLE" || (until && Math.abs(now() - until) < QUIET_MS)) return true;
    return Boolean(from && until && time >= from - GRACE_MS && time <= until + QUIET_MS);
  }

  /** Plays the invitation's battle with the player's own pet on the player's side. */
  async function play(invitation: Invitation): Promise<void> {
    if (!invitation.challenge) return;
    const context = isRecipient(invitation) ? defenderBattleContext : attackerBattleContext;
    await playBattleOnCanvas(invitation.challenge, context(invitation));
  }

  /** Does nothing if the battle has been played or the pet is busy; a later sync then tries again. */
  async function playOnce(invitation: Invitation): Promise<void> {
    const pet = getPet();
    if (!pet || isBusy(pet) || isStarted(invitation.id)) return;
    setStarted(invitation.id, true);
    try {
      await play(invitation);
    } catch (error) {
      setStarted(invitation.id, false);
      throw error;
    }
  }

  async function autoStart(invitations: readonly Invitation[]): Promise<void> {
    const due = invitations.find(
      (invitation) =>
        trimmedKey(invitation.status) === "accepted" &&
        invitation.challenge &&
        // Nobody is pulled into a battle that was accepted on their behalf.
        !(invitation.autoAccepted && isRecipient(invitation)) &&
        !(timeOf(invitation) < watchingSince - GRACE_MS) &&
        !isStarted(invitation.id),
    );
    const pet = getPet();
    if (!due || !pet) return;
    if (isAlreadyPlayed(pet, timeOf(due))) setStarted(due.id, true);
    else await playOnce(due).catch((error) => logger.warn("Live battle could not be started:", error));
  }

  async function reportReady(invitations: readonly Invitation[]): Promise<void> {
    const accepted = invitations.find(
      (invitation) =>
        isAwaitingBattle(invitation) && !isRecipient(invitation) && !invitation.handshake?.requesterReady,
    );
    const pet = getPet();
    if (!accepted || !pet || isBusy(pet) || readied.has(String(accepted.id))) return;
    readied.add(String(accepted.id));
    try {
      await autoStart([await cloudClient.markBattleInvitationReady(accepted.id)]);
    } catch (error) {
      readied.delete(String(accepted.id));
      logger.warn("Live battle ready call failed:", error);
    }
  }

  return {
    play,
    playOnce,

    async follow(invitations: readonly Invitation[]): Promise<void> {
      await reportReady(invitations);
      await autoStart(invitations);
    },
  };
}
