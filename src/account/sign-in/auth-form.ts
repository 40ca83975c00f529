/*
 * Holds the texts of the account forms and validates what was typed into them. `AUTH_MODES` gives
 * each mode its list of fields, and that same list decides which of the `RULES` are tried, so
 * adding a field to a mode also brings in its rules. `validateAuthForm` goes through the rules in
 * order and stops at the first that fails. Nothing here keeps state.
 */
import { MIN_PASSWORD_LENGTH } from "../../data/accounts";

export type AuthMode = "login" | "register" | "reset-request" | "reset-confirm" | "confirm-email";

/**
 * All fields are present in every mode; those that the mode does not list are simply not checked.
 */
export interface AuthForm {
  username: string;
  email: string;
  emailConfirmation: string;
  password: string;
  confirmPassword: string;
}

export type AuthField = keyof AuthForm;

interface ModeTexts {
  kicker: string;
  title: string;
  hint: string;
  primary: string;
  secondary: string;
  device: string;
  pending: string;
  /** In display order. */
  fields: readonly AuthField[];
}

/**
 * The `Record` type demands an entry for each mode, so a new mode does not compile until its texts
 * and fields exist.
 */
export const AUTH_MODES: Readonly<Record<AuthMode, ModeTexts>> = {
  login: {
    kicker: "ACCESS 01",
    title: "CLOUD LOGIN",
    hint: "Continue your adventure from any device.",
    primary: "CONNECT",
    secondary: "NEW ACCOUNT",
    device: "CLOUD LINK",
    pending: "CONNECTING",
    fields: ["username", "password"],
  },
  register: {
    kicker: "ACCESS 02",
    title: "NEW TAMER",
    hint: "Create an ID for cloud saves and online play.",
    primary: "CREATE ID",
    secondary: "BACK",
    device: "ID SETUP",
    pending: "CREATING ID",
    fields: ["username", "email", "emailConfirmation", "password", "confirmPassword"],
  },
  "reset-request": {
    kicker: "RECOVERY 01",
    title: "RECOVER ID",
    hint: "Enter your username or verified email.",
    primary: "SEND LINK",
    secondary: "BACK",
    device: "RECOVERY",
    pending: "SENDING",
    fields: ["username"],
  },
  "reset-confirm": {
    kicker: "RECOVERY 02",
    title: "NEW PASSWORD",
    hint: "Set a new password for your cloud ID.",
    primary: "SAVE PASSWORD",
    secondary: "BACK",
    device: "NEW KEY",
    pending: "SAVING",
    fields: ["password", "confirmPassword"],
  },
  "confirm-email": {
    kicker: "VELLORAN",
    title: "CONFIRM YOUR EMAIL",
    hint: "Enter the same email address twice to finish importing your account.",
    primary: "CONFIRM EMAIL",
    secondary: "BACK",
    device: "ACCOUNT LINK",
    pending: "CONFIRMING",
    fields: ["email", "emailConfirmation"],
  },
};

const MIN_USERNAME_LENGTH = 3;
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export interface FormProblem {
  field: AuthField;
  message: string;
}

/** Password rules apply only to new passwords, not at sign-in. */
const isNewPassword = (mode: AuthMode) => mode === "register" || mode === "reset-confirm";

interface FormRule extends FormProblem {
  /**
   * Returns true if the form breaks the rule. It is called only if the mode lists the rule's
   * field.
   */
  fails(form: AuthForm, mode: AuthMode): boolean;
}

/**
 * The order matters, because only the first failure is shown. An empty username at registration
 * breaks the first three rules, and the one that comes first has the fitting message.
 */
const RULES: readonly FormRule[] = [
  {
    field: "username",
    message: "Username is required",
    fails: ({ username }, mode) => mode === "register" && !username.trim(),
  },
  {
    field: "username",
    message: "Username or email is required",
    // Has no check of the mode, because the rule before it has already caught a blank username at
    // registration.
    fails: ({ username }) => !username.trim(),
  },
  {
    field: "username",
    message: `Username must be at least ${MIN_USERNAME_LENGTH} characters`,
    // Counted without the spaces around it, so " mi " has 2 characters and fails.
    fails: ({ username }, mode) => mode === "register" && username.trim().length < MIN_USERNAME_LENGTH,
  },
  { field: "email", message: "Enter a valid email address", fails: ({ email }) => !EMAIL.test(email.trim()) },
  {
    field: "emailConfirmation",
    message: "Email addresses do not match",
    // Spaces at the ends and upper or lower case make no difference between the two addresses.
    fails: ({ email, emailConfirmation }) =>
      email.trim().toLowerCase() !== emailConfirmation.trim().toLowerCase(),
  },
  { field: "password", message: "Password is required", fails: ({ password }) => !password },
  {
    field: "password",
    message: `Password must be at least ${MIN_PASSWORD_LENGTH} characters`,
    // Passwords are not trimmed, so spaces count towards the length. At login even a single
    // character passes.
    fails: ({ password }, mode) => isNewPassword(mode) && password.length < MIN_PASSWORD_LENGTH,
  },
  {
    field: "confirmPassword",
    message: "Passwords do not match",
    // An exact comparison: one extra space at the end is a mismatch. Login does not list
    // `confirmPassword`, so it skips this rule.
    fails: ({ password, confirmPassword }) => password !== confirmPassword,
  },
];

/** Returns the first problem, or null if the form is valid. */
export function validateAuthForm(mode: AuthMode, form: AuthForm): FormProblem | null {
  const { fields } = AUTH_MODES[mode];
  // The field is checked first, so a rule does not run for a mode without its field.
  // `reset-confirm`, for example, accepts an empty username.
  return RULES.find(({ field, fails }) => fields.includes(field) && fails(form, mode)) ?? null;
}
