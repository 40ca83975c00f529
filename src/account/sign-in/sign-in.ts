import type { CloudClient } from "../../cloud/client/cloud-client";
import type { AccountUser } from "../../cloud/client/responses";
import { errorMessage, errorStatus } from "../../shared/errors";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import { AUTH_MODES, type AuthForm, type AuthMode, validateAuthForm } from "./auth-form";
import { createSignInScreen, type MessageTone, type SignInScreen } from "./sign-in-screen";

export interface SignInDeps {
  cloudClient: Pick<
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
  /** Starts the animation beside the form. Returns a function that stops it. */
  startShowcase(host: HTMLElement): () => void;
  playSound(sound: "Decision" | "Cursor"): void;
  /** Called once the form is usable. */
  onInteractiveReady(): void;
  /** Called if the account changes mid-game, so that no state leaks into another account. */
  onOtherAccount(): void;
  location: Pick<Location, "search" | "pathname" | "hash">;
  history: Pick<History, "state" | "replaceState">;
  logger: Logger;
}

interface Message {
  text: string;
  tone: MessageTone;
}

/** The screen to show after a request; null once signed in. */
type NextStep = (Message & { mode: AuthMode }) | null;

/** Only these mean that the token is invalid; other failures may be temporary. */
const INVALID_TOKEN_STATUSES: ReadonlySet<number | null> = new Set([401, 403]);

const SIGNED_OUT: Message = {
  text: "Your session has expired. Sign in again to continue; your partner is safe.",
  tone: "notice",
};

/** The sign-in flow. */
export function createSignIn(deps: SignInDeps) {
  const { cloudClient, playSound, location, history, logger } = deps;
  const query = new URLSearchParams(location.search);
  const resetToken = query.get("passwordResetToken") ?? "";
  /** Set while an imported account still has to confirm its email. */
  let confirmationToken = "";
  /** The user id that the running game belongs to. */
  let account: string | null = null;
  let user: AccountUser | null = null;
  let linkOutcome: string | null = null;

  const requests: Readonly<Record<AuthMode, (form: AuthForm) => Promise<NextStep>>> = {
    async login({ username, password }) {
      const response = await cloudClient.login(username, password);
      if (!response.emailConfirmationRequired) return null;
      confirmationToken = response.confirmationToken ?? "";
      const text = "Enter your email twice to complete the Velloran account import.";
      return { mode: "confirm-email", text, tone: "notice" };
    },
    async register({ username, email, password, emailConfirmation }) {
      await cloudClient.register(username, email, password, emailConfirmation);
      return null;
    },
    async "confirm-email"({ email, emailConfirmation }) {
      await cloudClient.confirmImportedEmail(confirmationToken, email, emailConfirmation);
      return null;
    },
    async "reset-request"({ username }) {
      const { message } = await cloudClient.requestPasswordReset(username);
      const text = message || "If the account exists, reset instructions will be sent.";
      return { mode: "login", text, tone: "notice" };
    },
    async "reset-confirm"({ password }) {
      await cloudClient.confirmPasswordReset(resetToken, password);
      cloudClient.logout();
      clearQueryString();
      const text = "Password changed. Sign in with your new password.";
      return { mode: "login", text, tone: "success" };
    },
  };

  /** Submits the form. Returns whether the player is now signed in. */
  async function submit(screen: SignInScreen): Promise<boolean> {
    const [mode, form] = [screen.mode(), screen.read()];
    playSound("Decision");
    const problem = validateAuthForm(mode, form);
    if (problem) {
      screen.showProblem(problem);
      return false;
    }
    screen.showMessage("");
    screen.setBusy(true);
    try {
      const next = await requests[mode](form);
      if (next) {
        if (next.mode === "confirm-email") screen.clearFields("email", "emailConfirmation", "password");
        screen.setMode(next.mode);
        screen.showMessage(next.text, next.tone);
        screen.focusStart();
        return false;
      }
      if (cloudClient.isAuthenticated()) return true;
      throw new Error(
        "This browser could not save your sign-in. Allow site data for this page and try again.",
      );
    } catch (error) {
      screen.setBusy(false);
      const message = errorMessage(error);
      const field = AUTH_MODES[mode].fields.find((name) => name === rejectedField(error));
      if (field) screen.showProblem({ field, message });
      else screen.showMessage(message, "error");
      return false;
    }
  }

  /** Shows the screen until the player is signed in. */
  async function promptSignIn(mode: AuthMode, message: Message | null): Promise<void> {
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
      if (message) screen.showMessage(message.text, message.tone);
      screen.focusStart();
      reportInteractive();
    });
    stopShowcase();
    confirmationToken = "";
  }

  function reportInteractive(): void {
    try {
      deps.onInteractiveReady();
    } catch (error) {
      logger.error("Auth interactive readiness callback failed:", error);
    }
  }

  async function confirmEmail(token: string): Promise<Message> {
    try {
      await cloudClient.confirmEmailVerification(token);
      clearQueryString();
      return { text: "Email confirmed. You can continue playing.", tone: "success" };
    } catch (error) {
      return { text: errorMessage(error), tone: "error" };
    }
  }

  /** Validates the stored token. Assumes that it is valid if the server is unreachable. */
  async function isStillSignedIn(): Promise<boolean> {
    if (!cloudClient.isAuthenticated()) return false;
    try {
      user = (await cloudClient.me()).user ?? null;
      return true;
    } catch (error) {
      if (INVALID_TOKEN_STATUSES.has(errorStatus(error))) {
        logger.warn("Stored token rejected:", error);
        cloudClient.logout();
        return false;
      }
      logger.warn("Cloud login could not be verified while offline; keeping the local session.", error);
      return true;
    }
  }

  /** Keeps tokens out of the browser history. */
  function clearQueryString(): void {
    history.replaceState(history.state, "", location.pathname + location.hash);
  }

  /** Call whenever the token may have changed. */
  function checkAccount(): void {
    if (account !== null && cloudClient.userId !== account) deps.onOtherAccount();
  }

  return {
    checkAccount,

    /** The outcome of a confirmation link, for a player who was signed in and so saw no sign-in screen. */
    linkOutcome: () => linkOutcome,

    /**
     * Resolves once the player is signed in, without a prompt if the stored token is valid. Returns the user
     * if it was fetched along the way.
     */
    async begin(): Promise<AccountUser | null> {
      const emailToken = query.get("emailVerificationToken");
      const message = emailToken ? await confirmEmail(emailToken) : null;
      if (resetToken) await promptSignIn("reset-confirm", message);
      else if (!(await isStillSignedIn())) await promptSignIn("login", message);
      else linkOutcome = message?.text ?? null;
      account = cloudClient.userId;
      return user;
    },

    /** Prompts again after the session expires. Concurrent calls share one prompt. */
    renew: singleFlight(async () => {
      await promptSignIn("login", SIGNED_OUT);
      checkAccount();
    }),
  };
}

/** The form field named in an error response, if any. */
function rejectedField(error: unknown): unknown {
  const details = isRecord(error) ? error["details"] : null;
  return isRecord(details) ? details["field"] : null;
}
