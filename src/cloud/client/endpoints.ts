import type { EventBattleRequest, QuestBattleRequest } from "../../data/battle";
import type { EventMode } from "../../data/events";
import type { LivePresentationSnapshot } from "../../data/live-presentation";
import type { BattleDefender, BattleTarget, RankedEntry, RankedState } from "../../data/online-battles";
import type { EvolutionMode } from "../../data/pet-fields";
import type { PetSaveRecord, PetSummary } from "../../data/save-record";
import type { TrainingRequest, TrainingTranscript } from "../../data/training";
import { errorCode } from "../../shared/errors";
import type { KeyValueStore } from "../../shared/storage";
import type * as Answers from "./answers";
import type { PetId } from "./answers";
import type { ClientCore, RequestOptions } from "./client-core";
import { type BattleMutation, battleRequestKey, clearBattleRequestKey, newRequestKey } from "./request-keys";
import { path, type SaveOptions, saveRequest } from "./save-request";

/** Nothing that a player waits for may hang for ever. */
const USUAL_LIMIT_MS = 20_000;

const OPEN = { skipAuth: true };
const BATTLE_PROTOCOL = { "X-Battle-Protocol": "2" };

const keyed = (key: string) => ({ headers: { "Idempotency-Key": key } });
const underLease = (token: string) => ({ headers: { "X-Zelvo-Offline-Lease": token } });

/** What the creature of a heartbeat is showing. */
export interface LiveState {
  petId: PetId;
  livePresentation: LivePresentationSnapshot;
}

/** What an evolution attempt asks for. */
export interface EvolutionAttemptRequest {
  sourceName: string;
  targetName: string;
  identityChangedAt: string;
  stateRevision: number;
  trigger: "manual" | "automatic";
}

interface LeaseContract {
  rulesVersion: string;
  contentVersion: string;
}

/** A visit of the game, as usage is counted. */
export interface GameAccessRecord {
  event?: "start" | "heartbeat" | "pageview" | "end";
  sessionId: string;
  visitorId?: string;
  path?: string;
  viewportWidth?: number;
  activeSeconds?: number;
}

interface EncounterPlace {
  petId: PetId;
  adventureId: string;
  areaIndex: number;
  encounterIndex: number;
}

