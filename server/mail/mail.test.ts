/*
 * Tests account mail from the request to the delivered text. Without SMTP settings the server
 * saves each mail as a file and logs its path, so the helpers find the files through the log and
 * pick the tokens out of them. The last test delivers to a real SMTP server on a local port
 * instead. Each test must assign `server`, which is closed after it.
 */
import { readFileSync, statSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { SMTPServer } from "smtp-server";
import { afterEach, expect, it, onTestFinished, vi } from "vitest";
import { PASSWORD, rejectionOf, testServer } from "../testing";

const INVALID_LINK = { status: 400, code: "INVALID_LINK" };

let server: ReturnType<typeof testServer>;
afterEach(() => server.close());

const mailFiles = () => server.log.flatMap((line) => /saved as (.+)$/.exec(line)?.[1] ?? []);
/**
 * Tokens in the order of sending, oldest first. Mails of the other kind lack the parameter and are
 * skipped.
 */
const tokens = (parameter: string) =>
  mailFiles().flatMap(
    (file) => new RegExp(`${parameter}=(\\S+)`).exec(readFileSync(file, "utf8"))?.[1] ?? [],
  );

async function requestReset(login: string) {
  const response = await server.page().requestPasswordReset(login);
  // The server prepares the mail in a `setImmediate` callback. This one is queued later, so the
  // mail file exists when it runs.
  await new Promise((resolve) => setImmediate(resolve));
  return response;
}

it("resets a password once, ends all sign-ins and keeps the link secret", async () => {
  server = testServer();
  const client = await server.player("mira");
  // A known and an unknown name must get the same answer.
  expect(await requestReset("MIRA")).toEqual(await requestReset("nobody"));
  await requestReset("mira");
  const [older = "", token = ""] = tokens("passwordResetToken");
  expect(
    server.log.join() + JSON.stringify(server.game().database.all("SELECT * FROM mail_links")),
  ).not.toContain(token);
  // Neither the group nor others may access the file: 0o600 & 0o077 is 0.
  expect(statSync(mailFiles()[0] ?? "").mode & 0o077).toBe(0);

  await client.confirmPasswordReset(token, "a new password");
  expect(await rejectionOf(client.me())).toMatchObject({ status: 401 });
  expect(await rejectionOf(client.login("mira", PASSWORD))).toMatchObject({ status: 401 });
  await client.login("mira", "a new password");
  // Redeeming one link uses up the older one as well.
  for (const used of [token, older])
    expect(await rejectionOf(client.confirmPasswordReset(used, PASSWORD))).toEqual(INVALID_LINK);
});

it("resets by address only after it was confirmed, with the right kind of link", async () => {
  server = testServer();
  const client = await server.player("mira");
  const [confirmation = ""] = tokens("emailVerificationToken");
  await requestReset("mira@example.org");
  expect(tokens("passwordResetToken")).toEqual([]);
  // A confirmation token must not open a password reset.
  expect(await rejectionOf(client.confirmPasswordReset(confirmation, PASSWORD))).toEqual(INVALID_LINK);

  await client.confirmEmailVerification(confirmation);
  await requestReset("mira@example.org");
  expect(tokens("passwordResetToken")).toHaveLength(1);
});

it("sends three resets an hour, each good for an hour", async () => {
  server = testServer();
  const client = await server.player("mira");
  for (let request = 0; request < 5; request += 1) await requestReset("mira");
  const sent = tokens("passwordResetToken");
  expect(sent).toHaveLength(3);
  // Exactly at its expiry a link is already invalid, and it no longer counts towards the limit.
  server.pass(3600);
  expect(await rejectionOf(client.confirmPasswordReset(sent[2] ?? "", PASSWORD))).toEqual(INVALID_LINK);
  await requestReset("mira");
  expect(tokens("passwordResetToken")).toHaveLength(4);
});

it("sends through SMTP, with links to the public address", async () => {
  const received: string[] = [];
  const smtp = new SMTPServer({
    disabledCommands: ["AUTH", "STARTTLS"],
    disableReverseLookup: true,
    async onData(stream, _, done) {
      received.push(await text(stream));
      done();
    },
  });
  // With port 0 the system picks a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => smtp.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void smtp.close());
  const ZELVO_SMTP = `smtp://127.0.0.1:${(smtp.server.address() as AddressInfo).port}`;
  // The URL ends in a slash, yet the link must contain just one.
  server = testServer({
    env: { ZELVO_SMTP, ZELVO_MAIL_FROM: "game@pets.example", ZELVO_URL: "https://pets.example/" },
  });
  await server.player("mira");
  // Sending is not awaited by the sign-up, and the first mail also has to load nodemailer, hence
  // the generous timeout.
  await vi.waitFor(() => expect(received).toHaveLength(1), { timeout: 20_000 });
  expect(received[0]).toContain("To: mira@example.org");
  expect(received[0]).toContain("https://pets.example/?emailVerificationToken=");
}, 30_000);
