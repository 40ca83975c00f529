import { ensureOnlineBattleState, queueOnlineAction } from "../../core/battles/online-menus";
import { isPending } from "../../core/battles/player-lists";
import type { VPet } from "../../core/vpet";
import { isSameId } from "../../shared/ids";
import type { CloudClient } from "../client/cloud-client";
import type { BattleInvitationResponse as Invitation, PetId } from "../client/responses";
import type { Scheduler } from "../scheduler";
import { type InvitationBattles, isAwaitingBattle } from "./invitation-battles";
import {
  getLiveInvitePollDelay,
  type LiveInviteSnapshot,
  rankedBattlesKey,
  shouldPauseLiveInvitePolling,
} from "./invitation-rules";
import type { InvitationSnapshots } from "./invitation-snapshots";

/** Once an invitation is accepted, both players should see the battle start at about the same time. */
const AWAITING_BATTLE_POLL_MS = 2000;

export type InvitationAnswer = "accept" | "decline" | "cancel";

export interface InvitationWatcherDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "respondBattleInvitation">;
  snapshots: InvitationSnapshots;
  battles: Pick<InvitationBattles, "follow">;
  /** Null while another device plays the pet. */
  getPet(): VPet | null;
  document: EventTarget & { hidden: boolean };
  window: EventTarget & { __zelvoPushStatus?: string };
  scheduler: Pick<Scheduler, "after">;
  now(): number;
}

export type InvitationWatcher = ReturnType<typeof createInvitationWatcher>;

/** Polls the player's invitations, shows incoming ones on the device and starts accepted ones. */
export function createInvitationWatcher(deps: InvitationWatcherDeps) {
  const { cloudClient, snapshots, battles, getPet, document, window, scheduler, now } = deps;
  /** Invitations whose answer is in flight, so that their popup does not reopen. */
  const answering = new Set<string>();
  let cancelPoll: (() => void) | undefined;
  let running: { generation: object; result: Promise<LiveInviteSnapshot | null> } | null = null;
  let latest: readonly Invitation[] = [];
  let onTabSync: ((snapshot: LiveInviteSnapshot) => void) | null = null;

  function showPopout(invitation: Invitation | undefined): void {
    const pet = getPet();
    if (pet && pet.screen !== "BATTLE") pet.liveInvitePopout = invitation ? { invitation } : null;
  }

  function show({ invitations, user }: LiveInviteSnapshot): void {
    const pet = getPet();
    const isLadderOutdated = rankedBattlesKey(invitations) !== rankedBattlesKey(latest);
    latest = invitations;
    if (isLadderOutdated && pet?.screen === "ONLINE_RANKED_LIST" && !ensureOnlineBattleState(pet).loading) {
      queueOnlineAction(pet, { type: "refresh-ranked" });
    }
    if (pet?.screen === "ONLINE_INVITE_LIST") {
      const menu = ensureOnlineBattleState(pet);
      Object.assign(menu, { invitations, currentUserId: user?.id ?? menu.currentUserId });
    }
    const held = pet?.wendalPendingOnlineAction;
    const heldId = held?.type === "accept-invite" ? held.invitationId : null;
    const isUnanswered = (invitation: Invitation) =>
      isPending(invitation) && !answering.has(String(invitation.id)) && !isSameId(invitation.id, heldId);
    showPopout(invitations.find((one) => isSameId(one.recipientUserId, user?.id) && isUnanswered(one)));
  }

  async function run(force: boolean): Promise<LiveInviteSnapshot | null> {
    const generation = snapshots.generation();
    try {
      const snapshot = await snapshots.load({ force });
      // An invitation has changed meanwhile, and another sync follows.
      if (generation !== snapshots.generation()) return snapshot;
      show(snapshot);
      onTabSync?.(snapshot);
      await battles.follow(snapshot.invitations);
      return snapshot;
    } catch {
      showPopout(undefined);
      return null;
    }
  }

  /** Resolves to null if it is paused or fails. */
  async function sync({ force = false } = {}): Promise<LiveInviteSnapshot | null> {
    if (running) {
      if (!force || running.generation === snapshots.generation()) return running.result;
      await running.result;
      return sync({ force });
    }
    if (shouldPauseLiveInvitePolling(getPet(), document, now())) return null;
    if (!cloudClient.isAuthenticated()) {
      showPopout(undefined);
      return null;
    }
    const result = run(force).finally(() => {
      running = null;
    });
    running = { generation: snapshots.generation(), result };
    return result;
  }

  function schedule(): void {
    const backoffMs = snapshots.backoffMs();
    const delay = latest.some(isAwaitingBattle)
      ? Math.max(AWAITING_BATTLE_POLL_MS, backoffMs)
      : getLiveInvitePollDelay(getPet(), {
          activeInvitation: latest.some(isPending),
          battleHubActive: onTabSync !== null,
          pushEnabled: window.__zelvoPushStatus === "enabled",
          backoffMs,
        });
    cancelPoll?.();
    cancelPoll = scheduler.after(delay, poll);
  }

  async function poll(): Promise<void> {
    await sync({ force: true });
    schedule();
  }

  /** Call after sending an invitation. */
  function refresh(): Promise<void> {
    snapshots.invalidate();
    return poll();
  }

  return {
    schedule,
    refresh,
    loadInvitationSnapshot: snapshots.load,

    /** Call once; the watcher then runs for as long as the page. */
    startLiveInviteWatcher(): Promise<void> {
      document.addEventListener("visibilitychange", () => document.hidden || poll());
      window.addEventListener("zelvo:battle-invitation-push", poll);
      window.addEventListener("zelvo:push-status", schedule);
      return poll();
    },

    /** While a listener is set, the watcher polls often and reports every snapshot to it. */
    watchClosely(listener: typeof onTabSync): void {
      if (listener === onTabSync) return;
      onTabSync = listener;
      schedule();
    },

    /** `before` runs while the popup is already held back. The caller plays a battle that the response holds. */
    async respond(
      id: PetId,
      answer: InvitationAnswer,
      { battleForm, before }: { battleForm?: string | undefined; before?(): Promise<unknown> } = {},
    ): Promise<Invitation> {
      answering.add(String(id));
      if (isSameId(getPet()?.liveInvitePopout?.invitation.id, id)) showPopout(undefined);
      try {
        await before?.();
        return await cloudClient.respondBattleInvitation(id, answer, battleForm);
      } finally {
        answering.delete(String(id));
        void refresh();
      }
    },
  };
}
