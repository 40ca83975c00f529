/*
 * Turns typed method calls into HTTP requests on the core client. Small helpers for each verb feed
 * `send`, which adds the default timeout, and the methods of the returned object choose the route,
 * body and headers. Replies that carry a pet selection pass through tracking helpers that update
 * the core's state, and several methods read the active pet back from there as their default.
 * Calls that must not take effect twice carry an idempotency key; ranked challenges, direct
 * challenges and invitations keep theirs in storage until a reply settles them.
 */
import type { BannerAdConfig } from "../../data/adverts";
import type { EventBattleRequest, QuestBattleRequest } from "../../data/battle";
import type { EventMode } from "../../data/events";
import type { LivePresentationSnapshot } from "../../data/live-presentation";
import type { Announcement } from "../../data/news";
import type { OfflineContract } from "../../data/offline-contract";
import type { BattleDefender, BattleTarget, RankedEntry, RankedState } from "../../data/online-battles";
import type { EvolutionMode } from "../../data/pet-fields";
import type { CloudPetSummary, PetSaveRecord } from "../../data/save-record";
import type { TrainingRequest, TrainingTranscript } from "../../data/training";
import { errorCode } from "../../shared/errors";
import type { KeyValueStore } from "../../shared/storage";
import type { ClientCore, RequestOptions } from "./client-core";
import {
  type BattleMutation,
  battleRequestKey,
  clearBattleRequestKey,
  createRequestKey,
} from "./request-keys";
import type * as Responses from "./responses";
import type { PetId } from "./responses";
import { path, type SaveOptions, type SaveOrigin, saveRequest } from "./save-request";

/** No request may leave the player waiting forever. */
const DEFAULT_TIMEOUT_MS = 20_000;

/**
 * Options for routes that need no session, such as login and password reset, which a player calls
 * before having one.
 */
const PUBLIC = { skipAuth: true };
/**
 * Goes with calls that start, propose or answer a battle and with publishing a defender. The
 * battle lists and the ranked state calls are sent without it.
 */
const BATTLE_PROTOCOL = { "X-Battle-Protocol": "2" };

/**
 * Returns a whole options object. Spreading two such objects together would keep only the last
 * `headers`, so a call that needs more headers has to merge the inner objects, as `startBattle`
 * does.
 */
const keyed = (key: string) => ({ headers: { "Idempotency-Key": key } });

/** Long after the player has asked for a battle or training, the server only returns one that has already begun. */
const keyedStart = (key: string, askedAt?: number) => ({
  headers: { "Idempotency-Key": key, ...(askedAt !== undefined && { "X-Zelvo-Asked-At": String(askedAt) }) },
});
/**
 * Renewing, syncing and releasing a lease name it by id in the route and send its token here.
 * Acquiring one has no token to send yet.
 */
const underLease = (token: string) => ({ headers: { "X-Zelvo-Offline-Lease": token } });

/** What the pet is showing, sent with each heartbeat. */
export interface LiveState {
  petId: PetId;
  livePresentation: LivePresentationSnapshot;
}

/**
 * The revision and the identity timestamp travel with the two names, so the request says which
 * state of the pet it was made from.
 */
export interface EvolutionAttemptRequest {
  sourceName: string;
  targetName: string;
  identityChangedAt: string;
  stateRevision: number;
  trigger: "manual" | "automatic";
}

/** A usage analytics event. */
export interface GameAccessRecord {
  event?: "start" | "heartbeat" | "pageview" | "end";
  /**
   * The only required field, which is why `recordGameAccess` can also take a bare string and build
   * the record from it.
   */
  sessionId: string;
  visitorId?: string;
  path?: string;
  viewportWidth?: number;
  activeSeconds?: number;
}

/**
 * Shared by the quest reward claim and the story choices, which address an encounter in the same
 * way.
 */
interface EncounterPosition {
  petId: PetId;
  adventureId: string;
  areaIndex: number;
  encounterIndex: number;
}

