import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";

import { tooManyRequestsError } from "../errors";

const SALT_BYTES = 16;
const HASH_BYTES = 32;

/** Hashing shares Node's four pool threads with file reads, so it must leave some free for serving the page. */
const MAX_RUNNING = 2;
const MAX_WAITING = 30;
const BUSY_RETRY_SECONDS = 5;

let running = 0;
const waiting: (() => void)[] = [];

/** About 0.2 s and 16 MiB on a typical machine. */
export const PASSWORD_COST: ScryptOptions = { N: 2 ** 14, r: 8, p: 5 };

/** Returns the string to store: cost parameters, salt and hash. */
export async function hashPassword(password: string, cost = PASSWORD_COST): Promise<string> {
  const salt = randomBytes(SALT_BYTES);
  const hash = await derive(password, salt, cost);
  const { N, r, p } = cost;
  return [N, r, p, salt.toString("base64url"), hash.toString("base64url")].join("$");
}

export async function verifyPassword(password: string, stored: string): Promise<boolean> {
  const [N, r, p, salt = "", hash = ""] = stored.split("$");
  const expected = Buffer.from(hash, "base64url");
  const cost = { N: Number(N), r: Number(r), p: Number(p) };
  return timingSafeEqual(await derive(password, Buffer.from(salt, "base64url"), cost), expected);
}

async function derive(password: string, salt: Buffer, cost: ScryptOptions): Promise<Buffer> {
  if (running < MAX_RUNNING) running += 1;
  else if (waiting.length < MAX_WAITING) await new Promise<void>((resume) => waiting.push(resume));
  else throw tooManyRequestsError("The server is busy. Try again in a moment.", BUSY_RETRY_SECONDS);
  try {
    return await runScrypt(password, salt, cost);
  } finally {
    // The next in line takes over this slot.
    const next = waiting.shift();
    if (next) next();
    else running -= 1;
  }
}

function runScrypt(password: string, salt: Buffer, cost: ScryptOptions): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    // The same characters can arrive composed or decomposed.
    scrypt(password.normalize("NFKC"), salt, HASH_BYTES, cost, (error, hash) =>
      error ? reject(error) : resolve(hash),
    );
  });
}
