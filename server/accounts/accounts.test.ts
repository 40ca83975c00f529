import { afterAll, describe, expect, it } from "vitest";
import { PASSWORD, refusalOf, testServer } from "../testing";

const server = testServer();
await server.player("alma");
afterAll(server.close);

describe("an account", () => {
  it("is open to its name or address with its password, on several devices and after a restart", async () => {
    const client = await server.player("Mira");
    const phone = server.page();
    await phone.login(" mira ", PASSWORD);
    await server.page().login("MIRA@example.org", PASSWORD);
    server.restart();
    const { user } = await phone.me();
    expect(user).toMatchObject({ username: "Mira", avatarAppearance: { v: 1 } });
    expect(String(user?.id)).toBe(client.userId);
  });

  it.each([
    ["a wrong password", "alma", "wrong horse"],
    ["an unknown name", "Nobody", PASSWORD],
    ["part of a query", "' OR 1=1 --", PASSWORD],
  ])("stays closed to %s", async (_, login, password) => {
    expect(await refusalOf(server.page().login(login, password))).toEqual({
      status: 401,
      code: "WRONG_CREDENTIALS",
    });
  });

  it.each([
    ["a short name", { username: "ab" }, 400],
    ["a name that could be an address", { username: "mira@home" }, 400],
    ["a short password", { password: "1234567" }, 400],
    ["no address", { email: "home" }, 400],
    ["two addresses", { emailConfirmation: "other@example.org" }, 400],
    ["a name that differs only in its letters' case", { username: "ALMA" }, 409],
    ["an address that is in use", { email: "Alma@Example.org", emailConfirmation: "alma@example.org" }, 409],
  ])("is not made with %s", async (_, wrong, status) => {
    const email = "new@example.org";
    const form = { username: "newcomer", email, emailConfirmation: email, password: PASSWORD, ...wrong };
    const { username, password, emailConfirmation } = form;
    const answer = server.page().register(username, form.email, password, emailConfirmation);
    expect(await refusalOf(answer)).toMatchObject({ status });
  });
});

describe("a token", () => {
  const LOGIN_REQUIRED = { status: 401, code: "LOGIN_REQUIRED" };

  it("counts for nobody else when it is changed", async () => {
    const client = await server.player("owner");
    await server.player("victim");
    const [header = "", content = "", signature = ""] = (client.token ?? "").split(".");
    const claims = JSON.parse(Buffer.from(content, "base64url").toString());
    const forged = Buffer.from(JSON.stringify({ ...claims, sub: "2" })).toString("base64url");
    const unsigned = Buffer.from('{"alg":"none"}').toString("base64url");
    for (const token of [
      [header, forged, signature],
      [unsigned, forged, ""],
      [header, content],
      [header, content, signature, ""],
    ]) {
      client.signIn(token.join("."));
      expect(await refusalOf(client.me())).toEqual(LOGIN_REQUIRED);
    }
  });

  it("ends with the sign-out, on every device, and by itself after a season", async () => {
    const client = await server.player("leaver");
    const phone = server.page();
    await phone.login("leaver", PASSWORD);
    await client.revokeAllSessions();
    expect(await refusalOf(phone.me())).toEqual(LOGIN_REQUIRED);
    await phone.login("leaver", PASSWORD);
    server.pass(91 * 86_400);
    expect(await refusalOf(phone.me())).toEqual(LOGIN_REQUIRED);
  });
});
