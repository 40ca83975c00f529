/*
 * Mails links that confirm an address or reset a password, and redeems them. A link carries a
 * random token, of which the database keeps only the hash, together with account, purpose and
 * expiry. Sending first clears the account's expired links, then counts and stores in one
 * transaction, and mails only after that. Redeeming looks the token up by hash and purpose, then
 * marks the account's links of that purpose as used.
 */
import { randomBytes } from "node:crypto";
import { CodedError } from "../../src/shared/errors";
import { trimmedKey } from "../../src/shared/names";
import type { Accounts, Player } from "../accounts/accounts";
import { hashToken } from "../accounts/tokens";
import type { Database } from "../data/database";
import type { Mailer } from "./mailer";

const HOUR_MS = 3_600_000;
const TOKEN_BYTES = 32;
/** Unexpired links per account and purpose. For resets, that is the limit per hour. */
const MAX_LINKS = 3;

/**
 * The texts state the lifetimes in words, so change both together.
 */
const LINKS = {
  confirm: {
    parameter: "emailVerificationToken",
    lifetimeMs: 7 * 24 * HOUR_MS,
    subject: "Confirm your email for Zelvo",
    before: "Welcome to Zelvo! Open this link within 7 days to confirm your email address:",
    after: "If you did not create this account, ignore this email.",
  },
  reset: {
    parameter: "passwordResetToken",
    lifetimeMs: HOUR_MS,
    subject: "Reset your Zelvo password",
    before: "Open this link within an hour to choose a new password:",
    after: "If you did not ask for this, ignore this email. Your password has not changed.",
  },
};

/**
 * These keys are also stored in `mail_links`. After renaming one, links already sent would no
 * longer be found.
 */
type Purpose = keyof typeof LINKS;

export interface AccountMailDeps {
  database: Database;
  accounts: Pick<Accounts, "changePassword">;
  mailer: Mailer;
  /**
   * Must not end in a slash, because "/?" is appended to it.
   */
  siteUrl(): string;
  now(): number;
}

export type AccountMail = ReturnType<typeof createAccountMail>;

/** Email confirmation and password reset, both through single-use links. */
export function createAccountMail({ database, accounts, mailer, siteUrl, now }: AccountMailDeps) {
  function sendLink(accountId: number, purpose: Purpose): void {
    const { parameter, lifetimeMs, subject, before, after } = LINKS[purpose];
    const token = randomBytes(TOKEN_BYTES).toString("base64url");
    // Counting and inserting belong together, or parallel requests could exceed the limit. The
    // result is undefined if the limit is reached, and then nothing is mailed.
    const recipient = database.transaction(() => {
      database.run("DELETE FROM mail_links WHERE account_id = ? AND expires_at <= ?", accountId, now());
      // Used links count too until they expire. Three resets sent at 12:00 block a fourth until
      // 13:00, even if one of them was redeemed.
      const sent = database.all(
        "SELECT 1 FROM mail_links WHERE account_id = ? AND purpose = ?",
        accountId,
        purpose,
      );
      if (sent.length >= MAX_LINKS) return undefined;
      database.run(
        "INSERT INTO mail_links (token_hash, account_id, purpose, expires_at) VALUES (?, ?, ?, ?)",
        hashToken(token),
        accountId,
        purpose,
        now() + lifetimeMs,
      );
      return database.get<{ username: string; email: string }>(
        "SELECT username, email_key AS email FROM accounts WHERE id = ?",
        accountId,
      );
    });
    if (!recipient) return;
    const lines = [`Hello ${recipient.username},`, before, `${siteUrl()}/?${parameter}=${token}`, after];
    mailer.send({ to: recipient.email, subject, text: `${lines.join("\n\n")}\n` });
  }

  // Only checks the link and does not use it up. An unknown, used or expired token and one of the
  // other purpose all give the same error.
  function ownerOf(token: string, purpose: Purpose): Player {
    const owner = database.get<Player>(
      `SELECT id, username FROM mail_links JOIN accounts ON id = account_id
       WHERE token_hash = ? AND purpose = ? AND NOT is_used AND expires_at > ?`,
      hashToken(token),
      purpose,
      now(),
    );
    if (owner) return owner;
    throw new CodedError("This link has expired or has already been used", {
      status: 400,
      code: "INVALID_LINK",
    });
  }

  /** Uses up all of the account's links of this purpose. Opening any link proves the address. */
  function redeem(token: string, purpose: Purpose): Player {
    // For a reset this is the second check, as the link may have been used or have expired since
    // the first.
    const owner = ownerOf(token, purpose);
    database.run("UPDATE mail_links SET is_used = 1 WHERE account_id = ? AND purpose = ?", owner.id, purpose);
    database.run("UPDATE accounts SET email_confirmed = 1 WHERE id = ?", owner.id);
    return owner;
  }

  // A username always works, but an address only once confirmed, since until then nobody has shown
  // that it is theirs. An unknown login ends silently.
  function sendReset(login: string): void {
    const key = trimmedKey(login);
    const account = database.get<{ id: number }>(
      "SELECT id FROM accounts WHERE username_key = ? OR (email_key = ? AND email_confirmed)",
      key,
      key,
    );
    if (account) sendLink(account.id, "reset");
  }

  return {
    sendConfirmation: ({ id }: Player) => sendLink(id, "confirm"),
    // The transaction keeps the check and both updates together.
    confirmEmail: (token: string) => void database.transaction(() => redeem(token, "confirm")),

    /** Returns the message for the player. Neither it nor the response time tells whether the account exists. */
    requestReset(login: string): string {
      // The lookup runs after this method has returned, so its duration cannot show in the answer.
      setImmediate(() => {
        // Nobody awaits this callback, so an uncaught error here would end the process.
        try {
          sendReset(login);
        } catch (error) {
          console.error("A password reset could not be prepared:", error);
        }
      });
      return mailer.reachesPlayers
        ? "If the account exists, reset instructions will be sent. No email? Try your username instead."
        : "This server sends no email. Ask whoever runs the server for your reset link. If they have none, enter your username instead of your email.";
    },

    async resetPassword(token: string, password: string): Promise<void> {
      // Refuse a bad link before the costly hashing.
      ownerOf(token, "reset");
      // The link is redeemed through the callback, which also tells `changePassword` whose
      // password to change.
      await accounts.changePassword(password, () => redeem(token, "reset"));
    },
  };
}
