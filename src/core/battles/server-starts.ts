import { isAssistedBattleSnapshot } from "../../battle/outcome";
import { hasBattleStart, isWaitingForBattle } from "../../battle/pending-starts";
import type { EventBattleRequest, QuestBattleRequest } from "../../data/battle";
import type { BattleAuthorization, DecidedBattle } from "../../data/battle-scene";
import { isDailyRollEdition } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { FIRST_BATTLE_STAGE } from "../../data/pet-fields";
import { CodedError, errorCode, errorDetails, errorMessage, isPermanentFailure } from "../../shared/errors";
import { alphanumericKey } from "../../shared/names";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";
import { isRollValue } from "../device-lines/daily-roll";
import { FAILURE_FEEDBACK_MS, showMenuFeedback } from "../presentation/screens";
import { currentEncounterBackground } from "../quests/encounter-backgrounds";
import { isNonBattleEncounter } from "../quests/encounters";
import { recoverQuestBattleProgress, selectQuestEncounter } from "../quests/positions";
import { currentEncounter, ensureQuestState } from "../quests/quest-state";
import { serverNow } from "../queues/server-queue";
import { isTraining } from "../training/screens";
import { applyAuthorizedBattleForm, formKey, restoreBaseForm } from "./battle-forms";
import { clearBattleContexts, eventContextKind, setBattleContext } from "./contexts";
import {
  isOldEnoughToFight,
  playDecidedBattle,
  startLocalEventBattle,
  startLocalQuestBattle,
} from "./local-starts";
import { dropEventBattleStart, dropQuestBattleStart } from "./pending-starts";

const INVALID_AUTHORIZATION = "INVALID_BATTLE_AUTHORIZATION";
const FINAL_CODES: ReadonlySet<string | null> = new Set(["IDEMPOTENCY_CONFLICT", INVALID_AUTHORIZATION]);

/** Starts the battle of the selected quest encounter. Returns true if it started or the server has been asked. */
export function beginQuestBattle(pet: Pet): boolean {
  if (!isOldEnoughToFight(pet)) return false;
  if (pet._questBattleAuthorizationPending) return true;
  if (pet.pendingQuestBattleReward) {
    // The pet holds one unclaimed reward, which another win would overwrite.
    showMenuFeedback(pet, "REWARD PENDING", FAILURE_FEEDBACK_MS);
    return false;
  }
  if (!pet.authorizeQuestBattle) {
    setQuestContext(pet);
    return startLocalQuestBattle(pet);
  }
  const { id: adventureId } = ensureQuestState(pet);
  const battle = { adventureId, areaIndex: pet.battleArea, encounterIndex: pet.questEnemyIndex };
  void requestQuestBattle(pet, buildRequest(pet, "quest", battle, pet.pendingQuestBattleStart));
  return true;
}

async function requestQuestBattle(pet: Pet, request: QuestBattleRequest): Promise<void> {
  pet.pendingQuestBattleStart = request;
  pet.persistQuestBattleStart?.(request);
  pet._questBattleAuthorizationPending = true;
  try {
    const response = await pet.authorizeQuestBattle?.(request);
    pet._questBattleAuthorizationPending = false;
    if (postponeIfUnseen(pet)) return;
    // The player may have moved on in the menus meanwhile.
    selectQuestEncounter(pet, request);
    setQuestContext(pet);
    if (response) {
      acceptQuestBattleAuthorization(pet, response);
    } else {
      dropQuestBattleStart(pet);
      startLocalQuestBattle(pet);
    }
  } catch (error) {
    pet._questBattleAuthorizationPending = false;
    if (isFinalFailure(error)) dropQuestBattleStart(pet);
    if (!restartAtServerProgress(pet, request, error)) showStartFailure(pet, error);
  }
}

/** A quest battle has no context, unless it is fought in a battle form. */
function setQuestContext(pet: Pet): void {
  const { wendalBattleContext } = pet;
  setBattleContext(pet, wendalBattleContext?.kind === "quest" ? { wendalBattleContext } : {});
}

