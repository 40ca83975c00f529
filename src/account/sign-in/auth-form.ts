/** What the sign-in screen is asked to do. */
export type AuthMode = "login" | "register" | "reset-request" | "reset-confirm" | "confirm-email";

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
  /** What the player fills in, from the top. */
  fields: readonly AuthField[];
}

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

const SHORTEST_USERNAME = 3;
const SHORTEST_PASSWORD = 8;
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export interface FormProblem {
  field: AuthField;
  message: string;
}

/** Whoever signs in has chosen name and password long ago: only a new one has to keep the rules. */
const isNewPassword = (mode: AuthMode) => mode === "register" || mode === "reset-confirm";

interface FormRule extends FormProblem {
  fails(form: AuthForm, mode: AuthMode): boolean;
}

const RULES: readonly FormRule[] = [
  {
    field: "username",
    message: "Username is required",
    fails: ({ username }, mode) => mode === "register" && !username.trim(),
  },
  {
    field: "username",
    message: "Username or email is required",
    fails: ({ username }) => !username.trim(),
  },
  {
    field: "username",
    message: `Username must be at least ${SHORTEST_USERNAME} characters`,
    fails: ({ username }, mode) => mode === "register" && username.trim().length < SHORTEST_USERNAME,
  },
  { field: "email", message: "Enter a valid email address", fails: ({ email }) => !EMAIL.test(email.trim()) },
  {
    field: "emailConfirmation",
    message: "Email addresses do not match",
    fails: ({ email, emailConfirmation }) =>
      email.trim().toLowerCase() !== emailConfirmation.trim().toLowerCase(),
  },
  { field: "password", message: "Password is required", fails: ({ password }) => !password },
  {
    field: "password",
    message: `Password must be at least ${SHORTEST_PASSWORD} characters`,
    fails: ({ password }, mode) => isNewPassword(mode) && password.length < SHORTEST_PASSWORD,
  },
  {
    field: "confirmPassword",
    message: "Passwords do not match",
    fails: ({ password, confirmPassword }) => password !== confirmPassword,
  },
];

/** The first thing that the player has to mend; null when the form may be sent. */
export function validateAuthForm(mode: AuthMode, form: AuthForm): FormProblem | null {
  const { fields } = AUTH_MODES[mode];
  return RULES.find(({ field, fails }) => fields.includes(field) && fails(form, mode)) ?? null;
}
