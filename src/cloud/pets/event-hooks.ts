/*
 * Attaches functions to one pet object, through which its events reach the server and the
 * account's stored pets. Authorization and completion save first, because the server works on its
 * own copy; server calls instead bring the economy and account progress back to the page. The
 * current pet id and the stored pets are read when a hook runs, but a new pet object needs its own
 * installation.
 */
import { applyAccountProgress } from "../../core/game-events/event-engine";
import { matchStoredPets, storedPetName } from "../../core/saving/stored-pets";
import type { VPet } from "../../core/vpet";
import type { CloudClient } from "../client/cloud-client";
import type { EconomyResponse, ListedPet } from "../client/responses";

export interface EventHookDeps {
  cloudClient: Pick<
    CloudClient,
    "isAuthenticated" | "authorizeGameEvent" | "executeGameEventCall" | "completeGameEvent"
  >;
  getCurrentPetId(): number | null;
  storedPets(): readonly ListedPet[];
  ensureSaved(): Promise<void>;
  saveGame(force: boolean): unknown;
  applyEconomy(response: EconomyResponse): unknown;
}

/** Connects a pet's events to the server and to the account's stored pets. */
export function installEventHooks(pet: VPet, deps: EventHookDeps): void {
  const { cloudClient, getCurrentPetId, storedPets, ensureSaved } = deps;

  pet.authorizeGameEvent = async (
    eventId,
    { signal = "manual", mode = "canonical", returnScreen, locals = {} },
  ) => {
    if (!cloudClient.isAuthenticated())
      throw new Error("This event requires an authenticated server session");
    // Built before the save is awaited, so the pet id and screen are those of the moment the event
    // was requested.
    const event = {
      eventId,
      subjectPetId: getCurrentPetId(),
      signal,
      mode,
      returnScreen: returnScreen ?? pet.screen,
      locals,
    };
    // The server checks the event's conditions on its own copy of the pet.
    await ensureSaved();
    return cloudClient.authorizeGameEvent(event);
  };

  pet.invokeGameEventServerCall = async (args, { event, command, callName }) => {
    if (!cloudClient.isAuthenticated())
      throw new Error("This event action requires an authenticated server session");
    const { instanceId, eventId } = event;
    // The event's own subject comes first; the current pet stands in only if that is null or
    // undefined.
    const subjectPetId = event.subjectPetId ?? getCurrentPetId();
    const commandId = command.id ?? "";
    const response = await cloudClient.executeGameEventCall({
      instanceId,
      eventId,
      subjectPetId,
      commandId,
      callName,
      args,
    });
    // Economy and progress are applied before returning, so the event's next step already sees
    // them. A result of 0 or false is returned as it is, while null gives the whole response.
    deps.applyEconomy(response);
    applyAccountProgress(pet, response);
    return response.result ?? response;
  };

  pet.completeGameEventAuthorization = async ({ instanceId, eventId, subjectPetId }, status) => {
    const event = { instanceId, eventId, subjectPetId: subjectPetId ?? getCurrentPetId(), status };
    // The response replaces the account's event progress, so it must include what the event changed.
    await ensureSaved();
    return cloudClient.completeGameEvent(event);
  };

  pet.checkpointGameEvent = () => deps.saveGame(true);

  // The option id is text and its value is the raw id: stored pet 7 gives "7" and 7.
  pet.getEventSelectionOptions = (_kind, { species, rosterId }) =>
    matchStoredPets(storedPets(), { species, rosterId }).map((stored) => ({
      id: String(stored.id),
      value: stored.id,
      label: storedPetName(stored),
    }));

  pet.countEventStorageSpecies = (query) => matchStoredPets(storedPets(), query).length;
}
