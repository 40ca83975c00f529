import { createHash, createHmac, timingSafeEqual } from "node:crypto";

/** Token claims: user id, token generation and expiry in epoch seconds. */
export interface TokenClaims {
  sub: string;
  generation: number;
  exp: number;
}

const HEADER = encode({ alg: "HS256", typ: "JWT" });

/** Signs the claims as a JSON Web Token. */
export function signToken(content: TokenClaims, secret: Uint8Array): string {
  const signed = `${HEADER}.${encode(content)}`;
  return `${signed}.${signatureOf(signed, secret).toString("base64url")}`;
}

/** Returns the claims if the signature is valid, else null. Does not check expiry or revocation. */
export function readToken(token: string, secret: Uint8Array): TokenClaims | null {
  const [header, content = "", signature = "", ...more] = token.split(".");
  if (header !== HEADER || more.length > 0) return null;
  const expected = signatureOf(`${header}.${content}`, secret);
  const given = Buffer.from(signature, "base64url");
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
  return JSON.parse(Buffer.from(content, "base64url").toString());
}

function encode(part: object): string {
  return Buffer.from(JSON.stringify(part)).toString("base64url");
}

function signatureOf(signed: string, secret: Uint8Array): Buffer {
  return createHmac("sha256", secret).update(signed).digest();
}

/** The form in which a random token, such as that of a lease or a mailed link, is stored. */
export function hashToken(token: string): string {
  return createHash("sha256").update(token).digest("base64url");
}
