import type { AccountUser } from "../../cloud/client/answers";
import type { CloudClient } from "../../cloud/client/cloud-client";
import { errorMessage, errorStatus } from "../../shared/errors";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import { AUTH_MODES, type AuthForm, type AuthMode, validateAuthForm } from "./auth-form";
import { createSignInScreen, type MessageTone, type SignInScreen } from "./sign-in-screen";

export interface SignInDeps {
  client: Pick<
    CloudClient,
    | "userId"
    | "isAuthenticated"
    | "me"
    | "logout"
    | "login"
    | "register"
    | "requestPasswordReset"
    | "confirmPasswordReset"
    | "confirmImportedEmail"
    | "confirmEmailVerification"
  >;
  /** Lets creatures walk in the picture beside the form; answers with what ends that. */
  startShowcase(host: HTMLElement): () => void;
  playSound(sound: "Decision" | "Cursor"): void;
  /** The player can use the screen. */
  onInteractive(): void;
  /** While a game was on, its player has left or somebody else has come: nothing of it may reach another account. */
  onOtherAccount(): void;
  location: Pick<Location, "search" | "pathname" | "hash">;
  history: Pick<History, "state" | "replaceState">;
  logger: Logger;
}

interface Message {
  text: string;
  tone: MessageTone;
}

/** Where a request has led; null when the player is signed in. */
type NextStep = (Message & { mode: AuthMode }) | null;

/** The server has decided that a sign-in no longer counts; any other failure may pass. */
const REFUSALS: ReadonlySet<number | null> = new Set([401, 403]);

const SIGNED_OUT: Message = {
  text: "Your sign-in has ended. Sign in again to go on; your partner waits here.",
  tone: "notice",
};

/** Makes sure that the page has a player. */
export function createSignIn(deps: SignInDeps) {
  const { client, playSound, location, history, logger } = deps;
  const address = new URLSearchParams(location.search);
  const resetToken = address.get("passwordResetToken") ?? "";
  /** Of an imported account, whose player still has to name an address. */
  let confirmationToken = "";
  /** Whose game is on. */
  let account: string | null = null;
  let user: AccountUser | null = null;

  const requests: Readonly<Record<AuthMode, (form: AuthForm) => Promise<NextStep>>> = {
    async login({ username, password }) {
      const answer = await client.login(username, password);
      if (!answer.emailConfirmationRequired) return null;
      confirmationToken = answer.confirmationToken ?? "";
      const text = "Enter your email twice to complete the Velloran account import.";
      return { mode: "confirm-email", text, tone: "notice" };
    },
    async register({ username, email, password, emailConfirmation }) {
      await client.register(username, email, password, emailConfirmation);
      return null;
    },
    async "confirm-email"({ email, emailConfirmation }) {
      await client.confirmImportedEmail(confirmationToken, email, emailConfirmation);
      return null;
    },
    async "reset-request"({ username }) {
      const { message } = await client.requestPasswordReset(username);
      const text = message || "If the account exists, reset instructions will be sent.";
      return { mode: "login", text, tone: "notice" };
    },
    async "reset-confirm"({ password }) {
      await client.confirmPasswordReset(resetToken, password);
      client.logout();
      clearAddressParameters();
      const text = "Password changed. Sign in with your new password.";
      return { mode: "login", text, tone: "success" };
    },
  };

  /** Sends the form; answers whether the player is signed in now. */
  async function submit(screen: SignInScreen): Promise<boolean> {
    const [mode, form] = [screen.mode(), screen.read()];
    playSound("Decision");
    const problem = validateAuthForm(mode, form);
    if (problem) {
      screen.sayProblem(problem);
      return false;
    }
    screen.say("");
    screen.setBusy(true);
    try {
      const next = await requests[mode](form);
      if (next) {
        if (next.mode === "confirm-email") screen.empty("email", "emailConfirmation", "password");
        screen.setMode(next.mode);
        screen.say(next.text, next.tone);
        screen.focusStart();
        return false;
      }
      if (client.isAuthenticated()) return true;
      throw new Error("This browser did not keep your sign-in. Let the page store data and try again.");
    } catch (error) {
      screen.setBusy(false);
      const message = errorMessage(error);
      const field = AUTH_MODES[mode].fields.find((name) => name === refusedField(error));
      if (field) screen.sayProblem({ field, message });
      else screen.say(message, "error");
      return false;
    }
  }

  /** Shows the screen until the player is signed in. */
  async function askPlayer(mode: AuthMode, message: Message | null): Promise<void> {
    let stopShowcase = () => {};
    await new Promise<void>((signedIn) => {
      const screen = createSignInScreen({
        playSound,
        submit: async () => {
          if (!(await submit(screen))) return;
          screen.remove();
          signedIn();
        },
      });
      stopShowcase = deps.startShowcase(screen.showcase);
      screen.setMode(mode);
      if (message) screen.say(message.text, message.tone);
      screen.focusStart();
      reportInteractive();
    });
    stopShowcase();
    confirmationToken = "";
  }

  function reportInteractive(): void {
    try {
      deps.onInteractive();
    } catch (error) {
      logger.error("Auth interactive readiness callback failed:", error);
    }
  }

  async function confirmEmail(token: string): Promise<Message> {
    try {
      await client.confirmEmailVerification(token);
      clearAddressParameters();
      return { text: "Email confirmed. You can continue playing.", tone: "success" };
    } catch (error) {
      return { text: errorMessage(error), tone: "error" };
    }
  }

  /** Whether the sign-in that this device keeps still counts, as far as can be known. */
  async function isStillSignedIn(): Promise<boolean> {
    if (!client.isAuthenticated()) return false;
    try {
      user = (await client.me()).user ?? null;
      return true;
    } catch (error) {
      if (REFUSALS.has(errorStatus(error))) {
        logger.warn("Stored token rejected:", error);
        client.logout();
        return false;
      }
      logger.warn("Cloud login could not be verified while offline; keeping the local session.", error);
      return true;
    }
  }

  /** A token in the address would stay in the browser's history. */
  function clearAddressParameters(): void {
    history.replaceState(history.state, "", location.pathname + location.hash);
  }

  /** To be called when the sign-in may have changed. */
  function checkAccount(): void {
    if (account !== null && client.userId !== account) deps.onOtherAccount();
  }

  return {
    checkAccount,

    /**
     * Completes once the player is signed in; at once when this device remembers who plays. Answers who that is when the
     * server has told.
     */
    async begin(): Promise<AccountUser | null> {
      const emailToken = address.get("emailVerificationToken");
      const message = emailToken ? await confirmEmail(emailToken) : null;
      if (resetToken) await askPlayer("reset-confirm", message);
      else if (!(await isStillSignedIn())) await askPlayer("login", message);
      account = client.userId;
      return user;
    },

    /** In a game whose sign-in the server has forgotten: asks once, however often it is needed. */
    renew: singleFlight(async () => {
      await askPlayer("login", SIGNED_OUT);
      checkAccount();
    }),
  };
}

/** Which field the server did not accept, when it tells. */
function refusedField(error: unknown): unknown {
  const details = isRecord(error) ? error["details"] : null;
  return isRecord(details) ? details["field"] : null;
}
