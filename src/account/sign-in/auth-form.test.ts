/*
 * Checks which message `validateAuthForm` gives first in each mode. Every row changes a few fields
 * of a form that is valid in all modes, so a message can only come from those changes, and
 * `undefined` stands for a valid form.
 */
import { expect, it } from "vitest";
import { type AuthForm, type AuthMode, validateAuthForm } from "./auth-form";

/**
 * The confirmation differs in case and has a space at the end, so the unchanged form also shows
 * that neither matters.
 */
const COMPLETE: AuthForm = {
  username: "mira",
  email: "mira@example.com",
  emailConfirmation: "MIRA@example.com ",
  password: "12345678",
  confirmPassword: "12345678",
};

// A row with two faults, such as the username "mi" with the email "no", fixes the order of the
// rules. Rows that expect `undefined` despite odd values show that a mode ignores fields it does
// not list.
it.each<[AuthMode, Partial<AuthForm>, string | undefined]>([
  ["register", {}, undefined],
  ["register", { username: " " }, "Username is required"],
  ["register", { username: "mi", email: "no" }, "Username must be at least 3 characters"],
  ["register", { email: "mira@example" }, "Enter a valid email address"],
  ["register", { email: "mira@home@example.com" }, "Enter a valid email address"],
  ["register", { emailConfirmation: "mira@example.org" }, "Email addresses do not match"],
  ["register", { password: "" }, "Password is required"],
  ["register", { password: "1234567" }, "Password must be at least 8 characters"],
  ["register", { confirmPassword: "12345678 " }, "Passwords do not match"],
  ["login", { username: "m", email: "", password: "1", confirmPassword: "" }, undefined],
  ["login", { username: "" }, "Username or email is required"],
  ["login", { password: "" }, "Password is required"],
  ["reset-request", { username: "" }, "Username or email is required"],
  ["reset-request", { password: "" }, undefined],
  ["reset-confirm", { username: "", password: "1234567" }, "Password must be at least 8 characters"],
  ["reset-confirm", { confirmPassword: "" }, "Passwords do not match"],
  ["confirm-email", { username: "", password: "" }, undefined],
  ["confirm-email", { emailConfirmation: "" }, "Email addresses do not match"],
])("%s with %j", (mode, changes, message) => {
  expect(validateAuthForm(mode, { ...COMPLETE, ...changes })?.message).toBe(message);
});
