import { createHmac, timingSafeEqual } from "node:crypto";

/** What a sign-in token says: whose it is, of which generation, and until when it counts, in seconds. */
export interface TokenContent {
  sub: string;
  generation: number;
  exp: number;
}

const HEADER = encode({ alg: "HS256", typ: "JWT" });

/** Signs the content as a JSON Web Token. */
export function signToken(content: TokenContent, secret: Uint8Array): string {
  const signed = `${HEADER}.${encode(content)}`;
  return `${signed}.${signatureOf(signed, secret).toString("base64url")}`;
}

/** The content of a token that we have signed; null for every other text. Whether it is still valid is not asked here. */
export function readToken(token: string, secret: Uint8Array): TokenContent | null {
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
