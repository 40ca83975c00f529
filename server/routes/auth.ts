/*
 * Handles registration, sign-in, password reset, email confirmation, the player's own profile and
 * sign-out. The routes a signed-out visitor needs read their body with `readBody` and take no
 * player, while `/me` and `/logout` go through `query` and `command`, which supply one.
 * Registering and signing in both answer with a token.
 */
import { Hono } from "hono";
import * as v from "valibot";
import { type Accounts, Credentials, Password, Registration } from "../accounts/accounts";
import type { Avatars } from "../accounts/avatars";
import { conflict } from "../errors";
import type { AccountMail } from "../mail/account-mail";
import type { DeviceControl } from "../pets/devices";
import { NoBody, type PlayerHandlers, readBody } from "../requests";

export interface AuthDeps extends PlayerHandlers {
  accounts: Accounts;
  accountMail: AccountMail;
  avatars: Avatars;
  devices: DeviceControl;
}

const LinkToken = v.pipe(v.string(), v.maxLength(200));
/**
 * Picked from `Credentials`, so a reset request accepts a login by the same rule as signing in.
 */
const ResetRequest = v.pick(Credentials, ["login"]);
const Reset = v.object({ token: LinkToken, password: Password });
const Confirmation = v.object({ token: LinkToken });

export function authRoutes({ accounts, accountMail, avatars, devices, query, command }: AuthDeps): Hono {
  return new Hono()
    .post("/register", async (c) => {
      // The body is checked before `register` runs, and the account has to exist before the mail
      // step below.
      const token = await accounts.register(await readBody(c, Registration));
      // `register` gives back only a token, so `identify` turns it into the player the
      // confirmation is sent to.
      accountMail.sendConfirmation(accounts.identify(token));
      return c.json({ token });
    })
    .post("/login", async (c) => {
      const token = await accounts.signIn(await readBody(c, Credentials));
      return c.json({ token });
    })
    .post("/password-reset/request", async (c) => {
      const { login } = await readBody(c, ResetRequest);
      return c.json({ message: accountMail.requestReset(login) });
    })
    .post("/password-reset/confirm", async (c) => {
      const { token, password } = await readBody(c, Reset);
      // Awaited, so a failed reset reaches the client as an error and not as the empty success
      // reply.
      await accountMail.resetPassword(token, password);
      return c.json({});
    })
    .post("/email-verification/confirm", async (c) => {
      accountMail.confirmEmail((await readBody(c, Confirmation)).token);
      return c.json({});
    })
    .post("/imported-email/confirm", () => {
      throw conflict("NOT_IMPORTED", "This server has no imported accounts");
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
        // Signing out ends more than the session: the device also gives up its hold, using the id
        // from the same player object.
        accounts.signOut(player);
        devices.release(player.id, deviceId);
        return {};
      }),
    );
}
