/*
 * Tests accounts from the outside, through a test server: registering and signing in, the limits
 * on password guessing, and the forging, revoking and expiry of tokens. All tests share one server
 * and the account "alma", so each one registers its other players under names of their own.
 * Waiting is replaced by server.pass, which takes seconds.
 */
import { afterAll, describe, expect, it } from "vitest";
import { PASSWORD, rejectionOf, testServer } from "../testing";

const server = testServer();
await server.player("alma");
afterAll(server.close);

describe("an account", () => {
  it("signs in by username or email, on several devices and after a restart", async () => {
    const client = await server.player("Mira");
    const phone = server.page();
    // Spaces and case are ignored in a login, so this finds "Mira".
    await phone.login(" mira ", PASSWORD);
    await server.page().login("MIRA@example.org", PASSWORD);
    // The phone's token must outlive the restart, which needs a signing secret that is stored
    // rather than held in memory.
    server.restart();
    const { user } = await phone.me();
    expect(user).toMatchObject({ username: "Mira", avatarAppearance: null });
    expect(String(user?.id)).toBe(client.userId);
  });

  it.each([
    ["a wrong password", "alma", "wrong horse"],
    ["an unknown name", "Nobody", PASSWORD],
    ["SQL injection", "' OR 1=1 --", PASSWORD],
  ])("rejects %s", async (_, login, password) => {
    expect(await rejectionOf(server.page().login(login, password))).toEqual({
      status: 401,
      code: "WRONG_CREDENTIALS",
    });
  });

  // Each row spoils a valid form. Rows with 400 break a rule of the form itself, while those with
  // 409 are valid but collide with "alma".
  it.each([
    ["a short name", { username: "ab" }, 400],
    ["a name that looks like an email", { username: "mira@home" }, 400],
    ["a Cyrillic letter in the name", { username: "\u0430lma" }, 400],
    ["a short password", { password: "1234567" }, 400],
    ["an invalid email", { email: "home" }, 400],
    ["mismatched emails", { emailConfirmation: "other@example.org" }, 400],
    ["a name that differs only in case", { username: "ALMA" }, 409],
    ["an email that is in use", { email: "Alma@Example.org", emailConfirmation: "alma@example.org" }, 409],
  ])("cannot be registered with %s", async (_, wrong, status) => {
    const email = "new@example.org";
    const form = { username: "newcomer", email, emailConfirmation: email, password: PASSWORD, ...wrong };
    const { username, password, emailConfirmation } = form;
    const response = server.page().register(username, form.email, password, emailConfirmation);
    expect(await rejectionOf(response)).toMatchObject({ status });
  });
});

describe("password guessing", () => {
  // Sends a plain request, because the tests need the status and headers of the response.
  const guess = (login: string, password = "wrong horse") =>
    server.request("/api/auth/login", { method: "POST", body: JSON.stringify({ login, password }) });

  it("is stopped for a while after ten attempts, by name or email", async () => {
    await server.player("target");
    // Name and email alternate but belong to one account, so they share one count: 12 attempts
    // less the 10 allowed leaves two refusals.
    const logins = Array.from({ length: 12 }, (_, index) => (index % 2 ? "target" : "target@example.org"));
    const responses = await Promise.all(logins.map((login) => guess(login)));
    expect(responses.filter(({ status }) => status === 429)).toHaveLength(2);
    // Even the right password is refused during the block, while other accounts can still sign in.
    expect((await guess("target", PASSWORD)).headers.get("Retry-After")).toBe("300");
    expect((await guess("alma", PASSWORD)).status).toBe(200);
    server.pass(300);
    expect((await guess("target", PASSWORD)).status).toBe(200);
  });

  it("cannot build up a long queue of hashes", async () => {
    // Every name is different, so the limit per account is not reached and the 429s come from the
    // full queue. Comparing the whole set also rules out any other status, such as a 500.
    const responses = await Promise.all(Array.from({ length: 200 }, (_, index) => guess(`name${index}`)));
    expect(new Set(responses.map(({ status }) => status))).toEqual(new Set([401, 429]));
    expect((await guess("alma", PASSWORD)).status).toBe(200);
  });
});

describe("a token", () => {
  const LOGIN_REQUIRED = { status: 401, code: "LOGIN_REQUIRED" };

  it("is rejected if tampered with", async () => {
    const client = await server.player("owner");
    await server.player("victim");
    const [header = "", content = "", signature = ""] = (client.token ?? "").split(".");
    const claims = JSON.parse(Buffer.from(content, "base64url").toString());
    // Only the subject changes; the expiry and generation stay valid, so the signature has to give
    // the forgery away.
    const forged = Buffer.from(JSON.stringify({ ...claims, sub: "2" })).toString("base64url");
    // A header that declares the token unsigned must not switch off the signature check.
    const unsigned = Buffer.from('{"alg":"none"}').toString("base64url");
    for (const token of [
      [header, forged, signature],
      [unsigned, forged, ""],
      [header, content],
      [header, content, signature, ""],
    ]) {
      client.signIn(token.join("."));
      expect(await rejectionOf(client.me())).toEqual(LOGIN_REQUIRED);
    }
  });

  it("is revoked on every device by signing out, and expires after 90 days", async () => {
    const client = await server.player("leaver");
    const phone = server.page();
    await phone.login("leaver", PASSWORD);
    // Called on one device, yet the token of the other must stop working too.
    await client.revokeAllSessions();
    expect(await rejectionOf(phone.me())).toEqual(LOGIN_REQUIRED);
    await phone.login("leaver", PASSWORD);
    // One day more than a token lasts.
    server.pass(91 * 86_400);
    expect(await rejectionOf(phone.me())).toEqual(LOGIN_REQUIRED);
  });
});