/** Every API endpoint, one entry each. */
export function createEndpoints(cloudClient: ClientCore, storage: KeyValueStore) {
  // Leaves out method and body because the helpers set these themselves. They spread the options
  // last, so either field would otherwise override the helper's own value.
  type Options = Omit<RequestOptions, "method" | "body">;

  async function send<Result extends object>(route: string, options: RequestOptions): Promise<Result> {
    // `options` is spread last, so a caller's timeout wins: `getContentSnapshot({ timeoutMs: 5000
    // })` passes 5000 in place of 20000. A `timeoutMs` key that is present but undefined would win
    // too and drop the default, so leave the key out instead.
    const response = await cloudClient.request(route, { timeoutMs: DEFAULT_TIMEOUT_MS, ...options });
    // Field types are trusted here; the normalizers validate the values.
    return response as Result;
  }
  const get = <Result extends object>(route: string, options?: Options) =>
    send<Result>(route, { ...options });
  // Many actions are named by the route alone, so the body may be undefined. Such calls still have
  // to pass `undefined` in its place to reach the options.
  const post = <Result extends object = object>(route: string, body?: object, options?: Options) =>
    send<Result>(route, { method: "POST", body, ...options });
  const patch = <Result extends object>(route: string, body: object) =>
    send<Result>(route, { method: "PATCH", body });
  const put = <Result extends object = object>(route: string, body: object) =>
    send<Result>(route, { method: "PUT", body });
  // Takes the body inside the options, unlike the other helpers, because just one deletion here
  // needs one: the push subscription, which is identified by its endpoint.
  const remove = <Result extends object = object>(route: string, options?: Options & { body?: object }) =>
    send<Result>(route, { method: "DELETE", ...options });

  /** Records the active-pet selection from the response. */
  const trackSelection = async <Result extends Responses.PetSelection>(response: Promise<Result>) =>
    cloudClient.rememberActivePetSelection(await response);

  // For replies about a pet that has just become the active one, by hatching or activation. The
  // selection is recorded first and the reply's own id is set after it. A failed request rejects
  // at the await, so neither is changed.
  async function trackActivePet(response: Promise<Responses.PetResponse>): Promise<Responses.PetResponse> {
    const pet = await trackSelection(response);
    cloudClient.setActivePetId(pet.id);
    return pet;
  }

  // Clears the id only while it still names this pet, so storing or deleting one pet leaves a
  // different active pet alone. The argument is turned into a string first, so a numeric 7 matches
  // an active id of "7".
  function clearActivePet(id: PetId): void {
    if (cloudClient.activePetId === String(id)) cloudClient.setActivePetId(null);
  }

  // Shared by registration, login and the confirmation of an imported email, which can all end
  // with a session token.
  async function signIn(route: string, body: object): Promise<Responses.SignInResponse> {
    const response = await post<Responses.SignInResponse>(route, body, PUBLIC);
    // A reply without a token leaves the session as it was and is still returned, so callers must
    // look at the response and not take a resolved promise for a signed-in player.
    if (response.token) cloudClient.signIn(response.token);
    return response;
  }

  /** Retries reuse the idempotency key, even after a reload, so a lost response starts no second battle. */
  async function requestIdempotentBattleMutation<Result extends object>(
    mutation: BattleMutation,
    route: string,
    body: object,
  ): Promise<Result> {
    // Player, operation, target and variant together identify the pending request, so repeating a
    // challenge finds its key again while another opponent gets a separate one. The key has to
    // exist before the request is sent, or a lost reply would leave nothing for the retry to
    // reuse.
    const request = battleRequestKey(storage, cloudClient.userId, mutation);
    try {
      const headers = { "Idempotency-Key": request.key, ...BATTLE_PROTOCOL };
      const response = await post<Result>(route, body, { headers });
      // Once the reply has arrived the key has done its work. If it stayed, the next deliberate
      // challenge to the same target would go out as a repeat of this one.
      clearBattleRequestKey(storage, request);
      return response;
    } catch (error) {
      // After a conflict the same key would only be refused again, so it is dropped and the next
      // try gets a new one. Any other failure, such as a timeout, keeps the key, because the
      // server may already have acted on the request. The error reaches the caller in both cases.
      if (errorCode(error) === "IDEMPOTENCY_CONFLICT") clearBattleRequestKey(storage, request);
      throw error;
    }
  }

  // Shared by quest and event battles. Here the caller owns the key, in contrast to the stored
  // keys above, and must pass the same one when it retries.
  const startBattle = (route: string, request: { requestKey?: string; askedAt?: number }) => {
    // The key and the time are taken out so that they travel only as headers, and the rest becomes
    // the body. A request with `petId: 7`, `requestKey: "k"` and `askedAt: 1000` posts the pet id
    // and the other battle fields, with "1000" in the asked-at header.
    const { requestKey = "", askedAt, ...battle } = request;
    const headers = { ...keyedStart(requestKey, askedAt).headers, ...BATTLE_PROTOCOL };
    return post<Responses.BattleStartResponse>(route, battle, { headers });
  };

  return {
    // Accounts
    register: (username: string, email: string, password: string, emailConfirmation = email) =>
      signIn("/api/auth/register", { username, email, emailConfirmation, password }),
    login: (login: string, password: string) => signIn("/api/auth/login", { login, password }),
    confirmImportedEmail: (confirmationToken: string, email: string, emailConfirmation: string) =>
      signIn("/api/auth/imported-email/confirm", { confirmationToken, email, emailConfirmation }),
    requestPasswordReset: (login: string) =>
      post<{ message?: string }>("/api/auth/password-reset/request", { login }, PUBLIC),
    confirmPasswordReset: (token: string, password: string) =>
      post("/api/auth/password-reset/confirm", { token, password }, PUBLIC),
    confirmEmailVerification: (token: string) =>
      post("/api/auth/email-verification/confirm", { token }, PUBLIC),
    // Keepalive lets the request finish even if the page is closed right after logging out.
    // Nothing in this method clears the token or the active pet held by the core; it only tells
    // the server.
    revokeAllSessions: ({ keepalive = true } = {}) => post("/api/auth/logout", undefined, { keepalive }),
    me: () => get<{ user?: Responses.AccountUser }>("/api/auth/me"),
    searchUsers: (query = "") => get<{ users?: BattleTarget[] }>(path`/api/users/search?q=${query}`),
    listBattleTargets: () => get<{ users?: BattleTarget[] }>("/api/users/battle-targets"),

    // Player, tutorial, content
    getTutorialProgress: () => get<Responses.TutorialProgressResponse>("/api/tutorial/progress"),
    updateTutorialProgress: (change: { completedStepId?: string; status?: string }) =>
      patch<Responses.TutorialProgressResponse>("/api/tutorial/progress", change),
    getTamerAvatarCatalog: () => get<{ catalog?: unknown }>("/api/avatar/catalog", PUBLIC),
    // Trimmed so that spaces typed around a name don't become part of the route.
    getTamerProfile: (name: string) =>
      get<Responses.TamerProfileResponse>(path`/api/tamers/${name.trim()}`, PUBLIC),
    getTamerAvatar: () => get<Responses.AvatarResponse>("/api/avatar/me"),
    // `expectedRevision` is always in the body, as null if the caller has no revision to name.
    updateTamerAvatar: (appearance: object, expectedRevision: number | null = null) =>
      put<Responses.AvatarResponse>("/api/avatar/me", { appearance, expectedRevision }),
    getContentAvailability: () => get<Responses.ContentAvailabilityResponse>("/api/content/availability"),
    getActiveGameAnnouncements: () =>
      get<{ announcements?: Announcement[] }>("/api/game-announcements/active", PUBLIC),
    getSite: () => get<{ paths?: string[] }>("/api/site", PUBLIC),
    // The only endpoint here that sets `requireRuntimeContract`.
    getContentSnapshot: (limit: { timeoutMs?: number } = {}) =>
      get<Responses.ContentSnapshotResponse>("/api/content/snapshot", {
        ...PUBLIC,
        requireRuntimeContract: true,
        ...limit,
      }),

    // Pets
    listPets: () => trackSelection(get<Responses.PetListResponse>("/api/pets")),
    /** A retry with the same key creates no second egg. */
    createPet: (
      pet: { rosterId: string; state: PetSaveRecord; summary: CloudPetSummary; imported?: boolean },
      key = createRequestKey("hatch"),
    ) => trackActivePet(post("/api/pets", pet, keyed(key))),
    getActivePet({ catchUp = false, observe = false } = {}) {
      // Flags that are off become false and are filtered out before joining. Both on gives
      // `/api/pets/active?catchUp=1&observe=1`; both off gives the bare route, without a question
      // mark.
      const flags = [catchUp && "catchUp=1", observe && "observe=1"].filter(Boolean).join("&");
      return trackSelection(get<Responses.PetResponse>(`/api/pets/active${flags && `?${flags}`}`));
    },
    activatePet: (id: PetId) => trackActivePet(post(path`/api/pets/${id}/activate`)),
    // The selection in the reply is recorded before the id is cleared. If recording it makes
    // another pet active, the comparison in `clearActivePet` fails and that pet stays active.
    async storePet(id: PetId) {
      const response = await trackSelection(post<Responses.PetSelection>(path`/api/pets/${id}/store`));
      clearActivePet(id);
      return response;
    },
    async deletePet(id: PetId) {
      const { deleted } = await remove<{ deleted?: { isActive?: boolean } }>(path`/api/pets/${id}`);
      // When the server says the deleted pet was the active one, the id is cleared even if the
      // client's copy named another pet. The call after it covers the opposite case, where the
      // client still names this pet but the reply doesn't mark it as active.
      if (deleted?.isActive) cloudClient.setActivePetId(null);
      clearActivePet(id);
      return deleted;
    },
    savePetState: (id: PetId, state: PetSaveRecord, options: SaveOptions & { keepalive?: boolean } = {}) => {
      // `saveRequest` chooses both route and body from the options, while `keepalive` concerns
      // only the transport and is read separately. The method calls `send` directly because
      // `patch` accepts no options. Fetch limits keepalive bodies to 64 KiB, which matters when
      // the state is large.
      const { route, body } = saveRequest(id, state, options);
      const { keepalive = false } = options;
      return send<Responses.SaveResponse>(route, { method: "PATCH", body, keepalive });
    },
    // The default key is made anew on every call. A caller that wants a retry to count as the same
    // attempt must create the key itself and pass it both times; this holds for the other methods
    // with a default key as well.
    startEvolutionAttempt: (
      id: PetId,
      attempt: EvolutionAttemptRequest,
      key = createRequestKey("evolution"),
    ) =>
      post<Responses.EvolutionAttemptResponse>(path`/api/pets/${id}/evolution-attempts`, attempt, keyed(key)),
    // `askedAt` comes after the key, so a caller that gives the time also has to fill the key's
    // place. Passing undefined there still produces a default key.
    issueTrainingChallenge: (
      id: PetId,
      request: TrainingRequest,
      key = createRequestKey("training:issue"),
      askedAt?: number,
    ) =>
      post<Responses.TrainingChallengeResponse>(
        path`/api/pets/${id}/training/challenges`,
        request,
        keyedStart(key, askedAt),
      ),
    // Finishes a challenge that `issueTrainingChallenge` opened. It has a key of its own, so a
    // retried completion isn't mixed up with the request that issued the challenge.
    completeTrainingChallenge: (
      id: PetId,
      challengeId: string,
      transcript: TrainingTranscript,
      key = createRequestKey("training:complete"),
    ) =>
      post<Responses.TrainingCompletionResponse>(
        path`/api/pets/${id}/training/challenges/${challengeId}/complete`,
        transcript,
        keyed(key),
      ),
    // `replaceMemoryId` is sent as null, not left out, when the caller names no memory to replace.
    archiveOmbriMemory: (id: PetId, { replaceMemoryId = null }: { replaceMemoryId?: string | null } = {}) =>
      post<Responses.MemoryResponse>(path`/api/pets/${id}/ombrimemories`, { replaceMemoryId }),
    eraseOmbriMemory: (id: PetId, memoryId: string) =>
      remove<Responses.MemoryResponse>(path`/api/pets/${id}/ombrimemories/${memoryId}`),
    // The route names one pet and `storedPetId` the other. The reply nests its pet under
    // `activePet`, so it doesn't pass through `trackActivePet`, and the core's active id stays
    // unchanged by this call.
    completeKinvex: (id: PetId, fusion: { storedPetId: PetId; targetName: string; state: PetSaveRecord }) =>
      post<{ activePet?: Responses.PetResponse; economy?: unknown }>(
        path`/api/pets/${id}/complete-kinvex`,
        fusion,
      ),
    // The defaults stand before `host`, so given values win: `{ storedPetId: 4 }` is sent with
    // host type "pyrrel" and revision 0, while a caller's `expectedRevision: 9` replaces the 0.
    consumeStoredHost: (
      id: PetId,
      host: { storedPetId: PetId; hostType?: string; expectedRevision?: number },
    ) =>
      post<{ activePet?: Responses.PetResponse }>(path`/api/pets/${id}/consume-host`, {
        hostType: "pyrrel",
        expectedRevision: 0,
        ...host,
      }),

    // Devices
    getMobilePet: () => trackSelection(get<Responses.PetResponse>("/api/device-sessions/mobile/pet")),
    // Claiming and reclaiming differ only in the route; both record the selection that comes back.
    claimMobilePet: (petId: PetId) =>
      trackSelection(post<Responses.PetResponse>("/api/device-sessions/mobile/claim", { petId })),
    reclaimMobilePet: (petId: PetId) =>
      trackSelection(post<Responses.PetResponse>("/api/device-sessions/mobile/reclaim", { petId })),
    unlinkMobilePet: (id: PetId) => remove(path`/api/device-sessions/mobile/pets/${id}`),
    // A heartbeat without a live state sends null explicitly. With one, the pet id appears twice,
    // at the top level and inside `liveState`, and the caller must keep the two the same.
    heartbeatMobilePet: (petId: PetId, liveState: LiveState | null = null) =>
      post<Responses.HeartbeatResponse>("/api/device-sessions/mobile/heartbeat", { petId, liveState }),
    heartbeatDeviceController: (petId: PetId, liveState: LiveState | null = null) =>
      post<Responses.HeartbeatResponse>("/api/device-sessions/controller/heartbeat", { petId, liveState }),
    // `keepalive` is split off for the transport, and whatever else the third argument holds is
    // spread into the body beside the pet id and state. This lets a closing page hand over its
    // last state and the release in a single request.
    releaseDeviceController: (
      petId: PetId,
      state: PetSaveRecord | null = null,
      { keepalive = false, ...origin }: SaveOrigin & { keepalive?: boolean } = {},
    ) => post("/api/device-sessions/controller/release", { petId, state, ...origin }, { keepalive }),
    getPetLiveState: (id: PetId) =>
      get<{ session?: { live?: boolean }; liveState?: LiveState | null }>(
        path`/api/device-sessions/pets/${id}/live`,
      ),
    // Concerns the player and no particular pet, so it carries no body and is separate from the
    // pet heartbeats above.
    heartbeat: () => post("/api/presence"),

    // Economy, store and rewards
    getEconomy: () => get<Responses.EconomyResponse>("/api/economy"),
    spendEnergy: (amount = 1) => post<Responses.EconomyResponse>("/api/economy/spend-energy", { amount }),
    claimPlayLevelReward: (level: number, pops: number) =>
      post<Responses.EconomyResponse & { claimed?: boolean; reward?: { level: number; bits: number } }>(
        "/api/economy/play-level-reward",
        { level, pops },
      ),
    buyStorageSlots: (sku: string) => post<Responses.EconomyResponse>("/api/economy/storage", { sku }),
    // The default is evaluated on each call, so it follows the pet that is active at that moment.
    // Undefined therefore means the active pet, while null means no pet and keeps `petId` out of
    // the body.
    useItem: (
      sku: string,
      petId: PetId | null = cloudClient.activePetId,
      revisions: { stateRevision?: number; simulationRevision?: number } = {},
    ) =>
      post<{ economy?: unknown; pet?: Responses.PetResponse }>("/api/economy/items/use", {
        sku,
        ...(petId && { petId }),
        ...revisions,
      }),
    purchaseWithBits: (sku: string) => post<Responses.EconomyResponse>("/api/economy/purchase", { sku }),
    /** The key names the new card's slot, so a retry after a lost response buys no second card. */
    buyOmbriMemoryCardWithBits: (slot: number) =>
      post<Responses.MemoryResponse>("/api/economy/ombrimemory", undefined, keyed(`memory-card:${slot}`)),
    checkout: (sku: string, key = createRequestKey("checkout")) =>
      post<Responses.CheckoutResponse>("/api/store/checkout", { sku }, keyed(key)),
    getPaymentConfiguration: () =>
      get<{ payments?: { enabled: boolean; mode?: string } }>("/api/store/payment-configuration", PUBLIC),
    getCheckout: (id: string) => get<Responses.CheckoutResponse>(path`/api/store/checkout/${id}`),
    getDailyReward: () => get<Responses.DailyRewardResponse>("/api/daily-reward"),
    claimDailyReward: () => post<Responses.DailyRewardResponse>("/api/daily-reward/claim"),
    getPrizeWheel: () => get<Responses.PrizeWheelResponse>("/api/prize-wheel"),
    // Sends no choice and no idempotency key, so the result comes wholly from the reply and a
    // repeated call reaches the server as another spin request.
    spinPrizeWheel: () => post<Responses.PrizeWheelResponse>("/api/prize-wheel/spin"),
    getRewardedAd: () => get<Responses.RewardedAdResponse>("/api/rewarded-ad"),
    // Opens the session that `cancelRewardedAd` or `completeRewardedAd` later closes by its id.
    startRewardedAd: () => post<Responses.RewardedAdResponse>("/api/rewarded-ad/start"),
    cancelRewardedAd: (sessionId: string) =>
      post<Responses.RewardedAdResponse>("/api/rewarded-ad/cancel", { sessionId }),
    completeRewardedAd: (sessionId: string) =>
      post<Responses.RewardedAdResponse>("/api/rewarded-ad/complete", { sessionId }),
    getBannerAdConfiguration: () => get<BannerAdConfig>("/api/banner-ad", PUBLIC),
    // Keepalive lets an impression recorded just before the page closes still go out.
    recordAdImpression: (impression: { eventId: string; placement: string; format: string }) =>
      post("/api/ad-events/impression", impression, { keepalive: true }),
    // A bare string is taken as the session id: `recordGameAccess("s1")` posts `{ sessionId: "s1"
    // }`. Keepalive matters most for the "end" event, which may be sent while the page is closing.
    recordGameAccess: (visit: GameAccessRecord | string) =>
      post("/api/game-access", typeof visit === "string" ? { sessionId: visit } : visit, { keepalive: true }),

    // Quests, stories and events
    startQuestBattle: (battle: QuestBattleRequest & { petId: PetId }) =>
      startBattle("/api/quest/battles", battle),
    claimQuestBattleReward: (battle: EncounterPosition & { attemptId: PetId }) =>
      post<Responses.QuestRewardResponse>("/api/quest/battle-reward", battle),
    // All choices of the encounter go in one request, together with the state revision they were
    // made against.
    resolveQuestStoryEncounter: (
      encounter: EncounterPosition & {
        stateRevision: number;
        encounterId: string;
        choices: { choiceId: string; optionId: string }[];
      },
      key = createRequestKey("narrative"),
    ) => post<Responses.StoryResolution>("/api/quest/story-encounters/resolve", encounter, keyed(key)),
    startEventBattle: (battle: EventBattleRequest & { petId: PetId }) =>
      startBattle("/api/events/battles", battle),
    // First step of an event: it takes no `instanceId`, while the calls and the completion that
    // follow both require one. The defaults for `signal` and `mode` stand before `event`, so given
    // values replace them.
    authorizeGameEvent: (event: {
      eventId: string;
      subjectPetId: PetId | null;
      returnScreen: string;
      signal?: string;
      mode?: EventMode;
      locals?: Record<string, unknown>;
    }) =>
      post<Responses.GameEventResponse>("/api/events/authorize", {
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
    }) => post<Responses.GameEventResponse>("/api/events/call", call),
    // Takes either outcome, so a cancelled event is reported here just like a finished one.
    completeGameEvent: (event: {
      instanceId: string;
      eventId: string;
      subjectPetId: PetId | null;
      status: "completed" | "cancelled";
    }) => post<Responses.GameEventResponse>("/api/events/complete", event),

    // Album, frames, presentations, settings
    getAlbum: (rosterId: string) => get<Responses.AlbumResponse>(path`/api/album/${rosterId}`),
    // Uses the same route as `getAlbum` with `all=1` added, so a roster id is still part of the
    // route even when every album is wanted.
    getAlbums: (rosterId = "bazok-v1") => get<Responses.AlbumResponse>(path`/api/album/${rosterId}?all=1`),
    unlockAlbumSpecies: (rosterId: string, speciesName: string) =>
      post<Responses.AlbumResponse>(path`/api/album/${rosterId}/unlocks`, { speciesName }),
    getFrames: () => get<Responses.FrameAccountResponse>("/api/frames"),
    reconcileFrames: () => post<Responses.FrameAccountResponse>("/api/frames/reconcile"),
    selectFrame: (frameId: string) =>
      patch<Responses.FrameAccountResponse>("/api/frames/selection", { frameId }),
    // Leaving out the darkness sends 0 and not "unchanged", so pass the current value when only
    // the backdrop should change.
    selectBackdrop: (backdropId: string, backdropDarkness = 0) =>
      patch<Responses.FrameAccountResponse>("/api/frames/backdrop-selection", {
        backdropId,
        backdropDarkness,
      }),
    purchaseFrame: (id: string) => post<Responses.FrameAccountResponse>(path`/api/frames/${id}/purchase`),
    purchaseBackdrop: (id: string) =>
      post<Responses.FrameAccountResponse>(path`/api/frames/backdrops/${id}/purchase`),
    claimPresentation: (key: string) => post<{ claimed?: boolean }>("/api/presentations/claim", { key }),
    // One `claimed` answer covers the whole list, so the reply doesn't tell the keys apart.
    claimPresentationBundle: (keys: string[]) =>
      post<{ claimed?: boolean }>("/api/presentations/claim-bundle", { keys }),
    getGameplaySettings: () => get<Responses.GameplaySettings>("/api/gameplay-settings"),
    updateGameplaySettings: (change: { evolutionMode: EvolutionMode }) =>
      patch<Responses.GameplaySettings>("/api/gameplay-settings", change),

    // Online battles
    publishDefender: (state: PetSaveRecord) =>
      post<{ name?: string }>("/api/battle/defender", { state }, { headers: BATTLE_PROTOCOL }),
    listOpponents: () => get<{ opponents?: BattleDefender[] }>("/api/battle/opponents"),
    listBattleRanking: () => get<{ ranking?: RankedEntry[] }>("/api/battle/ranking"),
    // Without a pet the query is left off entirely, so the route never contains the text "null".
    getRankedBattleState: (petId: PetId | null = cloudClient.activePetId) =>
      get<RankedState>(petId ? path`/api/battle/ranked?petId=${petId}` : "/api/battle/ranked"),
    updateRankedBattleParticipation: (
      participating: boolean,
      petId: PetId | null = cloudClient.activePetId,
    ) => patch<RankedState>("/api/battle/ranked", { participating, ...(petId && { petId }) }),
    // No opponent is named, so the player's own pet serves as the target that identifies the
    // stored key. A missing pet or form is left out of the body.
    createRankedBattleChallenge: (petId: PetId | null = cloudClient.activePetId, battleForm?: string) =>
      requestIdempotentBattleMutation<Responses.BattleInvitationResponse>(
        { operation: "ranked", target: petId, variant: battleForm },
        "/api/battle/ranked/challenge",
        { ...(petId && { petId }), ...(battleForm && { battleForm }) },
      ),
    // Repeating the same defender and form before a reply has arrived reuses the stored key; a
    // different form counts as a different request.
    createChallenge: (defenderId: PetId, battleForm?: string) =>
      requestIdempotentBattleMutation<Responses.BattleChallenge>(
        { operation: "challenge", target: defenderId, variant: battleForm },
        "/api/battle/challenges",
        { defenderId, ...(battleForm && { battleForm }) },
      ),
    listChallenges: () => get<{ challenges?: Responses.BattleChallenge[] }>("/api/battle/challenges"),
    // `PetId` also serves as the type of other ids in the battle calls: the recipient here is a
    // user, not a pet.
    createBattleInvitation: (recipientUserId: PetId, battleForm?: string) =>
      requestIdempotentBattleMutation<Responses.BattleInvitationResponse>(
        { operation: "invite", target: recipientUserId, variant: battleForm },
        "/api/battle/invitations",
        { recipientUserId, ...(battleForm && { battleForm }) },
      ),
    listBattleInvitations: () =>
      get<{ invitations?: Responses.BattleInvitationResponse[]; userId?: PetId }>("/api/battle/invitations"),
    // Uses no stored key, unlike creating an invitation: the invitation's id and the action
    // already say which change is meant.
    respondBattleInvitation: (id: PetId, action: "accept" | "decline" | "cancel", battleForm?: string) =>
      post<Responses.BattleInvitationResponse>(
        path`/api/battle/invitations/${id}/respond`,
        { action, ...(battleForm && { battleForm }) },
        { headers: BATTLE_PROTOCOL },
      ),
    markBattleInvitationReady: (id: PetId) =>
      post<Responses.BattleInvitationResponse>(path`/api/battle/invitations/${id}/ready`, undefined, {
        headers: BATTLE_PROTOCOL,
      }),

    // Push notifications
    getPushConfiguration: () =>
      get<{ configured?: boolean; publicKey?: string; subscribed?: boolean }>("/api/push/config"),
    // Given preferences replace the default object as a whole. Passing `{ other: true }` sends no
    // `simulation` field at all.
    savePushSubscription: (subscription: object, preferences: object = { simulation: true }) =>
      put("/api/push/subscription", { subscription, preferences }),
    removePushSubscription: (endpoint: string) => remove("/api/push/subscription", { body: { endpoint } }),

    // Offline play
    acquireOfflineLease: (petId: PetId, contract: OfflineContract) =>
      post<Responses.OfflineLeaseResponse>(path`/api/pets/${petId}/offline-lease`, contract),
    // Sends the contract again along with the lease's id and token, so the server can compare it
    // anew on each renewal.
    renewOfflineLease: (petId: PetId, leaseId: string, token: string, contract: OfflineContract) =>
      post<Responses.OfflineLeaseResponse>(
        path`/api/pets/${petId}/offline-lease/${leaseId}/renew`,
        contract,
        underLease(token),
      ),
    // The batch is identified by `batchId` in the body and not by an idempotency header, so a
    // caller that sends a batch again must keep its id.
    syncOfflineLease: (
      petId: PetId,
      leaseId: string,
      token: string,
      batch: OfflineContract & { batchId: string; state: PetSaveRecord },
    ) =>
      post<Responses.OfflineLeaseResponse>(
        path`/api/pets/${petId}/offline-lease/${leaseId}/sync`,
        batch,
        underLease(token),
      ),
    // Carries no pet state. Progress made offline has to go through `syncOfflineLease` before this
    // call, while the lease is still held.
    releaseOfflineLease: (petId: PetId, leaseId: string, token: string) =>
      remove(path`/api/pets/${petId}/offline-lease/${leaseId}`, underLease(token)),
  };
}
