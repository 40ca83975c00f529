/*
 * Runs the sign-in flow against a real DOM and a fake server. Each test opens a page with
 * openPage, starts the flow, fills in and clicks the form as a player would, and then checks the
 * screen, the request bodies and the callbacks. The flow's promise stays pending while the form is
 * open, so tests start it without awaiting it, wait for the screen, and await the promise only
 * where signing in completes.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { fakeServer, memoryStorage, type SentRequest, testClient, tokenFor } from "../../cloud/testing";
import { createSignIn } from "./sign-in";

/**
 * The keys are the input ids without their "auth-" prefix, as fill() expects. The confirmation
 * differs from the email by a leading space and capitals, so registering with it shows that such
 * differences are accepted.
 */
const NEW_PLAYER = {
  username: "mira",
  email: "mira@example.com",
  "email-confirm": " Mira@Example.com",
  password: "a long walk",
  "password-confirm": "a long walk",
};

const part = (id: string) => document.getElementById(id)!;
const isOpen = () => document.getElementById("auth-screen") !== null;
const rejection = (status: number, body: object = {}) => Response.json(body, { status });

function fill(fields: Partial<typeof NEW_PLAYER>): void {
  // Sets only the given fields; the others keep what they held. No input events are fired, which
  // suffices because the screen reads the values on submit.
  for (const [name, value] of Object.entries(fields)) {
    document.querySelector<HTMLInputElement>(`#auth-${name}`)!.value = value;
  }
}
/** Clicks the submit button. */
const send = () => document.querySelector<HTMLElement>(".auth-actions [type=submit]")!.click();
/**
 * The message's tone and text as a pair, so that one assertion covers both.
 */
const message = () => [part("auth-error").dataset["state"], part("auth-error").textContent];

/** A page opened with a token and query string, and a fake server. */
function openPage({
  token = "",
  query = "",
  reply = () => ({ token: tokenFor(9) }),
}: {
  token?: string;
  query?: string;
  reply?: (request: SentRequest) => object;
} = {}) {
  const { fetch, sent } = fakeServer(reply);
  // An empty token leaves the storage empty, so the page opens signed out.
  const cloudClient = testClient({ fetch, storage: memoryStorage(token ? { quenor_token: token } : {}) });
  const page = { address: `/${query}`, onInteractiveReady: vi.fn(), onOtherAccount: vi.fn(), stop: vi.fn() };
  const signIn = createSignIn({
    cloudClient,
    startShowcase: () => page.stop,
    playSound: () => {},
    onInteractiveReady: page.onInteractiveReady,
    onOtherAccount: page.onOtherAccount,
    location: { search: query, pathname: "/", hash: "#top" },
    history: {
      state: null,
      replaceState(_data, _title, url) {
        page.address = String(url);
      },
    },
    logger: { warn: () => {}, error: () => {} },
  });
  // Returns page itself besides its fields, because the spread copies the address once, while
  // replaceState later assigns a new one to page.
  return { ...page, page, cloudClient, sent, signIn };
}

// Some tests end with the screen still open, and its fixed ids would otherwise be found by the
// next test.
beforeEach(() => document.body.replaceChildren());

it("registers a new player after showing validation errors", async () => {
  const { signIn, cloudClient, sent, onInteractiveReady, stop } = openPage();
  const done = signIn.begin();
  // begin() awaits the token check even without a stored token, so the screen does not exist yet
  // when the call returns.
  await vi.waitFor(() => expect(onInteractiveReady).toHaveBeenCalledOnce());
  part("btn-auth-register-tab").click();
  // Two characters, one short of the minimum of three.
  fill({ username: "mi" });
  send();
  expect(message()).toEqual(["error", "Username must be at least 3 characters"]);
  expect(part("auth-username-field").contains(part("auth-error"))).toBe(true);
  expect(document.activeElement).toBe(part("auth-username"));
  fill(NEW_PLAYER);
  send();
  await done;
  // A single body proves that the attempt with the short name was stopped before any request.
  expect(sent.map(({ body }) => body)).toMatchObject([{ username: "mira", email: "mira@example.com" }]);
  // The user id comes from the token as a string, the screen is gone, and the showcase was stopped
  // once.
  expect([cloudClient.userId, isOpen(), stop.mock.calls.length]).toEqual(["9", false, 1]);
});

it("disables the form while waiting, and shows a server error beside its field", async () => {
  // Consumed in order: the first submit is refused, the second succeeds.
  const responses = [
    rejection(409, { error: "This username is taken", field: "username" }),
    { token: tokenFor(9) },
  ];
  const { signIn } = openPage({ reply: () => responses.shift()! });
  const done = signIn.begin();
  await vi.waitUntil(isOpen);
  part("btn-auth-register").click();
  expect(part("auth-panel").dataset["authMode"]).toBe("register");
  fill(NEW_PLAYER);
  send();
  // Checked without waiting, because submit() sets the form busy before its first await.
  expect(part("auth-submit-status").textContent).toBe("CREATING ID");
  expect(part("auth-form").querySelector("fieldset")!.disabled).toBe(true);
  await vi.waitFor(() => expect(message()).toEqual(["error", "This username is taken"]));
  expect(part("auth-username").getAttribute("aria-invalid")).toBe("true");
  // Gets through only because the error enabled the fieldset again; a disabled button ignores
  // clicks.
  send();
  await done;
});

