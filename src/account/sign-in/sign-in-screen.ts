/*
 * Builds the account form as one DOM tree and returns the object through which its caller drives
 * it. The inputs of all modes exist at once, and setMode only hides those the current mode does
 * not use, so typed values survive a switch. The form's own tabs and links call setMode directly,
 * while a submit just calls the injected function, whose owner reads the form, marks it busy and
 * reports a problem or the next mode. The caller must call setMode once after creation to fill in
 * titles and button roles, and remove() at the end to give the game its input back.
 */
import "./sign-in-screen.css";
import { html, type Markup } from "../../shared/markup";
import { AUTH_MODES, type AuthField, type AuthForm, type AuthMode, type FormProblem } from "./auth-form";

export type MessageTone = "notice" | "success" | "error";

interface FieldRow {
  /** The input's id, and the prefix of its row's and label's ids. */
  id: string;
  label: string;
  type: "text" | "email" | "password";
  autocomplete: string;
}

const FIELDS: Readonly<Record<AuthField, FieldRow>> = {
  username: { id: "auth-username", label: "USERNAME", type: "text", autocomplete: "username" },
  email: { id: "auth-email", label: "EMAIL", type: "email", autocomplete: "email" },
  emailConfirmation: {
    id: "auth-email-confirm",
    label: "CONFIRM EMAIL",
    type: "email",
    autocomplete: "email",
  },
  password: { id: "auth-password", label: "PASSWORD", type: "password", autocomplete: "current-password" },
  confirmPassword: {
    id: "auth-password-confirm",
    label: "CONFIRM PASSWORD",
    type: "password",
    autocomplete: "new-password",
  },
};
/**
 * The key order of FIELDS is the order of the inputs on the page. Enter and the starting focus
 * follow the order in AUTH_MODES instead, so the two should agree.
 */
const FIELD_NAMES = Object.keys(FIELDS) as AuthField[];

function fieldMarkup({ id, label, type, autocomplete }: FieldRow): Markup {
  // The button has no text until showPassword sets it, and its type keeps it from submitting the
  // form. Its id is derived from the input's id, for example btn-auth-password-toggle, and
  // showPassword looks it up by that pattern.
  const toggle = html`<button id="btn-${id}-toggle" class="auth-quiet auth-toggle" type="button" aria-controls="${id}"></button>`;
  return html`
    <div id="${id}-field" class="auth-field">
      <label id="${id}-label" for="${id}">${label}</label>
      <input id="${id}" name="${id}" type="${type}" autocomplete="${autocomplete}" autocapitalize="none"
        autocorrect="off" spellcheck="false">
      ${type === "password" ? toggle : null}
    </div>`;
}

/**
 * The two action buttons have neither text nor type here, because their roles swap between modes;
 * setAction supplies both.
 */
const MARKUP = html`
  <div class="auth-device"><div id="auth-showcase"></div></div>
  <section id="auth-panel" aria-labelledby="auth-form-title">
    <header>
      <p id="auth-form-kicker"></p>
      <h1 id="auth-form-title" tabindex="-1"></h1>
      <p id="auth-form-hint"></p>
    </header>
    <form id="auth-form" novalidate>
      <fieldset aria-labelledby="auth-form-title">
        <div id="auth-mode-tabs" role="tablist" aria-label="Account">
          <button id="btn-auth-login-tab" class="auth-quiet" type="button" role="tab" aria-controls="auth-panel">SIGN IN</button>
          <button id="btn-auth-register-tab" class="auth-quiet" type="button" role="tab" aria-controls="auth-panel">NEW TAMER</button>
        </div>
        ${FIELD_NAMES.map((name) => fieldMarkup(FIELDS[name]))}
        <button id="btn-auth-forgot" class="auth-quiet" type="button">FORGOT PASSWORD?</button>
        <p id="auth-error" role="alert" data-state="empty"></p>
        <div class="auth-actions">
          <button id="btn-auth-login" class="button"></button>
          <button id="btn-auth-register" class="button"></button>
        </div>
      </fieldset>
    </form>
    <footer>
      <span id="auth-network-status"></span>
      <span id="auth-submit-status" role="status"></span>
      <span id="auth-device-mode"></span>
    </footer>
  </section>`;

export interface SignInScreenDeps {
  submit(): void;
  playSound(sound: "Decision" | "Cursor"): void;
}

export type SignInScreen = ReturnType<typeof createSignInScreen>;