function acceptQuestBattleAuthorization(pet: Pet, response: BattleAuthorization): void {
  const { attackerSnapshot } = response;
  const isPlayable =
    isComplete(response) &&
    (isAssistedBattleSnapshot(attackerSnapshot) || applyAuthorizedBattleForm(pet, attackerSnapshot));
  if (!isPlayable)
    throw new CodedError("Quest battle authorization is invalid", { code: INVALID_AUTHORIZATION });

  pet._questBattleRecoveryKey = null;
  const { gilovQuestWubo = 0, gilovQuestDailyKey = "" } = attackerSnapshot ?? {};
  if (isDailyRollEdition(pet) && isRollValue(gilovQuestWubo)) {
    Object.assign(pet, { gilovQuestWubo, gilovQuestDailyKey, _needsSave: true });
  }
  playDecidedBattle(pet, response, { battleBackground: currentEncounterBackground(pet) });
  pet.questBattleAuthorization = {
    ...response.attempt,
    result: response.result,
    projection: response.projection,
  };
}

/** If the pet is ahead of the server's quest progress, falls back to that and fights there. Tried once per place. */
function restartAtServerProgress(pet: Pet, request: QuestBattleRequest, error: unknown): boolean {
  if (errorCode(error) !== "BAD_QUEST_BATTLE_REWARD" || isBusy(pet)) return false;
  const key = recoverQuestBattleProgress(pet, request, errorDetails(error));
  if (key === null || key === pet._questBattleRecoveryKey) return false;
  pet._questBattleRecoveryKey = key;
  pet._needsSave = true;
  const encounter = currentEncounter(pet);
  return encounter !== null && !isNonBattleEncounter(encounter) && beginQuestBattle(pet);
}

/** Starts the battle of the context that the caller has set. Returns true if it started or the server has been asked. */
export function beginDeviceEventBattle(pet: Pet): boolean {
  const hasStarted = isOldEnoughToFight(pet) && startEventBattleOfContext(pet);
  if (!hasStarted) clearBattleContexts(pet);
  return hasStarted;
}

function startEventBattleOfContext(pet: Pet): boolean {
  const kind = eventContextKind(pet);
  if (!pet.authorizeEventBattle || !kind || kind === "event") return startLocalEventBattle(pet);
  if (pet._eventBattleAuthorizationPending) return true;
  const battle: EventBattleRequest = { kind, eventId: trimmedText(pet[`${kind}BattleContext`]?.eventId) };
  void requestEventBattle(pet, buildRequest(pet, "event", battle, pet.pendingEventBattleStart));
  return true;
}

async function requestEventBattle(pet: Pet, request: EventBattleRequest): Promise<void> {
  pet.pendingEventBattleStart = request;
  pet.persistEventBattleStart?.(request);
  pet._needsSave = true;
  pet._eventBattleAuthorizationPending = true;
  try {
    const response = await pet.authorizeEventBattle?.(request);
    pet._eventBattleAuthorizationPending = false;
    if (postponeIfUnseen(pet)) return;
    setEventContext(pet, request);
    if (response) {
      acceptEventBattleAuthorization(pet, response);
    } else {
      dropEventBattleStart(pet);
      if (!startLocalEventBattle(pet)) clearBattleContexts(pet);
    }
  } catch (error) {
    pet._eventBattleAuthorizationPending = false;
    if (isFinalFailure(error)) dropEventBattleStart(pet);
    if (request.kind === "wendal") closeWithdrawnOffer(pet, error);
    showStartFailure(pet, error);
  }
}

function setEventContext(pet: Pet, { kind, eventId }: EventBattleRequest): void {
  if (kind === "gilov") setBattleContext(pet, { gilovBattleContext: { kind: "event", eventId } });
  else if (kind === "zurgo") setBattleContext(pet, { zurgoBattleContext: { kind: "random", eventId } });
  else {
    const baseName = pet._wendalBaseForm?.name ?? pet.name;
    setBattleContext(pet, { wendalBattleContext: { kind: "event", eventId, baseName } });
  }
}

function acceptEventBattleAuthorization(pet: Pet, response: BattleAuthorization): void {
  if (!isComplete(response) || !applyAuthorizedBattleForm(pet, response.attackerSnapshot)) {
    throw new CodedError("Event Battle authorization is invalid", { code: INVALID_AUTHORIZATION });
  }
  const { attempt, result, outcome = null } = response;
  playDecidedBattle(pet, response);
  pet.eventBattleAuthorization = { ...attempt, result, outcome };
}

function closeWithdrawnOffer(pet: Pet, error: unknown): void {
  if (errorCode(error) !== "BAD_EVENT_BATTLE" || !isRecord(errorDetails(error).projection)) return;
  pet.wendalPendingEventId = null;
  pet.opponentPreview = null;
  if (pet.screen === "WENDAL_EVENT") pet.screen = "BATTLE_SELECT";
}

