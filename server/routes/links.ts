/*
 * Serves the phone app, which loads its linked pet, claims one, reports in and unlinks it, and
 * lets a page follow a pet live. `links` knows which phone holds which pet, `devices` holds the
 * live session and `pets` the selection, and the handlers combine their answers. Claiming and
 * reclaiming both end in `storageBox.activate`.
 */
import { Hono } from "hono";
import * as v from "valibot";
import { CodedError } from "../../src/shared/errors";
import type { Economies } from "../economy/economies";
import type { PhoneLinks } from "../links/phone-links";
import type { DeviceControl } from "../pets/devices";
import { type Pets, toPetResponse } from "../pets/pets";
import type { StorageBox } from "../pets/storage-box";
import { NoBody, type PlayerHandlers, type PlayerRequest } from "../requests";
import { PetId } from "../schemas";
import { Heartbeat } from "./devices";

export interface LinkDeps extends PlayerHandlers {
  links: PhoneLinks;
  devices: DeviceControl;
  pets: Pets;
  economies: Economies;
  storageBox: StorageBox;
}

const Claim = v.object({ petId: PetId });

/**
 * Throws a 403 for any other client. Only the two claim routes call it, and they do so first,
 * before anything is changed.
 */
function requirePhone({ isPhone }: PlayerRequest): void {
  if (!isPhone) throw new CodedError("Only the app can hold an Ombrix", { status: 403, code: "MOBILE_ONLY" });
}

export function linkRoutes(deps: LinkDeps): Hono {
  const { links, devices, pets, economies, storageBox, query, command } = deps;
  return new Hono()
    .get(
      "/mobile/pet",
      query((phone) => {
        const pet = pets.load(phone.accountId, links.linkedPetId(phone));
        const economy = economies.read(phone.accountId);
        return { ...toPetResponse(pet), ...pets.selection(phone.accountId), economy };
      }),
    )
    .post(
      "/mobile/claim",
      command(Claim, ({ body, ...phone }) => {
        requirePhone(phone);
        // The refusal is returned as an error and not thrown, so the handler has to throw it
        // itself. Reclaiming leaves out this question and goes straight to activation.
        const refusal = links.claimRefusal(phone, body.petId);
        if (refusal) throw refusal;
        return storageBox.activate(phone, body.petId);
      }),
    )
    .post(
      "/mobile/reclaim",
      command(Claim, ({ body, ...phone }) => {
        requirePhone(phone);
        return storageBox.activate(phone, body.petId);
      }),
    )
    .post(
      "/mobile/heartbeat",
      command(Heartbeat, ({ body, ...phone }) => {
        // Read once and used twice, so the link is updated with the same active pet that the reply
        // reports.
        const selection = pets.selection(phone.accountId);
        links.hear(phone, body.petId, selection.activePetId);
        return { session: devices.heartbeat(phone.accountId, phone.deviceId, body.liveState), ...selection };
      }),
    )
    .delete(
      "/mobile/pets/:petId",
      command(NoBody, ({ accountId, petId }) => {
        links.unlink(accountId, petId);
        return {};
      }),
    )
    .get(
      "/pets/:petId/live",
      query((request) => {
        const { accountId } = request;
        // Looks the pet up under this account first and continues with the id of the pet found.
        const { id } = pets.find(accountId, request.petId);
        // A pet without a session counts as not live, so the client gets an object in either case.
        const session = links.sessions(request, pets.selection(accountId).activePetId).get(id) ?? {
          live: false,
        };
        // There is one live state per account, not per pet. If it belongs to pet A and the request
        // is for pet B, the reply has null, so A's state is not shown as B's.
        const liveState = devices.liveState(accountId);
        return { session, liveState: liveState?.petId === id ? liveState : null };
      }),
    );
}