/** The form for signing in, registering and recovering an account. */
export function createSignInScreen({ submit, playSound }: SignInScreenDeps) {
  // If a session expires mid-game, the game stays underneath and must not take input.
  const game = document.getElementById("app");
  // Read before the game becomes inert, because an inert element loses the focus. Null if nothing
  // in the game was focused.
  const interrupted = game?.querySelector<HTMLElement>(":focus");
  if (game) game.inert = true;
  const root = document.createElement("main");
  root.id = "auth-screen";
  root.innerHTML = String(MARKUP);
  document.body.append(root);
  // The non-null assertion holds only for ids present in MARKUP, so renaming an id there means
  // changing the lookups too.
  const find = <Kind extends HTMLElement>(id: string) => root.querySelector<Kind>(`#${id}`)!;

  const panel = find("auth-panel");
  const form = find<HTMLFormElement>("auth-form");
  const controls = root.querySelector("fieldset")!;
  const title = find("auth-form-title");
  const message = find("auth-error");
  const actions = root.querySelector(".auth-actions")!;
  const firstAction = find<HTMLButtonElement>("btn-auth-login");
  const secondAction = find<HTMLButtonElement>("btn-auth-register");
  const tabs: [AuthMode, HTMLElement][] = [
    ["login", find("btn-auth-login-tab")],
    ["register", find("btn-auth-register-tab")],
  ];
  const inputs = new Map(FIELD_NAMES.map((name) => [name, find<HTMLInputElement>(FIELDS[name].id)]));
  const inputOf = (name: AuthField) => inputs.get(name)!;
  let mode: AuthMode = "login";
  // The element to focus again once a request ends; null while the form is idle.
  let pressed: Element | null = null;

  const shownInputs = () => AUTH_MODES[mode].fields.map(inputOf);
  const write = (id: string, text: string) => {
    find(id).textContent = text;
  };

  function showPassword(name: AuthField, isShown: boolean): void {
    const { id } = FIELDS[name];
    const toggle = find(`btn-${id}-toggle`);
    // The input's type is the only record of whether the password is visible; the toggle's click
    // handler reads it back.
    inputOf(name).type = isShown ? "text" : "password";
    toggle.textContent = isShown ? "HIDE" : "SHOW";
    toggle.ariaPressed = String(isShown);
    toggle.ariaLabel = `${isShown ? "Hide" : "Show"} password${name === "confirmPassword" ? " confirmation" : ""}`;
  }

  /** Does not focus an input on touch devices, where the keyboard would cover the screen. */
  function focusStart(): void {
    const hasFinePointer = matchMedia("(pointer: fine)").matches;
    const inputs = shownInputs();
    // Picks the first empty input, or the last one if all are filled: with a username entered and
    // no password, the password gets the focus. Without a fine pointer this is false and the title
    // is focused, which its tabindex of -1 permits.
    const start = hasFinePointer && (inputs.find(({ value }) => !value) ?? inputs.at(-1));
    (start || title).focus({ preventScroll: true });
  }

  // Exactly one of the two buttons is the submit button at a time, so Enter and a click on the
  // primary button take the same path through the form's submit event.
  function setAction(button: HTMLButtonElement, isPrimary: boolean): void {
    button.type = isPrimary ? "submit" : "button";
    button.classList.toggle("button-main", isPrimary);
    button.textContent = AUTH_MODES[mode][isPrimary ? "primary" : "secondary"];
  }

  function showMessage(text: string, tone: MessageTone = "notice"): void {
    for (const input of inputs.values()) {
      input.removeAttribute("aria-invalid");
      input.removeAttribute("aria-describedby");
    }
    // showProblem may have moved the message into a field's row, which the next mode could hide,
    // so it returns to its place above the buttons.
    actions.before(message);
    message.dataset["state"] = text ? tone : "empty";
    message.textContent = text;
  }

  function setMode(chosen: AuthMode): void {
    mode = chosen;
    const { kicker, title: heading, hint, device, fields } = AUTH_MODES[mode];
    for (const element of [root, panel, form]) element.dataset["authMode"] = mode;
    for (const name of FIELD_NAMES) {
      const isShown = fields.includes(name);
      find(`${FIELDS[name].id}-field`).hidden = !isShown;
      inputOf(name).hidden = !isShown;
      // Labels the Enter key of virtual keyboards to match the keydown handler below: the last
      // field submits, the others move on.
      inputOf(name).enterKeyHint = name === fields.at(-1) ? "go" : "next";
    }
    find("auth-mode-tabs").hidden = mode === "confirm-email";
    find("btn-auth-forgot").hidden = mode !== "login";

    const isNew = mode === "register";
    const hasNewPassword = isNew || mode === "reset-confirm";
    inputOf("username").placeholder = isNew ? "Username" : "Username or email";
    inputOf("password").autocomplete = hasNewPassword ? "new-password" : "current-password";
    // Each mode change masks both passwords again, and the first one also gives the toggles their
    // text.
    showPassword("password", false);
    showPassword("confirmPassword", false);
    // In login mode the first button submits and the second leads to registration. In the other
    // modes the second submits and the first leads back to login.
    setAction(firstAction, mode === "login");
    setAction(secondAction, mode !== "login");
    for (const [target, tab] of tabs) tab.ariaSelected = String(target === mode);

    write("auth-form-kicker", kicker);
    title.textContent = heading;
    write("auth-form-hint", hint);
    write("auth-username-label", isNew ? "USERNAME" : "USERNAME OR EMAIL");
    write("auth-password-label", mode === "reset-confirm" ? "NEW PASSWORD" : "PASSWORD");
    write("auth-network-status", mode === "login" ? "NETWORK READY" : "SECURE CHANNEL");
    write("auth-device-mode", device);
    // A switch discards the old message and ends the busy state, so a message for the new mode
    // must be shown after setMode, not before.
    showMessage("");
    setBusy(false);
  }

  function setBusy(isBusy: boolean): void {
    if (isBusy) pressed = document.activeElement;
    controls.disabled = isBusy;
    // Disabling the controls dropped the focus.
    if (!isBusy && pressed instanceof HTMLElement) pressed.focus({ preventScroll: true });
    // Forgotten after use, so that a later setBusy(false), such as the one in setMode, does not
    // pull the focus back to an old element.
    if (!isBusy) pressed = null;
    panel.ariaBusy = String(isBusy);
    write("auth-submit-status", isBusy ? AUTH_MODES[mode].pending : "");
  }

  /** Makes a button switch modes. Prevents the default, since the button may become the submit button. */
  function onChoice(button: HTMLElement, target: () => AuthMode | null): void {
    button.addEventListener("click", (event) => {
      // The target is computed at click time because it depends on the mode. Null means that the
      // button is the submit button now, so the click keeps its default action.
      const chosen = target();
      if (!chosen) return;
      event.preventDefault();
      playSound("Cursor");
      setMode(chosen);
      // A tab keeps the focus, so that the arrow keys go on working.
      if (button.role !== "tab") focusStart();
    });
  }
  for (const [target, tab] of tabs) onChoice(tab, () => target);
  find("auth-mode-tabs").addEventListener("keydown", ({ key }) => {
    if (key !== "ArrowLeft" && key !== "ArrowRight") return;
    // With two tabs, either arrow key leads to the one that is not focused. The click then
    // switches the mode through onChoice.
    const other = tabs.find(([, tab]) => !tab.matches(":focus"))?.[1];
    other?.focus();
    other?.click();
  });
  onChoice(find("btn-auth-forgot"), () => "reset-request");
  onChoice(firstAction, () => (mode === "login" ? null : "login"));
  onChoice(secondAction, () => (mode === "login" ? "register" : null));

  for (const name of ["password", "confirmPassword"] as const) {
    find(`btn-${FIELDS[name].id}-toggle`).addEventListener("click", () => {
      playSound("Cursor");
      showPassword(name, inputOf(name).type === "password");
    });
  }

  // Enter moves to the next field if it is empty, and submits otherwise.
  form.addEventListener("keydown", (event) => {
    if (event.key !== "Enter" || !(event.target instanceof HTMLInputElement)) return;
    const shown = shownInputs();
    // Undefined after the last shown field, which leaves Enter to submit the form.
    const next = shown[shown.indexOf(event.target) + 1];
    if (!next || next.value) return;
    event.preventDefault();
    next.focus();
  });
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    submit();
  });

  return {
    showcase: find("auth-showcase"),
    // A function, because a plain property would keep the mode from the time of creation.
    mode: () => mode,
    setMode,
    showMessage,
    setBusy,
    focusStart,
    /** Removes the screen and restores the game's focus. */
    remove(): void {
      root.remove();
      // Must precede the focus call, since an inert element cannot take the focus.
      if (game) game.inert = false;
      interrupted?.focus({ preventScroll: true });
    },

    // Names and emails are trimmed, but passwords are returned as typed, since spaces may belong
    // to them. Hidden inputs are read too, so a value may stem from an earlier mode.
    read(): AuthForm {
      const text = (name: AuthField) => inputOf(name).value.trim();
      return {
        username: text("username"),
        email: text("email"),
        emailConfirmation: text("emailConfirmation"),
        password: inputOf("password").value,
        confirmPassword: inputOf("confirmPassword").value,
      };
    },

    // Needed because hidden inputs keep their values: without it, an email typed while registering
    // would reappear in the import step.
    clearFields(...names: AuthField[]): void {
      for (const name of names) inputOf(name).value = "";
    },

    /** Shows a validation error beside its field. */
    showProblem({ field, message: text }: FormProblem): void {
      // Comes first, because it clears the marks of an earlier problem and moves the message out
      // of any field row before it is appended to this one.
      showMessage(text, "error");
      const input = inputOf(field);
      find(`${FIELDS[field].id}-field`).append(message);
      input.setAttribute("aria-invalid", "true");
      input.setAttribute("aria-describedby", message.id);
      // Works only while the fieldset is enabled, so a caller that has set the form busy must call
      // setBusy(false) first.
      input.focus();
    },
  };
}