/**
 * Asks for the pending battle again, with the same key, as soon as the pet is free. Returns false if there is none.
 * Unless the player has only just pressed, the server returns it only if it has been fought.
 */
export function resumePendingBattleStart(pet: Pet): boolean {
  pet._isBattleResumeDue = pet.screen !== "BATTLE" && hasBattleStart(pet);
  return pet._isBattleResumeDue;
}

/** Runs every tick: sends the request that is due to be resumed. */
export function updatePendingBattleStart(pet: Pet): void {
  if (hasBattleStart(pet) && (pet.isDead || pet.stage < FIRST_BATTLE_STAGE)) {
    dropQuestBattleStart(pet);
    dropEventBattleStart(pet);
  }
  if (!pet._isBattleResumeDue || pet.isCovered || isBusy(pet)) return;
  if (isWaitingForBattle(pet)) return;
  const { pendingEventBattleStart: event, pendingQuestBattleStart: quest } = pet;
  // With both pending, the quest battle follows the event battle.
  pet._isBattleResumeDue = Boolean(event && quest && pet.authorizeEventBattle);
  if (event && pet.authorizeEventBattle) {
    void requestEventBattle(pet, { requestKey: createKey(pet, "event"), askedAt: 0, ...event });
    signalBattleStart(pet, "event");
  } else if (quest && pet.authorizeQuestBattle) {
    void requestQuestBattle(pet, { requestKey: createKey(pet, "quest"), askedAt: 0, ...quest });
    signalBattleStart(pet, "quest");
  }
}

export function signalBattleStart(pet: Pet, battleType: string): true {
  const opponent = pet.opponent?.name || pet.opponentPreview?.name || null;
  pet.emitGameEvent("battle.started", { opponent, battleType });
  return true;
}

/** A response must not cut into another battle, a game or an evolution. */
export function isBusy(pet: Pet): boolean {
  const isPlaying = pet.screen === "BATTLE" || pet.screen === "PLAY" || isTraining(pet);
  return isPlaying || pet.isDead || pet.isEvolving || pet.isRebirthing;
}

/** A battle that has been fought is asked for again once the pet is free and its screen can be seen. */
function postponeIfUnseen(pet: Pet): boolean {
  if (!pet.isCovered && !isBusy(pet)) return false;
  // The request remembers the form, which the pet must not keep meanwhile.
  if (pet.screen !== "BATTLE") restoreBaseForm(pet);
  pet._isBattleResumeDue = true;
  return true;
}

/**
 * Adds the active form, a request key and the time of the press. The same battle keeps its key, so that the server
 * fights it only once.
 */
function buildRequest<Battle extends object>(
  pet: Pet,
  kind: "quest" | "event",
  battle: Battle,
  pending: (Battle & { battleForm?: string; requestKey?: string }) | null | undefined,
) {
  const battleForm = formKey(pet.wendalActiveBattleForm);
  const isRepeat =
    pending &&
    alphanumericKey(pending.battleForm) === alphanumericKey(battleForm) &&
    (Object.keys(battle) as (keyof Battle)[]).every((field) => pending[field] === battle[field]);
  const requestKey = (isRepeat && pending.requestKey) || createKey(pet, kind);
  return { ...battle, ...(battleForm && { battleForm }), requestKey, askedAt: serverNow(pet) };
}

function createKey(pet: Pet, kind: "quest" | "event"): string {
  return `battle:${kind}:${pet.environment.createId()}`;
}

function isComplete(
  response: BattleAuthorization,
): response is BattleAuthorization & DecidedBattle & Required<Pick<BattleAuthorization, "attempt">> {
  return Boolean(response.attempt?.id && response.result && response.defenderSnapshot);
}

function isFinalFailure(error: unknown): boolean {
  return FINAL_CODES.has(errorCode(error)) || isPermanentFailure(error);
}

function showStartFailure(pet: Pet, error: unknown): void {
  pet._needsSave = true;
  // The player has long turned to something else.
  if (errorCode(error) === "REQUEST_LAPSED") return;
  // The form and the context of a running battle are its own.
  if (pet.screen === "BATTLE") return;
  clearBattleContexts(pet);
  restoreBaseForm(pet);
  showMenuFeedback(pet, errorMessage(error) || "BATTLE_SYNC_FAILED", FAILURE_FEEDBACK_MS);
}
