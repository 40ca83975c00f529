/*
 * Puts a plain form on the page and keeps it there until a login or registration succeeds.
 * `onShown` runs as soon as the form is in the document. A failed attempt leaves the promise
 * pending and shows its message in the form, so the player can submit again.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import { errorMessage } from "../../shared/errors";

/** Asks for name and password; completes when the player is signed in. */
export function signIn(client: CloudClient, onShown: () => void): Promise<void> {
  const screen = document.createElement("form");
  screen.id = "auth-screen";
  screen.innerHTML = `
    <input name="name" aria-label="Name" autocomplete="username" required>
    <input name="password" type="password" aria-label="Password" autocomplete="current-password" required>
    <button value="login">Sign in</button> <button value="register">New player</button>
    <p role="alert"></p>`;
  document.body.append(screen);
  onShown();
  return new Promise((resolve) => {
    screen.addEventListener("submit", async (event) => {
      // Otherwise the browser would submit the form itself and navigate, which discards the
      // running page.
      event.preventDefault();
      const fields = new FormData(screen);
      const [name, password] = ["name", "password"].map((field) => String(fields.get(field)));
      // Pressing Enter in a field submits through the form's first submit button, so it counts as
      // a login.
      const isNew = event.submitter?.getAttribute("value") === "register";
      try {
        if (isNew) await client.register(name!, `${name}@example.com`, password!);
        else await client.login(name!, password!);
        screen.remove();
        resolve();
      } catch (error) {
        screen.querySelector("p")!.textContent = errorMessage(error);
      }
    });
  });
}
