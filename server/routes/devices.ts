/*
 * Keeps track of which device is playing an account's pet. A heartbeat passes on the live state
 * and gets back the session with the current pet selection, and a release gives up control,
 * optionally with a last save.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { DeviceControl } from "../pets/devices";
import type { Pets } from "../pets/pets";
import type { Save } from "../pets/saves";
import type { PlayerHandlers } from "../requests";
import { maxJsonLength, PetId, PetState, SaveOrigin } from "../schemas";

export interface DeviceDeps extends PlayerHandlers {
  devices: DeviceControl;
  pets: Pets;
  save: Save;
}

/** A pet at rest takes 1,100 characters, and one in battle 1,800. */
const MAX_PRESENTATION_LENGTH = 16 * 1024;

const LiveState = v.object({
  petId: PetId,
  livePresentation: v.pipe(v.unknown(), maxJsonLength(MAX_PRESENTATION_LENGTH)),
});
/**
 * `liveState` must be present but may be null, so a device can report in without anything to show.
 * The links routes use this schema too, and there `petId` is read as well.
 */
export const Heartbeat = v.object({ petId: PetId, liveState: v.nullable(LiveState) });
const Release = v.object({ ...SaveOrigin, petId: PetId, state: v.nullable(PetState) });

export function deviceRoutes({ devices, pets, save, command }: DeviceDeps): Hono {
  return new Hono()
    .post(
      "/controller/heartbeat",
      command(Heartbeat, ({ accountId, deviceId, body }) => ({
        session: devices.heartbeat(accountId, deviceId, body.liveState),
        ...pets.selection(accountId),
      })),
    )
    .post(
      "/controller/release",
      command(Release, ({ accountId, deviceId, body: { state, ...release } }) => {
        // Released before saving, and also when there is no state. If this call throws, the state
        // is not saved.
        devices.release(accountId, deviceId);
        // `release` holds the remaining body fields, namely the pet id and those of `SaveOrigin`;
        // a null state skips the save.
        if (state) save({ accountId, deviceId, state, ...release });
        return {};
      }),
    );
}