// The columns are the server's reply, whether the token is kept, and whether the player is
// prompted. Only 401 and 403 discard the token; a failure that says nothing about it lets the game
// start.
it.each([
  ["a valid token", () => ({ user: {} }), true, false],
  ["a rejected token", () => rejection(401), false, true],
  ["a forbidden token", () => rejection(403), false, true],
  ["a server error", () => rejection(500), true, false],
  ["no connection", () => new TypeError("Failed to fetch"), true, false],
])("starts with %s", async (_, reply, isKept, isAsked) => {
  const { signIn, cloudClient, onInteractiveReady } = openPage({ token: tokenFor(9), reply });
  const done = signIn.begin();
  if (isAsked) await vi.waitUntil(isOpen);
  else await done;
  // The readiness callback belongs to the form, so it is expected once with a prompt and not at
  // all without one.
  expect([cloudClient.isAuthenticated(), isOpen(), onInteractiveReady.mock.calls.length]).toEqual([
    isKept,
    isAsked,
    Number(isAsked),
  ]);
});

it("resets the password from a link, even when signed in, and cleans the URL", async () => {
  const query = "?passwordResetToken=r1&emailVerificationToken=e1";
  const { signIn, cloudClient, sent, page } = openPage({ token: tokenFor(9), query, reply: () => ({}) });
  // Not awaited, because after the reset the flow goes on waiting for a sign-in that this test
  // never makes.
  void signIn.begin();
  await vi.waitUntil(isOpen);
  // The email link is handled first, and its outcome is then shown above the form for the new
  // password.
  expect(message()).toEqual(["success", "Email confirmed. You can continue playing."]);
  // The query is dropped but the hash stays: "/" and "#top" are joined.
  expect(page.address).toBe("/#top");
  fill({ password: "another walk", "password-confirm": "another walk" });
  send();
  await vi.waitFor(() => expect(message()[1]).toBe("Password changed. Sign in with your new password."));
  // The token r1 is still known although the URL was cleaned, because createSignIn reads it when
  // it is created.
  expect(sent.at(-1)?.body).toEqual({ token: "r1", password: "another walk" });
  // The stored token was valid, yet a reset signs the player out, so that the new password has to
  // be entered.
  expect([part("auth-panel").dataset["authMode"], cloudClient.isAuthenticated()]).toEqual(["login", false]);
});

it("asks for an email address for an imported account", async () => {
  // The first reply asks for an email instead of signing in; the second completes the import.
  const responses = [{ emailConfirmationRequired: true, confirmationToken: "c1" }, { token: tokenFor(9) }];
  const { signIn, sent } = openPage({ reply: () => responses.shift()! });
  const done = signIn.begin();
  await vi.waitUntil(isOpen);
  fill({ username: "mira", password: "old" });
  send();
  await vi.waitFor(() => expect(part("auth-panel").dataset["authMode"]).toBe("confirm-email"));
  expect(part("auth-mode-tabs").hidden).toBe(true);
  fill({ email: "mira@example.com", "email-confirm": "mira@example.com" });
  send();
  await done;
  // The c1 of the first reply has to come back with the email.
  expect(sent.at(-1)?.body).toMatchObject({ confirmationToken: "c1", email: "mira@example.com" });
});

it("does not start the game if the token was not stored", async () => {
  // The reply has no token, so the request alone must not count as a sign-in.
  const { signIn } = openPage({ reply: () => ({}) });
  void signIn.begin();
  await vi.waitUntil(isOpen);
  fill({ username: "mira", password: "a long walk" });
  send();
  await vi.waitFor(() => expect(message()[0]).toBe("error"));
  expect(isOpen()).toBe(true);
});

// The game belongs to user 9. Signing in again as 9 reports nothing, while signing in as 10
// reports one change.
it.each([
  [9, 0],
  [10, 1],
])("prompts once mid-game, and reports an account change for user %d", async (userId, others) => {
  const { signIn, onOtherAccount } = openPage({
    token: tokenFor(9),
    reply: () => ({ token: tokenFor(userId) }),
  });
  await signIn.begin();
  // Both calls share one prompt, so one sign-in resolves them both and the account is compared
  // once, not twice.
  const done = Promise.all([signIn.renew(), signIn.renew()]);
  await vi.waitUntil(isOpen);
  expect(document.querySelectorAll("#auth-screen")).toHaveLength(1);
  fill({ username: "mira", password: "a long walk" });
  send();
  await done;
  expect(onOtherAccount).toHaveBeenCalledTimes(others);
});

it("reports a sign-out in another tab", async () => {
  const { signIn, cloudClient, onOtherAccount } = openPage({ token: tokenFor(9) });
  await signIn.begin();
  signIn.checkAccount();
  expect(onOtherAccount).not.toHaveBeenCalled();
  // The user id no longer equals the one that begin() recorded, which is all that checkAccount
  // compares.
  cloudClient.logout();
  signIn.checkAccount();
  expect(onOtherAccount).toHaveBeenCalledOnce();
});

it("moves to the next empty field on Enter", async () => {
  void openPage().signIn.begin();
  await vi.waitUntil(isOpen);
  // A synthetic key event does not make the browser submit, so the test looks at whether the
  // default was prevented: true if the focus moved on, false if submitting was left to the
  // browser.
  const press = () => {
    const event = new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true });
    part("auth-username").dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect([press(), document.activeElement?.id]).toEqual([true, "auth-password"]);
  fill({ password: "a long walk" });
  expect(press()).toBe(false);
});
