/*
 * Stores player accounts and turns passwords into signed tokens, and tokens back into players. The
 * schemas normalize and check input before it reaches the methods, which share the signing secret,
 * the sign-in limit and a dummy hash. Each token carries the generation number that its account
 * had when it was issued. Signing out or changing the password raises the stored number, which
 * revokes all earlier tokens without keeping a list of them.
 */
import { randomBytes } from "node:crypto";
import * as v from "valibot";
import { MIN_PASSWORD_LENGTH } from "../../src/data/accounts";
import { RELEASE_NOTES_KEY } from "../../src/data/news";
import { CodedError } from "../../src/shared/errors";
import { trimmedKey } from "../../src/shared/names";
import { DAY_SECONDS } from "../../src/shared/time";
import type { Database } from "../data/database";
import { conflict } from "../errors";
import { hashPassword, PASSWORD_COST, verifyPassword } from "./passwords";
import { claimPresentation } from "./presentations";
import { createSignInLimit } from "./sign-in-limit";
import { readToken, signToken } from "./tokens";

const TOKEN_DAYS = 90;
const SECRET_BYTES = 32;

/** ASCII and without "@", so that a username can imitate neither another one nor an email address. */
const Username = v.pipe(
  v.string(),
  v.trim(),
  v.regex(/^[\w.-]{3,24}$/, "A username has 3 to 24 letters (A to Z), numbers, dots, hyphens or underscores"),
);
const Email = v.pipe(
  v.string(),
  v.trim(),
  v.toLowerCase(),
  v.maxLength(254, "This email address is too long"),
  v.regex(/^[^\s@]+@[^\s@.]+(?:\.[^\s@.]+)+$/, "Enter a valid email address"),
);
export const Password = v.pipe(
  v.string(),
  v.minLength(MIN_PASSWORD_LENGTH, `Password must be at least ${MIN_PASSWORD_LENGTH} characters`),
  v.maxLength(200, "Password must be at most 200 characters"),
);

export const Registration = v.pipe(
  v.object({ username: Username, email: Email, emailConfirmation: Email, password: Password }),
  v.check(({ email, emailConfirmation }) => email === emailConfirmation, "Email addresses do not match"),
);

/**
 * Only lengths are limited here. A malformed login simply finds no account and gets the same
 * answer as a wrong password.
 */
export const Credentials = v.object({
  login: v.pipe(v.string(), v.maxLength(254)),
  password: v.pipe(v.string(), v.maxLength(200)),
});

/** The authenticated sender of a request. */
export interface Player {
  id: number;
  username: string;
}

interface AccountRow extends Player {
  /**
   * The hash, not the password itself. The query in identify leaves it out.
   */
  password: string;
  /**
   * A token is valid only while it carries this same number.
   */
  token_generation: number;
}

export interface Accounts {
  /** Returns a token for the new account. */
  register(registration: v.InferOutput<typeof Registration>): Promise<string>;
  /**
   * Returns a new token. An unknown login and a wrong password throw the same 401.
   */
  signIn(credentials: v.InferOutput<typeof Credentials>): Promise<string>;
  /** Returns the token's player. Throws a 401 if the token is invalid. */
  identify(token: string): Player;
  /** Revokes all of the account's tokens. */
  signOut(player: Player): void;
  /** Sets the password of the account that `redeem` returns, in the same transaction, and revokes its tokens. */
  changePassword(password: string, redeem: () => Player): Promise<void>;
}