/** Every request that the game server knows, one row each. */
export function createEndpoints(client: ClientCore, storage: KeyValueStore) {
  type Options = Omit<RequestOptions, "method" | "body">;

  async function send<Answer extends object>(route: string, options: RequestOptions): Promise<Answer> {
    const answer = await client.request(route, { timeoutMs: USUAL_LIMIT_MS, ...options });
    // The server is taken at its word for the kind of each field; their readers judge what stands in them.
    return answer as Answer;
  }
  const get = <Answer extends object>(route: string, options?: Options) =>
    send<Answer>(route, { ...options });
  const post = <Answer extends object = object>(route: string, body?: object, options?: Options) =>
    send<Answer>(route, { method: "POST", body, ...options });
  const patch = <Answer extends object>(route: string, body: object) =>
    send<Answer>(route, { method: "PATCH", body });
  const put = <Answer extends object = object>(route: string, body: object) =>
    send<Answer>(route, { method: "PUT", body });
  const remove = <Answer extends object = object>(route: string, options?: Options & { body?: object }) =>
    send<Answer>(route, { method: "DELETE", ...options });

  /** Remembers which creature the account plays, as the answer tells. */
  const selecting = async <Answer extends Answers.PetSelection>(answer: Promise<Answer>) =>
    client.rememberActivePetSelection(await answer);

  async function playing(answer: Promise<Answers.PetAnswer>): Promise<Answers.PetAnswer> {
    const pet = await selecting(answer);
    client.setActivePetId(pet.id);
    return pet;
  }

  function forgetPet(id: PetId): void {
    if (client.activePetId === String(id)) client.setActivePetId(null);
  }

  async function signIn(route: string, body: object): Promise<Answers.SignInAnswer> {
    const answer = await post<Answers.SignInAnswer>(route, body, OPEN);
    if (answer.token) client.signIn(answer.token);
    return answer;
  }

  /** A battle asked for again after a lost answer is the same battle, also after a reload. */
  async function challenge<Answer extends object>(
    mutation: BattleMutation,
    route: string,
    body: object,
  ): Promise<Answer> {
    const request = battleRequestKey(storage, client.userId, mutation);
    try {
      const headers = { "Idempotency-Key": request.key, ...BATTLE_PROTOCOL };
      const answer = await post<Answer>(route, body, { headers });
      clearBattleRequestKey(storage, request);
      return answer;
    } catch (error) {
      if (errorCode(error) === "IDEMPOTENCY_CONFLICT") clearBattleRequestKey(storage, request);
      throw error;
    }
  }

  const startBattle = (route: string, { requestKey = "", ...battle }: { requestKey?: string }) =>
    post<Answers.BattleStartAnswer>(route, battle, {
      headers: { "Idempotency-Key": requestKey, ...BATTLE_PROTOCOL },
    });

  return {
    // Accounts
    register: (username: string, email: string, password: string, emailConfirmation = email) =>
      signIn("/api/auth/register", { username, email, emailConfirmation, password }),
    login: (login: string, password: string) => signIn("/api/auth/login", { login, password }),
    confirmImportedEmail: (confirmationToken: string, email: string, emailConfirmation: string) =>
      signIn("/api/auth/imported-email/confirm", { confirmationToken, email, emailConfirmation }),
    requestPasswordReset: (login: string) =>
      post<{ message?: string }>("/api/auth/password-reset/request", { login }, OPEN),
    confirmPasswordReset: (token: string, password: string) =>
      post("/api/auth/password-reset/confirm", { token, password }, OPEN),
    confirmEmailVerification: (token: string) =>
      post("/api/auth/email-verification/confirm", { token }, OPEN),
    revokeAllSessions: ({ keepalive = true } = {}) => post("/api/auth/logout", undefined, { keepalive }),
    me: () => get<{ user?: Answers.AccountUser }>("/api/auth/me"),
    searchUsers: (query = "") => get<{ users?: BattleTarget[] }>(path`/api/users/search?q=${query}`),
    listBattleTargets: () => get<{ users?: BattleTarget[] }>("/api/users/battle-targets"),

    // Player, tutorial, content
    getTutorialProgress: () => get<Answers.TutorialProgressAnswer>("/api/tutorial/progress"),
    updateTutorialProgress: (change: { completedStepId?: string; status?: string }) =>
      patch<Answers.TutorialProgressAnswer>("/api/tutorial/progress", change),
    getTamerAvatarCatalog: () => get<{ catalog?: unknown }>("/api/avatar/catalog", OPEN),
    getTamerProfile: (name: string) =>
      get<Answers.TamerProfileAnswer>(path`/api/tamers/${name.trim()}`, OPEN),
    getTamerAvatar: () => get<Answers.AvatarAnswer>("/api/avatar/me"),
    updateTamerAvatar: (appearance: object, expectedRevision: number | null = null) =>
      put<Answers.AvatarAnswer>("/api/avatar/me", { appearance, expectedRevision }),
    getContentAvailability: () => get<Answers.ContentAvailabilityAnswer>("/api/content/availability"),
    getActiveGameAnnouncements: () =>
      get<{ announcements?: unknown[] }>("/api/game-announcements/active", OPEN),
    getContentSnapshot: (limit: { timeoutMs?: number } = {}) =>
      get<Answers.ContentSnapshotAnswer>("/api/content/snapshot", {
        ...OPEN,
        requireRuntimeContract: true,
        ...limit,
      }),

    // Creatures
    listPets: () => selecting(get<Answers.PetListAnswer>("/api/pets")),
    /** A second try with the same key makes no second egg. */
    createPet: (
      pet: { rosterId: string; state: PetSaveRecord; summary: PetSummary },
      key = newRequestKey("hatch"),
    ) => playing(post("/api/pets", pet, keyed(key))),
    getActivePet({ catchUp = false, observe = false } = {}) {
      const flags = [catchUp && "catchUp=1", observe && "observe=1"].filter(Boolean).join("&");
      return selecting(get<Answers.PetAnswer>(`/api/pets/active${flags && `?${flags}`}`));
    },
    activatePet: (id: PetId) => playing(post(path`/api/pets/${id}/activate`)),
    async storePet(id: PetId) {
      const answer = await selecting(post<Answers.PetSelection>(path`/api/pets/${id}/store`));
      forgetPet(id);
      return answer;
    },
    async deletePet(id: PetId) {
      const { deleted } = await remove<{ deleted?: { isActive?: boolean } }>(path`/api/pets/${id}`);
      if (deleted?.isActive) client.setActivePetId(null);
      forgetPet(id);
      return deleted;
    },
    savePetState: (id: PetId, state: PetSaveRecord, options: SaveOptions & { keepalive?: boolean } = {}) => {
      const { route, body } = saveRequest(id, state, options);
      const { keepalive = false } = options;
      return send<Answers.SaveAnswer>(route, { method: "PATCH", body, keepalive });
    },
    startEvolutionAttempt: (id: PetId, attempt: EvolutionAttemptRequest, key = newRequestKey("evolution")) =>
      post<Answers.EvolutionAttemptAnswer>(path`/api/pets/${id}/evolution-attempts`, attempt, keyed(key)),
    issueTrainingChallenge: (id: PetId, request: TrainingRequest, key = newRequestKey("training:issue")) =>
      post<Answers.TrainingChallengeAnswer>(path`/api/pets/${id}/training/challenges`, request, keyed(key)),
    completeTrainingChallenge: (
      id: PetId,
      challengeId: string,
      transcript: TrainingTranscript,
      key = newRequestKey("training:complete"),
    ) =>
      post<Answers.TrainingCompletionAnswer>(
        path`/api/pets/${id}/training/challenges/${challengeId}/complete`,
        transcript,
        keyed(key),
      ),
    archiveOmbriMemory: (id: PetId, { replaceMemoryId = null }: { replaceMemoryId?: string | null } = {}) =>
      post<Answers.MemoryAnswer>(path`/api/pets/${id}/ombrimemories`, { replaceMemoryId }),
    eraseOmbriMemory: (id: PetId, memoryId: string) =>
      remove<Answers.MemoryAnswer>(path`/api/pets/${id}/ombrimemories/${memoryId}`),
    completeKinvex: (id: PetId, fusion: { storedPetId: PetId; targetName: string; state: PetSaveRecord }) =>
      post<{ activePet?: Answers.PetAnswer; economy?: unknown }>(
        path`/api/pets/${id}/complete-kinvex`,
        fusion,
      ),
    consumeStoredHost: (
      id: PetId,
      host: { storedPetId: PetId; hostType?: string; expectedRevision?: number },
    ) =>
      post<{ activePet?: Answers.PetAnswer }>(path`/api/pets/${id}/consume-host`, {
        hostType: "pyrrel",
        expectedRevision: 0,
        ...host,
      }),

    // Devices
    getMobilePet: () => selecting(get<Answers.PetAnswer>("/api/device-sessions/mobile/pet")),
    claimMobilePet: (petId: PetId) =>
      selecting(post<Answers.PetAnswer>("/api/device-sessions/mobile/claim", { petId })),
    reclaimMobilePet: (petId: PetId) =>
      selecting(post<Answers.PetAnswer>("/api/device-sessions/mobile/reclaim", { petId })),
    unlinkMobilePet: (id: PetId) => remove(path`/api/device-sessions/mobile/pets/${id}`),
    heartbeatMobilePet: (petId: PetId, liveState: LiveState | null = null) =>
      post<Answers.HeartbeatAnswer>("/api/device-sessions/mobile/heartbeat", { petId, liveState }),
    heartbeatDeviceController: (petId: PetId, liveState: LiveState | null = null) =>
      post<Answers.HeartbeatAnswer>("/api/device-sessions/controller/heartbeat", { petId, liveState }),
    releaseDeviceController: (
      petId: PetId,
      state: PetSaveRecord | null = null,
      options: { keepalive?: boolean } = {},
    ) => post("/api/device-sessions/controller/release", { petId, state }, options),
    getPetLiveState: (id: PetId) => get<Answers.HeartbeatAnswer>(path`/api/device-sessions/pets/${id}/live`),
    heartbeat: () => post("/api/presence"),

    // Economy, store and rewards
    getEconomy: () => get<Answers.EconomyAnswer>("/api/economy"),
    spendEnergy: (amount = 1) => post<Answers.EconomyAnswer>("/api/economy/spend-energy", { amount }),
    claimPlayLevelReward: (level: number, pops: number) =>
      post<Answers.EconomyAnswer & { claimed?: boolean; reward?: { level: number; bits: number } }>(
        "/api/economy/play-level-reward",
        { level, pops },
      ),
    buyStorageSlots: (sku: string) => post<Answers.EconomyAnswer>("/api/economy/storage", { sku }),
    useItem: (
      sku: string,
      petId: PetId | null = client.activePetId,
      revisions: { stateRevision?: number; simulationRevision?: number } = {},
    ) =>
      post<{ economy?: unknown; pet?: Answers.PetAnswer }>("/api/economy/items/use", {
        sku,
        ...(petId && { petId }),
        ...revisions,
      }),
    purchaseWithBits: (sku: string) => post<Answers.EconomyAnswer>("/api/economy/purchase", { sku }),
    buyOmbriMemoryCardWithBits: () => post<Answers.MemoryAnswer>("/api/economy/ombrimemory"),
    checkout: (sku: string, key = newRequestKey("checkout")) =>
      post<Answers.CheckoutAnswer>("/api/store/checkout", { sku }, keyed(key)),
    getPaymentConfiguration: () =>
      get<{ payments?: { enabled: boolean; mode?: string } }>("/api/store/payment-configuration", OPEN),
    getCheckout: (id: string) => get<Answers.CheckoutAnswer>(path`/api/store/checkout/${id}`),
    getDailyReward: () => get<Answers.DailyRewardAnswer>("/api/daily-reward"),
    claimDailyReward: () => post<Answers.DailyRewardAnswer>("/api/daily-reward/claim"),
    getPrizeWheel: () => get<Answers.PrizeWheelAnswer>("/api/prize-wheel"),
    spinPrizeWheel: () => post<Answers.PrizeWheelAnswer>("/api/prize-wheel/spin"),
    getRewardedAd: () => get<Answers.RewardedAdAnswer>("/api/rewarded-ad"),
    startRewardedAd: () => post<Answers.RewardedAdAnswer>("/api/rewarded-ad/start"),
    cancelRewardedAd: (sessionId: string) => post("/api/rewarded-ad/cancel", { sessionId }),
    completeRewardedAd: (sessionId: string) =>
      post<Answers.RewardedAdAnswer>("/api/rewarded-ad/complete", { sessionId }),
    getBannerAdConfiguration: () =>
      get<{ enabled?: boolean; breakpoint?: number; slotOrigin?: string; placements?: unknown }>(
        "/api/banner-ad",
        OPEN,
      ),
    recordAdImpression: (impression: { eventId: string; placement: string; format: string }) =>
      post("/api/ad-events/impression", impression, { keepalive: true }),
    recordGameAccess: (visit: GameAccessRecord | string) =>
      post("/api/game-access", typeof visit === "string" ? { sessionId: visit } : visit, { keepalive: true }),

    // Quests, stories and events
    startQuestBattle: (battle: QuestBattleRequest & { petId: PetId }) =>
      startBattle("/api/quest/battles", battle),
    claimQuestBattleReward: (battle: EncounterPlace & { attemptId: PetId }) =>
      post<Answers.QuestRewardAnswer>("/api/quest/battle-reward", battle),
    resolveQuestStoryEncounter: (
      encounter: EncounterPlace & {
        stateRevision: number;
        encounterId: string;
        choices: { choiceId: string; optionId: string }[];
      },
      key = newRequestKey("narrative"),
    ) => post<Answers.StoryResolution>("/api/quest/story-encounters/resolve", encounter, keyed(key)),
    startEventBattle: (battle: EventBattleRequest & { petId: PetId }) =>
      startBattle("/api/events/battles", battle),
    authorizeGameEvent: (event: {
      eventId: string;
      subjectPetId: PetId | null;
      returnScreen: string;
      signal?: string;
      mode?: EventMode;
      locals?: Record<string, unknown>;
    }) =>
      post<Answers.GameEventAnswer>("/api/events/authorize", {
        signal: "manual",
        mode: "canonical",
        ...event,
      }),
    executeGameEventCall: (call: {
      instanceId: string;
      eventId: string;
      subjectPetId: PetId | null;
      commandId: string;
      callName: string;
      args: Record<string, unknown>;
    }) => post<Answers.GameEventAnswer>("/api/events/call", call),
    completeGameEvent: (event: {
      instanceId: string;
      eventId: string;
      subjectPetId: PetId | null;
      status: "completed" | "cancelled";
    }) => post<Answers.GameEventAnswer>("/api/events/complete", event),

    // Album, frames, presentations, settings
    getAlbum: (rosterId: string) => get<Answers.AlbumAnswer>(path`/api/album/${rosterId}`),
    getAlbums: (rosterId = "bazok-v1") => get<Answers.AlbumAnswer>(path`/api/album/${rosterId}?all=1`),
    unlockAlbumSpecies: (rosterId: string, speciesName: string) =>
      post<Answers.AlbumAnswer>(path`/api/album/${rosterId}/unlocks`, { speciesName }),
    getFrames: () => get<Answers.FrameAccountAnswer>("/api/frames"),
    reconcileFrames: () => post<Answers.FrameAccountAnswer>("/api/frames/reconcile"),
    selectFrame: (frameId: string) => patch<Answers.FrameAccountAnswer>("/api/frames/selection", { frameId }),
    selectBackdrop: (backdropId: string, backdropDarkness = 0) =>
      patch<Answers.FrameAccountAnswer>("/api/frames/backdrop-selection", { backdropId, backdropDarkness }),
    purchaseFrame: (id: string) => post<Answers.FrameAccountAnswer>(path`/api/frames/${id}/purchase`),
    purchaseBackdrop: (id: string) =>
      post<Answers.FrameAccountAnswer>(path`/api/frames/backdrops/${id}/purchase`),
    claimPresentation: (key: string) => post<{ claimed?: boolean }>("/api/presentations/claim", { key }),
    claimPresentationBundle: (keys: string[]) =>
      post<{ claimed?: boolean }>("/api/presentations/claim-bundle", { keys }),
    getGameplaySettings: () => get<Answers.GameplaySettings>("/api/gameplay-settings"),
    updateGameplaySettings: (change: { evolutionMode: EvolutionMode }) =>
      patch<Answers.GameplaySettings>("/api/gameplay-settings", change),

    // Online battles
    publishDefender: (state: PetSaveRecord) =>
      post<{ name?: string }>("/api/battle/defender", { state }, { headers: BATTLE_PROTOCOL }),
    listOpponents: () => get<{ opponents?: BattleDefender[] }>("/api/battle/opponents"),
    listBattleRanking: () => get<{ ranking?: RankedEntry[] }>("/api/battle/ranking"),
    getRankedBattleState: (petId: PetId | null = client.activePetId) =>
      get<RankedState>(petId ? path`/api/battle/ranked?petId=${petId}` : "/api/battle/ranked"),
    updateRankedBattleParticipation: (participating: boolean, petId: PetId | null = client.activePetId) =>
      patch<RankedState>("/api/battle/ranked", { participating, ...(petId && { petId }) }),
    createRankedBattleChallenge: (petId: PetId | null = client.activePetId, battleForm?: string) =>
      challenge<Answers.BattleInvitationAnswer>(
        { operation: "ranked", target: petId, variant: battleForm },
        "/api/battle/ranked/challenge",
        { ...(petId && { petId }), ...(battleForm && { battleForm }) },
      ),
    createChallenge: (defenderId: PetId, battleForm?: string) =>
      challenge<Answers.BattleChallenge>(
        { operation: "challenge", target: defenderId, variant: battleForm },
        "/api/battle/challenges",
        { defenderId, ...(battleForm && { battleForm }) },
      ),
    listChallenges: () => get<{ challenges?: Answers.BattleChallenge[] }>("/api/battle/challenges"),
    createBattleInvitation: (recipientUserId: PetId, battleForm?: string) =>
      challenge<Answers.BattleInvitationAnswer>(
        { operation: "invite", target: recipientUserId, variant: battleForm },
        "/api/battle/invitations",
        { recipientUserId, ...(battleForm && { battleForm }) },
      ),
    listBattleInvitations: () =>
      get<{ invitations?: Answers.BattleInvitationAnswer[]; userId?: PetId }>("/api/battle/invitations"),
    respondBattleInvitation: (id: PetId, action: "accept" | "decline" | "cancel", battleForm?: string) =>
      post<Answers.BattleInvitationAnswer>(
        path`/api/battle/invitations/${id}/respond`,
        { action, ...(battleForm && { battleForm }) },
        { headers: BATTLE_PROTOCOL },
      ),
    markBattleInvitationReady: (id: PetId) =>
      post<Answers.BattleInvitationAnswer>(path`/api/battle/invitations/${id}/ready`, undefined, {
        headers: BATTLE_PROTOCOL,
      }),

    // Push notifications
    getPushConfiguration: () =>
      get<{ configured?: boolean; publicKey?: string; subscribed?: boolean }>("/api/push/config"),
    savePushSubscription: (subscription: object, preferences: object = { simulation: true }) =>
      put("/api/push/subscription", { subscription, preferences }),
    removePushSubscription: (endpoint: string) => remove("/api/push/subscription", { body: { endpoint } }),

    // Playing without connection
    acquireOfflineLease: (petId: PetId, contract: LeaseContract) =>
      post<Answers.OfflineLeaseAnswer>(path`/api/pets/${petId}/offline-lease`, contract),
    renewOfflineLease: (petId: PetId, leaseId: string, token: string, contract: LeaseContract) =>
      post<Answers.OfflineLeaseAnswer>(
        path`/api/pets/${petId}/offline-lease/${leaseId}/renew`,
        contract,
        underLease(token),
      ),
    syncOfflineLease: (
      petId: PetId,
      leaseId: string,
      token: string,
      batch: LeaseContract & { batchId: string; state: PetSaveRecord },
    ) =>
      post<Answers.OfflineLeaseAnswer>(
        path`/api/pets/${petId}/offline-lease/${leaseId}/sync`,
        batch,
        underLease(token),
      ),
    releaseOfflineLease: (petId: PetId, leaseId: string, token: string) =>
      remove(path`/api/pets/${petId}/offline-lease/${leaseId}`, underLease(token)),
  };
}
