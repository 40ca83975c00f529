/*
 * Loads an RSA private key from a PEM file, generating the file if it is missing, and returns a
 * signer bound to that key. The public key and its id are derived anew at each opening, so the
 * file is the only thing to keep.
 */
import { createPrivateKey, createPublicKey, generateKeyPairSync, sign } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { RELEASE_SIGNATURE_ALGORITHM } from "../../src/android-release-bootstrap/format/constants";
import {
  type ReleaseSignature,
  releaseManifestSigningPayload,
  type SignedFields,
} from "../../src/android-release-bootstrap/format/manifest";
import { sha256 } from "./build-contents";

const MODULUS_BITS = 3072;
const KEY_ID_DIGITS = 16;

/** Reads the private key, creating it on first use. */
export function openSigningKey(keyFile: string) {
  if (!existsSync(keyFile)) {
    const { privateKey } = generateKeyPairSync("rsa", { modulusLength: MODULUS_BITS });
    mkdirSync(dirname(keyFile), { recursive: true, mode: 0o700 });
    // The `wx` flag makes the write fail if the file has appeared since the check, so an existing
    // key is never overwritten.
    writeFileSync(keyFile, privateKey.export({ type: "pkcs8", format: "pem" }), { mode: 0o600, flag: "wx" });
  }
  const privateKey = createPrivateKey(readFileSync(keyFile));
  const publicKey = createPublicKey(privateKey).export({ type: "spki", format: "der" });
  // Derived from the public key, so the same key file gives the same id each time.
  const keyId = `zelvo-rsa-${sha256(publicKey).slice(0, KEY_ID_DIGITS)}`;

  return {
    keyId,
    publicKey: publicKey.toString("base64"),
    sign(fields: SignedFields): ReleaseSignature {
      // This calls the imported `sign`, not the method around it.
      const value = sign("sha256", Buffer.from(releaseManifestSigningPayload(fields)), privateKey);
      return { algorithm: RELEASE_SIGNATURE_ALGORITHM, keyId, value: value.toString("base64") };
    },
  };
}