export function createAccounts(
  database: Database,
  now: () => number,
  passwordCost = PASSWORD_COST,
): Accounts {
  const secret = signingSecret(database);
  const signInLimit = createSignInLimit(now);
  // Checked for unknown accounts, so that response time does not reveal which names exist.
  const dummyHash = hashPassword(randomBytes(SECRET_BYTES).toString("hex"), passwordCost);

  function issueToken({ id, token_generation: generation }: AccountRow): string {
    // The clock gives milliseconds but the expiry is in seconds: 90 days add 7,776,000.
    const exp = Math.floor(now() / 1000) + TOKEN_DAYS * DAY_SECONDS;
    return signToken({ sub: String(id), generation, exp }, secret);
  }

  return {
    async register({ username, email, password }) {
      // Hashed before the transaction, whose callback is synchronous and cannot wait for it.
      const hash = await hashPassword(password, passwordCost);
      // Checking and inserting in one transaction leaves no gap in which another registration
      // could take the name or email.
      const account = database.transaction(() => {
        assertUnused("username_key", trimmedKey(username), "This username is taken");
        assertUnused("email_key", email, "This email address is in use");
        const added = database.get<AccountRow>(
          `INSERT INTO accounts (username, username_key, email_key, password) VALUES (?, ?, ?, ?)
           RETURNING id, username, password, token_generation`,
          username,
          trimmedKey(username),
          email,
          hash,
        );
        // Nothing is news to a new player.
        if (added) claimPresentation(database, added.id, RELEASE_NOTES_KEY);
        return added;
      });
      if (!account) throw new Error("The account was not stored");
      return issueToken(account);
    },

    async signIn({ login, password }) {
      // One key is compared with both columns. It cannot match two accounts, because an email
      // always contains "@" and a username never does.
      const key = trimmedKey(login);
      const account = database.get<AccountRow>(
        "SELECT id, username, password, token_generation FROM accounts WHERE username_key = ? OR email_key = ?",
        key,
        key,
      );
      // Unknown names are limited too, so that a 429 does not reveal which ones exist.
      const limited = account ? trimmedKey(account.username) : key;
      // Counted before the slow hash check, so that parallel guesses cannot all start before the
      // first one fails. Logins by name and by email count under the same username.
      signInLimit.count(limited);
      const isValid = await verifyPassword(password, account?.password ?? (await dummyHash));
      if (!account || !isValid) {
        throw new CodedError("Wrong username or password", { status: 401, code: "WRONG_CREDENTIALS" });
      }
      // A successful sign-in clears earlier mistakes, so they do not add up over time.
      signInLimit.reset(limited);
      return issueToken(account);
    },

    identify(token) {
      const content = readToken(token, secret);
      // The expiry is in seconds and the clock in milliseconds, hence the factor of 1000.
      const account =
        content && content.exp * 1000 > now()
          ? database.get<AccountRow>(
              "SELECT id, username, token_generation FROM accounts WHERE id = ?",
              Number(content.sub),
            )
          : undefined;
      // Covers an unreadable or expired token, a deleted account and a revoked token. After a
      // sign-out raises the account from 3 to 4, a token with generation 3 fails here.
      if (!account || account.token_generation !== content?.generation) {
        throw new CodedError("Login required", { status: 401, code: "LOGIN_REQUIRED" });
      }
      return { id: account.id, username: account.username };
    },

    async changePassword(password, redeem) {
      const hash = await hashPassword(password, passwordCost);
      database.transaction(() => {
        // If redeem throws, the password and the existing tokens stay as they were.
        const { id, username } = redeem();
        database.run(
          "UPDATE accounts SET password = ?, token_generation = token_generation + 1 WHERE id = ?",
          hash,
          id,
        );
        // Uses the key that signIn counts under, so a player locked out by wrong guesses can use
        // the new password at once.
        signInLimit.reset(trimmedKey(username));
      });
    },

    signOut({ id }) {
      database.run("UPDATE accounts SET token_generation = token_generation + 1 WHERE id = ?", id);
    },
  };

  // The column name becomes part of the SQL text, so its type allows just these two literals. The
  // key is passed as a parameter.
  function assertUnused(column: "username_key" | "email_key", key: string, message: string): void {
    if (!database.get(`SELECT id FROM accounts WHERE ${column} = ?`, key)) return;
    // Tells the caller which form field the conflict belongs to.
    const details = { field: column === "username_key" ? "username" : "email" };
    throw conflict("ACCOUNT_EXISTS", message, details);
  }
}

/** Generated on first start; never leaves the server. */
function signingSecret(database: Database): Uint8Array {
  // On later starts the insert does nothing and the new random bytes are dropped. The stored
  // secret stays in use, so tokens survive a restart.
  database.run(
    "INSERT INTO secrets (name, value) VALUES ('tokens', ?) ON CONFLICT DO NOTHING",
    randomBytes(SECRET_BYTES),
  );
  const row = database.get<{ value: Uint8Array }>("SELECT value FROM secrets WHERE name = 'tokens'");
  if (!row) throw new Error("The secret for tokens was not stored");
  return row.value;
}
