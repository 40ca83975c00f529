import { Hono } from "hono";
import { type Accounts, Credentials, Registration } from "../accounts/accounts";
import type { Avatars } from "../accounts/avatars";
import type { DeviceControl } from "../pets/devices";
import { NoBody, type PlayerHandlers, readBody } from "../requests";

export interface AuthDeps extends PlayerHandlers {
  accounts: Accounts;
  avatars: Avatars;
  devices: DeviceControl;
}

export function authRoutes({ accounts, avatars, devices, query, command }: AuthDeps): Hono {
  return new Hono()
    .post("/register", async (c) => {
      const token = await accounts.register(await readBody(c, Registration));
      return c.json({ token });
    })
    .post("/login", async (c) => {
      const token = await accounts.signIn(await readBody(c, Credentials));
      return c.json({ token });
    })
    .get(
      "/me",
      query(({ player: { id, username } }) => {
        const { appearance, revision } = avatars.read(id);
        return {
          user: { id, username, name: username, avatarAppearance: appearance, avatarRevision: revision },
        };
      }),
    )
    .post(
      "/logout",
      command(NoBody, ({ player, deviceId }) => {
        accounts.signOut(player);
        devices.release(player.id, deviceId);
        return {};
      }),
    );
}
