import { randomUUID } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { errorMessage } from "../../src/shared/errors";
import { lazy } from "../../src/shared/lazy";
import type { SmtpSettings } from "../service-settings";

export interface Mail {
  to: string;
  subject: string;
  text: string;
}

export interface Mailer {
  /** False if mails only become files on the server. */
  readonly reachesPlayers: boolean;
  /** Logs a failure instead of throwing. The text holds a secret link and is never logged. */
  send(mail: Mail): void;
}

export interface MailerDeps {
  smtp: SmtpSettings | null;
  dataFolder: string;
  now(): number;
  log(text: string): void;
}

export function createMailer({ smtp, dataFolder, now, log }: MailerDeps): Mailer {
  const openTransport = lazy(async () => (await import("nodemailer")).createTransport(smtp?.url));

  async function deliver({ to, subject, text }: Mail): Promise<void> {
    if (smtp) {
      // As an object, the address is not parsed as a list of recipients.
      await (await openTransport()).sendMail({
        from: smtp.from,
        to: { name: "", address: to },
        subject,
        text,
      });
      return;
    }
    const folder = resolve(dataFolder, "mail");
    const file = join(folder, `${now()}-${randomUUID().slice(0, 8)}.txt`);
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeFileSync(file, `To: ${to}\nSubject: ${subject}\n\n${text}`, { mode: 0o600 });
    log(`Mail "${subject}" was saved as ${file}`);
  }

  return {
    reachesPlayers: smtp !== null,
    send(mail) {
      deliver(mail).catch((error) => log(`Mail "${mail.subject}" was not sent: ${errorMessage(error)}`));
    },
  };
}
